// The cargo insurers, with the policies and limits that manifests go by.
#include "app/Documento.h"
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "base/clock.h"
#include "ui/usualtexts.h"

class TfrmCadSeguradora : public TFrModeloCadastro
{
public:
    TfrmCadSeguradora()
    {
        Titulo("Seguradoras");
        TbPrincipal.select("SELECT * FROM SEGURADORA")
            .key("CNPJ")
            .editable()
            .orderedBy("CNPJ", "CNPJ")
            .orderedBy("RAZAO_SOCIAL", "Razão Social")
            .orderedBy("NOME_FANTASIA", "Nome Fantasia")
            .orderedBy("ENDERECO_CIDADE", "Cidade")
            .orderedBy("TELEFONE1", "Telefone")
            .orderedBy("APOLICE", "Apólice")
            .orderedBy("LIMITE_MANIFESTO", "Limite Manifesto")
            .orderedBy("LIMITE_COLETAS", "Limite Coletas");
        Maiusculas();
        AoInserir([](DataSet &linha) { linha.set("DATACADASTRO", Clock::today()); });

        Documento(*this, edtCnpj, {.inscricao = "INSCRICAO"});
        edtInscricao.offers({"ISENTO"});
        Manutencao.row(edtCnpj.bind("CNPJ").required("Informe o CNPJ"), edtRazaoSocial.bind("RAZAO_SOCIAL"))
            .row(edtInscricao.bind("INSCRICAO").label("Inscrição Estadual"), edtNomeFantasia.bind("NOME_FANTASIA"),
                 edtDataCadastro.bind("DATACADASTRO").label("Data Cadastro").readOnly())
            .section("Endereço");
        endereco.monta(Manutencao, {.codigoIbge = {}});
        Manutencao.section("Contato")
            .row(edtContato.bind("CONTATO"), edtTelefone1.bind("TELEFONE1").label("Telefone 1"),
                 edtTelefone2.bind("TELEFONE2"), edtEmail.bind("EMAIL"))
            .section("Seguro")
            .row(edtApolice.bind("APOLICE").label("Nº Apólice"), edtLimiteManifesto.bind("LIMITE_MANIFESTO"),
                 edtLimiteColetas.bind("LIMITE_COLETAS")
                     .label("Limite Coleta/Entrega")
                     .hint("Para consulta: só a carga dos manifestos é comparada com o seu limite"))
            .row(mmoMensagem.bind("MENSAGEM_MANIFESTO").label("Mensagem no Manifesto").limit(5000).capitals());
        FormCreate();
    }

    CONTROLS(Edit, edtCnpj, edtRazaoSocial, edtNomeFantasia, edtContato, edtTelefone1, edtTelefone2, edtEmail,
             edtApolice)
    CONTROLS(UsualTexts, edtInscricao)
    CONTROLS(DateEdit, edtDataCadastro)
    CONTROLS(MoneyEdit, edtLimiteManifesto, edtLimiteColetas)
    CONTROLS(Memo, mmoMensagem)
    Endereco endereco{this};
};
REGISTER_FORM(TfrmCadSeguradora);
