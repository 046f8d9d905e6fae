// The fiscal codes of operations.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadCFOP : public TFrModeloCadastro
{
public:
    TfrmCadCFOP()
    {
        Titulo("Cadastro de CFOP");
        TbPrincipal
            .select("SELECT CFOP.*, decode(ENTRADA_SAIDA, 'E', 'Entrada', 'S', 'Saída') AS TIPO, "
                    "decode(DENTRO_FORA, 'D', 'Dentro', 'F', 'Fora') AS ESTADO FROM CFOP")
            .key("COD_CFOP")
            .editable()
            .orderedBy("COD_CFOP", "CFOP")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("TIPO", "Tipo")
            .orderedBy("ESTADO", "Estado");
        Maiusculas();
        Sentenca("O CFOP", {"COD_CFOP", "DESCRICAO"});
        AoInserir(FilialDeTrabalho);
        Manutencao
            .row(edtCodigo.bind("COD_CFOP").required("Informe o código").rule([this] {
                return (edtCodigo.number() >= 1000 && edtCodigo.number() <= 9999)
                       || edtCodigo.refuse("O código tem quatro dígitos");
            }),
                 edtDescricao.bind("DESCRICAO").required("Informe a descrição"))
            .row(rdgTipo.bind("ENTRADA_SAIDA")
                     .label("Operação")
                     .choices({{"Entrada", "E"}, {"Saída", "S"}})
                     .required("Informe se é de entrada ou de saída"),
                 rdgEstado.bind("DENTRO_FORA")
                     .label("Vale para")
                     .choices({{"Dentro do estado", "D"}, {"Fora do estado", "F"}, {"Ambos", ""}}));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(RadioGroup, rdgTipo, rdgEstado)

protected:
    // Nobody could begin a bill.
    bool PodeExcluir() override
    {
        if (TbPrincipal.value("COD_CFOP") != Dados->tbParametro_CTRC.value("COD_CFOP")) return true;
        Message::warning("Os CTRCs começam com este CFOP.\r\n"
                         "Escolha outro em Parâmetros, CTRC, Emissão, antes de excluí-lo.");
        return false;
    }
};
REGISTER_FORM(TfrmCadCFOP);
