// The items of which a freight is made up. Each rule of a rate table adds its amount to one of them.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadItensCTRC : public TFrModeloCadastro
{
public:
    TfrmCadItensCTRC()
    {
        Titulo("Itens CTRC");
        TbPrincipal.select("SELECT * FROM ITENS_CTRC")
            .key("COD_ITEM_CTRC")
            .editable()
            .orderedBy("COD_ITEM_CTRC", "Código")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("ORDEM_IMPRESSAO", "Ordem Impressão")
            .setOrderingItem(2);
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas();
        Manutencao.row(edtCodigo.bind("COD_ITEM_CTRC").readOnly(),
                       edtDescricao.bind("DESCRICAO").required("Informe a descrição", Message::Kind::Information),
                       edtOrdem.bind("ORDEM_IMPRESSAO"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo, edtOrdem)
    CONTROLS(Edit, edtDescricao)
};
REGISTER_FORM(TfrmCadItensCTRC);
