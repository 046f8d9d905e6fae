#include "app/CadastroRapido.h"

#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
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
    return botao;
}

void CadastraNovo(const QString &tela, LookupBox &lista, const DataSet::Hook &preenche)
{
    if (const QVariant code = CadastraNovo(tela, *lista.window(), preenche); !code.isNull()) lista.setValue(code);
}

QVariant CadastraNovo(const QString &tela, QWidget &janela, const DataSet::Hook &preenche)
{
    const auto form = FormRegistry::create<TFrModeloCadastro>(tela);
    if (!form) return {};
    form->OutraTela = true;
    form->BtInserirClick();
    if (preenche && form->Editando()) preenche(form->TbPrincipal);
    QVariant code;
    form->TbPrincipal.afterWrite.push_back([&](DataSet &row) { code = row.value(form->TbPrincipal.keys().value(0)); });
    form->exec();
    if (code.isNull()) return {};

    // The window may list the same records a second time, as a route does its places.
    const QString table = form->TbPrincipal.table();
    for (Query *list : janela.findChildren<Query *>())
        if (list->isActive() && !list->isEditing() && list->table() == table) list->reopen();
    return code;
}
