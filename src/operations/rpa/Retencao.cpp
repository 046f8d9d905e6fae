#include "operations/rpa/Retencao.h"

#include "app/DataModulo.h"

namespace {

constexpr Money smallestTax = 10;

// On a bound that two share, the higher one counts.
const ValoresImposto::Faixa *bracketOf(const ValoresImposto &values, Money base)
{
    if (base > values.faixas[2].fim) return &values.faixas[3];
    for (size_t i = 3; i-- > 0;)
        if (base >= values.faixas[i].inicio && base <= values.faixas[i].fim) return &values.faixas[i];
    return nullptr;
}

} // namespace

ValoresImposto ValoresImposto::Le()
{
    const DataRow row = Dados->IB_Frelvano.row("select first 1 * from VALORES_IMPOSTO order by COD_VALOR_IMPOST");
    const auto get = [&](const QString &column) { return row.value(column).value<Money>(); };
    ValoresImposto values{get("DEDUCAO_BASE_CALCULO"), get("DEDUCAO_SES_SENAT"),
                          get("DEDUCAO_INSS"),         get("TETO_INSS"),
                          get("BASECALCULO_IRPF"),     get("VALOR_POR_DEPENDENTE")};
    for (size_t i = 0; i < values.faixas.size(); ++i) {
        const QString n = QString::number(i + 1);
        values.faixas[i] = {get("VALOR_IRPF_INICIO_" + n), get("VALOR_IRPF_FIM_" + n), get("ALIQUOTA_IRPF_" + n),
                            get("PARCELA_DEDUZIR_IRPF_" + n)};
    }
    return values;
}

void Retencao::preenche(DataSet &rpa) const
{
    rpa.set("SES_SENAT", QVariant::fromValue(sestSenat));
    rpa.set("INSS", QVariant::fromValue(inss));
    rpa.set("IRPF_BASE_CALCULO", QVariant::fromValue(baseIrpf));
    rpa.set("IRPF", QVariant::fromValue(irpf));
}

Retencao CalculaRetencao(const ValoresImposto &valores, Money servicos, qint64 dependentes, IrpfPequeno pequeno)
{
    Retencao withheld;
    const Money base = servicos * (valores.baseContribuicao / 100);
    withheld.sestSenat = base * (valores.sestSenat / 100);
    withheld.inss = std::min(base * (valores.inss / 100), valores.tetoInss);
    withheld.baseIrpf = servicos * (valores.baseIrpf / 100) - withheld.inss - valores.porDependente * dependentes;

    const auto *bracket = bracketOf(valores, withheld.baseIrpf);
    if (!bracket || bracket->aliquota.isZero()) return withheld;
    const Money tax = Money::proportion(withheld.baseIrpf, bracket->aliquota, 100) - bracket->parcela;
    if (pequeno == IrpfPequeno::Retido || tax > smallestTax) withheld.irpf = tax;
    return withheld;
}
