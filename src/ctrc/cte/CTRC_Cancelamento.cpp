#include "ctrc/cte/CTRC_Cancelamento.h"

#include "app/FormRegistry.h"
#include "app/forms/Justificativa.h"
#include "app/forms/ModeloPesquisa.h"
#include "base/atend.h"
#include "base/clock.h"
#include "ctrc/bill/Conhecimento.h"
#include "ctrc/bill/Travas.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"
#include "issuing/Linha.h"
#include "pricing/Frete.h"

namespace {

constexpr auto consulta = R"(
    SELECT CTRC.*, 'Faturado. Duplicata Nº ' || CTRC.COD_DUPLICATA AS FATURADO,
        (SELECT R.DESCRICAO FROM ROTA R WHERE R.COD_ROTA = CTRC.COD_ROTA) AS ROTA,
        (SELECT E.DESCRICAO FROM ESPECIE_MERCADORIA E
         WHERE E.COD_ESPECIE_MERCADORIA = CTRC.COD_ESPECIE_MERCADORIA) AS ESPECIE,
        (SELECT C.CNPJ FROM CLIENTE C WHERE C.COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM) AS CNPJ_ORIGEM,
        (SELECT C.RAZAOSOCIAL FROM CLIENTE C WHERE C.COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM) AS NOME_ORIGEM,
        (SELECT C.CNPJ FROM CLIENTE C WHERE C.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO) AS CNPJ_DESTINO,
        (SELECT C.RAZAOSOCIAL FROM CLIENTE C WHERE C.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO) AS NOME_DESTINO
    FROM CTRC)";

} // namespace

TfrmCTRC_Cancelamento::TfrmCTRC_Cancelamento()
{
    Titulo("Cancelamento de CTRC");
    qrCtrc.select(consulta)
        .where("CTRC.COD_FILIAL = :filial", {{"filial", Dados->qrFilial.value("COD_FILIAL")}})
        .key("CODIGO")
        .key("COD_FILIAL")
        .editable({"CANCELADO", "DATA_CANCELADO", "COD_USUARIO_CANCELADO", "MOTIVO_CANCELADO"})
        .orderedBy("CODIGO", "CTRC")
        .orderedBy("COD_CLIENTE_ORIGEM", "Remetente")
        .orderedBy("COD_CLIENTE_DESTINO", "Destinatário")
        .orderedBy("VALOR_TOTAL", "Total do Frete")
        .orderedBy("COD_TABELA", "Tabela")
        .orderedBy("BASE_CALCULO", "Base de Cálculo")
        .setOrderingItem(-1); // without an order the server gathers all of the branch's bills before it gives one
    qrCtrc.column("MOTIVO_CANCELADO").label = "Justificativa";
    qrNotasCtrc.select("SELECT * FROM NOTAS_FISCAIS_CTRC WHERE COD_CTRC = :ctrc AND COD_FILIAL_CTRC = :filial");
    qrNotasCtrc.column("VOLUMES").displayFormat = "#,0.##";
    qrComposicaoCTRC.select("SELECT * FROM CTRC_COMPOSICAO WHERE COD_CTRC = :ctrc AND COD_FILIAL = :filial");
    MontaPagina();
    BtGravar.setText("Cancelar");
    BtCancelar.setText("Sair");
    Botao(btnTiraCancelado.action("Não Cancelado", "desfazer",
                                  [] { Message::information("Não é possível remover o cancelamento de um CT-e"); }));
    FormCreate();
    qrCtrc.open();
    qrCtrc.moveBeforeFirst();
    AtualizaTela();
}
REGISTER_FORM(TfrmCTRC_Cancelamento);

void TfrmCTRC_Cancelamento::MontaPagina()
{
    btnpesquisaCtrc.action({}, "pesquisar", [this] { Procura(); }).hint("Localizar CTRC");
    Conteudo.of(qrCtrc)
        .wide()
        .row(together(edtCodigo.bind("CODIGO").columns(2), btnpesquisaCtrc),
             edtCadastro.bind("DATA_CADASTRO").label("Cadastro").columns(2),
             edtEmissao.bind("DATA_EMISSAO").label("Emissão").columns(2), edtRota.bind("ROTA").label("Rota").columns(4),
             edtEspecieMercadoria.bind("ESPECIE").label("Espécie").columns(2))
        .row(edtCnpjOrigem.bind("CNPJ_ORIGEM").label("CNPJ/CPF").columns(2),
             edtClienteOrigem.bind("NOME_ORIGEM").label("Remetente").columns(4),
             edtCnpjDestino.bind("CNPJ_DESTINO").label("CNPJ/CPF").columns(2),
             edtClienteDestino.bind("NOME_DESTINO").label("Destinatário").columns(4))
        .row(grdNotas
                 .shows(qrNotasCtrc,
                        {{"NUM_NOTA", "Nota Fiscal"}, {"VALOR", "Valor"}, {"PESO", "Peso"}, {"VOLUMES", "Volumes"}})
                 .columns(8),
             grdComposicao.shows(qrComposicaoCTRC, {{"DESCRICAO", "Descrição", 22}, {"VALOR", "Valor"}}).columns(4))
        .row(edtNumNota.label("Nota Fiscal").readOnly().columns(2),
             edtValorNotas.label("Valores NFs").readOnly().columns(2), edtPeso.label("Peso").readOnly().columns(2),
             edtVolumes.places(0).label("Volumes").readOnly().columns(2),
             edtTotal.total().bind("VALOR_TOTAL").columns(4))
        .row(lblCancelado.says("Cancelado").alarming(), lblFaturado.alarming());
}

void TfrmCTRC_Cancelamento::Procura()
{
    TfrmModeloPesquisa pesquisa(qrCtrc, "Pesquisa CTRC");
    pesquisa.grdPesquisa.shows(pesquisa.TbPrincipal, {"CODIGO",
                                                      "COD_CLIENTE_ORIGEM",
                                                      {"NOME_ORIGEM", "Nome"},
                                                      "COD_CLIENTE_DESTINO",
                                                      {"NOME_DESTINO", "Nome"},
                                                      "VALOR_TOTAL",
                                                      "COD_TABELA",
                                                      "BASE_CALCULO"});
    pesquisa.rdbPalavra.setChecked(true);
    if (pesquisa.exec() == QDialog::Accepted && pesquisa.TbPrincipal.hasRow()) {
        qrCtrc.reopen();
        if (!qrCtrc.locate("CODIGO", pesquisa.TbPrincipal.value("CODIGO"))) qrCtrc.moveBeforeFirst();
    }
    AtualizaTela();
}

void TfrmCTRC_Cancelamento::AtualizaTela()
{
    lblCancelado.setVisible(qrCtrc.flag("CANCELADO"));
    lblFaturado.says(qrCtrc.string("FATURADO"));
    btnTiraCancelado.setVisible(qrCtrc.flag("CANCELADO"));
    for (Query *detalhe : {&qrNotasCtrc, &qrComposicaoCTRC})
        detalhe->parameter("ctrc", qrCtrc.value("CODIGO")).parameter("filial", qrCtrc.value("COD_FILIAL")).reopen();
    const CargaDoFrete carga = CargaDasNotas(qrNotasCtrc);
    qrNotasCtrc.first();
    edtNumNota.setValue(qrNotasCtrc.value("NUM_NOTA"));
    edtValorNotas.setMoney(carga.valor);
    edtPeso.setMoney(carga.peso);
    edtVolumes.setMoney(carga.volumes);
}

bool TfrmCTRC_Cancelamento::PodeCancelar()
{
    QString motivo;
    if (!Cancelado(qrCtrc) && CTRCMesAnteriorBloqueado(qrCtrc.date("DATA_EMISSAO"))) motivo = MensagemMesBloqueado();
    else if (!qrCtrc.isNull("COD_DUPLICATA"))
        motivo = "Este CTRC já foi faturado.\nNão é possível realizar o cancelamento.";
    else if (qrCtrc.flag("CANCELADO")) motivo = "Este CTRC já foi cancelado";
    if (motivo.isEmpty()) return true;
    AtualizaTela();
    Message::warning(motivo);
    return false;
}

bool TfrmCTRC_Cancelamento::CancelaNaSefaz(TDMCTE &DMCTE, const QString &motivo)
{
    const bool emPapel = !EhCTe(qrCtrc) || LeParametrosCTRC().texto("MODELO_IMPRESSAO_CTRC") != u"Impressão CTe";
    if (emPapel && qrCtrc.string("PROTOCOLO_TRANSMISSAO").isEmpty()) return true; // an authorised one stays a CT-e
    if (Cancelado(qrCtrc)) return true; // there, and the bill doesn't say so yet
    if (DMCTE.CTe_Cancelar(qrCtrc.integer("CODIGO"), qrCtrc.integer("COD_FILIAL"), motivo)) return true;
    Message::warning(qrCtrc.string("CHAVE_ACESSO").isEmpty()
                         ? "Este CTRC não foi transmitido: em vez de cancelá-lo, exclua-o."
                         : "O arquivo XML do CT-e não foi encontrado.\nUse \"Verificar\" no CTRC para recuperá-lo.");
    return false;
}

// The bill is locked while the authority is asked, so that nobody bills it meanwhile. An event whose record is
// undone with the transaction is found again by the next attempt.
void TfrmCTRC_Cancelamento::BtGravarClick()
{
    if (!qrCtrc.hasRow() || !qrCtrc.refreshRow()) return Message::warning("Localize o CTRC a ser cancelado");
    if (!PodeCancelar()) return;
    const std::optional<QString> motivo = PedeJustificativa([this](const QString &texto) {
        const QString recusa = qrCtrc.column("MOTIVO_CANCELADO").refusal(texto);
        return recusa.isEmpty() && Transmitido(qrCtrc) ? RecusaDaJustificativa(texto) : recusa;
    });
    if (!motivo) return;

    TransactionGuard transacao(Dados->IB_Frelvano);
    if (!qrCtrc.lockRow()) return Message::warning("Este registro foi excluído por outro usuário.");
    if (!PodeCancelar()) return;
    TDMCTE DMCTE;
    if (!CancelaNaSefaz(DMCTE, *motivo)) return;
    const AtEnd semEdicao([this] { qrCtrc.cancel(); });
    qrCtrc.edit();
    qrCtrc.setFlag("CANCELADO", true);
    qrCtrc.set("DATA_CANCELADO", Clock::today());
    qrCtrc.set("COD_USUARIO_CANCELADO", Dados->qrUsuario.value("COD_USUARIO"));
    qrCtrc.set("MOTIVO_CANCELADO", *motivo);
    descricao_auditoria =
        QStringLiteral("Cancelou o CTRC: %1 da filial %2").arg(qrCtrc.string("CODIGO"), qrCtrc.string("COD_FILIAL"));
    PostaComAuditoria(qrCtrc);
    transacao.commit();
    AtualizaTela();
    if (DMCTE.Cte.Conhecimentos.Count() > 0) DMCTE.CTe_MoverXmlTransmitido();
    AvisaSeJaDeclarado(qrCtrc.date("DATA_EMISSAO"), qrCtrc.integer("COD_FILIAL"));
}
