#include "admin/sync/Novidades.h"

#include "admin/sync/Cobranca.h"
#include "admin/sync/DocumentoInteiro.h"
#include "app/DataModulo.h"

namespace {

const QString existencia = QStringLiteral("*"); // stands among a row's columns for the row itself

} // namespace

Novidades::Novidades(const Diario &diario, const Vizinho &filial, qint64 base)
{
    diario.faltam(filial, base, [this, &diario](const Mudanca &ours) {
        const SqlChange change = SqlChange::parse(ours.script);
        std::optional<Linha> linha = Linha::De(change);
        if (!linha) return true;
        // The branch may have given it another key since, by which it names it now.
        const bool renamed = change.kind != SqlChange::Delete && diario.renomeia(*linha);
        const Ultima last{ours.lote, ours.identidade};
        if (change.kind == SqlChange::Delete) m_mudadas[linha->id()][existencia] = last;
        // Also one that was only sent back: until he has it the branch works on a document that never was so here.
        for (const auto &document : {Cobranca::DuplicataDoItem(*linha), DocumentoInteiro::Da(change)})
            if (document) m_mudadas[document->id()][change.table] = last;
        if (ours.resposta && change.kind == SqlChange::Update)
            for (const auto &[column, value] : change.values)
                if (DocumentoInteiro::Juntos(change.table).contains(column)) m_mudadas[linha->id()][column] = last;
        const bool sentBack = ours.resposta || (ours.copia() && ours.origem == 0);
        if (sentBack && ours.motivo.isEmpty()) m_devolvidas[linha->id()] = ours.lote;
        if (sentBack) return true; // nothing was decided here
        auto &columns = m_mudadas[linha->id()];
        for (const auto &[column, value] : change.values) columns[column] = last;
        if (!renamed) mudaDeChave(change, *linha);
        return true;
    });
}

bool Novidades::mudou(const Linha &linha, qint64 base) const
{
    return std::ranges::any_of(m_mudadas.value(linha.id()), [&](const Ultima &last) { return last.lote > base; });
}

bool Novidades::mudou(const Linha &linha, const QString &coluna, qint64 base) const
{
    const auto columns = m_mudadas.constFind(linha.id());
    return columns != m_mudadas.cend() &&
           std::ranges::any_of(Juntas(linha.tabela, coluna) << existencia,
                               [&](const QString &each) { return columns->value(each).lote > base; });
}

bool Novidades::excluiu(const Linha &linha, qint64 base) const
{
    return m_mudadas.value(linha.id()).value(existencia).lote > base;
}

bool Novidades::devolveu(const Linha &linha, qint64 base) const { return m_devolvidas.value(linha.id()) > base; }

QStringList Novidades::Juntas(const QString &tabela, const QString &coluna)
{
    for (const QStringList &together :
         {Cobranca::Juntas(tabela), DocumentoInteiro::Juntos(tabela)})
        if (together.contains(coluna)) return together;
    for (const Catalog::ForeignKey &link : Catalog::foreignKeys(Dados->IB_Frelvano)) // its columns name one row
        if (link.table == tabela && link.columns.contains(coluna)) return link.columns;
    return {coluna};
}

void Novidades::sabeDe(const QString &identidade, const Linha &linha)
{
    m_mudadas[linha.id()].removeIf([&](const auto &last) { return last->identidade == identidade; });
}

void Novidades::mudaDeChave(const SqlChange &mudanca, const Linha &linha)
{
    const QString later = linha.depoisDe(mudanca).id();
    if (mudanca.kind != SqlChange::Update || later == linha.id()) return;
    const auto columns = m_mudadas.take(linha.id());
    if (!columns.isEmpty()) m_mudadas[later].insert(columns);
    if (const qint64 sent = m_devolvidas.take(linha.id())) m_devolvidas[later] = sent;
}

void Novidades::decide(const Linha &linha, const QString &coluna)
{
    m_mudadas[linha.id()][coluna] = {std::numeric_limits<qint64>::max()};
}

void Novidades::exclui(const Linha &linha) { decide(linha, existencia); }

void Novidades::renasce(const Linha &linha) { m_mudadas.remove(linha.id()); }

void Novidades::excluiTambem(const Linha &outra, const Linha &linha)
{
    const Ultima last = m_mudadas.value(linha.id()).value(existencia);
    m_mudadas[outra.id()][existencia] = last;
}

void Novidades::libera(const Linha &linha, const QStringList &colunas)
{
    for (const QString &column : colunas) m_mudadas[linha.id()].remove(column);
}
