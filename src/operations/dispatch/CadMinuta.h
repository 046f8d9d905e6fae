// Dispatch notes: shipping documents without fiscal value, priced like bills of lading.
#pragma once

#include "operations/dispatch/ParteDaMinuta.h"
#include "pricing/BaseDoPreco.h"
#include "pricing/FreteGravado.h"

class TfrmCadMinuta : public TFrModeloCadastro
{
public:
    TfrmCadMinuta();

    void AtualizaTela() override;
    bool BtGravarClick() override;
    void btnTiposMercadoriaClick();
    void btnCalcularClick();
    void btnImprimirClick();

    QUERIES(qrCliente) // both parties are chosen from it
    QUERIES(qrCFOP, qrRota, qrTabela, qrEspecie, qrUsuario)
    ComposicaoFrete cdsMinutaComposicao;
    MercadoriasFrete cdsRegraMercadoria;

    ParteDaMinuta Remetente{*this, qrCliente, "REMETENTE", "Remetente"};
    ParteDaMinuta Destinatario{*this, qrCliente, "DESTINATARIO", "Destinatário"};
    CONTROLS(NumberEdit, edtMinuta)
    CONTROLS(DateEdit, edtData)
    CONTROLS(TimeEdit, edtHora)
    CONTROLS(LookupBox, edtUsuario, edtCfop, edtEspecie, edtRota, edtTabelaCalculo)
    CONTROLS(CodeEdit, edtCodEspecie, edtCodRota)
    CONTROLS(Edit, edtNotaFiscal)
    CONTROLS(MoneyEdit, edtVolume, edtPeso, edtPesoCubado, edtValor, edtTotalFrete)
    CONTROLS(RadioGroup, rdgCifFob)
    CONTROLS(Memo, mmoObs)
    CONTROLS(Grid, grdComposicao)
    CONTROLS(Button, btnCubagem, btnTiposMercadoria, btnCalcular, btnImprimir)

protected:
    bool Confere() override;

private:
    void MontaSQL();
    void LigaCampos();
    void MontaPagina();
    Page &MontaCarga(Page &carga);
    void Prepara(DataSet &minuta);
    const ParteDaMinuta &Pagador() const;
    const Query &ClientePagador(); // qrCliente, on the one by whom the price and its tax go

    // ---- CalculoMinuta.cpp ----
    bool EscolheMercadorias();
    bool PodeCalcular();
    bool Calcula(); // false: there is no price, and the user knows
    void CalculaImposto(bool totalDigitado);
    void LembraCalculo();
    bool VerificaValorTotalManual(); // false: the user goes back to it

    FreteGravado m_gravado{this,
                           {.numero = "COD_MINUTA_DESPACHO",
                            .composicao = "MINUTA_DESP_COMPOSICAO",
                            .item = "COD_MINUTA_DESP_COMPOSICAO",
                            .mercadorias = "MINUTA_DESP_TIPO_MERCADORIA"}};
    BaseDoPreco m_base{DocumentoDeFrete::Minuta, TbPrincipal, cdsMinutaComposicao, cdsRegraMercadoria,
                       "VALOR_MERCADORIA"};
    Money m_totalCalculado; // that the composition stands for
};
