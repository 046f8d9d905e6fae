// Freight quotes. Another form may use this one as a calculator:
//
//     const Registro cotacao = NovoRegistro<TfrmCadCotacao>([&](TfrmCadCotacao &tela) { tela.DoCliente(codigo); });
//     if (cotacao) TbPrincipal.set("VALOR_TOTAL", cotacao["VALOR_TOTAL"]);
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "pricing/BaseDoPreco.h"
#include "pricing/FreteGravado.h"
#include "ui/usualtexts.h"

class TfrmCadCotacao : public TFrModeloCadastro
{
public:
    TfrmCadCotacao();

    bool BtGravarClick() override;
    void AtualizaTela() override;

    void DoCliente(const QVariant &codigo); // several may have one document, and each his own table
    void edtCnpjExit();
    void btnPesquisaClienteClick();
    void btnEditarClienteClick();
    void btnTiposMercadoriaClick();
    void btnRemoveTipoClick();
    void btnCalcularClick();
    void btnImprimirClick();

    QUERIES(qrCliente, qrRota, qrTabela, qrUsuario, qrFilial)
    ComposicaoFrete cdsCotacaoComposicao;
    MercadoriasFrete cdsRegraMercadoria;

    CONTROLS(NumberEdit, edtNumero)
    CONTROLS(DateEdit, edtData)
    CONTROLS(TimeEdit, edtHora)
    CONTROLS(LookupBox, edtFilial, edtUsuario, edtRota, edtTabela)
    CONTROLS(CodeEdit, edtCodRota, edtCodTabela)
    CONTROLS(Edit, edtCnpj, edtCliente, edtTelefone1, edtTelefone2, edtEmail, edtSolicitante, edtDestinatario,
             edtNotaFiscal)
    CONTROLS(MoneyEdit, edtVolumes, edtValorNF, edtPeso, edtPesoCubado, edtTotalFrete, edtBaseCalculo, edtAliquota,
             edtImposto)
    CONTROLS(UsualTexts, edtInscricao)
    CONTROLS(RadioGroup, rdgCifFob)
    CONTROLS(Grid, grdMercadorias, grdComposicao)
    CONTROLS(Memo, mmoObs, mmoTextoImposto)
    CONTROLS(Button, btnPesquisaCliente, btnEditarCliente, btnCubagem, btnNovaRota, btnTiposMercadoria, btnRemoveTipo,
             btnNovoTipo, btnCalcular, btnImprimir)

protected:
    bool Confere() override;

private:
    void MontaPagina();
    bool DocumentoValido();
    void PosicionaCliente(); // moves qrCliente to the quote's
    void RecebeCliente();
    bool EscolheMercadorias();
    bool PodeCalcular();
    bool Calcula(); // false: the table has no price on the route
    bool AcertaTotal();
    void MostraTotal(); // and whether it is that of the figures shown

    BaseDoPreco m_base{DocumentoDeFrete::Cotacao, TbPrincipal, cdsCotacaoComposicao,
                       cdsRegraMercadoria,        "VALOR_NF",  {"COD_CLIENTE", "CNPJ", "INSCRICAO", "CIF_FOB"}};

    FreteGravado m_gravado{this,
                           {.numero = "COD_COTACAO",
                            .composicao = "COTACAO_COMPOSICAO",
                            .item = "COD_COTACAO_COPOSICAO",
                            .mercadorias = "COTACAO_TIPO_MERCADORIA"}};
    QString m_cnpj; // of the customer whom the fields show
};
