// What the registers of drivers and of vehicle owners share: a person with documents, a driving licence and an address.
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"
#include "base/rotinas.h"

class TfrmCadHabilitado : public TFrModeloCadastro
{
public:
    QUERIES(qrFilialTrabalho)
    CONTROLS(Edit, edtNome, edtCpf, edtRg, edtInss, edtPai, edtMae, edtCnh, edtCategoria, edtTele1, edtTele2, edtTele3)
    CONTROLS(DateEdit, edtDataNasc, edtEmissaoRg, edtValidade, edtEmissaoCnh, edtPrimeiraCnh)
    CONTROLS(NumberEdit, edtDependentes)
    CONTROLS(LookupBox, edtFilialTrabalho)
    Endereco endereco{this};

protected:
    TfrmCadHabilitado(const QString &tabela, const QString &colunaDaFilial);
    void MontaPagina(std::vector<Page::Item> trabalho); // what stands in the row of the telephones
    bool Confere() override { return TFrModeloCadastro::Confere() && CnhLivre(); }

private:
    bool CnhLivre();
};

TfrmCadHabilitado::TfrmCadHabilitado(const QString &tabela, const QString &colunaDaFilial)
{
    TbPrincipal.select("SELECT * FROM " + tabela)
        .key("CPF")
        .editable()
        .orderedBy("CPF", "CPF")
        .orderedBy("CNH", "Habilitação")
        .orderedBy("NOME", "Nome")
        .orderedBy("ENDERECO_CIDADE", "Cidade")
        .setOrderingItem(3);
    Maiusculas();
    edtFilialTrabalho.lists(Listas::Filiais(qrFilialTrabalho), "APELIDO")
        .bind(colunaDaFilial)
        .label("Filial de Trabalho");
}

void TfrmCadHabilitado::MontaPagina(std::vector<Page::Item> trabalho)
{
    Manutencao
        .row(edtNome.bind("NOME").label("Nome"), edtCpf.bind("CPF"), edtDataNasc.bind("DATA_NASC").label("Data Nasc."))
        .row(edtRg.bind("RG").label("RG"), edtEmissaoRg.bind("RG_EMISSAO").label("Emissão RG"),
             edtInss.bind("INSS").label("INSS"),
             edtDependentes.noNegatives().bind("NUM_DEPENDETES").label("Dependentes"))
        .row(edtPai.bind("PAI").label("Pai"), edtMae.bind("MAE").label("Mãe"))
        .section("Carteira de Habilitação")
        .row(edtCnh.bind("CNH").label("Número"), edtCategoria.bind("CATEGORIA_CNH").label("Categoria"),
             edtValidade.bind("VALIDADE_CNH").label("Validade"), edtEmissaoCnh.bind("EMISSAO_CNH").label("Emissão"),
             edtPrimeiraCnh.bind("PRIMEIRA_CNH").label("1ª Habilitação"))
        .section("Endereço");
    endereco.monta(Manutencao, {.codigoIbge = {}});
    endereco.edtCidade.readOnly(false); // no code has to go with it
    trabalho.insert(trabalho.begin(),
                    {edtTele1.bind("TELE1").label("Telefone 1"), edtTele2.bind("TELE2").label("Telefone 2"),
                     edtTele3.bind("TELE3").label("Telefone 3")});
    Manutencao.row(std::move(trabalho));
}

bool TfrmCadHabilitado::CnhLivre()
{
    if (edtCnh.isEmpty() || !TbPrincipal.isModified("CNH")) return true;
    const DataRow holder = Dados->IB_Frelvano.row(
        "select first 1 CPF, NOME from " + TbPrincipal.table() + " where CNH = :cnh", {{"cnh", edtCnh.value()}});
    if (holder.isEmpty()) return true;
    using enum Message::Answer;
    const QString question = "O número da CNH informado está cadastrado para\r\n" + holder["NOME"].toString()
                             + ".\r\nDeseja visualizar seus dados?";
    const bool shows = Message::show({Message::Kind::Warning, question, {Yes, No}, No}) == Yes;
    if (shows) TrocaPeloExistente("CPF", holder["CPF"]);
    else edtCnh.focus();
    return false;
}

class TfrmCadMotorista : public TfrmCadHabilitado
{
public:
    TfrmCadMotorista() : TfrmCadHabilitado("MOTORISTA", "COD_FILIAL_TRABALHO")
    {
        Titulo("Motoristas");
        edtNome.required("Informe o nome do motorista");
        edtCpf.mask("999\\.999\\.999\\-99;0").label("CPF").important().rule([this] {
            QString wrong;
            return ValidaCpf(edtCpf.text(), wrong) || edtCpf.refuse("Informe um CPF válido. " + wrong);
        });
        edtRg.required("Informe o RG");
        edtEmissaoRg.required("Informe a emissão do RG");
        edtInss.required("Informe o INSS");
        MontaPagina({edtFilialTrabalho, edtValorDiaria.noNegatives().bind("VALOR_DIARIA").label("Valor da Diária")});
        FormCreate();
    }

    CONTROLS(MoneyEdit, edtValorDiaria)
};
REGISTER_FORM(TfrmCadMotorista);

class TfrmCadProprietarioVeiculo : public TfrmCadHabilitado
{
public:
    TfrmCadProprietarioVeiculo() : TfrmCadHabilitado("PROPRIETARIO_VEICULO", "COD_FILIAL_DE_TRABALHO")
    {
        Titulo("Proprietário de Veículo");
        edtNome.required("Informe o nome do proprietário do veículo");
        edtCpf.label("CNPJ/CPF").required("Informe o CNPJ/CPF do proprietário").rule([this] {
            QChar kind;
            QString wrong;
            return ValidaDocumento(edtCpf.text(), kind, wrong) || edtCpf.refuse(wrong);
        });
        endereco.edtCidade.required("Informe a cidade do proprietário");
        endereco.edtUF.required("Informe o estado do proprietário");
        edtCodFilial.of(edtFilialTrabalho, "COD_FILIAL", "Não encontrado", "Não encontrado").label("Código");
        MontaPagina({edtCodFilial.columns(1), edtFilialTrabalho});
        FormCreate();
    }

    CONTROLS(CodeEdit, edtCodFilial)
};
REGISTER_FORM(TfrmCadProprietarioVeiculo);
