// The price of a dispatch note: by the freight engine, or typed over what that gave.
#include "operations/dispatch/CadMinuta.h"

#include "pricing/MercadoriaEspecificas.h"
#include "pricing/TotalDigitado.h"

void TfrmCadMinuta::btnTiposMercadoriaClick()
{
    cdsRegraMercadoria.clear();
    m_base.Esquece();
    EscolheMercadorias();
    btnCalcular.focus();
}

bool TfrmCadMinuta::EscolheMercadorias()
{
    TfrmMercadoriaEspecificas tela;
    tela.NaoVerificaValores = true;
    tela.Prepara(m_base.Carga(), cdsRegraMercadoria, DocumentoDeFrete::Minuta);
    if (tela.exec() != QDialog::Accepted) return false;
    tela.CopiaPara(cdsRegraMercadoria);
    return true;
}

bool TfrmCadMinuta::PodeCalcular()
{
    constexpr auto informa = Message::Kind::Information;
    if (!edtPeso.accepts() || !edtPesoCubado.accepts() || !edtValor.accepts()) return false;
    if (rdgCifFob.isEmpty()) Message::warning("Informe se o frete é CIF ou FOB");
    if (edtRota.isEmpty()) return edtRota.refuse("Selecione a rota", informa);
    if (edtTabelaCalculo.isEmpty()) return edtTabelaCalculo.refuse("Selecione a tabela", informa);
    if (TbPrincipal.money("PESO").isZero()) return edtPeso.refuse("Informe o peso", informa);
    if (TbPrincipal.money("VALOR_MERCADORIA").isZero())
        return edtValor.refuse("Informe o valor da nota fiscal", informa);
    return m_base.ConfirmaMercadorias([this] { return EscolheMercadorias(); });
}

void TfrmCadMinuta::btnCalcularClick()
{
    if (Editando() && Calcula()) BtGravar.setFocus();
}

bool TfrmCadMinuta::Calcula()
{
    if (!PodeCalcular()) return false;
    if (!m_base.Calcula(ClientePagador())) {
        m_totalCalculado = {}; // the one that stands there has lost its composition
        return false;
    }
    TbPrincipal.set("TIPO_CALCULO", "S");
    CalculaImposto(false);
    return true;
}

void TfrmCadMinuta::CalculaImposto(bool totalDigitado)
{
    m_base.Tributa(ClientePagador(), totalDigitado);
    LembraCalculo();
}

void TfrmCadMinuta::LembraCalculo()
{
    m_totalCalculado = TbPrincipal.money("VALOR_TOTAL");
    m_base.Guarda();
}

bool TfrmCadMinuta::Confere()
{
    if (!TFrModeloCadastro::Confere()) return false;
    if (!VerificaValorTotalManual()) return edtTotalFrete.focus(), false;
    const bool vale = TbPrincipal.string("TIPO_CALCULO") != u"S" || !m_base.Mudou();
    return vale || !Message::goesBack("O frete não foi calculado para estes dados.\r\nDeseja calculá-lo agora?")
           || Calcula();
}

bool TfrmCadMinuta::VerificaValorTotalManual()
{
    if (TbPrincipal.money("VALOR_TOTAL").cents() == m_totalCalculado.cents()) return true;
    const Message::Answer aceita = AceitaTotalDigitado(TbPrincipal);
    if (aceita == Message::Answer::No) TbPrincipal.set("VALOR_TOTAL", QVariant::fromValue(m_totalCalculado));
    if (aceita != Message::Answer::Yes) return aceita == Message::Answer::No;

    cdsMinutaComposicao.clear();
    AcrescentaItemPadrao(cdsMinutaComposicao, TbPrincipal);
    TbPrincipal.set("COD_TABELA", {});
    TbPrincipal.set("TIPO_CALCULO", "M");
    CalculaImposto(true);
    return true;
}
