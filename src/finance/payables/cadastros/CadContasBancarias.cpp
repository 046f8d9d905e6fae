// The banks, and the accounts in which the money sits: at a bank or in a cash box.
#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "finance/Listas.h"
#include "finance/payables/Campos.h"

class TfrmCadBanco : public TFrModeloCadastro
{
public:
    TfrmCadBanco()
    {
        Titulo("Cadastro de Bancos");
        TbPrincipal.select("SELECT * FROM BANCO")
            .key("COD_BANCO")
            .editable()
            .orderedBy("COD_BANCO", "Código do Banco")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("GERENTE", "Gerente")
            .orderedBy("TELE1", "Telefone 1");
        Maiusculas();
        Manutencao
            .row(edtCodigo.noNegatives().bind("COD_BANCO").required("Informe o código do banco").columns(3),
                 edtDescricao.bind("DESCRICAO").required("Informe a descrição"))
            .row(edtGerente.bind("GERENTE"), edtTelefone1.bind("TELE1"), edtTelefone2.bind("TELE2"))
            .row(mmObs.bind("OBS"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao, edtGerente, edtTelefone1, edtTelefone2)
    CONTROLS(Memo, mmObs)

protected:
    bool Confere() override
    {
        if (!TFrModeloCadastro::Confere()) return false;
        return !TbPrincipal.isModified("COD_BANCO") || !Repetido("COD_BANCO")
               || edtCodigo.refuse("O código do banco informado já está cadastrado");
    }
};
REGISTER_FORM(TfrmCadBanco);

class TfrmCadContasBancarias : public TFrModeloCadastro
{
public:
    TfrmCadContasBancarias()
    {
        Titulo("Contas Bancárias");
        TbPrincipal.select("SELECT * FROM CONTA_BANCARIA")
            .key("COD_CONTA_BANCARIA")
            .editable()
            .orderedBy("COD_CONTA_BANCARIA", "Código")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("COD_BANCO", "Banco")
            .orderedBy("AGENCIA", "Agência")
            .orderedBy("CONTA", "Conta");
        TbPrincipal.column("CAIXA_INTERNO").defaultValue = "F";
        Gera_Codigo = true;
        Maiusculas();
        edtBanco.lists(Listas::Bancos(qrBancos), "DESCRICAO").search("Pesquisa Banco", btnPesquisaBanco);
        Manutencao
            .row(edtCodigo.bind("COD_CONTA_BANCARIA").readOnly(),
                 edtDescricao.bind("DESCRICAO").required("Informe uma descrição da conta bancária"))
            .row(together(edtBanco.bind("COD_BANCO").required("Informe o banco da conta"),
                          BotaoCadastro(btnNovaEmpresa, "TfrmCadBanco", edtBanco, "Cadastrar Banco")))
            .row(SemDigito(edtAgencia).bind("AGENCIA"), edtAgenciaDv.bind("AGENCIA_DV").label("DV"),
                 SemDigito(edtConta).bind("CONTA"), edtContaDv.bind("CONTA_DV").label("DV"))
            .row(cbxCaixaInterno.says("Esta conta é um caixa interno: não realiza operações bancárias")
                     .bind("CAIXA_INTERNO"))
            .section("Valores da conta")
            .row(edtSaldoData.bind("SALDO_INICIAL_DATA").label("Data Inicial"),
                 edtSaldo.bind("SALDO_INICIAL").label("Valor no começo desse dia"));
        FormCreate();
    }

    QUERIES(qrBancos)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao, edtAgencia, edtAgenciaDv, edtConta, edtContaDv)
    CONTROLS(LookupBox, edtBanco)
    CONTROLS(Button, btnPesquisaBanco, btnNovaEmpresa)
    CONTROLS(CheckBox, cbxCaixaInterno)
    CONTROLS(DateEdit, edtSaldoData)
    CONTROLS(MoneyEdit, edtSaldo)
};
REGISTER_FORM(TfrmCadContasBancarias);
