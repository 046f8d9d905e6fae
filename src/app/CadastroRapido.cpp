#include "app/CadastroRapido.h"

#include "app/forms/OutraTela.h"
#include "base/rotinas.h"

Button &BotaoCadastro(Button &botao, const QString &tela, LookupBox &lista, const QString &dica)
{
    lista.onKey([&botao](int &key) {
        if (!botao.isVisible() || key != CodigoTecla(Dados->tbConfig.string("ATALHO_INCLUIR"))) return;
        key = 0;
        botao.click();
    });
    botao.action({}, "adicionar", [tela, &lista] { CadastraNovo(tela, lista); }).hint(dica).whileEditing();
    botao.setFocusPolicy(Qt::ClickFocus); // Enter goes on to the next field
    lista.registersBy(botao);
    return botao;
}

void CadastraNovo(const QString &tela, LookupBox &lista, const QVariantMap &conhecido)
{
    if (!lista.isEnabled()) return;
    if (const QVariant code = CadastraNovo(tela, *lista.window(), conhecido); !code.isNull()) lista.setValue(code);
    lista.focus(); // on the button Enter would begin another one
}

QVariant CadastraNovo(const QString &tela, QWidget &janela, const QVariantMap &conhecido)
{
    QString table, key;
    const UsoDaTela use = conhecido.isEmpty() ? UsoDaTela::Novo : UsoDaTela::Desconhecido;
    const Registro record = UsaTela(tela, use, {}, [&](TFrModeloCadastro &form) {
        table = form.TbPrincipal.table();
        key = form.TbPrincipal.keys().value(0).section(u'.', -1);
        if (!conhecido.isEmpty()) ComecaCom(form, conhecido);
    });
    if (!record) return {};

    // The window may list the same records a second time, as a route does its places.
    for (Query *list : janela.findChildren<Query *>())
        if (list->isActive() && !list->isEditing() && list->table() == table) list->reopen();
    return record[key];
}

QVariant CadastraFornecedor(const QString &cnpj, Edit &campo)
{
    Registro added;
    if (Message::confirm("Fornecedor não cadastrado.\r\nDeseja cadastrar agora?"))
        added = NovoRegistroCom("TfrmCadFornecedor", {{"CNPJ", cnpj}});
    if (!added) campo.clear();
    return added["CNPJ"];
}
