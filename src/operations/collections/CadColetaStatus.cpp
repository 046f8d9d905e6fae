// The statuses that a collection can have, each with the colour of its rows in the list.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "ui/colorbox.h"

class TfrmCadColetaStatus : public TFrModeloCadastro
{
public:
    TfrmCadColetaStatus()
    {
        Titulo("Status de Coleta");
        TbPrincipal.select("SELECT * FROM COLETA_STATUS")
            .key("COD_STATUS_COLETA")
            .editable()
            .orderedBy("COD_STATUS_COLETA", "Código")
            .orderedBy("DESCRICAO", "Descrição");
        Gera_Codigo = true;
        Maiusculas({"COR"});
        AoInserir([](DataSet &status) { status.set("COR", "clBlack"); });
        Manutencao.row(edtCodigo.bind("COD_STATUS_COLETA").readOnly(),
                       edtDescricao.bind("DESCRICAO").required("Informe a descrição", Message::Kind::Information),
                       edtCor.bind("COR").label("Cor"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(ColorBox, edtCor)
};
REGISTER_FORM(TfrmCadColetaStatus);
