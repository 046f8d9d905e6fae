// From the manifest to the authorised MDF-e in its folder.
#include "issuing/DMCTE.h"

#include "app/DataModulo.h"
#include "app/Registros.h"
#include "base/clock.h"
#include "issuing/Arquivos.h"
#include "issuing/CancelamentoEnviado.h"
#include "issuing/Comum.h"
#include "issuing/Conferencia.h"
#include "issuing/Montagem.h"

namespace {

QVariantList Origem(DadosDoMDFe dados)
{
    dados.manifesto.valores.remove("CHAVE_ACESSO"); // which comes of it
    return Origem(dados.manifesto, {dados.ctrcs, dados.percurso, dados.fretes});
}

// So many at a time; the other branches compare row by row.
void DeclaraCTes(const QStringList &ctes, QVariantMap manifesto)
{
    const qsizetype juntos = Registros::TabelaExportada("MANIFESTO_CTE") ? 1 : 20;
    const QString insere = "insert into MANIFESTO_CTE (COD_MANIFESTO, COD_FILIAL, MODELO, CHAVE_CTE) ";
    QStringList cada;
    for (qsizetype i = 0; i < juntos; ++i)
        cada << QStringLiteral("select cast(:cte%1 as varchar(60)) as CTE from RDB$DATABASE").arg(i);
    const QString sql = juntos == 1 ? insere + "values (:numero, :filial, :modelo, :cte0)"
                                    : insere + "select cast(:numero as integer), cast(:filial as integer), "
                                               "cast(:modelo as integer), CTE from (" + cada.join(" union ") + ')';
    for (qsizetype de = 0; de < ctes.size(); de += juntos) {
        for (qsizetype i = 0; i < juntos; ++i)
            manifesto["cte" + QString::number(i)] = ctes[std::min(de + i, ctes.size() - 1)]; // the last one again
        Dados->script.execute(sql, manifesto);
    }
}

// Empty when all the bills on board are valid.
QString CargaSemValor(const std::vector<Linha> &ctrcs)
{
    for (const Linha &ctrc : ctrcs) {
        if (ctrc.texto("CANCELADO") == u"T") {
            QStringList faltam = ctrc.texto("DIGITADO_DE_NOVO").split(", ", Qt::SkipEmptyParts);
            for (const Linha &outro : ctrcs) faltam.removeAll(outro.texto("CODIGO"));
            return "O CTRC " + ctrc.texto("CODIGO") + " foi cancelado.\nTire-o do manifesto"
                   + (faltam.isEmpty() ? QString() : ", e inclua o CTRC " + faltam.join(" e o CTRC ")
                                                         + ", agora com a mercadoria dele") + '.';
        }
        if (const QString por = ctrc.texto("ANULADO_POR"); !por.isEmpty())
            return "O CTRC " + ctrc.texto("CODIGO") + " foi anulado ou substituído pelo CTRC " + por +
                   ".\nTire-o do manifesto.";
        if (ctrc.numero("CANCELAMENTO_SEM_RESPOSTA") != 0) return CancelamentoEnviado::aviso(ctrc.texto("CODIGO"));
    }
    return {};
}

// With what its rows don't say. Throws when a bill on board is no longer valid.
void CompletaDados(mdfe::TBrMDFe &MDFe, DadosDoMDFe &dados, const Linha &antes)
{
    const QString chave = dados.manifesto.texto("CHAVE_ACESSO"), semValor = CargaSemValor(dados.ctrcs);
    // A sending that has arrived is written again as it was, to get its protocol, whatever became of its bills. Its day
    // is that of the trip, unless that was still to come: then only the authority knows, which may be out of reach.
    const bool saiuNoDia = antes && dados.manifesto.data("DATA_VIAGEM") <= antes.data("DATA_CADASTRO");
    if (Arquivos::EhChave(chave) && !(saiuNoDia && semValor.isEmpty()) && ProcuraChave(MDFe, chave).recebida)
        dados.recebido = RecebidoEm(MDFe.WebServices.Consulta.Retorno.XMLprotDFe).date();
    else if (!semValor.isEmpty())
        throw EBrMDFeException(semValor);
    if (dados.lotacao && dados.NCM.isEmpty()) {
        dados.NCM = TDMCTE::NFe_NcmDoCtrc(dados.lotacao.numero("CODIGO"), dados.lotacao.numero("COD_FILIAL"));
        // The invoice's file may be only where the text was sent from.
        const QString enviado = antes ? antes.texto("MDFE_NCM") : QString();
        if (!enviado.isEmpty() && dados.NCM != enviado
            && (dados.recebido.isValid() || ProcuraChave(MDFe, chave).recebida))
            dados.NCM = enviado;
    }
    if (EmitidoEm(TdfeTipoEmissao::teContingencia, chave))
        dados.manifesto.valores["TIPO_EMISSAO"] = "CONTINGENCIA"; // its paper travels already
}

// An authorised text that got lost: only the very same one gets its protocol back.
void Reconstitui(mdfe::Manifesto &documento, const QString &chave)
{
    documento.GerarXML();
    if (documento.NumID() != chave)
        throw EBrMDFeException(QStringLiteral("O manifesto %1 já foi autorizado com a chave\n%2\ne o seu arquivo não "
                                              "está neste computador.").arg(documento.MDFe.Ide.nMDF).arg(chave));
}

// Others of the same lorry that may be authorised, though the answer never came.
QString SemResposta(const QString &chave)
{
    const QString numeros =
        LeLinha("select list(M.COD_MANIFESTO || iif(M.COD_FILIAL_CADASTRO = E.COD_FILIAL_CADASTRO, '', "
                "' da filial ' || M.COD_FILIAL_CADASTRO), ', ') as NUMEROS from MANIFESTO E "
                "join MANIFESTO M on M.PLACA_VEICULO1 = E.PLACA_VEICULO1 and M.MODELO = 58 "
                "where E.CHAVE_ACESSO = :chave and M.CHAVE_ACESSO <> E.CHAVE_ACESSO and " + EnviadoSemResposta("M"),
                {{"chave", chave}}).texto("NUMEROS");
    return numeros.isEmpty() ? numeros
                             : "Pode ser o manifesto " + numeros + ", que ficou sem resposta da SEFAZ.\n"
                               "Use \"Transmitir\" nele para buscá-la, e depois encerre-o.";
}

// Throws when that is why it was refused. The authority's words name the other one's key, and not what to do.
void ExplicaOutroEmViagem(const mdfe::Manifesto &documento, const QString &recusa)
{
    constexpr int outroEmViagem[] = {462, 611, 662, 686};
    if (std::ranges::count(outroEmViagem, documento.cStat()) == 0) return;
    // The authority counts hours: what becomes too old today may be too old already.
    QString daqui = ManifestosAbertos(documento.MDFe, Clock::today().addDays(1));
    if (daqui.isEmpty()) daqui = SemResposta(documento.NumID());
    throw EBrMDFeException(recusa + "\n\n" +
                           (daqui.isEmpty() ? "Esse MDF-e não está neste sistema: quem o emitiu tem de encerrá-lo.\n"
                                              "Se foi esta empresa, use Transporte, Manifesto, Ferramentas."
                                            : daqui));
}

bool EmContingencia(const mdfe::Manifesto &documento)
{
    return documento.MDFe.Ide.tpEmis == TdfeTipoEmissao::teContingencia;
}

} // namespace

// ---- Issuing -------------------------------------------------------------------------------------------------------

bool TDMCTE::MDFe_Gerar_XML(qint64 cod_manifesto, qint64 cod_filial)
{
    MDFe.Manifestos.Clear();
    TransactionGuard soNosso(Dados->IB_Frelvano);
    m_manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
    const Linha situacao = m_manifesto.trava();
    m_origemDoMDFe.clear();
    DadosDoMDFe dados = LeDadosDoMDFe(cod_manifesto, cod_filial);
    const QVariantList origem = Origem(dados);
    const QString chave = dados.manifesto.texto("CHAVE_ACESSO");
    MDFe_LerDesfecho(chave);
    if (CarregaOPrimeiro(MDFe.Manifestos, {Arquivos::MDFeTransmitido(chave)})) return true;
    if (!DefineAmbiente(MDFe, LeLinha("select first 1 HAMBIENTE from PARAMETROS_MANIFESTO").texto("HAMBIENTE"))) {
        Message::warning(
            "Não foi definido o Hambiente\nHomologação ou Produção\nVerifique as configurações do Manifesto");
        return false;
    }
    ExigeCertificado(MDFe);
    const Linha antes = chave.isEmpty() ? Linha() : m_manifesto.le("PROTOCOLO_TRANSMISSAO, DATA_CADASTRO, MDFE_NCM");
    CompletaDados(MDFe, dados, antes);
    MDFe.Configuracoes.WebServices.setUF(dados.manifesto.texto("TRANS_END_UF")); // it may be another branch's
    const auto escreve = [&]() -> mdfe::Manifesto & {
        MDFe.Manifestos.Clear();
        mdfe::Manifesto &escrito = MDFe.Manifestos.Add();
        MDFe_Montar(escrito.MDFe, dados);
        return escrito;
    };
    mdfe::Manifesto &documento = escreve();
    if (antes && !antes.texto("PROTOCOLO_TRANSMISSAO").isEmpty()) Reconstitui(documento, chave);
    documento.Assinar();
    // The key is all that other stations know of a sending: one that has arrived stays, and another text is refused.
    if (documento.NumID() != chave && Arquivos::EhChave(chave)) {
        const Paradeiro anterior = ProcuraChave(MDFe, chave);
        if (anterior.recebida && EmContingencia(documento) && !EmitidoEm(TdfeTipoEmissao::teContingencia, chave)) {
            dados.manifesto.valores["TIPO_EMISSAO"] = "NORMAL"; // as it was sent, it gets its protocol
            escreve().Assinar();
        }
        if (anterior.recebida) return true;
        if (!anterior.duvida.isEmpty() && (MDFe.Desistiu() || !MDFe.EnviarNaDuvida(documento, chave))) {
            MDFe.Manifestos.Clear();
            return false;
        }
    }
    const QString &NCM = documento.MDFe.prodPred.NCM;
    m_manifesto.poeChave(situacao, documento.NumID(),
                         NCM.isEmpty() ? QVariantMap() : QVariantMap{{"MDFE_NCM", NCM}});
    m_origemDoMDFe = origem;
    soNosso.commit();
    return true;
}

bool TDMCTE::MDFe_ValidarXml()
try {
    ExigeSchemas(MDFe);
    for (const auto &documento : MDFe.Manifestos) {
        if (documento->Definitivo()) continue;
        const QString impedimentos = ImpedimentosDoMDFe(documento->MDFe);
        const QString abertos = ManifestosAbertos(documento->MDFe, Clock::today());
        const QString duvidas =
            QStringList{AmbientesDiferentes(documento->MDFe), DuvidasDoMDFe(documento->MDFe), abertos}
                .join(u'\n').trimmed();
        if (impedimentos.isEmpty() && duvidas.isEmpty()) continue;
        if (TalvezRecebido(MDFe, *documento, m_manifesto)) continue;
        if (!impedimentos.isEmpty()) throw EBrMDFeException(impedimentos);
        // Without internet the other one can't be closed, and the lorry would wait.
        const QString semSefaz = abertos.isEmpty() || !EmContingencia(*documento)
                                     ? QString()
                                     : "\n\nSe a SEFAZ não responde, escolha Sim: a carga segue em contingência.\n"
                                       "Quando ela voltar, encerre primeiro o outro manifesto.";
        if (!Message::confirm("A SEFAZ deve recusar este MDF-e:\n\n" + duvidas + semSefaz
                                  + "\n\nDeseja transmitir assim mesmo?",
                              Message::Answer::No)) {
            m_manifesto.libera(Envio::Nada);
            return false;
        }
    }
    MDFe.Manifestos.Validar();
    return true;
} catch (...) {
    m_manifesto.libera(Envio::Nada);
    throw;
}

bool TDMCTE::MDFe_Transmitir(qint64 cod_manifesto, qint64 cod_filial)
try {
    if (MDFe.Manifestos.Count() == 0) return false;
    const mdfe::Manifesto &documento = MDFe.Manifestos[0];
    if (documento.MDFe.Ide.nMDF != cod_manifesto) throw std::logic_error("the MDF-e at hand is another manifest's");
    TransactionGuard soNosso(Dados->IB_Frelvano);
    m_manifesto.trava();
    if (!m_origemDoMDFe.isEmpty() && m_origemDoMDFe != Origem(LeDadosDoMDFe(cod_manifesto, cod_filial)))
        throw EBrMDFeException(
            QStringLiteral("O manifesto %1 acaba de ser alterado por outro usuário.\nConfira-o e transmita de novo.")
                .arg(cod_manifesto));
    if (m_manifesto.podeTerSaido()) BuscaAutorizacao(MDFe, false);
    try {
        if (!EnviaDocumento(MDFe, "Deixe este manifesto como está e faça outro: ele terá o número seguinte.\n"
                                  "Se outro programa já emitia os MDF-e, escolha antes outra série em Parâmetros, "
                                  "Manifesto."))
            return false;
    } catch (const EBrDFeException &recusa) {
        ExplicaOutroEmViagem(documento, recusa.message());
        if (EmContingencia(documento) && cStatRejeitado(documento.cStat())
            && m_manifesto.le("DATA_IMPRESSAO").data("DATA_IMPRESSAO").isValid())
            throw EBrMDFeException(recusa.message() +
                                   "\n\nSe a carga já viaja com o DAMDFE impresso em contingência, ele não vale.\n"
                                   "Corrija o manifesto, transmita-o e imprima-o de novo.");
        if (EmContingencia(documento)) throw EBrMDFeException(recusa.message() + SegueNoPapel(MDFe, "manifesto"));
        throw;
    }
    if (!documento.Confirmado()) throw EBrMDFeException(documento.Msg());
    // With the key again: it may be an earlier sending.
    MDFe_Gravar_Autorizacao(cod_manifesto, cod_filial,
                            {{"CHAVE_ACESSO", documento.NumID()},
                             {"PROTOCOLO_TRANSMISSAO", documento.protocolo().nProt},
                             {"DATA_IMPRESSAO", documento.AutorizadoEm().date()},
                             {"HORA_IMPRESSAO", documento.AutorizadoEm().time()}});
    soNosso.commit();
    MDFe_MoverXmlTransmitido();
    if (EmContingencia(documento)
        && LeLinha("select first 1 TIPO_EMISSAO from PARAMETROS_MANIFESTO").texto("TIPO_EMISSAO") == u"CONTINGENCIA")
        Message::information("A SEFAZ já responde: escolha o Tipo de emissão Normal em Parâmetros, Manifesto.");
    return true;
} catch (...) {
    // While the authority can't be reached, goods in contingency travel with this key.
    const Envio envio = ResultadoDoEnvio(MDFe);
    if (envio == Envio::Rejeitado || !EmContingencia(MDFe.Manifestos[0])) m_manifesto.libera(envio);
    throw;
}

// With what it declares, which stays so whatever becomes of the manifest and its bills.
void TDMCTE::MDFe_Gravar_Autorizacao(qint64 cod_manifesto, qint64 cod_filial, QVariantMap valores)
{
    const mdfe::Manifesto &autorizado = MDFe.Manifestos[0];
    const mdfe::TMDFe &declarado = autorizado.MDFe;
    const auto &cavalo = declarado.rodo.veicTracao;
    const auto &reboques = declarado.rodo.veicReboque;
    const auto &descarga = declarado.infDoc.infMunDescarga.Items(0);
    valores.insert({{"QRCODE", declarado.infMDFeSupl.qrCodMDFe},
                    {"MDFE_PLACA1", cavalo.placa},
                    {"MDFE_PLACA2", reboques.empty() ? QVariant() : reboques.front().placa},
                    {"MDFE_MOTORISTA", cavalo.condutor.Items(0).CPF},
                    {"MDFE_ORIGEM", declarado.Ide.infMunCarrega.Items(0).cMunCarrega},
                    {"MDFE_DESTINO", descarga.cMunDescarga},
                    {"MDFE_APOLICE", declarado.seg.empty() ? QVariant() : declarado.seg.front().nApol}});
    TransactionGuard tudo(Dados->IB_Frelvano);
    LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial).altera(valores);

    const QVariantMap linha{{"numero", cod_manifesto}, {"filial", cod_filial}, {"modelo", 58}};
    Dados->script.execute("delete from MANIFESTO_CTE where COD_MANIFESTO = :numero and COD_FILIAL = :filial "
                          "and MODELO = :modelo", linha);
    QStringList ctes;
    for (const auto &cte : descarga.infCTe) ctes << cte.chCTe;
    DeclaraCTes(ctes, linha);
    tudo.commit();
}

void TDMCTE::MDFe_MoverXmlTransmitido()
{
    mdfe::Manifesto &documento = MDFe.Manifestos[0];
    MDFe_LerDesfecho(documento.NumID());
    if (ArquivaAutorizado(MDFe, Arquivos::PastaMDFeTransmitidos(),
                          Arquivos::MDFe(Arquivos::PastaMDFeGerados(), documento.NumID())))
        MDFe.SemDesfazer(
            QStringLiteral("O MDF-e %1 foi autorizado, mas o seu PDF não foi gravado.").arg(documento.MDFe.Ide.nMDF),
            [&] { return documento.ImprimirPDF(), true; });
}

bool TDMCTE::MDFe_PodeAlterar(const QString &chave) { return PodeAlterar(MDFe, chave, "MDF-e", "manifesto"); }

// ---- Its file ------------------------------------------------------------------------------------------------------

bool TDMCTE::MDFe_CarregarXml(qint64 cod_manifesto, qint64 cod_filial)
{
    const QString chave = LeManifesto(cod_manifesto, cod_filial).texto("CHAVE_ACESSO");
    MDFe_LerDesfecho(chave);
    return CarregaOPrimeiro(MDFe.Manifestos, {Arquivos::MDFeTransmitido(chave),
                                              Arquivos::MDFe(Arquivos::PastaMDFeGerados(), chave)});
}

// As CTe_LerDesfecho.
void TDMCTE::MDFe_LerDesfecho(const QString &chave)
{
    const Linha manifesto = LeLinha("select PROTOCOLO_CANCELAMENTO, PROTOCOLO_ENCERRAMENTO from MANIFESTO "
                                    "where CHAVE_ACESSO = :chave",
                                    {{"chave", chave}});
    const auto houve = [&](const char *qual) { return manifesto && !manifesto.texto(qual).trimmed().isEmpty(); };
    ImpressaoMDFe.Cancelada = houve("PROTOCOLO_CANCELAMENTO");
    ImpressaoMDFe.Encerrado = houve("PROTOCOLO_ENCERRAMENTO");
}

bool TDMCTE::MDFe_Imprimir_Individual(qint64 cod_manifesto, qint64 cod_filial)
{
    if (!MDFe_CarregarOuEscolher(cod_manifesto, cod_filial)) return false;
    MDFe.Manifestos.Imprimir();
    // Of an authorised one these columns have the moment of that, by which open manifests are found.
    const LinhaDoDocumento manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
    if (!manifesto.temProtocolo())
        manifesto.altera({{"DATA_IMPRESSAO", Clock::today()}, {"HORA_IMPRESSAO", Clock::now().time()}});
    return true;
}
