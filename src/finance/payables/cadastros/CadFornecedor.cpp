// The suppliers, known by their CNPJ or CPF.
#include "app/Documento.h"
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/validator.h"
#include "ui/usualtexts.h"

class TfrmCadFornecedor : public TFrModeloCadastro
{
public:
    TfrmCadFornecedor()
    {
        Titulo("Fornecedores");
        TbPrincipal.select("SELECT * FROM FORNECEDOR")
            .key("CNPJ")
            .editable()
            .orderedBy("COD_FORNECEDOR", "Código")
            .orderedBy("CNPJ", "CNPJ/CPF")
            .orderedBy("RAZAO_SOCIAL", "Razão Social")
            .orderedBy("NOME_FANTASIA", "Nome Fantasia")
            .orderedBy("ENDERECO_CIDADE", "Cidade")
            .orderedBy("TELEFONE1", "Telefone")
            .orderedBy("ENDERECO_CIDADE_IBGE", "Cód. IBGE");
        TbPrincipal.setOrderingItem(3); // he is looked for by his name, as customers are
        Maiusculas();
        AoInserir([](DataSet &fornecedor) {
            Numera(fornecedor);
            fornecedor.set("DATACADASTRO", Clock::today());
        });
        AoGravar([](DataSet &fornecedor) { // a colleague may have taken that number while this one was typed
            if (fornecedor.state() == DataState::Insert) Numera(fornecedor);
        });
        MontaPagina();
        FormCreate();
    }

    // One without a document is known by a number of ours, which he keeps only once he is stored.
    bool BtGravarClick() override
    {
        if (!Editando() || !edtCnpj.isEmpty()) return TFrModeloCadastro::BtGravarClick();
        if (TbPrincipal.state() == DataState::Edit) return edtCnpj.refuse("Informe o CNPJ ou o CPF");
        m_semDocumento = true;
        const bool gravou = TFrModeloCadastro::BtGravarClick();
        m_semDocumento = false;
        if (Editando()) edtCnpj.setValue({});
        return gravou;
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtCnpj, edtRazaoSocial, edtNomeFantasia, edtTelefone1, edtTelefone2, edtContato, edtEmail)
    CONTROLS(UsualTexts, edtInscricao)
    CONTROLS(ComboBox, edtTipo)
    CONTROLS(DateEdit, edtDataCadastro)
    Endereco endereco{this};

protected:
    // Entry invoices name him without a foreign key, and the books take his name and address from here.
    bool PodeExcluir() override
    {
        const DataRow nota = Dados->IB_Frelvano.row("select first 1 1 from NF_ENTRADA where FORNECEDOR = :cnpj",
                                                    {{"cnpj", TbPrincipal.value("CNPJ")}});
        if (!nota.isEmpty()) Message::warning("Este fornecedor tem notas de entrada.\r\nNão é possível excluí-lo.");
        return nota.isEmpty();
    }

private:
    static void Numera(DataSet &fornecedor)
    {
        fornecedor.set("COD_FORNECEDOR", ProximoCodigo("FORNECEDOR", "COD_FORNECEDOR"));
    }

    void MontaPagina()
    {
        edtTipo.choices({{"JURÍDICA", "J"}, {"FÍSICA", "F"}, {"EXPORTAÇÃO", "E"}, {"CORPORATIVO", "C"}});
        edtInscricao.offers({"ISENTO"}).required("Informe o número da inscrição estadual");
        Manutencao
            .row(edtCodigo.bind("COD_FORNECEDOR").label("Código").readOnly().columns(2),
                 edtCnpj.bind("CNPJ").columns(4), edtTipo.bind("JF").label("Tipo").columns(3),
                 edtDataCadastro.bind("DATACADASTRO").label("Data Cadastro").readOnly().columns(3))
            .row(edtRazaoSocial.bind("RAZAO_SOCIAL").required("Informe a razão social").columns(5),
                 edtNomeFantasia.bind("NOME_FANTASIA").columns(4), edtInscricao.bind("INSCRICAO").columns(3))
            .section("Endereço");
        endereco.monta(Manutencao);
        endereco.edtUF.required("Informe a UF").rule([this] { return ConfereInscricao(); });
        Manutencao.section("Contato").row(edtTelefone1.bind("TELEFONE1").label("Telefone 1"),
                                          edtTelefone2.bind("TELEFONE2"), edtContato.bind("CONTATO"),
                                          edtEmail.bind("EMAIL"));
        Documento(*this, edtCnpj, {.tipo = "JF", .inscricao = "INSCRICAO", .nome = &edtRazaoSocial});
        AoGravar([this](DataSet &fornecedor) {
            if (m_semDocumento) fornecedor.set("CNPJ", QString::number(ValorGenerator("GEN_FORNECEDOR")));
        });
    }

    bool ConfereInscricao()
    {
        const QString uf = endereco.qrUF.string("DESCRICAO").toUpper();
        return Validator::stateRegistration(edtInscricao.text().trimmed(), uf)
               || edtInscricao.refuse("Inscrição estadual inválida para " + uf, Message::Kind::Error);
    }

    bool m_semDocumento = false;
};
REGISTER_FORM(TfrmCadFornecedor);
