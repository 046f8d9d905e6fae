#include "operations/collections/CadColeta.h"

#include "app/BuscaCep.h"
#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "customers/RegrasNegocio.h"
#include "operations/Escolhas.h"
#include "pricing/CodigoDaRota.h"

REGISTER_FORM(TfrmCadColeta);

TfrmCadColeta::TfrmCadColeta()
{
    BuscaCep(edtCep, {.rua = "ENDERECO_ENTREGA_LOGRADOURO",
                      .bairro = "ENDERECO_ENTREGA_BAIRRO",
                      .cidade = "ENDERECO_ENTREGA_CIDADE",
                      .uf = "ENDERECO_ENTREGA_UF"});
    AoInserir([](DataSet &coleta) { coleta.set("COD_ROTA", Dados->tbParametro_Coleta.value("COD_ROTA")); });
    Manutencao.row(edtBairro.columns(5), edtCidade.columns(6),
                   edtUF.bind("ENDERECO_ENTREGA_UF").label("UF").columns(1));
    MontaCarga();
    FormCreate();
}

void TfrmCadColeta::MontaCarga()
{
    edtRota.lists(RotasDaFilial(qrRota), "DESCRICAO").bind("COD_ROTA").search("Pesquisa Rotas").important();
    CodigoDaRota(edtCodRota, edtRota).hint("Código da rota");
    edtTipoMercadoria.lists(Listas::TiposMercadoria(qrTipoMercadoria), "DESCRICAO")
        .bind("COD_TIPO_MERCADORIA")
        .search("Pesquisa Tipo Mercadoria");
    edtCodTipomercadoria.of(edtTipoMercadoria, "COD_TIPO_MERCADORIA", "O código informado não é válido",
                            "Tipo de mercadoria não disponível");
    BotaoCadastro(btnNovaRota, "TfrmCadRota", edtRota, "Cadastrar nova rota");
    BotaoCadastro(btnNovoTipoMercadoria, "TfrmCadTipoMercadoria", edtTipoMercadoria, "Cadastrar Tipo de Mercadoria");
    Manutencao
        .row(edtDestinatario.bind("DESTINATARIO").label("Destinatário").columns(4),
             edtPeso.places(4).noNegatives().bind("PESO").label("Peso").columns(2),
             edtVolumes.noNegatives().bind("VOLUME").label("Volumes").columns(2),
             edtNotaFiscal.bind("NOTA_FISCAL").label("NF").columns(2),
             edtDataNotaFiscal.bind("DATA_NOTA_FISCAL").label("Data NF").columns(2))
        .row(edtCodRota.label("Cód. Rota").columns(1), together(edtRota.label("Rota").columns(4), btnNovaRota),
             edtCodTipomercadoria.label("Cód. Tipo").columns(1),
             together(edtTipoMercadoria.label("Tipo de Mercadoria").columns(4), btnNovoTipoMercadoria),
             cbxPronto.says("Mercadoria Pronta").bind("PRONTO").columns(2))
        .row(edtObs.lines(2).label("Observação"));
}

void TfrmCadColeta::AtualizaTela()
{
    TfrmColeta::AtualizaTela();
    MostraRota(edtRota, qrRota, TbPrincipal.value("COD_ROTA"));
}

void TfrmCadColeta::FormShow()
{
    TfrmColeta::FormShow();
    if (!Consulta() || !OutraTela) return;
    if (TbPrincipal.state() == DataState::Insert) {
        Escolhe(TbPrincipal.value("COD_CLIENTE"));
        if (qrCliente.hasRow() && TfrmRegrasNegocio::VerificaStatusCliente(qrCliente.string("COD_CLIENTE")))
            RecebeCliente(Por::Documento);
        else Escolhe({});
    }
    edtSolicitante.focus();
}

void TfrmCadColeta::BtCancelarClick()
{
    if (Consulta()) TfrmComCliente::BtCancelarClick();
    else TfrmColeta::BtCancelarClick();
}

// ---- The customer ---------------------------------------------------------------------------------------------------

bool TfrmCadColeta::SemMovimentacao() { return !OutraTela && TfrmComCliente::SemMovimentacao(); }

void TfrmCadColeta::ConfereEscolhido()
{
    if (!TfrmRegrasNegocio::VerificaStatusCliente(qrCliente.string("COD_CLIENTE"))) Recusa();
}

// ---- Checks ---------------------------------------------------------------------------------------------------------

bool TfrmCadColeta::CamposPreenchidos()
{
    if (edtRazaoSocial.isEmpty()) return edtCnpj.refuse("É necessário informar o cliente para cadastrar uma coleta");
    if (edtStatus.isEmpty()) return edtStatus.refuse("Informe o status da coleta", Message::Kind::Information);
    if (edtRota.isEmpty()) return edtRota.refuse("Informe a rota", Message::Kind::Information);
    return VerificaCamposObrigatorios();
}

bool TfrmCadColeta::VerificaCamposObrigatorios()
{
    return Exige("CFOP_OBRIGATORIO", edtCfop, "Informe o CFOP")
           && Exige("SOLICITANTE_OBRIGATORIO", edtSolicitante, "Informe o solicitante")
           && Exige("DESTINATARIO_OBRIGATORIO", edtDestinatario, "Informe o destinatário")
           && Exige("PESO_OBRIGATORIO", edtPeso, "Informe o peso")
           && Exige("VOLUME_OBRIGATORIO", edtVolumes, "Informe o volume")
           && Exige("TIPO_MERCADORIA_OBRIGATORIO", edtTipoMercadoria, "Informe o tipo de mercadoria")
           && Exige("NOTA_FISCAL_OBRIGATORIO", edtNotaFiscal, "Informe o número da nota fiscal")
           && Exige("DATA_NOTA_FISCAL_OBRIGATORIO", edtDataNotaFiscal, "Informe a data da nota fiscal") && ExigeObs();
}
