// What a customer's situation is called, its colour in lists, and what may be done for him meanwhile.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "ui/colorbox.h"

class TfrmCadStatusCliente : public TFrModeloCadastro
{
public:
    TfrmCadStatusCliente()
    {
        Titulo("Status do Cliente");
        TbPrincipal.select("SELECT * FROM STATUS_CLIENTE")
            .key("COD_STATUS")
            .editable()
            .orderedBy("COD_STATUS", "Código")
            .orderedBy("DESCRICAO", "Descrição")
            .setOrderingItem(2);
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas({"COR"});
        const QList<Choice> permitido{{"Sim", "T"}, {"Não", "F"}};
        Manutencao
            .row(edtCodigo.bind("COD_STATUS").label("Código").readOnly(),
                 edtDescricao.bind("DESCRICAO").required("Informe a descrição", Message::Kind::Information))
            .row(edtCor.bind("COR"), // left open, either of the next two would forbid it
                 rdgColetas.choices(permitido)
                     .bind("PERMITE_COLETA")
                     .label("Permitidas Coletas")
                     .required("Informe se são permitidas coletas"),
                 rdgCtrc.choices(permitido)
                     .bind("PERMITE_CTRC")
                     .label("Permitido CTRC")
                     .required("Informe se é permitido emitir CTRC"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(ColorBox, edtCor)
    CONTROLS(RadioGroup, rdgColetas, rdgCtrc)
};
REGISTER_FORM(TfrmCadStatusCliente);
