// The other carriers, who take goods over on the way.
#include "app/Documento.h"
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "base/clock.h"
#include "ui/usualtexts.h"

class TfrmCadTransportadores : public TFrModeloCadastro
{
public:
    TfrmCadTransportadores()
    {
        Titulo("Transportadores");
        TbPrincipal.select("SELECT * FROM TRANSPORTADORES")
            .key("COD_TRANSPORTADOR")
            .key("COD_FILIAL")
            .editable()
            .orderedBy("CNPJ")
            .orderedBy("RAZAO_SOCIAL", "Razão Social")
            .orderedBy("NOME_FANTASIA", "Nome Fantasia")
            .orderedBy("ENDERECO_CIDADE", "Cidade")
            .orderedBy("TELEFONE1", "Fone")
            .setOrderingItem(2);
        Gera_Codigo = true;
        DescricaoUnica("RAZAO_SOCIAL");
        Maiusculas();
        AoInserir(FilialDeTrabalho);
        AoInserir([](DataSet &linha) { linha.set("DATACADASTRO", Clock::today()); });

        Documento(*this, edtCnpj, {.tipo = "JF", .inscricao = "INSCRICAO", .nome = &edtRazaoSocial});
        edtInscricao.offers({"ISENTO"}).required("Informe a inscrição estadual");
        Manutencao
            .row(edtCnpj.bind("CNPJ"),
                 cbxTipo.bind("JF").label("Tipo").readOnly().choices(
                     {{"JURÍDICA", "J"}, {"FÍSICA", "F"}, {"EXPORTAÇÃO", "E"}, {"CORPORATIVO", "C"}}),
                 edtRazaoSocial.bind("RAZAO_SOCIAL").required("Informe a razão social"))
            .row(edtInscricao.bind("INSCRICAO").label("Inscrição Estadual"), edtNomeFantasia.bind("NOME_FANTASIA"),
                 edtDataCadastro.bind("DATACADASTRO").label("Data Cadastro").readOnly())
            .section("Endereço");
        endereco.monta(Manutencao);
        endereco.edtCep.required("Informe o CEP");
        endereco.edtLogradouro.required("Informe o endereço");
        endereco.edtNumero.required("Informe o número");
        endereco.edtBairro.required("Informe o bairro");
        endereco.edtIbge.required("Informe o código IBGE da cidade");
        endereco.edtUF.required("Informe a UF");
        Manutencao.section("Contato")
            .row(edtContato.bind("CONTATO"), edtTelefone1.bind("TELEFONE1").label("Telefone 1"),
                 edtTelefone2.bind("TELEFONE2"), edtEmail.bind("EMAIL"))
            .row(mmoObs.bind("OBS_TRANSPORTE").label("Obs"));
        FormCreate();
    }

    CONTROLS(Edit, edtCnpj, edtRazaoSocial, edtNomeFantasia, edtContato, edtTelefone1, edtTelefone2, edtEmail)
    CONTROLS(UsualTexts, edtInscricao)
    CONTROLS(ComboBox, cbxTipo)
    CONTROLS(DateEdit, edtDataCadastro)
    CONTROLS(Memo, mmoObs)
    Endereco endereco{this};
};
REGISTER_FORM(TfrmCadTransportadores);
