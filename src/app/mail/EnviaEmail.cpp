#include "app/mail/EnviaEmail.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "app/mail/Email.h"
#include "base/paths.h"
#include "net/mailmessage.h"

#include <QFileDialog>

REGISTER_FORM(TfrmEnviaEmail);

namespace {

// The lists of the address book. The first column is the one that it is ordered and searched by at first.
struct Lista
{
    const char *nome, *sql;
    QList<std::pair<const char *, const char *>> colunas;
};
const QList<Lista> listas{
    {"Agenda",
     "select NOME, EMAIL, ENDERECO_CIDADE from AGENDA_TELEFONICA "
     "where EMAIL <> '' and (coalesce(PARTICULAR, 'F') <> 'T' or COD_USUARIO = :usuario)",
     {{"NOME", "Nome"}, {"EMAIL", "E-mail"}, {"ENDERECO_CIDADE", "Cidade"}}},
    {"Fornecedores",
     "select RAZAO_SOCIAL, EMAIL, NOME_FANTASIA, CNPJ from FORNECEDOR where EMAIL <> ''",
     {{"RAZAO_SOCIAL", "Nome"}, {"EMAIL", "E-mail"}, {"NOME_FANTASIA", "Nome fantasia"}, {"CNPJ", "CNPJ"}}},
    {"Usuários",
     "select USUARIO.NOME, USUARIO.EMAIL, SETOR.DESCRICAO "
     "from USUARIO "
     "left join SETOR on SETOR.COD_SETOR = USUARIO.COD_SETOR "
     "where USUARIO.EMAIL <> '' and USUARIO.UCINATIVE is distinct from 1",
     {{"USUARIO.NOME", "Nome"}, {"USUARIO.EMAIL", "E-mail"}, {"SETOR.DESCRICAO", "Setor"}}},
    {"Filiais",
     "select APELIDO, EMAIL, CIDADE from FILIAL where EMAIL <> ''",
     {{"APELIDO", "Nome"}, {"EMAIL", "E-mail"}, {"CIDADE", "Cidade"}}},
    {"Clientes",
     "select RAZAOSOCIAL, EMAIL, NOMEFANTASIA, CNPJ, ENDERECO_ENTREGA_CIDADE from CLIENTE where EMAIL <> ''",
     {{"RAZAOSOCIAL", "Nome"},
      {"EMAIL", "E-mail"},
      {"NOMEFANTASIA", "Nome fantasia"},
      {"CNPJ", "CNPJ"},
      {"ENDERECO_ENTREGA_CIDADE", "Cidade"}}},
};

} // namespace

bool AbreTelaEmail(const QString &destinatario, const QString &assunto, const QString &corpo, const QString &anexo)
{
    Query account(Dados->IB_Frelvano);
    account.select("select EMAIL_HOST, EMAIL_LOGIN, EMAIL_SENHA, EMAIL_REMENTENTE_EMAIL, EMAIL_REMETENTE_NOME "
                   "from CONFIGURACAO");
    account.open();
    account.first();
    for (const Column &column : account.columns()) {
        if (!account.string(column.name).isEmpty()) continue;
        Message::warning(QStringLiteral("Faltam configurações na conta de e-mail.\r\n"
                                        "Verifique a configuração nos parâmetros do sistema."));
        if (!anexo.isEmpty()) QFile::remove(Paths::real(anexo));
        return false;
    }
    TfrmEnviaEmail window;
    window.edtDestinatario.setText(destinatario);
    window.edtAssunto.setText(assunto);
    window.edtCorpoEmail.setText(corpo);
    window.Anexo1.setText(anexo);
    window.exec();
    return true;
}

TfrmEnviaEmail::TfrmEnviaEmail()
{
    Titulo("Enviando E-mail");
    tabEmail.row(lblPara.says("Para").onClick([this] { MostraAgenda(); }))
        .row(together(edtDestinatario.onChange([this] { AjustaDestinatario(); }).onSearch([this] { MostraAgenda(); }),
                      btnPara))
        .row(edtRemetente.label("De").readOnly())
        .row(edtAssunto.label("Assunto"))
        .row(edtCorpoEmail.lines(6));
    btnPara.action({}, "telefone", [this] { MostraAgenda(); }).hint("Agenda de e-mails");
    const auto file = [this](Edit &edit, Button &button, const char *label) {
        button.hint("Escolher o arquivo").action({}, "pasta", [this, &edit] {
            const QString chosen = QFileDialog::getOpenFileName(this);
            if (!chosen.isEmpty()) edit.setText(chosen);
        });
        return together(edit.label(label).onSearch([&button] { button.click(); }), button);
    };
    tabEmail.row(file(Anexo1, btnAnexo1, "Arquivo 1"), file(Anexo2, btnAnexo2, "Arquivo 2"),
                 file(Anexo3, btnAnexo3, "Arquivo 3"));
    AjustaDestinatario();
    edtRemetente.setText(Dados->tbConfig.string("EMAIL_REMENTENTE_EMAIL"));

    QList<Choice> names;
    for (const Lista &lista : listas) names << Choice(lista.nome);
    cdsSelecionados.open();
    tabAgenda.row(rdgLista.choices(names).onChange([this] { AbreLista(); }))
        .row(edtPesquisa.label("Pesquisa").onChange([this] { Pesquisa(); }).onKey([this](int &key) {
            constexpr int enter = 13;
            if (key != enter) return;
            key = 0;
            AdicionaAtual();
            edtPesquisa.selectAll(); // for the next one
        }))
        .row(grdLista.columns(7).lines(12).onDoubleClick([this] { AdicionaAtual(); }),
             box().columns(1).row(btnAdicionar).row(btnAdicionarTodos).row(btnRemover).row(btnRemoverTodos),
             grdSelecionados.columns(4)
                 .shows(cdsSelecionados, {{"EMAIL", "Selecionados"}})
                 .emptyText("Ninguém selecionado"));
    grdLista.onTitleClick([this](const QString &column) {
        for (int item = 1; const Ordering &ordering : qrLista.orderings()) {
            if (ordering.name == column) qrLista.setOrderingItem(item);
            ++item;
        }
        Pesquisa(); // in this column from now on
        edtPesquisa.setFocus();
    });
    btnAdicionar.action({}, "mover-direita", [this] { AdicionaAtual(); }).hint("Seleciona um associado");
    btnAdicionarTodos.action({}, "mover-todos-direita", [this] { AdicionaTodos(); })
        .hint("Seleciona todos os associados");
    btnRemover.action({}, "mover-esquerda", [this] { Remove(); }).hint("Retira um associado");
    btnRemoverTodos.action({}, "mover-todos-esquerda", [this] { cdsSelecionados.clear(); })
        .hint("Retira todos os associados");

    pgPaginas.page(tabEmail).page(tabAgenda).withoutTabs();
    Conteudo.row(pgPaginas);
    FormCreate();
    AjustaDestinatario();
    setWindowTitle("E-mail");
    resize(820, 680);
}

void TfrmEnviaEmail::BtGravarClick() { pgPaginas.isActive(tabAgenda) ? UsaSelecionados() : Envia(); }

void TfrmEnviaEmail::BtCancelarClick() { pgPaginas.isActive(tabAgenda) ? pgPaginas.activate(tabEmail) : reject(); }

// ---- The message --------------------------------------------------------------------------------------------------

void TfrmEnviaEmail::FormKeyPress(QChar &key)
{
    if (focusWidget() != &edtCorpoEmail) TfrmTelaComum::FormKeyPress(key); // there Enter begins a new line
}

void TfrmEnviaEmail::AjustaDestinatario()
{
    constexpr int fitOnALine = 2;
    const QString text = edtDestinatario.text();
    const bool several = text.contains(u'\n') || MailMessage::split(text).size() > fitOnALine;
    edtDestinatario.setFixedHeight(several ? 55 : 30);
    edtDestinatario.setVerticalScrollBarPolicy(several ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
}

void TfrmEnviaEmail::Envia()
{
    if (edtDestinatario.text().trimmed().isEmpty()) {
        edtDestinatario.refuse("Informe o e-mail de destino");
        return;
    }
    if (edtAssunto.text().trimmed().isEmpty()) {
        edtAssunto.refuse("Informe o assunto do e-mail");
        return;
    }
    TEnviar_Email email;
    for (int number = 1; Edit * file : {&Anexo1, &Anexo2, &Anexo3}) {
        if (!file->text().isEmpty() && !ArquivoExiste(file->text())) {
            file->refuse(QStringLiteral("O arquivo referente ao anexo %1 não existe").arg(number));
            return;
        }
        if (!file->text().isEmpty()) email.Anexos << file->text();
        ++number;
    }
    email.Email_Destinatario = edtDestinatario.text();
    email.Assunto = edtAssunto.text();
    email.Corpo_Email = edtCorpoEmail.text();
    try {
        email.Enviar();
        Message::information("E-mail enviado com sucesso");
    } catch (const std::exception &error) {
        Message::error(QString::fromUtf8(error.what()));
    }
    if (email.Entrega() != TEntrega::NaoEnviado) BtCancelar.setFocus(); // one more Enter doesn't send it again
}

// ---- The address book ---------------------------------------------------------------------------------------------

void TfrmEnviaEmail::MostraAgenda()
{
    cdsSelecionados.clear();
    pgPaginas.activate(tabAgenda);
    if (rdgLista.index() < 0) rdgLista.setIndex(0);
    else AbreLista();
}

void TfrmEnviaEmail::AbreLista()
{
    const Lista &lista = listas[rdgLista.index()];
    qrLista.close();
    std::vector<Ordering> orderings;
    QList<GridColumn> columns;
    for (const auto &[column, label] : lista.colunas) {
        const QString name = QString::fromLatin1(column).section(u'.', -1);
        orderings.push_back({name, column, QLatin1String(column) + " DESC", QString::fromUtf8(label)});
        columns << GridColumn(name, QString::fromUtf8(label));
    }
    qrLista.select(QString::fromLatin1(lista.sql)).parameter("usuario", Dados->UserControl1->CurrentUser().UserID);
    qrLista.setOrderings(orderings);
    qrLista.setOrderingItem(1);
    grdLista.shows(qrLista, columns);
    edtPesquisa.clear();
    Pesquisa();
    edtPesquisa.setFocus();
}

void TfrmEnviaEmail::Pesquisa()
{
    const Ordering &ordering = qrLista.orderings()[size_t(std::abs(qrLista.orderingItem()) - 1)];
    qrLista.close();
    qrLista.search(ordering.ascending, edtPesquisa.text().trimmed(), Query::Search::Contains).open();
    qrLista.first();
}

bool TfrmEnviaEmail::Adiciona(const QString &email)
{
    if (!email.contains(u'@')) return false;
    if (!cdsSelecionados.locate("EMAIL", email, DataSet::IgnoreCase)) cdsSelecionados.append({{"EMAIL", email}});
    return true;
}

void TfrmEnviaEmail::AdicionaAtual()
{
    if (qrLista.hasRow() && !Adiciona(qrLista.string("EMAIL"))) Message::warning("O e-mail cadastrado não é válido");
}

void TfrmEnviaEmail::AdicionaTodos()
{
    for (bool more = qrLista.first(); more; more = qrLista.next()) Adiciona(qrLista.string("EMAIL"));
}

void TfrmEnviaEmail::Remove()
{
    if (cdsSelecionados.isEmpty()) Message::warning("Não existe item a ser excluído");
    else cdsSelecionados.remove();
}

void TfrmEnviaEmail::UsaSelecionados()
{
    if (cdsSelecionados.isEmpty()) // to mark a row of the list isn't enough
        return void(edtPesquisa.refuse("Ninguém foi selecionado. Dê dois cliques em quem deve receber o e-mail."));
    const QStringList there = MailMessage::split(edtDestinatario.text().toLower());
    QString line;
    for (bool more = cdsSelecionados.first(); more; more = cdsSelecionados.next())
        for (const QString &email : MailMessage::split(cdsSelecionados.string("EMAIL").toLower()))
            if (!there.contains(email)) line += email + " ; ";
    const QString before = edtDestinatario.text();
    if (!line.isEmpty()) edtDestinatario.setText(before.isEmpty() ? line : before + u'\n' + line);
    pgPaginas.activate(tabEmail);
}
