// The manifest at the tax authority.
#include "operations/manifests/CadManifesto.h"

#include "app/forms/Justificativa.h"
#include "base/atend.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"
#include "ui/keyboard.h"
#include "ui/style.h"

#include <QScopedValueRollback>

void TfrmCadManifesto::MontaMDFe()
{
    btnTransmitir.action("&Transmitir", "enviar", [this] { btnTransmitirClick(); }).hint("Gerar e Transmitir o MDF-e");
    btnVerificarProtocoloCte.action("&Verificar", "atualizar", [this] { btnVerificarProtocoloCteClick(); })
        .hint("Consulta o número do recibo de transmissão do MDF-e");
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
        .row(mmMotivoCancelamento.bind("MOTIVO_CANCELAMENTO").label("Motivo do Cancelamento").readOnly().lines(2));
}

void TfrmCadManifesto::MostraSituacao()
{
    const auto has = [this](const QString &event) { return !TbPrincipal.string("PROTOCOLO_" + event).isEmpty(); };
    const auto when = [this](const QString &event) {
        const QString user = TbPrincipal.string("USUARIO" + event);
        return " em " + TbPrincipal.text("DATA_" + event) + (user.isEmpty() ? QString() : " por " + user);
    };
    const bool pending = !Novo() && TbPrincipal.integer("MODELO") == modeloMDFe && !Transmitido();
    if (Novo()) lblSituacao.says("Novo manifesto");
    else if (has("CANCELAMENTO")) lblSituacao.says("MDF-e cancelado" + when("CANCELAMENTO"));
    else if (has("ENCERRAMENTO")) lblSituacao.says("MDF-e encerrado" + when("ENCERRAMENTO"));
    else if (Transmitido()) lblSituacao.says("MDF-e autorizado");
    else lblSituacao.says(pending ? "MDF-e não transmitido" : "Manifesto não eletrônico");
    lblSituacao.setProperty("role", pending || has("CANCELAMENTO") ? "alarm" : "section");
    Style::refresh(lblSituacao);
}

// A manifest that has a key and no protocol may be authorised all the same: the answer got lost.
bool TfrmCadManifesto::PodeMudar(const QString &chave) { return chave.isEmpty() || TDMCTE().MDFe_PodeAlterar(chave); }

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

void TfrmCadManifesto::btnTransmitirClick()
{
    const bool authorised = Executa({}, [this](TDMCTE &DMCTE, qint64 manifesto, qint64 filial) {
        // What was changed since can't follow it.
        if (TbPrincipal.refreshRow() && Transmitido()) {
            Message::warning("Este MDF-e já foi transmitido, com o protocolo " + edtProtocolo.text());
            return false;
        }
        if (!DMCTE.MDFe_Gerar_XML(manifesto, filial)) return false;
        DMCTE.MDFe_ValidarXml();
        Informa("Transmitindo. Aguarde...");
        return DMCTE.MDFe_Transmitir(manifesto, filial);
    });
    if (authorised) btnImprimirClick();
}

void TfrmCadManifesto::btnVerificarProtocoloCteClick()
{
    Executa("Estamos verificando. Aguarde...", &TDMCTE::MDFe_Consulta_Protocolo);
}

void TfrmCadManifesto::cxButton1Click()
{
    if (Message::confirm("Deseja realmente encerrar este manifesto?\r\nIsto indica que a carga chegou a seu destino.",
                         Message::Answer::No)
        && Executa("Encerrando. Aguarde...", &TDMCTE::MDFe_Encerramento))
        Message::information("Encerrado com sucesso");
}

void TfrmCadManifesto::cxButton2Click()
{
    if (!Message::confirm("Deseja realmente cancelar este manifesto?", Message::Answer::No)) return;
    const std::optional<QString> reason = PedeJustificativa(RecusaDaJustificativa);
    if (!reason) return;
    Executa("Cancelando. Aguarde...", [&reason](TDMCTE &DMCTE, qint64 manifesto, qint64 filial) {
        return DMCTE.MDFe_Cancelar(manifesto, filial, *reason);
    });
}
