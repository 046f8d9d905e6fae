#include "app/usuarios/CadUsuario.h"

#include "app/BuscaCep.h"
#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "app/usuarios/Direitos.h"
#include "base/clock.h"
#include "base/rotinas.h"

REGISTER_FORM(TfrmCadUsuario);

namespace {

// Stands in the password fields of a user who has one.
const QString unchanged(8, QChar(0x2022));

} // namespace

TfrmCadUsuario::TfrmCadUsuario()
{
    Titulo("Usuários");
    TbPrincipal.select("SELECT * FROM USUARIO WHERE UCTYPEREC = 'U'").key("COD_USUARIO").editable()
        .orderedBy("COD_USUARIO", "Código").orderedBy("NOME", "Nome").orderedBy("DATA_SAIDA", "Saída")
        .orderedBy("CIDADE", "Cidade").setOrderingItem(2);
    Gera_Codigo = true;
    Maiusculas({"EMAIL", "SKYPE", "SENHA"});
    Sentenca("O USUARIO", {"NOME", "LOGIN", "COD_USUARIO"});

    qrFilial.select("SELECT COD_FILIAL, APELIDO FROM FILIAL").key("COD_FILIAL").orderedBy("APELIDO", "Filial").open();
    qrSetor.select("SELECT * FROM SETOR").key("COD_SETOR").orderedBy("DESCRICAO", "Setor").open();
    qrPerfil.select("SELECT COD_USUARIO, NOME FROM USUARIO WHERE UCTYPEREC = 'P'").key("COD_USUARIO")
        .orderedBy("NOME", "Perfil").open();
    qrUF.select("SELECT * FROM UF").key("COD_UF").orderedBy("DESCRICAO", "UF").open();

    for (Edit *edit : {&edtNome, &edtLogin, &edtSenha, &edtConfirmacao}) edit->capitals().important();
    for (Edit *edit : {&edtEmail, &edtSkype}) edit->letters(Column::Case::Lower);
    BuscaCep(edtCep, {.rua = "LOGRADOURO", .bairro = "BAIRRO", .cidade = "CIDADE", .codUf = "COD_UF"});
    edtCep.check(CepValido, "CEP inválido", Message::Kind::Information);

    Manutencao.row(edtCodigo.bind("COD_USUARIO").label("Código").readOnly(), edtNome.bind("NOME").label("Nome"),
                   cbxStatus.bind("UCINATIVE").label("Status").choices({{"Ativo", 0}, {"Inativo", 1}}))
        .row(edtLogin.bind("LOGIN").label("Login"), edtSenha.label("Senha").password(),
             edtConfirmacao.label("Confirmação da senha").password())
        .row(edtPerfil.lists(qrPerfil, "NOME").bind("UCPROFILE").label("Perfil de acesso")
                 .search("Pesquisa Perfis"),
             cbxPrivilegiado.says("Usuário privilegiado"))
        .row(edtFilial.lists(qrFilial, "APELIDO").bind("COD_FILIAL").label("Filial").important(),
             together(edtSetor.lists(qrSetor, "DESCRICAO").bind("COD_SETOR").label("Setor").search("Pesquisa Setores"),
                      BotaoCadastro(btnNovoSetor, "TfrmCadSetor", edtSetor, "Cadastrar Setor")))
        .row(edtEmail.bind("EMAIL").label("E-mail"), edtSkype.bind("SKYPE").label("Skype"),
             edtDataCadastro.bind("DATA_CADASTRO").label("Data Cadastro").readOnly(),
             edtDataSaida.bind("DATA_SAIDA").label("Data Saída").readOnly())
        .section("Endereço")
        .row(edtCep.bind("CEP").label("CEP"), edtTipoEndereco.bind("ENDERECO_TIPO").label("Tipo"),
             edtLogradouro.bind("LOGRADOURO").label("Logradouro"), edtNumero.bind("NUMERO").label("Número"))
        .row(edtComplemento.bind("COMPLEMENTO").label("Complemento"), edtBairro.bind("BAIRRO").label("Bairro"),
             edtCidade.bind("CIDADE").label("Cidade"), edtUF.lists(qrUF, "DESCRICAO").bind("COD_UF").label("UF"));
    // These show no column as it is stored, so they are not closed and opened with the others.
    connect(&TbPrincipal, &DataSet::readOnlyChanged, this, [this] {
        edtSenha.readOnly(TbPrincipal.isReadOnly());
        edtConfirmacao.readOnly(TbPrincipal.isReadOnly());
        cbxPrivilegiado.readOnly(TbPrincipal.isReadOnly());
    });
    BotaoRegistro(btnAcesso.action("Acessos", "chave", [this] { btnAcessoClick(); }).whileViewing());
    FormCreate();
}

TfrmCadUsuario::~TfrmCadUsuario()
{
    // What was changed about the logged user is seen at once.
    RelerTabela(Dados->qrUsuario, "COD_USUARIO");
}

void TfrmCadUsuario::AtualizaTela()
{
    const QString shown = TbPrincipal.string("SENHA").isEmpty() ? QString() : unchanged;
    edtSenha.setText(shown);
    edtConfirmacao.setText(shown);
    cbxPrivilegiado.setChecked(TbPrincipal.integer("UCPRIVILEGED") == 1);
    cbxPrivilegiado.setVisible(Dados->UserControl1->CurrentUser().Privileged);
}

bool TfrmCadUsuario::senhaAlterada() const { return edtSenha.text() != unchanged; }

void TfrmCadUsuario::BtInserirClick()
{
    TFrModeloCadastro::BtInserirClick();
    if (TbPrincipal.state() != DataState::Insert) return;
    TbPrincipal.set("COD_USUARIO", CodigoDeUsuario(TbPrincipal.integer("COD_USUARIO"), Dados->qrFilial.integer("COD_FILIAL")));
    TbPrincipal.set("DATA_CADASTRO", Clock::today());
    TbPrincipal.set("UCINATIVE", 0);
    AtualizaTela();
}

bool TfrmCadUsuario::BtGravarClick()
{
    if (!Editando()) return TFrModeloCadastro::BtGravarClick();
    if (edtNome.isEmpty()) return edtNome.refuse("Informe o nome do usuário");
    if (edtFilial.isEmpty()) return edtFilial.refuse("Informe a Filial de Trabalho");
    if (edtSenha.isEmpty()) return edtSenha.refuse("A senha é obrigatória");
    if (edtSenha.text() != edtConfirmacao.text()) {
        edtSenha.clear();
        edtConfirmacao.clear();
        return edtSenha.refuse("Confirmação de senha inválida\nA senha e a confirmação de senha devem ser a mesma");
    }
    if (!edtEmail.text().trimmed().isEmpty() && !edtEmail.text().contains(u'@'))
        return edtEmail.refuse("O E-mail cadastrado não é válido.");

    const bool isNew = TbPrincipal.state() == DataState::Insert;
    TbPrincipal.set("UCTYPEREC", "U");
    TbPrincipal.set("UCPRIVILEGED", cbxPrivilegiado.isChecked() ? 1 : 0);
    if (senhaAlterada()) TbPrincipal.set("SENHA", TUserControl::CodificaSenha(edtSenha.text()));
    if (!TFrModeloCadastro::BtGravarClick()) return false;
    AtualizaTela();
    if (isNew)
        Dados->UserControl1->AvisaPorEmail(TUserControl::NovoUsuario, {.UserLogin = TbPrincipal.string("LOGIN"),
                                                                       .UserName = TbPrincipal.string("NOME"),
                                                                       .Email = TbPrincipal.string("EMAIL")});
    return true;
}

void TfrmCadUsuario::btnAcessoClick()
{
    if (TbPrincipal.hasRow())
        TfrmDireitos(TbPrincipal.integer("COD_USUARIO"), TbPrincipal.string("LOGIN"), TbPrincipal.integer("UCPROFILE")).exec();
}
