#include "app/forms/Selecao.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"

Selecao &Selecao::de(Query &lista, const QString &texto, const QString &pesquisa)
{
    m_chave = lista.keys().value(0, texto).section(u'.', -1);
    escolhidos.copyStructure(lista);
    edtEscolha.lists(lista, texto).search(pesquisa).afterSearch([this] { Inclui(); }).onExit([this] {
        Junta();
    }); // who chose one and goes on means it
    btnInclui.action({}, "adicionar", [this] { Inclui(); }).hint("Incluir na lista").setFocusPolicy(Qt::ClickFocus);
    BotaoRetira(btnRetira, grdEscolhidos, escolhidos, "Retirar da lista");
    row(together(edtEscolha, btnInclui, btnRetira));
    row(grdEscolhidos.shows(escolhidos, {{texto, columnLabel(lista, texto)}}).lines(3).emptyText("Sem restrição"));
    return *this;
}

void Selecao::Inclui()
{
    Junta();
    edtEscolha.focus();
}

bool Selecao::Junta()
{
    edtEscolha.finish();
    DataSet &list = *edtEscolha.list();
    if (!list.hasRow()) return false;
    if (!escolhidos.locate(m_chave, list.value(m_chave))) escolhidos.append(list.values());
    edtEscolha.clear();
    return true;
}

Button &BotaoRetira(Button &botao, Grid &lista, MemoryTable &escolhidos, const QString &dica)
{
    const auto remove = [&escolhidos] {
        if (escolhidos.hasRow()) escolhidos.remove();
    };
    lista.onKey([remove](int &key) {
        if (key != CodigoTecla(Dados->tbConfig.string("ATALHO_EXCLUIR"))) return;
        key = 0;
        remove();
    });
    return botao.action({}, "remover", remove).hint(dica);
}
