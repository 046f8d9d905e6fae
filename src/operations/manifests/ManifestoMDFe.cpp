// The manifest at the tax authority.
#include "operations/manifests/CadManifesto.h"

#include "app/forms/Justificativa.h"
#include "app/forms/ProximoPasso.h"
#include "base/atend.h"
#include "base/rotinas.h"
#include "data/modified.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"
#include "ui/keyboard.h"
#include "ui/style.h"

#include <QScopedValueRollback>

namespace {

const QString outroManifesto = "\r\nPara mudar o que foi declarado, cancele-o ou encerre-o e faça outro manifesto";

// In contingency the paper goes before the authorisation.
bool DamdfeSemAutorizacao(const QString &chave)
{
    return !chave.isEmpty()
           && !Dados->IB_Frelvano.value("select max(DATA_IMPRESSAO) from MANIFESTO where CHAVE_ACESSO = :chave "
                                        "and coalesce(PROTOCOLO_TRANSMISSAO, '') = ''", {{"chave", chave}}).isNull();
}

// A full load that is fetched in another state, and that no other manifest has brought here, is on the lorry since
// then, be it one shipper's for several customers. What the branch fetches beyond its own border goes there first.
// Whoever checks the lorry on the road reads all documents.
constexpr auto cargaDeOutroEstado = R"(
    select min(C.CODIGO) as CODIGO, min(C.UF_COLETA) as UF_COLETA, P.UF_INICIO_DESCRICAO as UF_DO_MDFE
    from PROC_MDFE(:manifesto, :filial) P
    join CTRC C on C.COD_MANIFESTO = :manifesto and C.COD_FILIAL_MANIFESTO = :filial
      and C.MODELO_MANIFESTO = :modelo and C.MODELO = 57
    group by P.UF_INICIO_DESCRICAO
    having min(C.UF_COLETA) = max(C.UF_COLETA)
      and count(*) = sum(iif(C.UF_COLETA not in ('EX', P.UF_INICIO_DESCRICAO) and C.ANULAR_COD is null
        and not CTE_DE_OUTRO_MDFE(C.CHAVE_ACESSO, :manifesto, :filial)
        and (P.UF_INICIO_DESCRICAO <> P.TRANS_END_UF or LONGE_DA_PONTA(
          C.COD_IBGE_CIDADE_COLETA, QUEM_SERVE(C.COD_IBGE_CIDADE_COLETA), C.COD_ROTA, 'COLETA') is distinct from 2),
        1, 0)))";

// Not where the authority has it already, and only its answer got lost.
bool ConfirmaInicio(TDMCTE &DMCTE, const QVariantMap &manifesto, const QString &chave)
{
    const DataRow ctrc = Dados->IB_Frelvano.row(cargaDeOutroEstado, manifesto);
    return ctrc.isEmpty() || ProcuraEnvios(DMCTE.MDFe, chave).recebida
           || Message::confirm(QStringLiteral("O CTRC %1 é coletado em %2, e pela rota este MDFe começa em %3.\r\n"
                                              "Se o caminhão carrega em %2, escolha uma rota que comece lá.\r\n\r\n"
                                              "Transmitir assim mesmo?")
                                   .arg(ctrc["CODIGO"].toString(), ctrc["UF_COLETA"].toString(),
                                        ctrc["UF_DO_MDFE"].toString()),
                               Message::Answer::No);
}

// A manifest that has a key and no protocol may be authorised all the same: the answer got lost.
bool SemEnvioEmAberto(const QString &chave) { return chave.isEmpty() || TDMCTE().MDFe_PodeAlterar(chave); }

} // namespace

void TfrmCadManifesto::MontaMDFe()
{
    btnTransmitir.action("&Transmitir", "enviar", [this] { btnTransmitirClick(); }).hint("Gerar e Transmitir o MDFe");
    btnVerificarProtocoloCte.action("&Verificar", "atualizar", [this] { btnVerificarProtocoloCteClick(); })
        .hint("Consulta o número do recibo de transmissão do CTe");
    cxButton1.action("&Encerramento", "entrega", [this] { cxButton1Click(); })
        .hint("Indica que a carga chegou a seu destino");
    cxButton2.action("Cancelar", "cancelar", [this] { cxButton2Click(); })
        .hint("Indica que houve alguma falha no manifesto");
    MDFe.row(together(btnTransmitir, btnVerificarProtocoloCte, cxButton1, cxButton2, lblVerificarprotocolo))
        .row(edtChave.bind("CHAVE_ACESSO").label("Chave de Acesso").readOnly().columns(6),
             edtProtocolo.bind("PROTOCOLO_TRANSMISSAO").label("Protocolo de Transmissão").readOnly().columns(6))
        .row(edtDataEncerramento.bind("DATA_ENCERRAMENTO").label("Encerrado em").readOnly().columns(2),
             edtProtocoloEncerramento.bind("PROTOCOLO_ENCERRAMENTO").label("Protocolo").readOnly().columns(4),
             edtUsuarioEncerramento.bind("USUARIOENCERRAMENTO").label("Encerrado por").readOnly().columns(6))
        .row(edtDataCancelamento.bind("DATA_CANCELAMENTO").label("Cancelado em").readOnly().columns(2),
             edtProtocoloCancelamento.bind("PROTOCOLO_CANCELAMENTO").label("Protocolo").readOnly().columns(4),
             edtUsuarioCancelamento.bind("USUARIOCANCELAMENTO").label("Cancelado por").readOnly().columns(6))
        .row(mmMotivoCancelamento.bind("MOTIVO_CANCELAMENTO").label("Motivo do cancelamento").readOnly().lines(2));
    connect(&TbPrincipal, &DataSet::stateChanged, this, [this] { DestacaTransmissao(); });
}

void TfrmCadManifesto::DestacaTransmissao()
{
    const bool gravado = TbPrincipal.state() == DataState::Browse && TbPrincipal.hasRow();
    DestacaBotao(btnTransmitir, "enviar",
                 gravado && TbPrincipal.integer("MODELO") == modeloMDFe && !Transmitido());
}

void TfrmCadManifesto::MostraSituacao()
{
    const auto houve = [this](const QString &qual) { return !TbPrincipal.string("PROTOCOLO_" + qual).isEmpty(); };
    const auto quando = [this](const QString &qual) {
        const QString usuario = TbPrincipal.string("USUARIO" + qual);
        return " em " + TbPrincipal.text("DATA_" + qual) + (usuario.isEmpty() ? QString() : " por " + usuario);
    };
    const bool pendente = !Novo() && TbPrincipal.integer("MODELO") == modeloMDFe && !Transmitido();
    if (Novo()) lblSituacao.says("Novo manifesto");
    else if (houve("CANCELAMENTO")) lblSituacao.says("MDFe cancelado" + quando("CANCELAMENTO"));
    else if (houve("ENCERRAMENTO")) lblSituacao.says("MDFe encerrado" + quando("ENCERRAMENTO"));
    else if (Transmitido()) lblSituacao.says("MDFe autorizado");
    else lblSituacao.says(pendente ? "MDFe não transmitido" : "Manifesto não eletrônico");
    lblSituacao.setProperty("role", pendente || houve("CANCELAMENTO") ? "alarm" : "section");
    Style::refresh(lblSituacao);
    DestacaTransmissao();
}

// Who corrects one that was cancelled means to send it again, and who loads one that was closed, that it travels.
QString TfrmCadManifesto::ParaOutraViagem() const
{
    if (!TbPrincipal.string("PROTOCOLO_CANCELAMENTO").isEmpty())
        return "\r\n\r\nEste MDFe foi cancelado, e não pode ser transmitido de novo.\r\n"
               "Se a viagem ainda vai ser feita, inclua os CTRC dele em outro manifesto";
    if (!TbPrincipal.string("PROTOCOLO_ENCERRAMENTO").isEmpty())
        return "\r\n\r\nEste MDFe já foi encerrado.\r\nO que ainda vai viajar precisa de outro manifesto";
    return {};
}

bool TfrmCadManifesto::PodeMudar(const QString &chave)
{
    return SemEnvioEmAberto(chave) && (!DamdfeSemAutorizacao(chave) || DispensaPapel(mdfe::familia(), "manifesto"));
}

bool TfrmCadManifesto::PodeSumir(const QString &chave)
{
    if (!SemEnvioEmAberto(chave)) return false;
    if (!DamdfeSemAutorizacao(chave)) return true;
    Message::warning("O DAMDFE deste manifesto foi impresso em contingência, e a carga pode viajar com ele.\r\n"
                     "Transmita o manifesto. Se a viagem não se fez, cancele-o depois.");
    return false;
}

// The document is made of the stored row, which therefore has to be the one on the screen.
bool TfrmCadManifesto::Salvo()
{
    const QScopedValueRollback staysOpen(NaoFecha, true);
    return TbPrincipal.hasRow() && (!Editando() || (Keyboard::leaveFor(BtGravar) && BtGravarClick()));
}

void TfrmCadManifesto::Informa(const QString &andamento)
{
    lblVerificarprotocolo.setText(andamento);
    lblVerificarprotocolo.repaint();
}

bool TfrmCadManifesto::Executa(const QString &andamento, const Operacao &operacao)
{
    if (!Salvo()) return false;
    if (TbPrincipal.integer("MODELO") != modeloMDFe) { // its number may be that of an electronic one, too
        Message::warning("Este manifesto não é eletrônico (modelo 58)");
        return false;
    }
    Informa(andamento);
    const AtEnd afterwards([this] { // a failure may have left a key, too
        Informa({});
        Errors::guard(this, [this] {
            TbPrincipal.refreshRow();
            AtualizaConhecimentos();
        });
        MostraSituacao();
    });
    TDMCTE DMCTE;
    return operacao(DMCTE, TbPrincipal.integer("COD_MANIFESTO"), TbPrincipal.integer("COD_FILIAL_CADASTRO"));
}

// What this edit changes besides load, route, lorries and driver, which MDFE_DECLARA knows.
QStringList TfrmCadManifesto::OutrosTrocados() const
{
    QStringList trocados;
    if (TbPrincipal.isModified("CIOT")) trocados << "CIOT";
    if (isAnyModified(TbPrincipal, {"VALE_PEDAGIO_CNPJ", "VALE_PEDAGIO_COMPROVANTE", "VALE_PEDAGIO_VALOR"}))
        trocados << "vale-pedágio";
    if (TbPrincipal.isModified("SEGURADORA_CNPJ")) trocados << "seguradora";
    return trocados;
}

bool TfrmCadManifesto::BtGravarClick()
{
    QStringList outros = OutrosTrocados();
    const QStringList estados = m_estados;
    if (!TfrmModeloCarga::BtGravarClick()) return false;
    if (TbPrincipal.integer("MODELO") == modeloMDFe) pgOutros.activate(MDFe); // what comes next
    if (m_estados != estados) outros << "percurso";
    QStringList declara = qryTotais.string("DECLARA").split("; ", Qt::SkipEmptyParts);
    if (!outros.isEmpty()) declara << outros.join(", ") + " como na transmissão"; // it may have changed before, too
    if (Transmitido() && ParaOutraViagem().isEmpty() && !declara.isEmpty())
        Message::warning("O manifesto mudou, mas o MDFe autorizado não. Ele continua a declarar:\r\n\r\n"
                         + declara.join("\r\n") + "\r\n" + outroManifesto);
    return true;
}

void TfrmCadManifesto::btnTransmitirClick()
{
    const bool authorised = Executa({}, [this](TDMCTE &DMCTE, qint64 manifesto, qint64 filial) {
        // What was changed since can't follow it, and the print-out would look as if it had.
        if (TbPrincipal.refreshRow() && Transmitido()) {
            const QString terminou = ParaOutraViagem();
            Message::warning("Este MDFe já foi transmitido, com o protocolo " + edtProtocolo.text()
                             + (terminou.isEmpty() ? outroManifesto : terminou));
            return false;
        }
        if (!ConfirmaInicio(DMCTE, Chave(), edtChave.text()) || !DMCTE.MDFe_Gerar_XML(manifesto, filial)) return false;
        if (!DMCTE.MDFe_ValidarXml()) return false;
        Informa("Transmitindo. Aguarde");
        return DMCTE.MDFe_Transmitir(manifesto, filial);
    });
    if (authorised) btnImprimirClick();
}

void TfrmCadManifesto::btnVerificarProtocoloCteClick()
{
    Executa("Estamos verificando. Aguarde", &TDMCTE::MDFe_Consulta_Protocolo);
}

void TfrmCadManifesto::cxButton1Click()
{
    if (Message::confirm("Deseja realmemente encerrar este Manifesto?\r\nIsto indica que a carga chegou a seu destino.",
                         Message::Answer::No) &&
        Executa("Encerrrando. Aguarde...", &TDMCTE::MDFe_Encerramento))
        Message::information("Encerrado com sucesso");
}

// The law lets it be cancelled only while the transport hasn't begun, and who arrived may mean "Encerramento".
void TfrmCadManifesto::cxButton2Click()
{
    const DataRow entregue = Dados->IB_Frelvano.row(
        "select first 1 CODIGO, DATA_ENTREGA from CTRC where DATA_ENTREGA is not null and " + Carga::noManifesto,
        Chave());
    const QString jaViajou = entregue.isEmpty()
        ? QString()
        : QStringLiteral("A mercadoria do CTRC %1 foi entregue em %2.\r\nO que já foi transportado não se cancela: use "
                         "\"Encerramento\".\r\n\r\n")
              .arg(entregue["CODIGO"].toString(), DataParaTexto(entregue["DATA_ENTREGA"].toDate()));
    if (!Message::confirm(jaViajou + "Deseja realmemente Cancelar este Manifesto?", Message::Answer::No)) return;
    const std::optional<QString> reason = PedeJustificativa(RecusaDaJustificativa);
    if (!reason) return;
    if (Executa("Cancelando. Aguarde...", [&reason](TDMCTE &DMCTE, qint64 manifesto, qint64 filial) {
            return DMCTE.MDFe_Cancelar(manifesto, filial, *reason);
        }))
        DevolveCarga();
}
