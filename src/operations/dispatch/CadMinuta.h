// Dispatch notes: shipping documents without fiscal value, priced like bills of lading.
#pragma once

#include "operations/dispatch/ParteDaMinuta.h"
#include "pricing/BaseDoPreco.h"
#include "pricing/FreteGravado.h"
#include "pricing/RotaDaCarga.h"

class TfrmCadMinuta : public TFrModeloCadastro
{
public:
    TfrmCadMinuta();

    void AtualizaTela() override;
    void btnEditar2Click() override;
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
    bool ConfirmaTabelaDoPagador() const; // when another party pays
    CargaNaRota CargaParaARota() const;
    void SugereRota();
    bool ConfirmaRota(); // where the goods go elsewhere
    bool ConfirmaEstados();
    const Query &ClientePagador(); // qrCliente, on the one by whom the price and its tax go

    // ---- CalculoMinuta.cpp ----
    bool EscolheMercadorias(const MercadoriasFrete &escolhidas); // which the dialog begins with
    bool PodeCalcular();
    bool Calcula(); // false: the table has no price on the route
    bool ValeParaOTransporte(); // the typed total
    void TiraPreco();
    bool AcertaTotal();
    bool AceitaSemFrete();
    // Who has no table is asked; where there are no prices, it is a paper for the driver.
    bool FaltaPreco() const { return !edtTabelaCalculo.isEmpty() && m_base.FaltaPreco() && m_base.HaPrecos(); }
    void CalculaImposto(bool totalDigitado);
    bool VerificaValorTotalManual(); // false: the user goes back to it

    FreteGravado m_gravado{this, {.numero = "COD_MINUTA_DESPACHO", .composicao = "MINUTA_DESP_COMPOSICAO",
                                  .item = "COD_MINUTA_DESP_COMPOSICAO", .mercadorias = "MINUTA_DESP_TIPO_MERCADORIA"}};
    BaseDoPreco m_base{DocumentoDeFrete::Minuta, TbPrincipal, cdsMinutaComposicao, cdsRegraMercadoria,
                       "VALOR_MERCADORIA", "QUANTIDADE",
                       {"COD_REMETENTE", "COD_DESTINATARIO", "COD_ROTA", "COD_TABELA", "CIF_FOB"}};
    RotaProposta m_rota{edtRota, edtCodRota};
    Money m_totalCalculado;  // that the composition stands for
    bool m_digitado = false; // somebody has typed a total for other figures, be it the same
};
