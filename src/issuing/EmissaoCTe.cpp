// From the bill to the authorised CT-e in its folder.
#include "issuing/DMCTE.h"

#include "app/DataModulo.h"
#include "app/Filial.h"
#include "base/clock.h"
#include "dfe/chave.h"
#include "dfe/emissao/envios.h"
#include "issuing/Arquivos.h"
#include "issuing/CancelamentoEnviado.h"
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
    return {{"CANCELADO", "T"}, {"DATA_CANCELADO", desde},
            {"COD_USUARIO_CANCELADO", Dados->qrUsuario.value("COD_USUARIO")}, {"MOTIVO_CANCELADO", motivo}};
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

// The file is on another computer. Sent again it comes here, but for a cancelled one, of which the row is enough.
bool CanceladoPelaChave(cte::TBrCTe &Cte, const QString &chave)
{
    if (Arquivos::EhChave(chave) && ProcuraChave(Cte, chave).recebida
        && cStatCancelado(Cte.WebServices.Consulta.cStat))
        return true;
    Message::warning(QString("O arquivo xml do Cte não foi encontrado")
                     + (chave.isEmpty() ? "\nTalvez este CTe ainda não tenha sido transmitido"
                                        : "\nUse \"Transmitir\" para recuperá-lo."));
    return false;
}

// The authority keeps it, and nobody may travel with it: a party is barred from issuing or from being served.
bool Denegado(const cte::Conhecimento &documento) { return documento.Processado() && !documento.Confirmado(); }

bool TemProtocolo(const Linha &ctrc) { return !ctrc.texto("PROTOCOLO_TRANSMISSAO").trimmed().isEmpty(); }

// What a bill that was typed a while ago has to say otherwise by now, though it may be on an invoice already.
QVariantMap Acertos(const Linha &ctrc)
{
    QVariantMap valores;
    // The hour is that of the typing, perhaps by a colleague's clock that is ahead of this one or in another time zone.
    const QDateTime emissao = ctrc["CTRC_DATA_EMISSAO"].toDateTime(), agora = Clock::now();
    if (emissao.date() == agora.date() && emissao > agora) valores["HORA_EMISSAO"] = agora.time();
    // A replacement may be older than its annulment's key.
    if (ctrc.texto("CTRC_TIPO_CTRC") == u"SUBSTITUIÇÃO" && ctrc.texto("CHAVE_ANULACAO").trimmed().isEmpty())
        if (const Linha anulacao = LeLinha(
                "select A.CHAVE_ACESSO from CTRC C join CTRC A on A.COD_FILIAL = C.COD_FILIAL "
                "and A.CODIGO = CTRC_ANULADO_POR(C.ANULAR_COD, C.COD_FILIAL) and A.TIPO_CTRC = 'ANULAÇÃO' "
                "where C.CODIGO = :ctrc and C.COD_FILIAL = :filial",
                {{"ctrc", ctrc["CTRC_CODIGO"]}, {"filial", ctrc["CTRC_FILIAL"]}}))
            valores["CHAVE_ANULACAO"] = anulacao["CHAVE_ACESSO"];
    return valores;
}

QVariantList Origem(const DadosDoCTe &dados) { return Origem(dados.ctrc, {dados.notas, dados.composicao}); }

// An authorised text that got lost: only the very same text gets its protocol back.
void Reconstitui(cte::Conhecimento &documento, const DadosDoCTe &dados, TdfeTipoEmissao emissao)
{
    const Linha &ctrc = dados.ctrc;
    CTe_Montar(documento.CTe, dados, emissao);
    documento.GerarXML();
    const QString chave = ctrc.texto("CTRC_CHAVE_ACESSO");
    if (documento.NumID() == chave) return;
    throw EBrCTeException(
        QStringLiteral("O CTRC %1 já foi autorizado com a chave\n%2\ne o seu arquivo não está neste computador.")
            .arg(ctrc.texto("CTRC_CODIGO"), chave));
}

// Older versions didn't keep with the bill that its CT-e named the accountant: the authority's protocol tells.
void LembraContabilidade(cte::TBrCTe &Cte, Linha &ctrc)
{
    cte::Conhecimento &documento = Cte.Conhecimentos[0];
    auto &autorizados = documento.CTe.autXML;
    if (!autorizados.empty()) return;
    const QString contador = Dados->IB_Frelvano.value(
        "select coalesce(nullif(CNPJ, ''), CPF) from CONTABILIDADE "
        "where COD_CONTABILIDADE = CONTABILIDADE_EM(:filial, :dia)",
        {{"filial", ctrc["CTRC_FILIAL"]}, {"dia", ctrc.data("CTRC_DATA_EMISSAO")}}).toString();
    if (SoNumeros(contador).isEmpty() || !ProcuraChave(Cte, documento.NumID()).recebida) return;
    const TProtDFe protocolo = Cte.WebServices.Consulta.Retorno.protDFe;
    if (documento.Confere(protocolo)) return;
    autorizados.New().CNPJCPF = contador;
    documento.Assinar();
    if (documento.Confere(protocolo)) return void(ctrc.valores["CONTABILIDADE_CNPJ"] = contador);
    autorizados.clear();
    documento.Assinar();
}

// While one authority was away, the one that stands in for it authorised the bill. The first may have done so, too, and
// tells now that it answers again: no bill has that key, but its tax would be due.
void CancelaRepetidos(cte::TBrCTe &este)
{
    static QSet<QString> ficam; // who doesn't want it cancelled isn't asked again at each bill
    const QString todas(44, u'?'); // whatever was sent from here and never answered
    for (const TEnvioSemResposta &envio :
         TEnvioSemResposta::doNumero(este, este.Configuracoes.WebServices.Ambiente, todas)) {
        const QString chave = envio.chave();
        if (ficam.contains(chave)) continue;
        // Of two branches with one CNPJ each may have the number, in a series of its own.
        const Linha ctrc = LeLinha("select C.CODIGO from CTRC C join FILIAL F on F.COD_FILIAL = C.COD_FILIAL "
                                   "where F.CNPJ = :emitente and C.CODIGO = :numero and C.PROTOCOLO_TRANSMISSAO > '' "
                                   "and not exists (select 1 from CTRC where CHAVE_ACESSO = :chave)",
                                   {{"emitente", DocumentoEmitenteDaChave(chave)},
                                    {"numero", NumeroDaChave(chave)},
                                    {"chave", chave}});
        if (!ctrc) continue;
        TDMCTE outro; // the CT-e at hand stays
        const Paradeiro paradeiro = ProcuraChave(outro.Cte, chave);
        if (!paradeiro.duvida.isEmpty() || (!paradeiro.recebida && envio.podeEstarNaFila())) continue;
        if (paradeiro.recebida && cStatConfirmado(outro.Cte.WebServices.Consulta.cStat)) {
            const QString repetido =
                QStringLiteral("O CT-e %1 foi autorizado duas vezes. O que não vale tem a chave\n%2")
                    .arg(ctrc.texto("CODIGO"), chave);
            if (!Message::confirm(repetido + "\n\nDeseja cancelá-lo? O do CTRC continua valendo.")) {
                ficam << chave;
                continue;
            }
            const bool cancelado = outro.Cte.SemDesfazer(repetido, [&] {
                outro.Cte.Conhecimentos.Add().LerXML(envio.texto());
                cte::TInfEvento &evento = outro.Cte.EventoCTe.Evento.emplace_back().InfEvento;
                evento.tpEvento = TdfeTpEvento::teCancelamento;
                evento.dhEvento = Clock::now();
                evento.detEvento.xJust = "AUTORIZADO DUAS VEZES, COM OUTRA CHAVE";
                EnviaEvento(outro.Cte);
                return true;
            });
            if (!cancelado && !cStatRejeitado(outro.Cte.WebServices.EnvEvento.cStat)) continue;
        }
        envio.esquecer();
    }
}

} // namespace

bool NuncaEmitiuCTe()
{
    return Dados->IB_Frelvano.value("select first 1 1 from CTRC where PROTOCOLO_TRANSMISSAO <> ''").isNull();
}

// ---- Issuing -------------------------------------------------------------------------------------------------------

bool TDMCTE::CTe_GerarXml(qint64 cod_ctrc, qint64 cod_filial)
{
    Cte.Conhecimentos.Clear();
    m_origemDoCTe.clear();
    m_ctrc = LinhaDoDocumento::DoCTe(cod_ctrc, cod_filial);
    const Linha parametros = LeParametrosCTRC();
    m_compartilhada = Compartilhada(cod_filial);
    std::optional<TransactionGuard> soNosso(Dados->IB_Frelvano);
    const Linha situacao = m_ctrc.trava();
    const bool temProtocolo = TemProtocolo(situacao);
    Linha ctrc = LeCTRC(cod_ctrc, cod_filial);
    const QString chave = ctrc.texto("CTRC_CHAVE_ACESSO");
    const bool nuncaChegou = chave.isEmpty() || situacao.texto("RECUSA_SEFAZ") == u"R"; // else the text stays as it is
    if (const QVariantMap acertos = nuncaChegou ? Acertos(ctrc) : QVariantMap(); !acertos.isEmpty()) {
        m_ctrc.altera(acertos);
        ctrc = LeCTRC(cod_ctrc, cod_filial);
    }
    CTe_LerDesfecho(chave);
    if (CarregaOPrimeiro(Cte.Conhecimentos,
                         {Arquivos::CTeTransmitido(chave, temProtocolo ? m_compartilhada : QString())}))
        return true;

    if (!DefineAmbiente(Cte, parametros.texto("HAMBIENTE_CTE"))) {
        soNosso.reset();
        Message::warning(
            "Não foi definido o Hambiente do CTe\nHomologação ou Produção\nVerifique as configurações do CTRC");
        return false;
    }
    ExigeCertificado(Cte, parametros);
    // What travels on security paper is sent afterwards just as it was printed.
    const bool noPapel = EmitidoEm(TdfeTipoEmissao::teFSDA, chave);
    const TdfeTipoEmissao emissao = noPapel
                                        ? TdfeTipoEmissao::teFSDA
                                        : FormaDeEmissao(parametros.texto("TIPO_EMISSAO"), ctrc.texto("TRANS_END_UF"));
    DadosDoCTe dados = LeDadosDoCTe(ctrc);
    if (!CTe_Escrever(dados, emissao, temProtocolo)) return false;
    cte::Conhecimento &documento = Cte.Conhecimentos[0];
    documento.Assinar();
    if (documento.NumID() == chave) LembraContabilidade(Cte, dados.ctrc);
    // With the accountant whom it was written for, though the text leaves out one who is a party: it is compared with
    // the row, and written again from it.
    m_ctrc.poeChave(situacao, documento.NumID(),
                    {{"CCT", documento.CTe.ide.cCT}, {"CTE_CONTABILIDADE", dados.ctrc["CONTABILIDADE_CNPJ"]}});
    soNosso->commit();
    dados.ctrc.valores["CTRC_CHAVE_ACESSO"] = documento.NumID();
    dados.ctrc.valores["CTRC_CCT"] = documento.CTe.ide.cCT;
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
    Reconstitui(Cte.Conhecimentos.Add(), dados, Cte.EmissaoDe(chave));
    return true;
}

void TDMCTE::CTe_ValidarXml()
try {
    ExigeSchemas(Cte);
    if (!m_origemDoCTe.isEmpty()) {
        const cte::Conhecimento &documento = Cte.Conhecimentos[0];
        const Linha ctrc{m_origemDoCTe.first().toMap()};
        // Who has issued without one for years isn't stopped while a lorry waits.
        const QString semRegime = Frases({{ctrc.texto("TRANS_TIPO_REGIME").isEmpty() && NuncaEmitiuCTe(),
                                           "Informe o regime de tributação da empresa, em Ferramentas, Parâmetros."}});
        const QString impedimentos = QStringList{semRegime, ImpedimentosDoCTe(documento.CTe, Clock::now()),
                                                 ImpedimentosDoReferido(documento.CTe, Clock::today())}
                                         .join(u'\n').trimmed();
        if (!impedimentos.isEmpty() && !TalvezRecebido(Cte, documento, m_ctrc)) throw EBrCTeException(impedimentos);
    }
    Cte.Conhecimentos.Validar();
} catch (...) {
    m_ctrc.libera(Envio::Nada);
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
    if (m_ctrc.podeTerSaido()) BuscaAutorizacao(Cte, autorizado);
    try {
        if (!EnviaDocumento(Cte, "Informe em Parâmetros, CTRC, o \"Número do último\" que foi emitido ou inutilizado.\n"
                                 "Depois exclua este CTRC e digite-o de novo.\n"
                                 "Se o que foi emitido é desta mesma carga, cancele-o antes em ADM, Rotinas do "
                                 "Programador, \"Pelo XML\"."))
            return false;
    } catch (const EBrDFeException &recusa) {
        if (documento.CTe.ide.tpEmis == TdfeTipoEmissao::teFSDA && !documento.Processado())
            throw EBrCTeException(recusa.message() + SegueNoPapel(Cte, "CTRC"));
        if (!Denegado(documento)) throw;
    }
    if (!documento.Processado()) throw EBrCTeException(documento.Msg());
    CTe_Gravar_Resposta(m_ctrc);
    soNosso.commit();
    CTe_MoverXmlTransmitido();
    CTe_ExigeNaoDenegado();
    Cte.SemDesfazer(QStringLiteral("O CT-e %1 foi autorizado, mas não foi impresso.").arg(cod_ctrc), [&] {
        if (autorizado && CancelamentoEnviado(cod_ctrc, cod_filial).espera())
            throw EBrCTeException(CancelamentoEnviado::aviso(QString::number(cod_ctrc)));
        return documento.Imprimir(), true;
    });
    if (documento.CTe.ide.tpEmis == TdfeTipoEmissao::teNormal) CancelaRepetidos(Cte);
    // Unlike the authority that stands in, this one never says that the contingency is over.
    if (!autorizado && documento.CTe.ide.tpEmis == TdfeTipoEmissao::teFSDA
        && LeParametrosCTRC().texto("TIPO_EMISSAO") == u"teFSDA" && !std::exchange(m_lembrouDoNormal, true))
        Message::information("A SEFAZ já responde: escolha o Tipo de emissão Normal em Parâmetros, CTRC, CT-e.");
    return true;
} catch (...) {
    const Envio envio = ResultadoDoEnvio(Cte);
    // Goods that can't wait for the authority travel with this key.
    const bool noPapel = Cte.Conhecimentos[0].CTe.ide.tpEmis == TdfeTipoEmissao::teFSDA;
    if (envio == Envio::Rejeitado || !noPapel) m_ctrc.libera(envio);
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
    throw EBrCTeException(
        QStringLiteral("A SEFAZ negou o uso do CT-e %1, e a mercadoria não pode viajar com ele.\n"
                       "O número não pode mais ser usado, e o CTRC fica cancelado; se já foi faturado, tire-o da "
                       "duplicata e cancele-o.\nResolva a irregularidade e emita outro CTRC.\n\n%2")
            .arg(documento.CTe.ide.nCT)
            .arg(documento.Msg()));
}

bool TDMCTE::CTe_PodeAlterar(const QString &chave) { return PodeAlterar(Cte, chave, "CT-e", "CTRC"); }

bool TDMCTE::CTe_Consulta_Protocolo(qint64 cod_ctrc, qint64 cod_filial)
{
    const bool comArquivo = CarregarXml(cod_ctrc, cod_filial);
    const bool achado = comArquivo ? (!Superado(Cte.Conhecimentos[0]) || CTe_GerarXml(cod_ctrc, cod_filial))
                                         && ConsultaAutorizacao(Cte, "CTe")
                                   : CanceladoPelaChave(Cte, ChaveDoCTe(LeCTRC(cod_ctrc, cod_filial), false));
    if (!achado) return false;
    const LinhaDoDocumento ctrc = LinhaDoDocumento::DoCTe(cod_ctrc, cod_filial);
    // What is known here needn't be told, or a month's batch would wait at each.
    const bool cancelado = cStatCancelado(Cte.WebServices.Consulta.cStat),
               soubeAgora = cancelado && ctrc.le("CANCELADO").texto("CANCELADO") != u"T";
    bool seguePorCancelar = false;
    if (comArquivo && Denegado(Cte.Conhecimentos[0])) CTe_Gravar_Resposta(ctrc);
    else if (const QString &protocolo = Cte.WebServices.Consulta.Retorno.protDFe.nProt; !protocolo.isEmpty()) {
        QVariantMap valores{{"PROTOCOLO_TRANSMISSAO", protocolo}};
        if (const TRetEventoDFe *cancelamento = EventoRegistrado(Cte, TdfeTpEvento::teCancelamento))
            valores.insert(Cancelamento(*cancelamento, ctrc));
        ctrc.altera(valores);
        const CancelamentoEnviado enviado(cod_ctrc, cod_filial);
        seguePorCancelar = !cancelado && enviado.espera();
        enviado.tira();
    }
    if (comArquivo) {
        CTe_MoverXmlTransmitido();
        CTe_ExigeNaoDenegado();
    }
    if (soubeAgora) Message::warning(QStringLiteral("O CT-e %1 está cancelado na SEFAZ").arg(cod_ctrc));
    if (seguePorCancelar)
        Message::warning(QStringLiteral("A SEFAZ não registrou o cancelamento do CTRC %1, e ele continua autorizado.\n"
                                        "Se não deve ser cobrado, cancele-o de novo").arg(cod_ctrc));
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

// Called again after an event: the PDF says so, too, and other stations need the event's file.
void TDMCTE::CTe_MoverXmlTransmitido()
{
    cte::Conhecimento &documento = Cte.Conhecimentos[0];
    const QString chave = documento.NumID(), pasta = Arquivos::PastaTransmitidos(chave);
    CTe_LerDesfecho(chave);
    const QString oCTe = QStringLiteral("O CT-e %1 foi %2, mas ").arg(documento.CTe.ide.nCT).arg(CTe_OQueHouve());
    if (!ArquivaAutorizado(Cte, pasta, Arquivos::CTe(Arquivos::PastaGerados(), chave))) return;
    ImpressaoCte.setPathPDF(pasta);
    const bool comPdf =
        Cte.SemDesfazer(oCTe + "o seu PDF não foi gravado.", [&] { return documento.ImprimirPDF(), true; });

    if (m_compartilhada.isEmpty()) return;
    const auto compartilha = [&] {
        if (!QDir(m_compartilhada).exists())
            throw EBrCTeException(QStringLiteral("A pasta %1 não existe").arg(m_compartilhada));
        const QString pdf = comPdf ? ImpressaoCte.ArquivoPDF() : QString();
        // The event first: it is new there, and what a colleague has put there may be his alone to replace.
        for (const QString &arquivo : {Arquivos::EventoDoCTe(m_eventoDoCTe, {}), documento.NomeArq, pdf})
            if (!arquivo.isEmpty())
                Arquivos::Copia(arquivo, Paths::real(m_compartilhada + QFileInfo(arquivo).fileName()));
        return true;
    };
    // A batch would wait at each CT-e for as long as the folder is away.
    const QString aviso = "não foi copiado para a pasta compartilhada.\nQuando ela voltar, use \"Verificar\" em "
                          "Transporte, CTRC, Ações em Lote,\npara este CT-e e os seguintes.";
    try {
        m_semCompartilhada = m_semCompartilhada ? !compartilha() : !Cte.SemDesfazer(oCTe + aviso, compartilha);
    } catch (const std::exception &) { // as was said
    }
}

bool TDMCTE::CarregarXml(qint64 cod_ctrc, qint64 cod_filial, bool Complementar)
{
    const QString chave = ChaveDoCTe(LeCTRC(cod_ctrc, cod_filial), Complementar);
    CTe_LerDesfecho(chave);
    m_compartilhada = Compartilhada(cod_filial);
    // What was only signed here may have been authorised at another station.
    return CarregaOPrimeiro(Cte.Conhecimentos, {Arquivos::CTeTransmitido(chave, m_compartilhada),
                                                Arquivos::CTe(Arquivos::PastaGerados(), chave)});
}

// A file knows only how its document was authorised. What is printed of it has to say what became of it since.
void TDMCTE::CTe_LerDesfecho(const QString &chave)
{
    const Linha ctrc = LeLinha("select PROTOCOLO_CANCELAMENTO, " + EventoQueVale("CTRC") + " as EVENTO, "
                                   // The replacement rather than the annulment before it.
                                   "(select first 1 A.CODIGO from CTRC A where A.CODIGO in "
                                   "(CTRC_ANULADO_POR(CTRC.CODIGO, CTRC.COD_FILIAL), "
                                   "CTRC_SUBSTITUTO(CTRC.CODIGO, CTRC.COD_FILIAL)) and A.COD_FILIAL = CTRC.COD_FILIAL "
                                   "and A.PROTOCOLO_TRANSMISSAO > '' order by A.TIPO_CTRC desc) as ANULADO_POR "
                                   "from CTRC where CHAVE_ACESSO = :chave",
                               {{"chave", chave}});
    ImpressaoCte.Protocolo = ctrc ? ctrc.texto("PROTOCOLO_CANCELAMENTO").trimmed() : QString();
    ImpressaoCte.Cancelada = !ImpressaoCte.Protocolo.isEmpty();
    ImpressaoCte.AnuladoPor = ctrc ? ctrc.texto("ANULADO_POR") : QString();
    m_eventoDoCTe = ctrc ? ctrc.texto("EVENTO") : QString();
    ImpressaoCte.Corrigido = !ImpressaoCte.Cancelada && !m_eventoDoCTe.isEmpty();
}

QString TDMCTE::CTe_OQueHouve() const
{
    if (Denegado(Cte.Conhecimentos[0])) return "denegado";
    return ImpressaoCte.Cancelada ? "cancelado" : m_eventoDoCTe.isEmpty() ? "autorizado" : "corrigido";
}

bool TDMCTE::CTe_CopiarXml(qint64 cod_ctrc, qint64 cod_filial)
{
    if (!CarregarXml(cod_ctrc, cod_filial)) {
        Message::warning("O arquivo xml não foi encontrado");
        return false;
    }
    const QString origem = Cte.Conhecimentos[0].NomeArq;
    if (origem.startsWith(Arquivos::PastaGerados()))
        Message::warning("Existe um arquivo Xml referente a Chave de Acesso informada\n"
                         "que esta na pasta Geradas e talvez não tenha sido autorizada pela Receita");
    const QString destino = FileDialog::save("Salvar o XML", QFileInfo(origem).fileName(), "Arquivos XML (*.xml)");
    if (destino.isEmpty()) return false;
    Arquivos::Copia(origem, destino);
    if (const QString evento = Arquivos::EventoDoCTe(m_eventoDoCTe, m_compartilhada); !evento.isEmpty()) {
        const QString aoLado = QFileInfo(evento).fileName();
        Arquivos::Copia(evento, QFileInfo(destino).path() + u'/' + aoLado);
        Message::information(QStringLiteral("Este CT-e foi %1 depois de autorizado.\nQuem recebe o seu XML precisa "
                                            "também deste, salvo na mesma pasta:\n%2")
                                 .arg(CTe_OQueHouve(), aoLado));
    }
    return true;
}

void TDMCTE::CTe_ApagarXml(const QString &chaveCte)
{
    if (!Arquivos::EhChave(chaveCte)) return;
    for (const QString &pasta : {Arquivos::PastaGerados(), Arquivos::PastaTransmitidos(chaveCte)})
        for (const char *tipo : {"xml", "pdf"}) QFile::remove(Arquivos::CTe(pasta, chaveCte, tipo));
}
