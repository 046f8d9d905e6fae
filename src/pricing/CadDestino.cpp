// The places between which goods are carried.
#include "app/BuscaCep.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadDestino : public TFrModeloCadastro
{
public:
    TfrmCadDestino()
    {
        Titulo("Cadastro de Destinos");
        TbPrincipal
            .select("SELECT DESTINO.*, UF.DESCRICAO AS UF FROM DESTINO LEFT JOIN UF ON UF.COD_UF = DESTINO.COD_UF")
            .key("COD_DESTINO")
            .editable()
            .orderedBy("COD_DESTINO", "Código")
            .orderedBy("CIDADE", "Cidade")
            .orderedBy({"UF", "UF.DESCRICAO", "UF.DESCRICAO DESC", "UF"})
            .orderedBy("APELIDO", "Apelido")
            .setOrderingItem(4);
        Gera_Codigo = true;
        DescricaoUnica("APELIDO");
        Maiusculas();
        Sentenca("O DESTINO", {"COD_DESTINO", "APELIDO", "da cidade de", "CIDADE"});
        Manutencao
            .row(edtCodigo.bind("COD_DESTINO").readOnly(), edtApelido.bind("APELIDO").required("Informe o apelido"))
            .row(together(edtCidade.bind("CIDADE").required("Informe a cidade").onChange([this] {
                     if (edtApelido.isEmpty()) edtApelido.setValue(edtCidade.value());
                 }),
                          BuscaCidade(btnCidade, edtCidade, {.codUf = "COD_UF", .codigoIbge = "COD_IBGE_CIDADE"})),
                 edtUF.lists(Listas::Estados(qrUF), "DESCRICAO")
                     .bind("COD_UF")
                     .label("UF")
                     .readOnly()
                     .required("Selecione o estado"),
                 edtIbge.bind("COD_IBGE_CIDADE").label("Código IBGE").readOnly())
            .row(edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO", {"CIDADE", "UF"})
                     .bind("COD_FILIAL")
                     .label("Filial de origem ou destino")
                     .search("Pesquisa Filiais")
                     .required("Informe a filial\n____________________________________________________\n"
                               "Se for um destino, informe a filial para onde vai a mercadoria.\n"
                               "Se for uma origem, informe a filial de saída da mercadoria."));
        FormCreate();
    }

    QUERIES(qrUF, qrFilial)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtApelido, edtCidade, edtIbge)
    CONTROLS(LookupBox, edtUF, edtFilial)
    CONTROLS(Button, btnCidade)
};
REGISTER_FORM(TfrmCadDestino);
