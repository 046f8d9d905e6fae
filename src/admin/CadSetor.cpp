// The departments.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadSetor : public TFrModeloCadastro
{
public:
    TfrmCadSetor()
    {
        Titulo("Cadastro de Setores");
        TbPrincipal.select("SELECT * FROM SETOR")
            .key("COD_SETOR")
            .editable()
            .orderedBy("COD_SETOR", "Código")
            .orderedBy("DESCRICAO", "Descrição");
        TbPrincipal.setOrderingItem(2);
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas();
        Sentenca("O SETOR", {"COD_SETOR", "DESCRICAO"});
        AoInserir(FilialDeTrabalho);
        Manutencao.row(edtCodigo.bind("COD_SETOR").readOnly(),
                       edtDescricao.bind("DESCRICAO").required("Informe a descrição"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
};
REGISTER_FORM(TfrmCadSetor);
