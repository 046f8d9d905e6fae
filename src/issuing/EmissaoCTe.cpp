// From the bill to the authorised CT-e in its folder.
#include "issuing/DMCTE.h"

#include "app/DataModulo.h"
#include "app/Filial.h"
#include "base/clock.h"
#include "issuing/Arquivos.h"
#include "issuing/Comum.h"
#include "issuing/Conferencia.h"
#include "issuing/Montagem.h"

#include <QDir>

namespace {

// The bill's own branch's, whichever is at work: there its stations look for it.
QString Compartilhada(qint64 cod_filial)
{
    return Arquivos::PastaCompartilhada(LeFilial(cod_filial)["PASTA_XML_COMPARTILHADOS"].toString());
}

// The bill's columns once its CT-e is worth nothing. An invoiced bill has to leave its invoice first; until then its
// window says where it stands.
QVariantMap Cancelado(const LinhaDoDocumento &linha, QDate desde, const QString &motivo)
{
    const Linha ctrc = linha.le("CANCELADO, COD_DUPLICATA");
    if (ctrc.texto("CANCELADO") == u"T" || !ctrc["COD_DUPLICATA"].isNull()) return {};
    return {{"CANCELADO", "T"},
            {"DATA_CANCELADO", desde},
            {"COD_USUARIO_CANCELADO", Dados->qrUsuario.value("COD_USUARIO")},
            {"MOTIVO_CANCELADO", motivo}};
}

// The same for a cancellation that the authority has, whoever asked for it.
QVariantMap Cancelamento(const TRetEventoDFe &evento, const LinhaDoDocumento &linha)
{
    const TRetInfEvento &registro = evento.retEvento.front();
    TLeitor pedido;
    pedido.Grupo = evento.Pedido.detalhe;
    QString motivo;
    pedido.ler("xJust", motivo);
    QVariantMap valores = Cancelado(linha, registro.dhRegEvento.date(), motivo);
    valores["PROTOCOLO_CANCELAMENTO"] = registro.nProt;
    return valores;
}

// The authority keeps it, and nobody may travel with it: a party is barred from issuing or from being served.
bool Denegado(const cte::Conhecimento &documento) { return documento.Processado() && !documento.Confirmado(); }

QVariantList Origem(DadosDoCTe dados)
{
    for (const char *coluna : {"CTRC_CHAVE_ACESSO", "CTRC_CCT"}) dados.ctrc.valores.remove(coluna); // which come of it
    return Origem(dados.ctrc, {dados.notas, dados.composicao});
}

} // namespace

// ---- Issuing -------------------------------------------------------------------------------------------------------

bool TDMCTE::CTe_GerarXml(qint64 cod_ctrc, qint64 cod_filial)
{
    Cte.Conhecimentos.Clear();
    m_origemDoCTe.clear();
    m_ctrc = LinhaDoDocumento::DoCTe(cod_ctrc, cod_filial);
    m_compartilhada = Compartilhada(cod_filial);
    const Linha parametros = LeParametrosCTRC();
    std::optional<TransactionGuard> soNosso(Dados->IB_Frelvano);
    const Linha situacao = m_ctrc.trava();
    Linha ctrc = LeCTRC(cod_ctrc, cod_filial);
    const QString chave = ctrc.texto("CTRC_CHAVE_ACESSO");
    CTe_LerDesfecho(chave);
    if (CarregaOPrimeiro(Cte.Conhecimentos, {Arquivos::CTeTransmitido(chave, m_compartilhada)})) return true;

    if (!DefineAmbiente(Cte, parametros.texto("HAMBIENTE_CTE"))) {
        soNosso.reset();
        Message::warning(
            "Não foi definido o ambiente do CT-e:\nHomologação ou Produção.\nVerifique as configurações do CTRC.");
        return false;
    }
    ExigeCertificado(Cte, parametros);
    // The hour is that of the typing, perhaps by a colleague's clock that is ahead of this one.
    const QDateTime emissao = ctrc["CTRC_DATA_EMISSAO"].toDateTime(), agora = Clock::now();
    if (chave.isEmpty() && emissao.date() == agora.date() && emissao > agora) {
        m_ctrc.altera({{"HORA_EMISSAO", agora.time()}});
        ctrc = LeCTRC(cod_ctrc, cod_filial);
    }
    // What travels on security paper is sent afterwards just as it was printed.
    const bool noPapel = EmitidoEm(TdfeTipoEmissao::teFSDA, chave);
    const TdfeTipoEmissao emissaoDeHoje = FormaDeEmissao(parametros.texto("TIPO_EMISSAO"), ctrc.texto("TRANS_END_UF"));
    const DadosDoCTe dados = LeDadosDoCTe(ctrc);
    if (!CTe_Escrever(dados, noPapel ? TdfeTipoEmissao::teFSDA : emissaoDeHoje, TemProtocolo(situacao))) return false;
    cte::Conhecimento &documento = Cte.Conhecimentos[0];
    documento.Assinar();
    m_ctrc.poeChave(situacao, documento.NumID(), {{"CCT", documento.CTe.ide.cCT}});
    soNosso->commit();
    m_origemDoCTe = Origem(dados);
    return true;
}

// The bill's key is all that other stations know of a sending. It gives way to another (contingency, another month)
// only after the authority was asked for it.
bool TDMCTE::CTe_Escrever(const DadosDoCTe &dados, TdfeTipoEmissao emissao, bool autorizado)
{
    const QString chave = dados.ctrc.texto("CTRC_CHAVE_ACESSO");
    Cte.Configuracoes.WebServices.setUF(dados.ctrc.texto("TRANS_END_UF")); // it may be another branch's
    if (!autorizado || chave.isEmpty()) {
        Cte.Configuracoes.Geral.FormaEmissao = emissao;
        cte::Conhecimento &novo = Cte.Conhecimentos.Add();
        CTe_Montar(novo.CTe, dados, emissao);
        if (!Arquivos::EhChave(chave) || (novo.GerarXML(), novo.NumID() == chave)) return true;
        const Paradeiro anterior = ProcuraChave(Cte, chave);
        if (!anterior.recebida && anterior.duvida.isEmpty()) return true;
        if (!anterior.recebida && !Cte.Desistiu() && Cte.EnviarNaDuvida(novo, chave)) return true;
        Cte.Conhecimentos.Clear();
        if (!anterior.recebida) return false;
    }
    Cte.Configuracoes.Geral.FormaEmissao = Cte.EmissaoDe(chave); // to another authority it would be a new document
    CTe_Montar(Cte.Conhecimentos.Add().CTe, dados, Cte.EmissaoDe(chave));
    ExigeChave(Cte, chave);
    return true;
}

void TDMCTE::CTe_ValidarXml()
try {
    ExigeSchemas(Cte);
    if (!m_origemDoCTe.isEmpty())
        if (const QString falta = FaltaNoCTe(Cte.Conhecimentos[0].CTe); !falta.isEmpty()) throw EBrCTeException(falta);
    Cte.Conhecimentos.Validar();
} catch (...) {
    m_ctrc.libera();
    throw;
}

// The bill is locked while its text is under way, and written before anything is filed or shown: whatever stops the
// program later, it knows its protocol.
bool TDMCTE::CTe_Transmitir(qint64 cod_ctrc, qint64 cod_filial)
try {
    if (Cte.Conhecimentos.Count() == 0) return false;
    cte::Conhecimento &documento = Cte.Conhecimentos[0];
    if (documento.CTe.ide.nCT != cod_ctrc) throw std::logic_error("the CT-e at hand is another bill's");
    TransactionGuard soNosso(Dados->IB_Frelvano);
    const bool autorizado = TemProtocolo(m_ctrc.trava());
    if (!documento.Definitivo() && !m_origemDoCTe.isEmpty()
        && m_origemDoCTe != Origem(LeDadosDoCTe(LeCTRC(cod_ctrc, cod_filial))))
        throw EBrCTeException(
            QStringLiteral("O CTRC %1 acaba de ser alterado por outro usuário.\nConfira-o e transmita de novo.")
                .arg(cod_ctrc));
    try {
        if (!EnviaDocumento(Cte, autorizado)) return false;
    } catch (const EBrDFeException &recusa) {
        if (!cStatRejeitado(documento.cStat())) throw;
        throw EBrCTeException(recusa.message().trimmed()
                              + "\n\nSe o erro está num cadastro, corrija-o; depois edite o CTRC e salve-o.");
    }
    CTe_Gravar_Resposta(m_ctrc);
    soNosso.commit();
    CTe_MoverXmlTransmitido();
    CTe_ExigeNaoDenegado();
    Cte.SemDesfazer(QStringLiteral("O CT-e %1 foi autorizado, mas não foi impresso.").arg(cod_ctrc),
                    [&] { return documento.Imprimir(), true; });
    return true;
} catch (...) {
    // Goods that can't wait for the authority travel with this key.
    LiberaLinha(Cte, m_ctrc, Cte.Conhecimentos[0].CTe.ide.tpEmis == TdfeTipoEmissao::teFSDA);
    throw;
}

// With the key again: what the authority has may be an earlier sending. A denied number is spent for good, and its bill
// carries no goods.
void TDMCTE::CTe_Gravar_Resposta(const LinhaDoDocumento &ctrc) const
{
    const cte::Conhecimento &documento = Cte.Conhecimentos[0];
    QVariantMap valores{{"PROTOCOLO_TRANSMISSAO", documento.protocolo().nProt}, {"DATA_IMPRESSAO", Clock::today()}};
    if (Denegado(documento)) {
        valores = Cancelado(ctrc, Clock::today(), documento.Msg());
        valores["RECUSA_SEFAZ"] = "D";
    }
    valores.insert({{"CHAVE_ACESSO", documento.NumID()}, {"CCT", documento.CTe.ide.cCT}});
    ctrc.altera(valores);
}

void TDMCTE::CTe_ExigeNaoDenegado() const
{
    const cte::Conhecimento &documento = Cte.Conhecimentos[0];
    if (!Denegado(documento)) return;
    throw EBrCTeException(QStringLiteral("A SEFAZ negou o uso do CT-e %1, e a mercadoria não pode viajar com ele.\n"
                                         "Resolva a irregularidade e emita outro CTRC.\n\n%2")
                              .arg(documento.CTe.ide.nCT)
                              .arg(documento.Msg()));
}

bool TDMCTE::CTe_PodeAlterar(const QString &chave) { return PodeAlterar(Cte, chave, "CT-e", "CTRC"); }

bool TDMCTE::CTe_Consulta_Protocolo(qint64 cod_ctrc, qint64 cod_filial)
{
    const LinhaDoDocumento ctrc = LinhaDoDocumento::DoCTe(cod_ctrc, cod_filial);
    const auto refaz = [&] {
        return TemProtocolo(ctrc.le("PROTOCOLO_TRANSMISSAO")) && CTe_GerarXml(cod_ctrc, cod_filial);
    };
    if (!CarregarXml(cod_ctrc, cod_filial) && !refaz()) {
        Message::warning("O arquivo XML do CT-e não foi encontrado.\nUse \"Transmitir\" para recuperá-lo.");
        return false;
    }
    if (!ConsultaAutorizacao(Cte)) return false;
    if (Denegado(Cte.Conhecimentos[0])) CTe_Gravar_Resposta(ctrc);
    else if (const QString &protocolo = Cte.WebServices.Consulta.Retorno.protDFe.nProt; !protocolo.isEmpty()) {
        QVariantMap valores{{"PROTOCOLO_TRANSMISSAO", protocolo}};
        if (const TRetEventoDFe *cancelamento = EventoRegistrado(Cte, TdfeTpEvento::teCancelamento))
            valores.insert(Cancelamento(*cancelamento, ctrc));
        ctrc.altera(valores);
    }
    CTe_MoverXmlTransmitido();
    CTe_ExigeNaoDenegado();
    return true;
}

QString TDMCTE::CTe_ChecarProtocoloXML(const QString &Arquivo)
{
    if (!CarregaOPrimeiro(Cte.Conhecimentos, {Arquivo})) return {};
    ExigeCertificado(Cte);
    Cte.Consultar(); // saves the document once it has its protocol
    return Cte.WebServices.Consulta.Protocolo;
}

// ---- Files ---------------------------------------------------------------------------------------------------------

// Called again after a cancellation: the PDF says so, too.
void TDMCTE::CTe_MoverXmlTransmitido()
{
    cte::Conhecimento &documento = Cte.Conhecimentos[0];
    const QString chave = documento.NumID(), pasta = Arquivos::PastaTransmitidos(chave);
    CTe_LerDesfecho(chave);
    const QString doCTe = QStringLiteral(" do CT-e %1 ").arg(documento.CTe.ide.nCT);
    if (!ArquivaAutorizado(Cte, pasta, Arquivos::CTe(Arquivos::PastaGerados(), chave))) return;
    ImpressaoCte.setPathPDF(pasta);
    const bool comPdf =
        Cte.SemDesfazer("O PDF" + doCTe + "não foi gravado.", [&] { return documento.ImprimirPDF(), true; });

    if (m_compartilhada.isEmpty()) return;
    const auto compartilha = [&] {
        if (!QDir(m_compartilhada).exists())
            throw EBrCTeException(QStringLiteral("A pasta %1 não existe").arg(m_compartilhada));
        Arquivos::Copia(documento.NomeArq, Arquivos::CTe(m_compartilhada, chave));
        if (comPdf) Arquivos::Copia(ImpressaoCte.ArquivoPDF(), Arquivos::CTe(m_compartilhada, chave, "pdf"));
        return true;
    };
    // A batch would wait at each CT-e for as long as the folder is away.
    const QString aviso = "O arquivo" + doCTe
                          + "não foi copiado para a pasta compartilhada.\nQuando ela voltar, use \"Verificar\" em "
                            "Transporte, CTRC, Ações em Lote,\npara este CT-e e os seguintes.";
    try {
        m_semCompartilhada = m_semCompartilhada ? !compartilha() : !Cte.SemDesfazer(aviso, compartilha);
    } catch (const std::exception &) { // as was said
    }
}

bool TDMCTE::CarregarXml(qint64 cod_ctrc, qint64 cod_filial, bool Complementar)
{
    const QString chave = ChaveDoCTe(LeCTRC(cod_ctrc, cod_filial), Complementar);
    const bool autorizado = CTe_LerDesfecho(chave);
    m_compartilhada = Compartilhada(cod_filial);
    if (!CarregaOPrimeiro(Cte.Conhecimentos, {Arquivos::CTeTransmitido(chave, m_compartilhada),
                                              Arquivos::CTe(Arquivos::PastaGerados(), chave)}))
        return false;
    if (!autorizado || Cte.Conhecimentos[0].Definitivo()) return true;
    Cte.Conhecimentos.Clear(); // it was only signed here, and authorised at another station, maybe after a correction
    return false;
}

// A file knows only how its document was authorised. What is printed of it has to say that it was cancelled since.
// Whether the bill knows its protocol.
bool TDMCTE::CTe_LerDesfecho(const QString &chave)
{
    const Linha ctrc = LeLinha("select PROTOCOLO_TRANSMISSAO, PROTOCOLO_CANCELAMENTO from CTRC "
                               "where CHAVE_ACESSO = :chave",
                               {{"chave", chave}});
    ImpressaoCte.Protocolo = ctrc ? ctrc.texto("PROTOCOLO_CANCELAMENTO").trimmed() : QString();
    ImpressaoCte.Cancelada = !ImpressaoCte.Protocolo.isEmpty();
    return ctrc && TemProtocolo(ctrc);
}

bool TDMCTE::CTe_CopiarXml(qint64 cod_ctrc, qint64 cod_filial)
{
    if (!CarregarXml(cod_ctrc, cod_filial)) {
        Message::warning("O arquivo XML não foi encontrado");
        return false;
    }
    const QString origem = Cte.Conhecimentos[0].NomeArq;
    if (origem.startsWith(Arquivos::PastaGerados()))
        Message::warning("Existe um arquivo XML referente à chave de acesso informada\n"
                         "que está na pasta GERADOS e talvez não tenha sido autorizado pela Receita.");
    const QString destino = FileDialog::save("Salvar o XML", QFileInfo(origem).fileName(), "Arquivos XML (*.xml)");
    if (destino.isEmpty()) return false;
    if (QFile::exists(destino)) {
        Message::warning(QStringLiteral("O arquivo %1 já existe e não foi substituído").arg(destino));
        return false;
    }
    Arquivos::Copia(origem, destino);
    return true;
}

void TDMCTE::CTe_ApagarXml(const QString &chaveCte)
{
    if (!Arquivos::EhChave(chaveCte)) return;
    for (const QString &pasta : {Arquivos::PastaGerados(), Arquivos::PastaTransmitidos(chaveCte)})
        for (const char *tipo : {"xml", "pdf"}) QFile::remove(Arquivos::CTe(pasta, chaveCte, tipo));
}
