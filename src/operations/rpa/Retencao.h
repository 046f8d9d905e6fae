// What is withheld from the pay of a self-employed driver.
#pragma once

#include "base/money.h"

#include <array>

class DataSet;

// What VALORES_IMPOSTO says. Shares and rates are in per cent.
struct ValoresImposto
{
    Money baseContribuicao, sestSenat, inss, tetoInss, baseIrpf, porDependente;
    struct Faixa
    {
        Money inicio, fim, aliquota, parcela;
    };
    std::array<Faixa, 4> faixas{}; // the last one has no bounds: it is what lies above the third

    static ValoresImposto Le(); // all 0 without a row
};

struct Retencao
{
    Money sestSenat, inss, baseIrpf, irpf;
    void preenche(DataSet &rpa) const; // into the columns that a receipt has for them
};

enum class IrpfPequeno { Dispensado, Retido }; // a receipt withholds no tax of 10,00 or less; the report shows it

Retencao CalculaRetencao(const ValoresImposto &valores, Money servicos, qint64 dependentes, IrpfPequeno pequeno);
