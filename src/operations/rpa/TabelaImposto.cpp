// The rates and brackets from which an RPA's withholding is worked out.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

class TfrmTabelaImposto : public TFrModeloCadastro
{
public:
    TfrmTabelaImposto()
    {
        Titulo("Valores de Imposto");
        TbPrincipal.select("SELECT * FROM VALORES_IMPOSTO")
            .key("COD_VALOR_IMPOST")
            .editable()
            .orderedBy("COD_VALOR_IMPOST", "Código")
            .orderedBy("TETO_INSS", "Teto INSS")
            .setOrderingItem(1);
        Gera_Codigo = true;
        Manutencao
            .row(Valor("DEDUCAO_BASE_CALCULO", "Base de Cálculo (%)"),
                 Valor("DEDUCAO_SES_SENAT", "Dedução Sest/Senat (%)"), Valor("DEDUCAO_INSS", "Dedução INSS (%)"),
                 Valor("TETO_INSS", "Teto do desconto (INSS)")
                     .hint("O maior desconto de um recibo, não o salário de contribuição"))
            .section("Imposto de Renda")
            .row(Valor("BASECALCULO_IRPF", "Base de Cálculo IRPF (%)"),
                 Valor("VALOR_POR_DEPENDENTE", "Valor por Dependente"));
        for (const QString faixa : {"1", "2", "3"})
            Manutencao.row(Valor("VALOR_IRPF_INICIO_" + faixa, "De"), Valor("VALOR_IRPF_FIM_" + faixa, "Até"),
                           Valor("ALIQUOTA_IRPF_" + faixa, "Alíquota (%)"),
                           Valor("PARCELA_DEDUZIR_IRPF_" + faixa, "Parcela a deduzir"));
        Manutencao.row(edtAcimaDe.bind("VALOR_IRPF_FIM_3").label("Acima de").readOnly().columns(6),
                       Valor("ALIQUOTA_IRPF_4", "Alíquota (%)"), Valor("PARCELA_DEDUZIR_IRPF_4", "Parcela a deduzir"));
        FormCreate();
    }

    CONTROLS(MoneyEdit, edtAcimaDe)

private:
    Edit &Valor(const QString &coluna, const QString &rotulo)
    {
        return (new MoneyEdit(this, "edt" + coluna))->places(4).noNegatives().bind(coluna).label(rotulo).columns(3);
    }
};
REGISTER_FORM(TfrmTabelaImposto);
