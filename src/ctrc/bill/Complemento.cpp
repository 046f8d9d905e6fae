#include "ctrc/bill/Complemento.h"

#include "ctrc/bill/Calculo.h"
#include "pricing/CalculaImposto.h"
#include "pricing/TotalDigitado.h"

bool EhComplemento(const DataSet &ctrc)
{
    return ctrc.string("TIPO_CTRC") == u"COMPLEMENTO" && !ctrc.string("CHAVE_ACESSO_CTE_COMPLEMENTADO").isEmpty();
}

void TributaTotal(DataSet &ctrc)
{
    ctrc.set("BASE_CALCULO", QVariant::fromValue(ctrc.money("ALIQUOTA") > 0 ? ctrc.money("VALOR_TOTAL") : Money()));
    TributaBase(ctrc);
}

void TributaBase(DataSet &ctrc)
{
    const Money icms = Money::proportion(ctrc.money("BASE_CALCULO"), ctrc.money("ALIQUOTA"), 100, 2);
    ctrc.set("VALOR_ICMS", QVariant::fromValue(icms));
}

// Where four fifths of the tax are given back, the printed text ends with them.
void DestacaIcms(DataSet &ctrc)
{
    DefineValorIsento(ctrc);
    const Money antes = ctrc.money("IMPOSTO_VALOR_RESTITUIDO");
    if (antes.isZero()) return;
    const Money agora = IcmsRestituido(ctrc.money("BASE_CALCULO"), ctrc.money("ALIQUOTA"));
    ctrc.set("IMPOSTO_VALOR_RESTITUIDO", QVariant::fromValue(agora));
    QString texto = ctrc.string("IMPOSTO_TEXTO_IMPRESSAO");
    if (!texto.endsWith(u' ' + antes.toText())) return;
    texto.chop(antes.toText().size());
    ctrc.set("IMPOSTO_TEXTO_IMPRESSAO", texto + agora.toText());
}

void CompoeTotal(ComposicaoFrete &composicao, const DataSet &ctrc)
{
    const Money soma = composicao.Soma();
    if (soma.cents() == ctrc.money("VALOR_TOTAL").cents()) return;
    if (!soma.isZero()) composicao.clear(); // those that were set to zero on purpose stay
    AcrescentaItemPadrao(composicao, ctrc);
}

void CalculaComplemento(const Conhecimento &ctrc, ComposicaoFrete &composicao, Money outrosNoTotal)
{
    DataSet &linha = ctrc.linha;
    const Money antes = composicao.Soma();
    linha.set("VALOR_TOTAL", QVariant::fromValue(linha.money("VALOR_TOTAL") - outrosNoTotal));
    while (composicao.locate("COD_ITEM_CTRC", itemOutrosValores)) composicao.remove();
    CompoeTotal(composicao, linha);
    AcrescentaOutrosValores(composicao, linha);
    composicao.EmCentavos();
    linha.set("VALOR_TOTAL", QVariant::fromValue(composicao.Soma()));
    DefinePagador(ctrc);
    if (composicao.Soma().cents() == antes.cents()) return; // its tax may be all that it completes
    TributaTotal(linha);
    DestacaIcms(linha);
}
