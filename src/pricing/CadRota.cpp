// The routes: from where to where goods are carried, and which branches send and receive them.
#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadRota : public TFrModeloCadastro
{
public:
    TfrmCadRota()
    {
        Titulo("Cadastro de Rotas");
        TbPrincipal
            .select("SELECT ROTA.*, O.APELIDO AS ORIGEM, D.APELIDO AS DESTINO FROM ROTA "
                    "LEFT JOIN DESTINO O ON O.COD_DESTINO = ROTA.COD_ORIGEM "
                    "LEFT JOIN DESTINO D ON D.COD_DESTINO = ROTA.COD_DESTINO")
            .key("COD_ROTA")
            .editable()
            .orderedBy("COD_ROTA", "Código")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy({"ORIGEM", "O.APELIDO", "O.APELIDO DESC", "Origem"})
            .orderedBy({"DESTINO", "D.APELIDO", "D.APELIDO DESC", "Destino"})
            .setOrderingItem(2);
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas();
        Sentenca("A ROTA", {"COD_ROTA", "DESCRICAO"});
        AoGravar(FilialDeTrabalho);
        const auto information = Message::Kind::Information;
        edtOrigem.lists(Listas::Destinos(qrOrigem), "APELIDO", {"CIDADE", "UF"}).search("Pesquisa Origens");
        edtDestino.lists(Listas::Destinos(qrDestino), "APELIDO", {"CIDADE", "UF"}).search("Pesquisa Destinos");
        edtFilialOrigem.lists(Listas::Filiais(qrFilialOrigem), "APELIDO", {"CIDADE", "UF"});
        edtFilialDestino.lists(Listas::Filiais(qrFilialDestino), "APELIDO", {"CIDADE", "UF"});
        Manutencao
            .row(edtCodigo.bind("COD_ROTA").required("Informe o código", information).rule([this] {
                return !Repetido("COD_ROTA") || edtCodigo.refuse("Código já cadastrado");
            }),
                 edtDescricao.bind("DESCRICAO").required("Informe a descrição da rota").first())
            .row(together(edtOrigem.bind("COD_ORIGEM").label("Origem").required("Selecione uma origem", information),
                          BotaoCadastro(btnNovaOrigem, "TfrmCadDestino", edtOrigem, "Cadastrar Destinos")),
                 together(edtDestino.bind("COD_DESTINO")
                              .label("Destino")
                              .required("Selecione um destino", information)
                              .rule([this, information] {
                                  return edtDestino.value() != edtOrigem.value()
                                         || edtOrigem.refuse("A origem e o destino não podem ser iguais", information);
                              }),
                          BotaoCadastro(btnNovoDestino, "TfrmCadDestino", edtDestino, "Cadastrar Destinos")))
            .row(edtFilialOrigem.bind("COD_FILIAL_ORIGEM")
                     .label("Filial de origem")
                     .required("Informe a filial de origem"),
                 edtFilialDestino.bind("COD_FILIAL_DESTINO")
                     .label("Filial de destino")
                     .required("Informe a filial de destino"));
        FormCreate();
    }

    QUERIES(qrOrigem, qrDestino, qrFilialOrigem, qrFilialDestino)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(LookupBox, edtOrigem, edtDestino, edtFilialOrigem, edtFilialDestino)
    CONTROLS(Button, btnNovaOrigem, btnNovoDestino)
};
REGISTER_FORM(TfrmCadRota);
