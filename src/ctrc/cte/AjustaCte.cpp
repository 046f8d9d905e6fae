// Takes the ICMS off the bills of a period, in all branches: their whole freight becomes exempt.
#include "app/FormRegistry.h"
#include "app/forms/Filtros.h"
#include "app/forms/TelaComum.h"

namespace {

class TfrmAjustaCte : public TfrmTelaComum
{
public:
    TfrmAjustaCte()
    {
        Titulo("Ajusta CT-e");
        Conteudo
            .row(edtInicio.label("Início").required("Informe o início do período"),
                 edtDatafim.label("Fim").required("Informe o fim do período").rule([this] {
                     return DatasEmOrdem(edtInicio, edtDatafim);
                 }))
            .row(lblNota.says("Zerar Base de Cálculo,\nAlíquota,\nValor do ICMS\nValor Isento = Valor a Pagar"));
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        Dados->script.execute("update CTRC set BASE_CALCULO = 0, ALIQUOTA = 0, VALOR_ICMS = 0, "
                              "VALOR_ISENTO = VALOR_TOTAL where DATA_EMISSAO between :inicio and :fim "
                              "and CANCELADO <> 'T' and VALOR_ISENTO <> VALOR_TOTAL",
                              {{"inicio", edtInicio.date()}, {"fim", edtDatafim.date()}});
        Message::warning("Ajustado com sucesso");
    }

    CONTROLS(DateEdit, edtInicio, edtDatafim)
    CONTROLS(Label, lblNota)
};

} // namespace

REGISTER_FORM(TfrmAjustaCte);
