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
    TbPrincipal.select("SELECT * FROM USUARIO WHERE UCTYPEREC = 'U'")
        .key("COD_USUARIO")
        .editable()
        .orderedBy("COD_USUARIO", "Código")
        .orderedBy("NOME", "Nome")
        .orderedBy("DATA_SAIDA", "Saída")
        .orderedBy("CIDADE", "Cidade")
        .setOrderingItem(2);
    Gera_Codigo = true;
    Maiusculas({"EMAIL", "SKYPE", "SENHA"});
    Sentenca("O USUÁRIO", {"NOME", "LOGIN", "COD_USUARIO"});

    qrFilial.select("SELECT COD_FILIAL, APELIDO FROM FILIAL")
        .key("COD_FILIAL")
        .orderedBy("APELIDO", "Filial")
        .orderedBy("COD_FILIAL", "Código")
        .open();
    qrSetor.select("SELECT * FROM SETOR")
        .key("COD_SETOR")
        .orderedBy("DESCRICAO", "Setor")
        .orderedBy("COD_SETOR", "Código")
        .open();
    qrPerfil.select("SELECT COD_USUARIO, NOME FROM USUARIO WHERE UCTYPEREC = 'P'")
        .key("COD_USUARIO")
        .orderedBy("NOME", "Perfil")
        .open();
    qrPerfil.setProperty("menu", "Cadastro, Usuários, Perfil de Acesso");
    qrUF.select("SELECT * FROM UF").key("COD_UF").orderedBy("DESCRICAO", "UF").open();

    for (Edit *edit : QList<Edit *>{&edtNome, &edtLogin, &edtSenha, &edtConfirmacao}) edit->capitals().important();
    for (Edit *edit : {&edtEmail, &edtSkype}) edit->letters(Column::Case::Lower);
    BuscaCep(edtCep, {.rua = "LOGRADOURO", .bairro = "BAIRRO", .cidade = "CIDADE", .codUf = "COD_UF"});
    edtCep.check(CepValido, "CEP inválido", Message::Kind::Information);

    Manutencao
        .row(edtCodigo.bind("COD_USUARIO").label("Código").readOnly(), edtNome.bind("NOME").label("Nome"),
             cbxStatus.bind("UCINATIVE").label("Status").choices({{"Ativo", 0}, {"Inativo", 1}}))
        .row(edtLogin.bind("LOGIN").label("Login"), edtSenha.label("Senha"),
             edtConfirmacao.label("Confirmação da Senha"))
        .row(edtPerfil.lists(qrPerfil, "NOME").bind("UCPROFILE").label("Perfil de Acesso").search("Pesquisa Perfis"),
             cbxPrivilegiado.says("Usuário privilegiado"))
        .row(edtFilial.lists(qrFilial, "APELIDO").bind("COD_FILIAL").label("Filial").important(),
             together(edtSetor.lists(qrSetor, "DESCRICAO").bind("COD_SETOR").label("Setor").search("Pesquisa Setores"),
                      BotaoCadastro(btnNovoSetor, "TfrmCadSetor", edtSetor, "Cadastrar Setor")))
        .row(edtEmail.bind("EMAIL").label("E-mail"), edtSkype.bind("SKYPE").label("Skype"),
             edtDataCadastro.bind("DATA_CADASTRO").label("Data de Cadastro").readOnly(),
             edtDataSaida.bind("DATA_SAIDA").label("Data de Saída").readOnly())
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
    edtPerfil.readOnly(!btnAcesso.isEnabled()); // a profile gives rights, too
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
    TbPrincipal.set("COD_USUARIO",
                    CodigoDeUsuario(TbPrincipal.integer("COD_USUARIO"), Dados->qrFilial.integer("COD_FILIAL")));
    TbPrincipal.set("DATA_CADASTRO", Clock::today());
    TbPrincipal.set("UCINATIVE", 0);
    AtualizaTela();
}

bool TfrmCadUsuario::BtGravarClick()
{
    if (!Editando()) return TFrModeloCadastro::BtGravarClick();
    if (edtNome.isEmpty()) return edtNome.refuse("Informe o nome do usuário");
    if (edtFilial.isEmpty()) return edtFilial.refuse("Informe a filial de trabalho");
    if (edtSenha.isEmpty()) return edtSenha.refuse("A senha é obrigatória");
    if (edtSenha.text() != edtConfirmacao.text()) {
        edtSenha.clear();
        edtConfirmacao.clear();
        return edtSenha.refuse("Confirmação de senha inválida.\nA senha e a confirmação de senha devem ser iguais.");
    }
    if (!edtEmail.text().trimmed().isEmpty() && !edtEmail.text().contains(u'@'))
        return edtEmail.refuse("O e-mail cadastrado não é válido");
    if (!confereAcesso()) return false;

    const bool isNew = TbPrincipal.state() == DataState::Insert;
    TbPrincipal.set("UCTYPEREC", "U");
    TbPrincipal.set("UCPRIVILEGED", cbxPrivilegiado.isChecked() ? 1 : 0);
    if (senhaAlterada()) TbPrincipal.set("SENHA", TUserControl::CodificaSenha(edtSenha.text()));
    descricao_auditoria = sentenca();
    if (!TFrModeloCadastro::BtGravarClick()) return false;
    AtualizaTela();
    if (isNew)
        Dados->UserControl1->AvisaPorEmail(TUserControl::NovoUsuario, {.UserLogin = TbPrincipal.string("LOGIN"),
                                                                       .UserName = TbPrincipal.string("NOME"),
                                                                       .Email = TbPrincipal.string("EMAIL")});
    return true;
}

QString TfrmCadUsuario::sentenca() const
{
    const bool isNew = TbPrincipal.state() == DataState::Insert;
    const auto text = [&](const char *column) {
        return (isNew ? TbPrincipal.value(column) : TbPrincipal.oldValue(column)).toString();
    };
    return QStringLiteral("%1 O USUÁRIO %2 LOGIN %3 CÓDIGO %4")
        .arg(isNew ? "CADASTROU" : "ALTEROU", text("NOME"), text("LOGIN"), text("COD_USUARIO"));
}

// ---- Nobody gets in as somebody else, and somebody can always get in ------------------------------------------------

bool TfrmCadUsuario::ehOProprio() const
{
    return TbPrincipal.integer("COD_USUARIO") == Dados->UserControl1->CurrentUser().UserID;
}

bool TfrmCadUsuario::confereAcesso()
{
    if (edtLogin.isEmpty()) return edtLogin.refuse("Informe o login do usuário");
    if (TbPrincipal.isModified("LOGIN") && Repetido("LOGIN"))
        return edtLogin.refuse("Este login já é de outro usuário");
    // The next new profile gets the code of a deleted one, and would get this user, too.
    if (TbPrincipal.isModified("UCPROFILE") && qrPerfil.hasRow() && !qrPerfil.refreshRow())
        return edtPerfil.refuse("Outro usuário excluiu este perfil. Escolha outro");
    if (!ehOProprio()) return true;
    if (TbPrincipal.integer("UCINATIVE") == 1) return cbxStatus.refuse("Você não pode inativar o seu próprio usuário");
    if (TbPrincipal.isModified("UCPROFILE") && TbPrincipal.oldValue("UCPROFILE").toInt() > 0)
        return edtPerfil.refuse("Você não pode mudar o seu próprio perfil de acesso");
    if (TbPrincipal.oldValue("UCPRIVILEGED") != 1 || cbxPrivilegiado.isChecked()) return true;
    const DataRow other = Dados->IB_Frelvano.row(
        "select first 1 1 from USUARIO where UCTYPEREC = 'U' and UCPRIVILEGED = 1 and UCINATIVE is distinct from 1 "
        "and COD_USUARIO <> :usuario",
        {{"usuario", TbPrincipal.value("COD_USUARIO")}});
    return !other.isEmpty() || cbxPrivilegiado.refuse("É preciso haver pelo menos um usuário privilegiado");
}

// Who could set his password could approve, or give rights, in his name.
bool TfrmCadUsuario::PodeEditar()
{
    TUserControl &users = *Dados->UserControl1;
    const auto gives = [&](const char *code) {
        return users.DireitosDe(TbPrincipal.integer(code)).componentes.contains("frmCadUsuario.btnAcesso");
    };
    if (TbPrincipal.integer("UCPRIVILEGED") == 1 && !users.CurrentUser().Privileged)
        Message::warning("Somente um usuário privilegiado pode alterar ou excluir outro usuário privilegiado");
    else if (!btnAcesso.isEnabled() && (gives("COD_USUARIO") || gives("UCPROFILE")))
        Message::warning("Somente quem concede acessos pode alterar ou excluir outro usuário que os concede");
    else return true;
    return false;
}

bool TfrmCadUsuario::PodeExcluir()
{
    if (!ehOProprio()) return PodeEditar();
    Message::warning("Você não pode excluir o seu próprio usuário");
    return false;
}

void TfrmCadUsuario::btnAcessoClick()
{
    if (TbPrincipal.hasRow())
        TfrmDireitos(TbPrincipal.integer("COD_USUARIO"), TbPrincipal.string("LOGIN"), TbPrincipal.integer("UCPROFILE"))
            .exec();
}
