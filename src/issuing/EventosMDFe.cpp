// What became of an authorised MDF-e: the authority's own word, its closing, its cancellation.
#include "issuing/DMCTE.h"

#include "app/DataModulo.h"
#include "base/ansi.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "dfe/chave.h"
#include "issuing/Comum.h"
#include "issuing/Montagem.h"

#include <QInputDialog>

namespace {

// The columns of the "ENCERRAMENTO" or the "CANCELAMENTO". The protocol kept there is the authorisation's. Once it is
// known who did it, when and why, that stays so.
QVariantMap Desfecho(const LinhaDoDocumento &manifesto, const QString &qual, const QString &protocolo,
                     const QDateTime &quando = Clock::now())
{
    const Linha antes = manifesto.le("PROTOCOLO_" + qual);
    if (antes && !antes.texto("PROTOCOLO_" + qual).isEmpty()) return {};
    return {{"PROTOCOLO_" + qual, protocolo},
            {"COD_USUARIO_" + qual, Dados->qrUsuario.value("COD_USUARIO")},
            {"DATA_" + qual, quando.date()},
            {"HORA_" + qual, quando.time()}};
}

} // namespace

bool TDMCTE::MDFe_Consulta_Protocolo(qint64 cod_manifesto, qint64 cod_filial)
{
    const LinhaDoDocumento manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
    const auto refaz = [&] {
        return TemProtocolo(manifesto.le("PROTOCOLO_TRANSMISSAO")) && MDFe_Gerar_XML(cod_manifesto, cod_filial);
    };
    if (!MDFe_CarregarXml(cod_manifesto, cod_filial) && !refaz()) {
        Message::warning("O arquivo XML do MDF-e não foi encontrado.\nUse \"Transmitir\" para recuperá-lo.");
        return false;
    }
    if (!ConsultaAutorizacao(MDFe)) return false;
    const auto &consulta = MDFe.WebServices.Consulta;
    if (const QString &protocolo = consulta.Retorno.protDFe.nProt; !protocolo.isEmpty()) {
        QVariantMap valores{{"PROTOCOLO_TRANSMISSAO", protocolo},
                            {"QRCODE", MDFe.Manifestos[0].MDFe.infMDFeSupl.qrCodMDFe}};
        if (const TRetEventoDFe *evento = EventoRegistrado(MDFe, TdfeTpEvento::teEncerramento))
            valores.insert(Desfecho(manifesto, "ENCERRAMENTO", protocolo, evento->retEvento.front().dhRegEvento));
        else if (cStatEncerrado(consulta.cStat)) // by the tax office itself
            valores.insert(Desfecho(manifesto, "ENCERRAMENTO", protocolo));
        if (const TRetEventoDFe *evento = EventoRegistrado(MDFe, TdfeTpEvento::teCancelamento))
            valores.insert(Desfecho(manifesto, "CANCELAMENTO", protocolo, evento->retEvento.front().dhRegEvento));
        manifesto.altera(valores);
    }
    MDFe_MoverXmlTransmitido();
    return true;
}

// ---- Events --------------------------------------------------------------------------------------------------------

mdfe::TDetEvento &TDMCTE::MDFe_NovoEvento(TdfeTpEvento tipo, const QString &chave, const QString &protocolo)
{
    if (protocolo.isEmpty())
        throw EBrMDFeException("Este MDF-e não tem protocolo de autorização.\nTransmita-o ou verifique-o antes.");
    if (!MDFe.PelaChave(chave)) MDFe.Manifestos.Clear();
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

// Its file may be on another computer: the row knows enough. The trip ends where the document says, or the route.
bool TDMCTE::MDFe_Encerramento(qint64 cod_manifesto, qint64 cod_filial)
{
    const bool lido = MDFe_CarregarXml(cod_manifesto, cod_filial);
    const int cidade = lido ? MDFe.Manifestos[0].MDFe.infDoc.infMunDescarga.Items(0).cMunDescarga
                            : LeManifesto(cod_manifesto, cod_filial).numero("COD_MUNICIPIO_DESCARREGAMENTO");
    const Linha linha = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial).le("CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO");
    MDFe_Encerramento_pelo_protocolo({cod_manifesto, cod_filial, cidade / 100000, cidade, linha.texto("CHAVE_ACESSO"),
                                      linha.texto("PROTOCOLO_TRANSMISSAO")});
    return true;
}

void TDMCTE::MDFe_Encerramento_pelo_protocolo(const EncerramentoMDFe &encerramento)
{
    const QString chave = SoNumeros(encerramento.chave),
                  protocolo = SoNumeros(encerramento.protocolo).left(15); // the DAMDFE has its day and time beside it
    const LinhaDoDocumento manifesto = LinhaDoDocumento::DoMDFe(encerramento.cod_manifesto, encerramento.cod_filial);
    // A slip would mark another trip as closed, and leave this one open.
    const Linha linha = manifesto.le("CHAVE_ACESSO");
    if (linha && !linha.texto("CHAVE_ACESSO").isEmpty() && linha.texto("CHAVE_ACESSO") != chave)
        throw EBrMDFeException(QStringLiteral("A chave %1\nnão é a do manifesto %2 da filial %3.\n"
                                              "Se o MDF-e é de outro programa, informe o manifesto 0.")
                                   .arg(chave)
                                   .arg(encerramento.cod_manifesto)
                                   .arg(encerramento.cod_filial));
    mdfe::TDetEvento &evento = MDFe_NovoEvento(TdfeTpEvento::teEncerramento, chave, protocolo);
    evento.dtEnc = Clock::today();
    evento.cUF = encerramento.cUF;
    evento.cMun = encerramento.cMun;
    EnviaEvento(MDFe);
    manifesto.altera(Desfecho(manifesto, "ENCERRAMENTO", protocolo));
}

bool TDMCTE::MDFe_Encerramento_pelo_protocolo()
{
    constexpr std::pair<const char *, const char *> perguntas[] = {{"Código do MDF-e", "Código do manifesto"},
                                                                   {"Código da Filial", "Código da filial"},
                                                                   {"Cód. IBGE da UF", "Código da UF"},
                                                                   {"Cód. IBGE da Cidade", "Código da cidade"},
                                                                   {"Chave de Acesso", "Chave"},
                                                                   {"Protocolo do MDF-e", "Protocolo"}};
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
    const LinhaDoDocumento manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
    const Linha linha = manifesto.le("CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO");
    const QString protocolo = linha.texto("PROTOCOLO_TRANSMISSAO");
    MDFe_NovoEvento(TdfeTpEvento::teCancelamento, linha.texto("CHAVE_ACESSO"), protocolo).xJust =
        JustificativaAceita(Motivo);
    EnviaEvento(MDFe);
    QVariantMap valores = Desfecho(manifesto, "CANCELAMENTO", protocolo);
    // What is cancelled there must not fail here.
    if (!valores.isEmpty()) valores["MOTIVO_CANCELAMENTO"] = Ansi::decode(Ansi::encode(Motivo));
    manifesto.altera(valores);
    return true;
}
