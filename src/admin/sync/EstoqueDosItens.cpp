#include "admin/sync/EstoqueDosItens.h"

#include "admin/sync/DocumentoInteiro.h"
#include "app/DataModulo.h"
#include "app/Registros.h"
#include "app/Script.h"

namespace {

using EstoqueDosItens::Item;

Money movida(const QString &tabela, Money quantidade)
{
    return tabela == u"ITEM_ESTOQUE_ENTRADA" ? quantidade : -quantidade;
}

Item agora(const Linha &linha)
{
    const DataRow row =
        Dados->IB_Frelvano.row("select COD_PRODUTO, QUANTIDADE from " + linha.tabela + " where " + linha.onde());
    return {linha, row["COD_PRODUTO"].toString(), movida(linha.tabela, row["QUANTIDADE"].value<Money>())};
}

// A deletion names product and quantity among its conditions. Scripts of an older version don't: nothing.
std::optional<Item> contado(const SqlChange &mudanca, const Linha &linha)
{
    const auto named = mudanca.row({"COD_PRODUTO", "QUANTIDADE"});
    const auto quantity = named ? Money::fromPlain(Linha::semAspas(named->last())) : std::nullopt;
    if (!quantity) return {};
    const Money moved = movida(linha.tabela, *quantity);
    return Item{linha, named->first(), mudanca.kind == SqlChange::Delete ? -moved : moved};
}

} // namespace

bool EstoqueDosItens::Move(const QString &tabela)
{
    return (tabela == u"ITEM_ESTOQUE_ENTRADA" || tabela == u"ITEM_ESTOQUE_SAIDA") &&
           Registros::TabelaExportada("PRODUTO_ESTOQUE");
}

std::vector<Item> EstoqueDosItens::De(const SqlChange &mudanca, const Linha &linha)
{
    if (mudanca.kind == SqlChange::Update) return {};
    if (Move(linha.tabela)) return {agora(linha)};
    std::vector<Item> all;
    if (std::ranges::any_of(DocumentoInteiro::Juntos(linha.tabela), &Move))
        for (const Linha &each : linha.queVaoJunto())
            if (Move(each.tabela)) all.push_back(agora(each));
    return all;
}

QStringList EstoqueDosItens::Acertos(const SqlChange &mudanca, const std::vector<Item> &antes, bool contada)
{
    QStringList scripts;
    for (const Item &before : antes) {
        const bool isCounted = contada && before.linha.tabela == mudanca.table;
        const std::optional<Item> counted = isCounted ? contado(mudanca, before.linha) : Item{before.linha};
        if (!counted) continue;
        const Item now = agora(before.linha);
        const Money missing = now.movido - before.movido - counted->movido;
        const QStringList products{before.produto, now.produto, counted->produto};
        const auto product = std::ranges::find_if_not(products, &QString::isEmpty);
        if (!missing.isZero() && product != products.end())
            scripts << " UPDATE PRODUTO_ESTOQUE SET ESTOQUE_ATUAL = coalesce(ESTOQUE_ATUAL, 0) + " +
                           SqlLiteral(QVariant::fromValue(missing)) + " WHERE COD_PRODUTO = " + *product;
    }
    return scripts;
}
