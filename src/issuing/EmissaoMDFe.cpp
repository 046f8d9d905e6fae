// From the manifest to the authorised MDF-e, and on to its closing or cancellation.
#include "issuing/DMCTE.h"

#include "app/DataModulo.h"
#include "app/Registros.h"
#include "base/ansi.h"
#include "base/clock.h"
#include "base/municipalities.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/municipios.h"
#include "issuing/Arquivos.h"
#include "issuing/CancelamentoEnviado.h"
#include "issuing/Comum.h"
#include "issuing/Conferencia.h"
#include "issuing/Montagem.h"

#include <QInputDialog>

namespace {

const QString semProtocolo = "Este MDFe não tem protocolo de autorização.\nTransmita-o ou verifique-o antes.";

// Manifests are numbered by model too: one on paper may have the same number.
void AlteraManifesto(qint64 cod_manifesto, qint64 cod_filial, const QString &chave, const QVariantMap &valores)
{
    AlteraLinha("MANIFESTO", {{"COD_MANIFESTO", cod_manifesto}, {"COD_FILIAL_CADASTRO", cod_filial},
                              {"MODELO", ModeloDaChave(chave).toInt()}}, valores);
}

// Until the transaction ends no colleague changes, closes or sends the manifest. Throws when one is at it. How the
// authority has refused it, if it has.
QString Trava(qint64 cod_manifesto, qint64 cod_filial)
{
    return Dados->IB_Frelvano
        .value("update MANIFESTO set CHAVE_ACESSO = CHAVE_ACESSO where COD_MANIFESTO = :numero "
               "and COD_FILIAL_CADASTRO = :filial and MODELO = 58 returning RECUSA_SEFAZ",
               {{"numero", cod_manifesto}, {"filial", cod_filial}})
        .toString();
}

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

// With what it declares, which stays so whatever becomes of the manifest and its bills.
void RegistraAutorizacao(qint64 cod_manifesto, qint64 cod_filial, const mdfe::Manifesto &autorizado,
                         QVariantMap valores)
{
    const mdfe::TMDFe &MDFe = autorizado.MDFe;
    const auto &cavalo = MDFe.rodo.veicTracao;
    const auto &reboques = MDFe.rodo.veicReboque;
    const auto &descarga = MDFe.infDoc.infMunDescarga.Items(0);
    valores.insert({{"QRCODE", MDFe.infMDFeSupl.qrCodMDFe},
                    {"MDFE_PLACA1", cavalo.placa},
                    {"MDFE_PLACA2", reboques.empty() ? QVariant() : reboques.front().placa},
                    {"MDFE_MOTORISTA", cavalo.condutor.Items(0).CPF},
                    {"MDFE_ORIGEM", MDFe.Ide.infMunCarrega.Items(0).cMunCarrega},
                    {"MDFE_DESTINO", descarga.cMunDescarga},
                    {"MDFE_APOLICE", MDFe.seg.empty() ? QVariant() : MDFe.seg.front().nApol}});
    TransactionGuard tudo(Dados->IB_Frelvano);
    AlteraManifesto(cod_manifesto, cod_filial, autorizado.NumID(), valores);

    QVariantMap linha{{"numero", cod_manifesto}, {"filial", cod_filial},
                      {"modelo", ModeloDaChave(autorizado.NumID()).toInt()}};
    Dados->script.execute("delete from MANIFESTO_CTE where COD_MANIFESTO = :numero and COD_FILIAL = :filial "
                          "and MODELO = :modelo", linha);
    QStringList ctes;
    for (const auto &cte : descarga.infCTe) ctes << cte.chCTe;
    DeclaraCTes(ctes, linha);
    tudo.commit();
}

Linha Situacao(qint64 cod_manifesto, qint64 cod_filial, const QString &chave)
{
    return LeLinha(
        "select CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, PROTOCOLO_ENCERRAMENTO, PROTOCOLO_CANCELAMENTO, DATA_CADASTRO, "
        "MDFE_NCM, SERIE from MANIFESTO "
        "where COD_MANIFESTO = :numero and COD_FILIAL_CADASTRO = :filial and MODELO = :modelo",
        {{"numero", cod_manifesto}, {"filial", cod_filial}, {"modelo", ModeloDaChave(chave).toInt()}});
}

// The columns of the "ENCERRAMENTO" or the "CANCELAMENTO". The protocol kept there is the authorisation's.
QVariantMap Desfecho(const QString &qual, const QString &protocolo, const QDateTime &quando)
{
    return {{"PROTOCOLO_" + qual, protocolo}, {"COD_USUARIO_" + qual, Dados->qrUsuario.value("COD_USUARIO")},
            {"DATA_" + qual, quando.date()}, {"HORA_" + qual, quando.time()}};
}

// Only the first time: when the authority has had it already, who did it, when and why stays as it was.
void RegistraDesfecho(qint64 cod_manifesto, qint64 cod_filial, const QString &chave, const QString &qual,
                      const QString &protocolo, const QDateTime &quando, const QVariantMap &outros = {})
{
    const Linha antes = Situacao(cod_manifesto, cod_filial, chave);
    if (antes && !antes.texto("PROTOCOLO_" + qual).isEmpty()) return;
    QVariantMap valores = Desfecho(qual, protocolo, quando);
    valores.insert(outros);
    AlteraManifesto(cod_manifesto, cod_filial, chave, valores);
}

// By the last query. The tax office closes some itself, with an event of its own. Nothing while it is open.
std::optional<QDateTime> EncerradoEm(mdfe::TBrMDFe &MDFe)
{
    for (const TdfeTpEvento tipo : {TdfeTpEvento::teEncerramento, TdfeTpEvento::teEncerramentoFisco})
        if (const TRetEventoDFe *evento = EventoRegistrado(MDFe, tipo)) return evento->retEvento.front().dhRegEvento;
    return cStatEncerrado(MDFe.WebServices.Consulta.cStat) ? std::optional(Clock::now()) : std::nullopt;
}

// How its trip has ended, by the last query, where the row doesn't say so yet.
QVariantMap DesfechosNovos(mdfe::TBrMDFe &MDFe, const Linha &antes)
{
    const QString &achado = MDFe.WebServices.Consulta.Retorno.protDFe.nProt;
    const QString protocolo = achado.isEmpty() ? antes.texto("PROTOCOLO_TRANSMISSAO") : achado;
    QVariantMap valores;
    if (const auto quando = EncerradoEm(MDFe); quando && antes.texto("PROTOCOLO_ENCERRAMENTO").isEmpty())
        valores.insert(Desfecho("ENCERRAMENTO", protocolo, *quando));
    if (const TRetEventoDFe *evento = EventoRegistrado(MDFe, TdfeTpEvento::teCancelamento);
        evento && antes.texto("PROTOCOLO_CANCELAMENTO").isEmpty())
        valores.insert(Desfecho("CANCELAMENTO", protocolo, evento->retEvento.front().dhRegEvento));
    return valores;
}

void RegistraDesfechosNovos(mdfe::TBrMDFe &MDFe, qint64 cod_manifesto, qint64 cod_filial, const QString &chave)
{
    const Linha antes = Situacao(cod_manifesto, cod_filial, chave);
    const QVariantMap valores = antes ? DesfechosNovos(MDFe, antes) : QVariantMap();
    if (!valores.isEmpty()) AlteraManifesto(cod_manifesto, cod_filial, chave, valores);
}

// Whether an event was refused because the trip has ended already, here or elsewhere. The row is told how.
bool JaTerminou(mdfe::TBrMDFe &MDFe, qint64 cod_manifesto, qint64 cod_filial, const QString &chave)
{
    constexpr int terminado[] = {218, 609};
    if (std::ranges::count(terminado, MDFe.WebServices.EnvEvento.cStat) == 0 || !ProcuraChave(MDFe, chave).recebida)
        return false;
    RegistraDesfechosNovos(MDFe, cod_manifesto, cod_filial, chave);
    return true;
}

// An authorised manifest as its events name it.
struct Autorizado
{
    QString chave, protocolo;
    int descarga = 0; // the town
    QDateTime quando{};
};

// The file may be on another computer, or on one that is no more: the row knows enough. Only when it doesn't, the user
// is asked for the file.
std::optional<Autorizado> Autorizacao(TDMCTE &DMCTE, qint64 cod_manifesto, qint64 cod_filial,
                                      const std::function<bool()> &escolhe)
{
    const bool lido = DMCTE.MDFe_CarregarXml(cod_manifesto, cod_filial);
    if (!lido || DMCTE.MDFe.Manifestos[0].protocolo().nProt.isEmpty()) { // or another computer got its answer
        const Linha linha = LeLinha("select CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, MDFE_DESTINO from MANIFESTO "
                                    "where COD_MANIFESTO = :numero and COD_FILIAL_CADASTRO = :filial and MODELO = 58 "
                                    "and CHAVE_ACESSO > ''",
                                    {{"numero", cod_manifesto}, {"filial", cod_filial}});
        if (linha && linha.texto("PROTOCOLO_TRANSMISSAO").isEmpty()) throw EBrMDFeException(semProtocolo);
        if (linha && linha.numero("MDFE_DESTINO") != 0)
            return Autorizado{linha.texto("CHAVE_ACESSO"), linha.texto("PROTOCOLO_TRANSMISSAO"),
                              linha.numero("MDFE_DESTINO")};
        if (!escolhe()) return {};
    }
    const mdfe::Manifesto &documento = DMCTE.MDFe.Manifestos[0];
    return Autorizado{documento.NumID(), documento.protocolo().nProt,
                      documento.MDFe.infDoc.infMunDescarga.Items(0).cMunDescarga, documento.AutorizadoEm()};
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
                "where E.CHAVE_ACESSO = :chave and M.CHAVE_ACESSO > '' and M.CHAVE_ACESSO <> E.CHAVE_ACESSO "
                "and coalesce(M.PROTOCOLO_TRANSMISSAO, '') = '' and M.RECUSA_SEFAZ is null",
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

// An event for one document must neither mark another's manifest nor miss its own. It may have none here. The authority
// takes a number once: for one that it has (`autorizada`), the key of a manifest without protocol stands for nothing.
void ExigeDoManifesto(qint64 cod_manifesto, qint64 cod_filial, const QString &chave, bool autorizada = false)
{
    const Linha manifesto = Situacao(cod_manifesto, cod_filial, chave);
    const auto deOutro = [&] {
        if (!manifesto) return bool(LeLinha("select 1 from MANIFESTO where CHAVE_ACESSO = :chave", {{"chave", chave}}));
        const QString guardada = manifesto.texto("CHAVE_ACESSO");
        const bool semValor = autorizada && manifesto.texto("PROTOCOLO_TRANSMISSAO").isEmpty();
        return guardada.isEmpty() || semValor ? DesmembraChaveAcesso(chave).numero.toLongLong() != cod_manifesto
                                              : guardada != chave;
    };
    if (deOutro())
        throw EBrMDFeException(QStringLiteral("A chave %1\nnão é a do manifesto %2 da filial %3")
                                   .arg(chave).arg(cod_manifesto).arg(cod_filial));
}

// Another program issued it, in a series of its own: our manifest with its number is another.
bool DeOutroPrograma(qint64 cod_manifesto, qint64 cod_filial, const QString &chave)
{
    const Linha nosso = Situacao(cod_manifesto, cod_filial, chave);
    return nosso && nosso.numero("SERIE") != SerieDaChave(chave)
           && !LeLinha("select 1 from MANIFESTO where CHAVE_ACESSO = :chave", {{"chave", chave}});
}

} // namespace

// ---- Issuing -------------------------------------------------------------------------------------------------------

bool TDMCTE::MDFe_Gerar_XML(qint64 cod_manifesto, qint64 cod_filial)
{
    MDFe.Manifestos.Clear();
    TransactionGuard soNosso(Dados->IB_Frelvano);
    const QString recusa = Trava(cod_manifesto, cod_filial);
    m_comoEstavaOMDFe.clear();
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
    const Linha antes = chave.isEmpty() ? Linha() : Situacao(cod_manifesto, cod_filial, chave);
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
    QVariantMap enviado{{"CHAVE_ACESSO", documento.NumID()}, {"RECUSA_SEFAZ", QVariant()}};
    if (const QString &NCM = documento.MDFe.prodPred.NCM; !NCM.isEmpty()) enviado["MDFE_NCM"] = NCM;
    AlteraManifesto(cod_manifesto, cod_filial, documento.NumID(), enviado);
    m_origemDoMDFe = origem;
    soNosso.commit();
    m_comoEstavaOMDFe = ComoEstava(chave, recusa, documento.NumID());
    return true;
}

void TDMCTE::MDFe_Liberar(Envio envio) // as CTe_Liberar
{
    const QVariantMap comoFica = ComoFica(std::exchange(m_comoEstavaOMDFe, {}), envio);
    if (comoFica.isEmpty()) return;
    const mdfe::Manifesto &documento = MDFe.Manifestos[0];
    Dados->script.execute("update MANIFESTO set " + comoFica.firstKey() + " = :valor where COD_MANIFESTO = :numero "
                          "and CHAVE_ACESSO = :chave and coalesce(PROTOCOLO_TRANSMISSAO, '') = ''",
                          {{"valor", comoFica.first()},
                           {"numero", documento.MDFe.Ide.nMDF},
                           {"chave", documento.NumID()}});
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
        if (TalvezRecebido(MDFe, *documento, m_comoEstavaOMDFe)) continue;
        if (!impedimentos.isEmpty()) throw EBrMDFeException(impedimentos);
        if (!Message::confirm("A SEFAZ deve recusar este MDF-e:\n\n" + duvidas + "\n\nDeseja transmitir assim mesmo?",
                              Message::Answer::No)) {
            MDFe_Liberar(Envio::Nada);
            return false;
        }
    }
    MDFe.Manifestos.Validar();
    return true;
} catch (...) {
    MDFe_Liberar(Envio::Nada);
    throw;
}

bool TDMCTE::MDFe_Transmitir(qint64 cod_manifesto, qint64 cod_filial)
try {
    if (MDFe.Manifestos.Count() == 0) return false;
    const mdfe::Manifesto &documento = MDFe.Manifestos[0];
    if (documento.MDFe.Ide.nMDF != cod_manifesto) throw std::logic_error("the MDF-e at hand is another manifest's");
    QVariantMap comoEstava = std::exchange(m_comoEstavaOMDFe, {}); // until it is sure that nobody else sends it
    const bool chaveNova = comoEstava.contains("CHAVE_ACESSO");
    TransactionGuard soNosso(Dados->IB_Frelvano);
    Trava(cod_manifesto, cod_filial);
    if (!m_origemDoMDFe.isEmpty() && m_origemDoMDFe != Origem(LeDadosDoMDFe(cod_manifesto, cod_filial)))
        throw EBrMDFeException(
            QStringLiteral("O manifesto %1 acaba de ser alterado por outro usuário.\nConfira-o e transmita de novo.")
                .arg(cod_manifesto));
    m_comoEstavaOMDFe.swap(comoEstava);
    if (m_comoEstavaOMDFe.isEmpty()) BuscaAutorizacao(MDFe, false);
    try {
        if (!EnviaDocumento(MDFe, "Deixe este manifesto como está e faça outro: ele terá o número seguinte.\n"
                                  "Se outro programa já emitia os MDF-e, escolha antes outra série em Parâmetros, "
                                  "Manifesto."))
            return false;
    } catch (const EBrDFeException &recusa) {
        ExplicaOutroEmViagem(documento, recusa.message());
        if (!chaveNova && EmContingencia(documento) && cStatRejeitado(documento.cStat()))
            throw EBrMDFeException(recusa.message() +
                                   "\n\nSe a carga já viaja com o DAMDFE impresso em contingência, ele não vale.\n"
                                   "Corrija o manifesto, transmita-o e imprima-o de novo.");
        if (EmContingencia(documento)) throw EBrMDFeException(recusa.message() + SegueNoPapel(MDFe, "manifesto"));
        throw;
    }
    if (!documento.Confirmado()) throw EBrMDFeException(documento.Msg());
    MDFe_Gravar_Protocolo_Transmissao(cod_manifesto, cod_filial);
    soNosso.commit();
    MDFe_MoverXmlTransmitido();
    return true;
} catch (...) {
    // While the authority can't be reached, goods in contingency travel with this key.
    const Envio envio = ResultadoDoEnvio(MDFe);
    if (envio == Envio::Rejeitado || !EmContingencia(MDFe.Manifestos[0])) MDFe_Liberar(envio);
    throw;
}

// With the key again: what is authorised may be an earlier sending.
void TDMCTE::MDFe_Gravar_Protocolo_Transmissao(qint64 cod_manifesto, qint64 cod_filial)
{
    const mdfe::Manifesto &documento = MDFe.Manifestos[0];
    RegistraAutorizacao(cod_manifesto, cod_filial, documento,
                        {{"CHAVE_ACESSO", documento.NumID()},
                         {"PROTOCOLO_TRANSMISSAO", documento.protocolo().nProt},
                         {"DATA_IMPRESSAO", Clock::today()}});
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

bool TDMCTE::MDFe_Consulta_Protocolo(qint64 cod_manifesto, qint64 cod_filial)
{
    if (!MDFe_CarregarXml(cod_manifesto, cod_filial)) return MDFe_ConsultarPelaChave(cod_manifesto, cod_filial);
    if (!ConsultaAutorizacao(MDFe, "MDFe")) return false;
    const mdfe::Manifesto &documento = MDFe.Manifestos[0];
    const Linha antes = Situacao(cod_manifesto, cod_filial, documento.NumID());
    const auto &autorizacao = MDFe.WebServices.Consulta.Retorno.protDFe;
    const QString protocolo = autorizacao.nProt;
    QVariantMap valores{{"PROTOCOLO_TRANSMISSAO", protocolo}};
    if (antes.texto("PROTOCOLO_TRANSMISSAO").isEmpty()) valores["DATA_IMPRESSAO"] = autorizacao.dhRecbto.date();
    valores.insert(DesfechosNovos(MDFe, antes));
    if (!protocolo.isEmpty()) RegistraAutorizacao(cod_manifesto, cod_filial, documento, valores);
    MDFe_MoverXmlTransmitido();
    return true;
}

// Its file is on another computer.
bool TDMCTE::MDFe_ConsultarPelaChave(qint64 cod_manifesto, qint64 cod_filial)
{
    const QString chave = LeManifesto(cod_manifesto, cod_filial).texto("CHAVE_ACESSO");
    const Linha antes = Situacao(cod_manifesto, cod_filial, chave);
    if (!antes || antes.texto("PROTOCOLO_TRANSMISSAO").isEmpty()) {
        Message::warning(QString("O arquivo xml do MDFe não foi encontrado")
                         + (chave.isEmpty() ? "" : "\nUse \"Transmitir\" para recuperá-lo."));
        return false;
    }
    if (const Paradeiro paradeiro = ProcuraChave(MDFe, chave); !paradeiro.recebida)
        throw EBrMDFeException(paradeiro.duvida.isEmpty() ? "A SEFAZ não tem este MDFe." : paradeiro.duvida);
    RegistraDesfechosNovos(MDFe, cod_manifesto, cod_filial, chave);
    return true;
}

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

bool TDMCTE::MDFe_CarregarOuEscolher(qint64 cod_manifesto, qint64 cod_filial)
{
    if (MDFe_CarregarXml(cod_manifesto, cod_filial)) return true;
    const QString chave = LeManifesto(cod_manifesto, cod_filial).texto("CHAVE_ACESSO");
    if (!CarregaOPrimeiro(MDFe.Manifestos, {EscolheArquivo("MDFe", chave, Arquivos::PastaMDFeGerados())})) return false;
    ExigeDoManifesto(cod_manifesto, cod_filial, MDFe.Manifestos[0].NumID());
    return true;
}

bool TDMCTE::MDFe_Imprimir_Individual(qint64 cod_manifesto, qint64 cod_filial)
{
    if (!MDFe_CarregarOuEscolher(cod_manifesto, cod_filial)) return false;
    MDFe.Manifestos.Imprimir();
    const QString chave = MDFe.Manifestos[0].NumID();
    // Of an authorised one these columns have the day of that, by which open manifests are found.
    if (Situacao(cod_manifesto, cod_filial, chave).texto("PROTOCOLO_TRANSMISSAO").isEmpty())
        AlteraManifesto(cod_manifesto, cod_filial, chave,
                        {{"DATA_IMPRESSAO", Clock::today()}, {"HORA_IMPRESSAO", Clock::now().time()}});
    return true;
}

// ---- Events --------------------------------------------------------------------------------------------------------

mdfe::TDetEvento &TDMCTE::MDFe_NovoEvento(TdfeTpEvento tipo, const QString &chave, const QString &protocolo)
{
    if (protocolo.isEmpty()) throw EBrMDFeException(semProtocolo);
    MDFe.EventoMDFe.Evento.clear();
    mdfe::TInfEvento &evento = MDFe.EventoMDFe.Evento.emplace_back().InfEvento;
    evento.tpEvento = tipo;
    evento.nSeqEvento = 1;
    evento.dhEvento = Clock::now();
    evento.chMDFe = chave;
    evento.CNPJCPF = DocumentoEmitenteDaChave(chave);
    evento.detEvento.nProt = protocolo;
    return evento.detEvento;
}

bool TDMCTE::MDFe_Encerramento(qint64 cod_manifesto, qint64 cod_filial)
{
    const auto autorizado = Autorizacao(*this, cod_manifesto, cod_filial,
                                        [&] { return MDFe_CarregarOuEscolher(cod_manifesto, cod_filial); });
    if (!autorizado) return false;
    const int cidade = autorizado->descarga;
    MDFe_Encerramento_pelo_protocolo(
        {cod_manifesto, cod_filial, cidade / 100000, cidade, autorizado->chave, autorizado->protocolo});
    return true;
}

void TDMCTE::MDFe_Encerramento_pelo_protocolo(const EncerramentoMDFe &encerramento)
{
    const QString chave = SoNumeros(encerramento.chave),
                  protocolo = SoNumeros(encerramento.protocolo).left(15); // the DAMDFE has its day and time beside it
    if (!ChaveAcessoValida(chave))
        throw EBrMDFeException(QStringLiteral("Chave \"%1\" inválida.").arg(encerramento.chave));
    const int cidade = encerramento.cMun;
    if (cidade != Municipality::abroad && UFEMunicipioDoCodigo(cidade).UF != SiglaUFDeCodigo(encerramento.cUF))
        throw EBrMDFeException(
            QStringLiteral("O código IBGE %1 não é de uma cidade da UF %2.").arg(cidade).arg(encerramento.cUF));
    const qint64 cod_filial = encerramento.cod_filial, digitado = encerramento.cod_manifesto,
                 cod_manifesto = DeOutroPrograma(digitado, cod_filial, chave) ? 0 : digitado; // 0: none is marked
    ExigeDoManifesto(cod_manifesto, cod_filial, chave, true);
    if (!MDFe.PelaChave(chave)) MDFe.Manifestos.Clear();
    mdfe::TDetEvento &evento = MDFe_NovoEvento(TdfeTpEvento::teEncerramento, chave, protocolo);
    evento.dtEnc = EmBrasilia(Clock::now()).date(); // the authority's day, which Manaus enters later
    evento.cUF = encerramento.cUF;
    evento.cMun = encerramento.cMun;
    try {
        EnviaEvento(MDFe);
        RegistraDesfecho(cod_manifesto, cod_filial, chave, "ENCERRAMENTO", protocolo, Clock::now());
    } catch (const EBrDFeException &) {
        if (JaTerminou(MDFe, cod_manifesto, cod_filial, chave) && EncerradoEm(MDFe)) return;
        // Of an old one the authority only says that the trip is over, and no more since when.
        if (!cStatRepetido(MDFe.WebServices.EnvEvento.cStat) || !ProcuraChave(MDFe, chave).esquecida) throw;
        RegistraDesfecho(cod_manifesto, cod_filial, chave, "ENCERRAMENTO", protocolo, Clock::now());
    }
}

bool TDMCTE::MDFe_Encerramento_pelo_protocolo()
{
    constexpr std::pair<const char *, const char *> perguntas[] = {
        {"Código MDFe", "Codigo Manifesto"}, {"Código da Filial", "Codigo filial"},
        {"Cod IBGE da UF", "Codigo UF"},     {"Cod IBGE da Cidade", "Codigo Cidade"},
        {"Chave de acesso", "Chave"},        {"Protocolo MDFE", "Protocolo"}};
    QStringList lidos;
    for (const auto &[titulo, pergunta] : perguntas) {
        lidos << SoNumeros(QInputDialog::getText(nullptr, titulo, pergunta));
        if (lidos.last().isEmpty()) return false;
    }
    MDFe_Encerramento_pelo_protocolo(
        {lidos[0].toInt(), lidos[1].toInt(), lidos[2].toInt(), lidos[3].toInt(), lidos[4], lidos[5]});
    return true;
}

bool TDMCTE::MDFe_Cancelar(qint64 cod_manifesto, qint64 cod_filial, const QString &Motivo)
{
    const auto autorizado = Autorizacao(*this, cod_manifesto, cod_filial,
                                        [&] { return MDFe_CarregarOuEscolher(cod_manifesto, cod_filial); });
    if (!autorizado) return false;
    if (ImpressaoMDFe.Encerrado)
        throw EBrMDFeException("Este MDF-e já foi encerrado, e por isso não pode mais ser cancelado.");
    const auto &[chave, protocolo, descarga, quando] = *autorizado;
    const EBrMDFeException tarde("Este MDF-e foi autorizado há mais de 24 horas, e por isso não pode mais ser "
                                 "cancelado.\nEncerre-o.");
    QDateTime cancelado = Clock::now();
    if (quando.isValid() && quando.addSecs(24 * 3600) < cancelado) { // an earlier attempt may have got through unheard
        ProcuraChave(MDFe, chave);
        const TRetEventoDFe *anterior = EventoRegistrado(MDFe, TdfeTpEvento::teCancelamento);
        if (!anterior) throw tarde;
        cancelado = anterior->retEvento.front().dhRegEvento;
    } else {
        MDFe_NovoEvento(TdfeTpEvento::teCancelamento, chave, protocolo).xJust = JustificativaAceita(Motivo);
        try {
            EnviaEvento(MDFe);
        } catch (const EBrDFeException &recusa) {
            constexpr int vistoNaEstrada = 219, foraDoPrazo = 220; // without its file only the authority knows the hour
            const int cStat = MDFe.WebServices.EnvEvento.cStat;
            if (cStat == vistoNaEstrada) throw EBrMDFeException(recusa.message() + "\nEncerre-o.");
            if (cStat == foraDoPrazo) throw tarde;
            JaTerminou(MDFe, cod_manifesto, cod_filial, chave);
            throw;
        }
    }
    RegistraDesfecho(
        cod_manifesto, cod_filial, chave, "CANCELAMENTO", protocolo, cancelado,
        {{"MOTIVO_CANCELAMENTO", Ansi::decode(Ansi::encode(Motivo))}}); // what is cancelled must not fail here
    return true;
}
