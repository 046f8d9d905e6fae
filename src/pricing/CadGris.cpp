// GRIS values: what is charged for managing the risk of the cargo, by date.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"

class TfrmCadGris : public TFrModeloCadastro
{
public:
    TfrmCadGris()
    {
        Titulo("Cadastro GRIS");
        TbPrincipal.select("SELECT * FROM GRIS")
            .key("COD_GRIS", "GEN_GRIS")
            .editable()
            .orderedBy("COD_GRIS", "Código")
            .orderedBy("DATA", "Data")
            .orderedBy("VALOR", "Valor")
            .orderedBy("CALCULADO", "Calculado");
        AoInserir([](DataSet &linha) {
            linha.setFlag("CALCULADO", false);
            linha.set("DATA", Clock::today());
        });
        AoGravar(FilialDeTrabalho);
        AoGravar([](DataSet &linha) { linha.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO")); });
        Manutencao.row(edtCodigo.bind("COD_GRIS").readOnly(),
                       edtData.bind("DATA").required("Informe a data da última alteração"),
                       edtValor.places(4).bind("VALOR").required("Informe o valor"),
                       cbxCalculado.bind("CALCULADO").says("Calculado"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(DateEdit, edtData)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(CheckBox, cbxCalculado)
};
REGISTER_FORM(TfrmCadGris);
