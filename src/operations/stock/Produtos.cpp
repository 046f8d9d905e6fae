#include "operations/stock/Produtos.h"

#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/Pergunta.h"
#include "app/forms/CadDescricao.h"

Query &Listas::Produtos(Query &lista) { return Cadastro(lista, "PRODUTO_ESTOQUE", "COD_PRODUTO"); }
Query &Listas::GruposDeProduto(Query &lista) { return Cadastro(lista, "GRUPO_PRODUTO", "COD_GRUPO_PRODUTO"); }

struct TfrmCadGrupoProduto : TfrmCadDescricao
{
    TfrmCadGrupoProduto() : TfrmCadDescricao("Grupo de Produto", "GRUPO_PRODUTO", "COD_GRUPO_PRODUTO")
    {
        Maiusculas();
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadGrupoProduto);

class TfrmCadProduto : public TFrModeloCadastro
{
public:
    TfrmCadProduto()
    {
        Titulo("Cadastro de Produtos");
        TbPrincipal.select("SELECT * FROM PRODUTO_ESTOQUE")
            .key("COD_PRODUTO")
            .editable()
            .orderedBy("COD_PRODUTO", "Cód. Produto")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("ESTOQUE_ATUAL", "Estoque Atual")
            .setOrderingItem(1);
        Gera_Codigo = true;
        Maiusculas();
        edtGrupo.lists(Listas::GruposDeProduto(qrGrupo), "DESCRICAO")
            .search("Pesquisa Grupo de Produtos", btnPesquisaGrupo)
            .rule([this] { return GrupoConferido(); });
        Manutencao
            .row(edtCodigo.bind("COD_PRODUTO").label("Código").readOnly(),
                 edtDescricao.bind("DESCRICAO").required("Informe a descrição do produto"))
            .row(edtGrupo.bind("COD_GRUPO_PRODUTO").label("Grupo"))
            .row(edtMinimo.places(3).bind("ESTOQUE_MINIMO").label("Estoque Mínimo").columns(4),
                 edtMaximo.places(3).bind("ESTOQUE_MAXIMO").label("Estoque Máximo").columns(4),
                 edtAtual.places(3).bind("ESTOQUE_ATUAL").columns(4))
            .row(mmoObs.bind("OBS").label("Obs"));
        FormCreate();
    }

    QUERIES(qrGrupo)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(LookupBox, edtGrupo)
    CONTROLS(Button, btnPesquisaGrupo)
    CONTROLS(MoneyEdit, edtMinimo, edtMaximo, edtAtual)
    CONTROLS(Memo, mmoObs)

private:
    bool GrupoConferido()
    {
        return !edtGrupo.isEmpty()
               || !VoltaA(edtGrupo, "Não foi informado o grupo do produto.\r\nDeseja informar agora?");
    }
};
REGISTER_FORM(TfrmCadProduto);
