#include "admin/Configuracao.h"

#include "app/FaixaDeCodigos.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "ui/errors.h"

REGISTER_FORM(TfrmConfiguracao);

TfrmConfiguracao::TfrmConfiguracao()
{
    Titulo("Configuração do Sistema");
    for (Query *row : parametros()) {
        // What other stations have changed since, such as the last number of a bill.
        if (!row->refreshRow()) row->reopen();
        row->hasRow() ? row->edit() : row->insert();
    }
    montaGeral();
    montaClientes();
    montaOperacoes();
    montaCtrc();
    montaFaturamento();
    montaFiliais();
    pgPrincipal.page(tabGeral, "Geral")
        .page(tabEmail, "E-mail")
        .page(tabServicos, "Serviços")
        .page(tabClientes, "Clientes")
        .page(tabColetas, "Coletas")
        .page(tabCtrc, "CTRC")
        .page(tabManifesto, "Manifesto")
        .page(tabFaturamento, "Faturamento")
        .page(tabFiliais, "Sincronização");
    Conteudo.row(pgPrincipal);
    Botao(btnTestarConexao.action("Testar conexão", "enviar", [this] { btnTestarConexaoClick(); }));
    Botao(btnVerPastas.action("Ver as pastas", "pasta", [this] { email().Listar_pastas_servidor(); }));
    const auto showButtons = [this] {
        for (Button *button : {&btnTestarConexao, &btnVerPastas}) button->setVisible(pgPrincipal.isActive(tabEmail));
    };
    pgPrincipal.onChange(showButtons);
    showButtons();
    FormCreate();
}

TfrmConfiguracao::~TfrmConfiguracao()
{
    hide(); // else its pages come into sight as those before them go, and read their lists
    for (Query *row : parametros()) Errors::guard(row, [row] { row->cancel(); }); // everybody reads them
    // What colleagues have saved meanwhile was passed over, for the rows were being edited.
    Errors::guard(this, [this] {
        for (Query *row : parametros()) row->refreshRow();
    });
}

// The one row of each of these tables.
QList<Query *> TfrmConfiguracao::parametros() const
{
    return {&Dados->tbConfig,
            &Dados->qrRegistro,
            &Dados->tbParametro_Cliente,
            &Dados->tbParametro_Coleta,
            &Dados->tbParametro_CTRC,
            &Dados->tbParametro_Manifesto,
            &Dados->tbParametroFaturamento,
            &Dados->qrImportaExpotaDados};
}

TEnviar_Email TfrmConfiguracao::email() const
{
    TEnviar_Email email;
    email.Conta = ContaDaEmpresa(Dados->tbConfig.values());
    return email;
}

void TfrmConfiguracao::btnTestarConexaoClick()
{
    TEnviar_Email test = email();
    test.Email_Destinatario = test.Conta->Remetente_email;
    test.Assunto = "Teste de configuração do e-mail " + NomeSistema();
    test.Corpo_Email = test.Assunto;
    test.Enviar();
    Message::information("O e-mail de teste foi enviado para " + test.Email_Destinatario);
}

// What was authorised as a test stays among the real business. Empty when nothing was.
QString TfrmConfiguracao::AvisoDosTestes() const
{
    const Query &ctrc = Dados->tbParametro_CTRC;
    if (!ctrc.isModified("HAMBIENTE_CTE") || ctrc.oldValue("HAMBIENTE_CTE") != "Homologação") return {};
    const QString autorizados =
        Dados->IB_Frelvano.value("select count(*) from CTRC where PROTOCOLO_TRANSMISSAO <> ''").toString();
    return autorizados == u"0" ? QString()
                               : "CT-e já autorizados: " + autorizados
                                     + ". Os de homologação não têm valor fiscal, mas "
                                       "continuam no faturamento, nos livros e no SPED.\r\n"
                                       "Cancele-os, ou comece com bancos de dados novos.";
}

void TfrmConfiguracao::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    const QString warning = AvisoDosTestes();
    for (const auto &list : m_listas) list->marcaJunto();
    TransactionGuard whole(Dados->IB_Frelvano);
    // Each row is written inside the post of the one before: when anything is refused, all are still being edited.
    const QList<Query *> rows = parametros();
    const std::function<void(qsizetype)> post = [&](qsizetype next) {
        if (next == rows.size()) {
            for (const auto &list : m_listas) list->grava();
            Dados->AnunciaParametros();
            return whole.commit();
        }
        GravaAuditoria(false, *rows[next]);
        rows[next]->post([&] { post(next + 1); });
    };
    post(0);
    if (!warning.isEmpty()) Message::warning(warning);
    Dados->qrTabelasExportacao.reopen();
    FaixaDeCodigos::PassaSequencias(); // this may be another branch's database now, or exchange from now on
    TfrmTelaComum::BtGravarClick();
}

void TfrmConfiguracao::BtCancelarClick()
{
    for (Query *row : parametros()) row->cancel();
    TfrmTelaComum::BtCancelarClick();
}

// The page about the exchange alone, for the menu of the branches.
class TfrmConfigExportacao : public TfrmConfiguracao
{
public:
    TfrmConfigExportacao()
    {
        Titulo("Configurar Exportação");
        for (int i = 0; i < pgPrincipal.count(); ++i)
            pgPrincipal.setTabVisible(i, pgPrincipal.widget(i) == &tabFiliais);
        pgPrincipal.activate(tabFiliais);
    }
};
REGISTER_FORM(TfrmConfigExportacao);
