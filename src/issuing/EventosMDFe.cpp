// What became of an authorised MDF-e: the authority's own word, its closing, its cancellation.
#include "issuing/DMCTE.h"

#include "app/DataModulo.h"
#include "base/ansi.h"
#include "base/clock.h"
#include "base/municipalities.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/municipios.h"
#include "issuing/Arquivos.h"
#include "issuing/Comum.h"
#include "issuing/Montagem.h"

#include <QInputDialog>

namespace {

const QString semProtocolo = "Este MDFe não tem protocolo de autorização.\nTransmita-o ou verifique-o antes.";

// The columns of the "ENCERRAMENTO" or the "CANCELAMENTO". The protocol kept there is the authorisation's.
QVariantMap Desfecho(const QString &qual, const QString &protocolo, const QDateTime &quando)
{
    return {{"PROTOCOLO_" + qual, protocolo}, {"COD_USUARIO_" + qual, Dados->qrUsuario.value("COD_USUARIO")},
            {"DATA_" + qual, quando.date()}, {"HORA_" + qual, quando.time()}};
}

// Only the first time: when the authority has had it already, who did it, when and why stays as it was.
void RegistraDesfecho(const LinhaDoDocumento &manifesto, const QString &qual, const QString &protocolo,
                      const QDateTime &quando, const QVariantMap &outros = {})
{
    const Linha antes = manifesto.le("PROTOCOLO_" + qual);
    if (antes && !antes.texto("PROTOCOLO_" + qual).isEmpty()) return;
    QVariantMap valores = Desfecho(qual, protocolo, quando);
    valores.insert(outros);
    manifesto.altera(valores);
}

// By the last query. The tax office closes some itself, with an event of its own. Nothing while it is open.
std::optional<QDateTime> EncerradoEm(mdfe::TBrMDFe &MDFe)
{
    for (const TdfeTpEvento tipo : {TdfeTpEvento::teEncerramento, TdfeTpEvento::teEncerramentoFisco})
        if (const TRetEventoDFe *evento = EventoRegistrado(MDFe, tipo)) return evento->retEvento.front().dhRegEvento;
    return cStatEncerrado(MDFe.WebServices.Consulta.cStat) ? std::optional(Clock::now()) : std::nullopt;
}

// How its trip has ended, by the last query, where the row doesn't say so yet.
QVariantMap DesfechosNovos(mdfe::TBrMDFe &MDFe, const LinhaDoDocumento &manifesto)
{
    const Linha antes = manifesto.le("PROTOCOLO_TRANSMISSAO, PROTOCOLO_ENCERRAMENTO, PROTOCOLO_CANCELAMENTO");
    if (!antes) return {};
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

// Whether an event was refused because the trip has ended already, here or elsewhere. The row is told how.
bool JaTerminou(mdfe::TBrMDFe &MDFe, const LinhaDoDocumento &manifesto, const QString &chave)
{
    constexpr int terminado[] = {218, 609};
    if (std::ranges::count(terminado, MDFe.WebServices.EnvEvento.cStat) == 0 || !ProcuraChave(MDFe, chave).recebida)
        return false;
    manifesto.altera(DesfechosNovos(MDFe, manifesto));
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
        const Linha linha = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial)
                                .le("CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, MDFE_DESTINO");
        const QString chave = linha.texto("CHAVE_ACESSO"), protocolo = linha.texto("PROTOCOLO_TRANSMISSAO");
        if (!chave.isEmpty() && protocolo.isEmpty()) throw EBrMDFeException(semProtocolo);
        if (!chave.isEmpty() && linha.numero("MDFE_DESTINO") != 0)
            return Autorizado{chave, protocolo, linha.numero("MDFE_DESTINO")};
        if (!escolhe()) return {};
    }
    const mdfe::Manifesto &documento = DMCTE.MDFe.Manifestos[0];
    return Autorizado{documento.NumID(), documento.protocolo().nProt,
                      documento.MDFe.infDoc.infMunDescarga.Items(0).cMunDescarga, documento.AutorizadoEm()};
}

// An event for one document must neither mark another's manifest nor miss its own. It may have none here. The authority
// takes a number once: for one that it has (`autorizada`), the key of a manifest without protocol stands for nothing.
void ExigeDoManifesto(qint64 cod_manifesto, qint64 cod_filial, const QString &chave, bool autorizada = false)
{
    const Linha manifesto =
        LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial).le("CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO");
    const auto deOutro = [&] {
        if (!manifesto) return bool(LeLinha("select 1 from MANIFESTO where CHAVE_ACESSO = :chave", {{"chave", chave}}));
        const QString guardada = manifesto.texto("CHAVE_ACESSO");
        const bool semValor = autorizada && manifesto.texto("PROTOCOLO_TRANSMISSAO").isEmpty();
        return guardada.isEmpty() || semValor ? NumeroDaChave(chave) != cod_manifesto : guardada != chave;
    };
    if (deOutro())
        throw EBrMDFeException(QStringLiteral("A chave %1\nnão é a do manifesto %2 da filial %3")
                                   .arg(chave).arg(cod_manifesto).arg(cod_filial));
}

// Another program issued it, in a series of its own: our manifest with its number is another.
bool DeOutroPrograma(qint64 cod_manifesto, qint64 cod_filial, const QString &chave)
{
    const Linha nosso = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial).le("SERIE");
    return nosso && nosso.numero("SERIE") != SerieDaChave(chave)
           && !LeLinha("select 1 from MANIFESTO where CHAVE_ACESSO = :chave", {{"chave", chave}});
}

} // namespace

bool TDMCTE::MDFe_Consulta_Protocolo(qint64 cod_manifesto, qint64 cod_filial)
{
    if (!MDFe_CarregarXml(cod_manifesto, cod_filial)) return MDFe_ConsultarPelaChave(cod_manifesto, cod_filial);
    const LinhaDoDocumento manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
    // What was refused here may have been corrected and authorised at another station, under the same key.
    const bool superado = !MDFe.Manifestos[0].Definitivo() && manifesto.temProtocolo();
    if (superado && !MDFe_Gerar_XML(cod_manifesto, cod_filial)) return false;
    if (!ConsultaAutorizacao(MDFe, "MDFe")) return false;
    if (const auto &autorizacao = MDFe.WebServices.Consulta.Retorno.protDFe; !autorizacao.nProt.isEmpty()) {
        QVariantMap valores = DesfechosNovos(MDFe, manifesto);
        valores["PROTOCOLO_TRANSMISSAO"] = autorizacao.nProt;
        if (!manifesto.temProtocolo())
            valores.insert({{"DATA_IMPRESSAO", autorizacao.dhRecbto.date()},
                            {"HORA_IMPRESSAO", autorizacao.dhRecbto.time()}});
        MDFe_Gravar_Autorizacao(cod_manifesto, cod_filial, valores);
    }
    MDFe_MoverXmlTransmitido();
    return true;
}

// Its file is on another computer.
bool TDMCTE::MDFe_ConsultarPelaChave(qint64 cod_manifesto, qint64 cod_filial)
{
    const QString chave = LeManifesto(cod_manifesto, cod_filial).texto("CHAVE_ACESSO");
    const LinhaDoDocumento manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
    if (!manifesto.temProtocolo()) {
        Message::warning(QString("O arquivo xml do MDFe não foi encontrado")
                         + (chave.isEmpty() ? "" : "\nUse \"Transmitir\" para recuperá-lo."));
        return false;
    }
    if (const Paradeiro paradeiro = ProcuraChave(MDFe, chave); !paradeiro.recebida)
        throw EBrMDFeException(paradeiro.duvida.isEmpty() ? "A SEFAZ não tem este MDFe." : paradeiro.duvida);
    manifesto.altera(DesfechosNovos(MDFe, manifesto));
    return true;
}

bool TDMCTE::MDFe_CarregarOuEscolher(qint64 cod_manifesto, qint64 cod_filial)
{
    if (MDFe_CarregarXml(cod_manifesto, cod_filial)) return true;
    const QString chave = LeManifesto(cod_manifesto, cod_filial).texto("CHAVE_ACESSO");
    if (!CarregaOPrimeiro(MDFe.Manifestos, {EscolheArquivo("MDFe", chave, Arquivos::PastaMDFeGerados())})) return false;
    ExigeDoManifesto(cod_manifesto, cod_filial, MDFe.Manifestos[0].NumID());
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
    const LinhaDoDocumento manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
    if (!MDFe.PelaChave(chave)) MDFe.Manifestos.Clear();
    mdfe::TDetEvento &evento = MDFe_NovoEvento(TdfeTpEvento::teEncerramento, chave, protocolo);
    evento.dtEnc = EmBrasilia(Clock::now()).date(); // the authority's day, which Manaus enters later
    evento.cUF = encerramento.cUF;
    evento.cMun = encerramento.cMun;
    try {
        EnviaEvento(MDFe);
        RegistraDesfecho(manifesto, "ENCERRAMENTO", protocolo, Clock::now());
    } catch (const EBrDFeException &) {
        if (JaTerminou(MDFe, manifesto, chave) && EncerradoEm(MDFe)) return;
        // Of an old one the authority only says that the trip is over, and no more since when.
        if (!cStatRepetido(MDFe.WebServices.EnvEvento.cStat) || !ProcuraChave(MDFe, chave).esquecida) throw;
        RegistraDesfecho(manifesto, "ENCERRAMENTO", protocolo, Clock::now());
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
    const LinhaDoDocumento manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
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
            JaTerminou(MDFe, manifesto, chave);
            throw;
        }
    }
    RegistraDesfecho(manifesto, "CANCELAMENTO", protocolo, cancelado,
                     {{"MOTIVO_CANCELAMENTO", Ansi::decode(Ansi::encode(Motivo))}}); // must not fail any more
    return true;
}
