#include "admin/sync/Aplicacao.h"

#include "admin/sync/Cobranca.h"
#include "admin/sync/DocumentoInteiro.h"
#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "ctrc/bill/Pagador.h"
#include "data/catalog.h"

#include <QRegularExpression>

namespace {

const QString anyColumn = QStringLiteral("*");
const QString ficouODela = QStringLiteral("A matriz já o havia alterado: ficou o valor dela.");
const QString acerto = QStringLiteral("acerto ");         // of the stock
const QString descartada = QStringLiteral("Descartada."); // a reason that only tells the other side so

Connection &database() { return Dados->IB_Frelvano; }

// Names what puts the stock right after a change, so that it is done once, whoever was restored.
QString acertoDe(const QString &identidade, int numero = 0)
{
    return acerto + identidade + u'/' + QString::number(numero);
}

[[noreturn]] void wait(const QString &reason) { throw std::runtime_error(reason.toStdString()); }

QString inclusaoDe(const SqlChange &change)
{
    QStringList columns, values;
    for (const auto &[column, value] : change.values) columns << column, values << value;
    return QStringLiteral("insert into %1 (%2) values (%3)").arg(change.table, columns.join(u','), values.join(u','));
}

QString replacementOf(const SqlChange &change, const Linha &linha)
{
    return "update or " + inclusaoDe(change) + " matching (" + linha.chave.join(u',') + ')';
}

QString naFilial(qint64 filial)
{
    return "na filial " +
           database().value("select APELIDO from FILIAL where COD_FILIAL = :filial", {{"filial", filial}}).toString();
}

QStringList decididasCom(const QString &tabela, const QString &coluna)
{
    for (const QStringList &together : {Cobranca::Juntas(tabela), DocumentoInteiro::Juntos(tabela)})
        if (together.contains(coluna)) return together;
    return {coluna};
}

// A branch has taken a bill off its own invoice; that it is on another by now concerns it no longer.
bool soLibera(const SqlChange &change)
{
    return change.table == u"CTRC" && change.kind == SqlChange::Update &&
           std::ranges::all_of(change.values, [](const auto &value) {
               return Cobranca::Juntas("CTRC").contains(value.first) &&
                      value.second.compare(u"null", Qt::CaseInsensitive) == 0;
           });
}

// A row whose code was changed is found under its new one.
bool isThereRenamed(const SqlChange &change, const Linha &linha)
{
    const Linha later = linha.depoisDe(change);
    return later.id() != linha.id() && later.existe();
}

} // namespace

Aplicacao::Aplicacao(Diario &diario, const Vizinho &de, bool naMatriz, qint64 base)
    : m_diario(diario), m_de(de), m_naMatriz(naMatriz),
      m_daMatriz(de.filial != diario.filial() && de.filial == Matriz()), m_tudo(database()), m_lista(de.filial)
{
    if (naMatriz)
        conhece(m_lista.base(base));
    else if (const Vizinho matriz = Vizinho::De(Matriz()); matriz.filial != diario.filial())
        diario.faltam(matriz, matriz.confirmado.value_or(0), [this](const Mudanca &mine) {
            const SqlChange change = SqlChange::parse(mine.script);
            if (const auto linha = Linha::De(change)) m_minhas[linha->id()].push_back(change);
            return true;
        });
}

// ---- What the branch didn't know ------------------------------------------------------------------------------------

void Aplicacao::conhece(qint64 base)
{
    m_diario.faltam(m_de, base, [this](const Mudanca &ours) {
        const SqlChange change = SqlChange::parse(ours.script);
        const std::optional<Linha> linha = Linha::De(change);
        if (!linha) return true;
        const Ultima last{ours.lote, ours.identidade};
        if (change.kind == SqlChange::Delete) m_mudadas[linha->id()][anyColumn] = last;
        // Also one that was only sent back: until he has it the branch works on an invoice that never was so here.
        if (const auto invoice = Cobranca::DuplicataDoItem(*linha)) m_mudadas[invoice->id()][change.table] = last;
        if (ours.resposta && ours.motivo.isEmpty()) m_devolvidas[linha->id()] = ours.lote;
        if (ours.resposta || (ours.copia() && ours.origem == 0)) return true; // nothing was decided here
        if (const auto document = change.kind == SqlChange::Insert ? DocumentoInteiro::Da(change) : std::nullopt)
            m_mudadas[document->id()][change.table] = last;
        auto &columns = m_mudadas[linha->id()];
        for (const auto &[column, value] : change.values) columns[column] = last;
        mudaDeChave(change, *linha);
        return true;
    });
}

// What is known of a row holds when it gets another key.
void Aplicacao::mudaDeChave(const SqlChange &change, const Linha &linha)
{
    if (change.kind != SqlChange::Update || linha.depoisDe(change).id() == linha.id()) return;
    const auto columns = m_mudadas.take(linha.id());
    if (!columns.isEmpty()) m_mudadas[linha.depoisDe(change).id()].insert(columns);
}

bool Aplicacao::mudou(const Linha &linha, const QString &coluna, qint64 base) const
{
    const auto columns = m_mudadas.constFind(linha.id());
    if (columns == m_mudadas.cend()) return false;
    if (!coluna.isEmpty())
        return std::ranges::any_of(decididasCom(linha.tabela, coluna) << anyColumn,
                                   [&](const QString &each) { return columns->value(each).lote > base; });
    return std::ranges::any_of(*columns, [&](const Ultima &last) { return last.lote > base; });
}

// The change is about a bill of an invoice that the head office has changed.
bool Aplicacao::mudouDuplicata(const SqlChange &change, const Linha &linha, qint64 base) const
{
    const auto changed = [&](const Linha &invoice) {
        return mudou(invoice, Cobranca::itens, base) || enviou(invoice, base);
    };
    return m_naMatriz && (std::ranges::any_of(Cobranca::DuplicatasDe(change, linha), changed) ||
                          Cobranca::PoeEmCancelada(change, linha));
}

// An invoice is at the bank, and the branch didn't know.
bool Aplicacao::enviou(const Linha &duplicata, qint64 base) const
{
    return m_naMatriz && mudou(duplicata, Cobranca::enviada, base) && Cobranca::EmCobranca(duplicata);
}

// The columns of a change on which the head office has decided.
QStringList Aplicacao::decididas(const SqlChange &change, const Linha &linha, qint64 base) const
{
    const bool sent = enviou(linha, base);
    if (Cobranca::Envia(change) && !sent) return {};
    QStringList all = mudouDuplicata(change, linha, base) ? Cobranca::Juntas(linha.tabela) : QStringList();
    if (sent) all += Cobranca::FicamComoNoBanco(change, linha);
    QStringList columns;
    for (const auto &[column, value] : change.values)
        if (SqlChange::isLiteral(value) && (all.contains(column) || mudou(linha, column, base)))
            columns << column << Cobranca::Seguem(linha.tabela, column);
    return columns;
}

// Of an invoice that one side sent while the other changed, received or cancelled it.
void Aplicacao::avisaDoBanco(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    const bool both = Cobranca::Envia(change)
                          ? mudou(linha, "VALOR", mudanca.base) || mudou(linha, "DATA_VENCIMENTO", mudanca.base)
                          : Cobranca::MudaTitulo(change) && mudou(linha, Cobranca::enviada, mudanca.base);
    const QString toDo = both ? Cobranca::AvisarOBanco(linha) : QString();
    if (toDo.isEmpty()) return;
    const QString sending = " UPDATE DUPLICATA SET " + Cobranca::enviada + " = 'T' WHERE " + linha.onde();
    avisa({sending, 0, mudanca.base, mudanca.identidade}, toDo);
}

// ---- One change -----------------------------------------------------------------------------------------------------

void Aplicacao::aplica(const Mudanca &mudanca)
{
    m_perdida = m_naMatriz && mudanca.perdida;
    if (jaVeio(mudanca)) return;
    const qint64 origem = mudanca.origem ? mudanca.origem : m_diario.filial();
    if (!mudanca.motivo.isEmpty()) return anota(origem, mudanca, mudanca.motivo, false);
    if (m_naMatriz && mudanca.identidade.startsWith(acerto)) { // comes back to a restored head office
        const QString judged = mudanca.identidade.mid(acerto.size()).section(u'/', 0, -2);
        if (m_julgadas.contains(judged) || m_diario.tem(judged)) // anew
            return devolve(*Linha::De(SqlChange::parse(mudanca.script)));
        m_julgadas << judged;
    }
    const bool repeats = m_de.filial == m_diario.filial(); // its own diary, after its database was restored
    if (m_daMatriz || (repeats && mudanca.origem == Matriz())) pedeSeMudou(mudanca);
    const QString reason = tenta(mudanca, std::numeric_limits<qint64>::max());
    if (!reason.isEmpty()) return pendura(mudanca, reason);
    if (m_daMatriz && mudanca.copia()) refazMinhas(*Linha::De(SqlChange::parse(mudanca.script)));
}

// The row came as the head office had it before it heard of them. What it makes of them comes later.
void Aplicacao::refazMinhas(const Linha &linha)
{
    for (const SqlChange &mine : m_minhas.value(linha.id())) {
        const bool renames = linha.depoisDe(mine).id() != linha.id(); // it stands here under its new key, too
        if (mine.kind != SqlChange::Update || renames) continue;
        try {
            TransactionGuard attempt(database());
            database().execute(linha.alteracaoPara(mine));
            attempt.commit();
        } catch (const DatabaseError &error) { // the row names something that is gone by now
            if (error.isConnectionLost()) throw;
        }
    }
}

// It may fall upon a change of this branch that the head office has not judged yet, or has judged long ago: the row
// comes once more as it is there then.
void Aplicacao::pedeSeMudou(const Mudanca &mudanca)
{
    const SqlChange change = SqlChange::parse(mudanca.script);
    const std::optional<Linha> linha = Linha::De(change);
    if (!linha) return;
    if (change.kind != SqlChange::Update) ListaDePendencias::Recebeu(*linha);
    if (m_minhas.contains(linha->id()) || (m_daMatriz && m_diario.tem(mudanca.identidade)))
        ListaDePendencias::Pede(*linha);
}

// Who was restored sends again what it had sent, and gets back what it has. The head office has each change in its
// place; a branch makes all that comes in the head office's order, but what counts (ESTOQUE_ATUAL + 3) only once.
bool Aplicacao::jaVeio(const Mudanca &mudanca)
{
    const bool repeats = m_de.filial == m_diario.filial(); // its own diary, after its database was restored
    // There a change that was made in part stands beside what the list says of the rest.
    if (ListaDePendencias::Tem(mudanca.identidade, repeats && mudanca.motivo.isEmpty())) return true;
    const SqlChange change = SqlChange::parse(mudanca.script);
    if (change.counts() && m_contadas.contains(mudanca.identidade)) return true;
    if (repeats || !(m_naMatriz || change.counts())) return false;
    const bool stands = m_diario.tem(mudanca.identidade);
    const bool notMade = !stands && EstoqueDosItens::Move(change.table) && // though its stock was put right
                         (m_julgadas.contains(mudanca.identidade) || m_diario.tem(acertoDe(mudanca.identidade)));
    if (!stands && !notMade) return false;
    const auto linha = Linha::De(change); // so it knows this one
    if (notMade && linha) devolve(*linha);
    for (const auto &row : {linha, linha ? Cobranca::DuplicataDoItem(*linha) : linha, DocumentoInteiro::Da(change)})
        if (row)
            m_mudadas[row->id()].removeIf([&](const auto &last) { return last->identidade == mudanca.identidade; });
    return true;
}

QString Aplicacao::tenta(const Mudanca &mudanca, qint64 codigo)
{
    const QString reason = faz(mudanca, codigo);
    if (reason.isEmpty()) return reason;
    SqlChange change = SqlChange::parse(mudanca.script);
    std::optional<Linha> linha = Linha::De(change);
    const QString before = linha ? linha->id() : QString();
    if (!comChavesDeHoje(change, linha)) return reason;
    if (m_naMatriz && linha && linha->id() != before) mantemChave(mudanca, change, *linha);
    const bool updates = change.kind == SqlChange::Update;
    if (updates && change.values.empty()) return {};
    Mudanca today = mudanca;
    today.script = change.kind == SqlChange::Insert ? inclusaoDe(change)
                   : updates                        ? linha->alteracaoPara(change)
                                                    : linha->exclusao();
    return faz(today, codigo);
}

// Who hadn't heard yet that a lorry has a new plate still names it by the old one. False: this is not the reason.
bool Aplicacao::comChavesDeHoje(SqlChange &change, std::optional<Linha> &linha) const
{
    const bool inserts = change.kind == SqlChange::Insert;
    if (!linha && !inserts) return false;
    bool renamed = renomeiaPais(change.table, [&](const QString &column) {
        const auto found = std::ranges::find(change.values, column, &std::pair<QString, QString>::first);
        return found == change.values.end() ? nullptr : &found->second;
    });
    if (!inserts) renamed |= renomeiaLinha(*linha) || m_diario.renomeia(*linha);
    return renamed;
}

// The rows that one names in the columns that `onde` finds.
bool Aplicacao::renomeiaPais(const QString &tabela, const std::function<QString *(const QString &coluna)> &onde) const
{
    bool renamed = false;
    for (const Catalog::ForeignKey &link : Troca::Ligacoes()) {
        if (link.table != tabela) continue;
        Linha parent{link.parent, link.key, {}};
        for (const QString &column : link.columns)
            if (const QString *value = onde(column); value && SqlChange::isLiteral(*value)) parent.valores << *value;
        if (parent.valores.size() != link.key.size() || parent.valores.contains("null", Qt::CaseInsensitive) ||
            !m_diario.renomeia(parent))
            continue;
        for (qsizetype i = 0; i < link.key.size(); ++i) *onde(link.columns[i]) = parent.valores[i];
        renamed = true;
    }
    return renamed;
}

// A line whose key has its document's in it, which is called otherwise by now.
bool Aplicacao::renomeiaLinha(Linha &linha) const
{
    Linha now = linha;
    const bool renamed = !linha.existe() && renomeiaPais(linha.tabela, [&](const QString &column) {
        const qsizetype at = now.chave.indexOf(column);
        return at < 0 ? nullptr : &now.valores[at];
    });
    if (!renamed || !now.existe()) return false;
    linha = now;
    return true;
}

// Of two new plates for one lorry the one that is known here stands. The branch hears of it as of any change.
void Aplicacao::mantemChave(const Mudanca &mudanca, SqlChange &change, const Linha &linha)
{
    if (change.kind != SqlChange::Update) return;
    const auto isKey = [&](const auto &value) { return linha.chave.contains(value.first); };
    SqlChange lost = change;
    std::erase_if(lost.values, std::not_fn(isKey));
    std::erase_if(change.values, isKey);
    if (lost.values.empty()) return;
    avisa({linha.alteracaoPara(lost), 0, mudanca.base, mudanca.identidade}, ficouODela);
    m_diario.chamaAinda(linha.depoisDe(lost), linha);
    devolve(linha.depoisDe(lost)); // it may have got the row anew beside its own
}

QString Aplicacao::faz(const Mudanca &mudanca, qint64 codigo)
{
    const SqlChange change = SqlChange::parse(mudanca.script);
    const std::optional<Linha> linha = Linha::De(change);
    const auto notDone = [this, before = std::ssize(m_registros)](const QString &reason) {
        m_registros.erase(m_registros.begin() + before, m_registros.end());
        return reason;
    };
    try {
        TransactionGuard part(database());
        std::vector<EstoqueDosItens::Item> inStock;
        if (m_naMatriz && linha) inStock = EstoqueDosItens::De(change, *linha);
        bool done = false;
        QString made = mudanca.script;
        switch (change.kind) {
        case SqlChange::None: wait("Não é uma inclusão, alteração ou exclusão.");
        case SqlChange::Insert: done = inclui(mudanca, change, linha); break;
        case SqlChange::Delete: done = exclui(mudanca, change, linha, made); break;
        case SqlChange::Update:
            if (linha && m_lista.espera(linha->id(), codigo)) wait("Espera por outra alteração do mesmo registro.");
            done = altera(mudanca, change, linha, made);
        }
        if (done && linha && change.kind != SqlChange::Update) solta(*linha, codigo);
        if (mudanca.antiga() && linha) completaPagador(change, *linha);
        if (done) m_registros.push_back({made, m_de.filial, 0, mudanca.identidade});
        // The row that is on its way to the branch doesn't know of this.
        if (done && linha && m_devolvidas.value(linha->id()) > mudanca.base) devolve(*linha);
        if (done && m_naMatriz && linha)
            std::ranges::move(Cobranca::Soltos(change, *linha), std::back_inserter(m_soltos));
        acertaEstoque(mudanca, change, inStock);
        part.commit();
        if (change.counts()) m_contadas << mudanca.identidade;
        return {};
    } catch (const DatabaseError &error) {
        if (error.isConnectionLost()) throw;
        const auto isKnown = [&](const auto &value) {
            return Catalog::hasColumn(database(), change.table, value.first);
        };
        return notDone(std::ranges::all_of(change.values, isKnown)
                           ? error.message()
                           : "É de uma versão mais nova do sistema: entra quando esta filial também a tiver.");
    } catch (const std::runtime_error &reason) {
        return notDone(QString::fromUtf8(reason.what()));
    }
}

// Since then each bill keeps its payer; a script of an older version has only what he is worked out from.
void Aplicacao::completaPagador(const SqlChange &change, const Linha &linha)
{
    if (change.table != u"CTRC" || change.kind == SqlChange::Delete || change.value("COD_PAGADOR")) return;
    Query bill(database());
    bill.select("select * from CTRC where " + linha.onde()).open();
    if (!bill.first()) return;
    const QString coluna = ColunaDaParte(PartePagadora(bill));
    if (!coluna.isEmpty())
        database().execute("update CTRC set COD_PAGADOR = " + coluna + " where " + linha.onde());
}

// A bill stays on its invoice, or off it, as the head office has it.
void Aplicacao::recusaItem(const Mudanca &mudanca, const SqlChange &change, const Linha &item)
{
    if (item.existe() == (change.kind == SqlChange::Delete)) {
        avisa(mudanca, Cobranca::Falta(change, item));
        m_itensRecusados << Cobranca::DuplicataDoItem(item)->id();
    }
    devolve(item);
}

bool Aplicacao::inclui(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha)
{
    if (linha && mudouDuplicata(change, *linha, mudanca.base)) {
        recusaItem(mudanca, change, *linha);
        return false;
    }
    if (linha && ficamOutrasLinhas(mudanca, change, *linha)) return false;
    const bool exists = linha && linha->existe();
    if (exists && m_naMatriz) {
        const SqlChange others = linha->diferenca(change);
        if (others.values.empty()) return false;
        if (!mudanca.copia()) avisaDoSegundo(mudanca, others, *linha);
        devolve(*linha);
        return false;
    }
    if (Linha now = linha.value_or(Linha()); m_naMatriz && linha && mudanca.copia() && m_diario.renomeia(now)) {
        devolve(*linha); // the row is here, under another key
        devolve(now);
        return false;
    }
    database().execute(exists ? replacementOf(change, *linha) : Linha::comando(mudanca.script));
    for (const Catalog::ForeignKey &link : Troca::LigacoesSemChave())
        if (const auto values = link.table == change.table ? change.row(link.columns) : std::nullopt) {
            const Linha named{link.parent, link.key, *values};
            m_nomeadas[{link.table, named.id()}] = {named, &link};
        }
    if (!linha) return true;
    if (!exists && mudou(*linha, anyColumn, mudanca.base)) devolve(*linha); // it will hear of the deletion before
    return true;
}

// The same customer was registered twice. What was typed there, and is otherwise here, stands on the lists.
void Aplicacao::avisaDoSegundo(const Mudanca &mudanca, SqlChange outros, const Linha &linha)
{
    std::erase_if(outros.values, [](const auto &value) {
        return value.second.compare(u"null", Qt::CaseInsensitive) == 0 ||
               Linha::semAspas(value.second).trimmed().isEmpty();
    });
    ListaDePendencias::TiraAnotacoes(outros);
    if (outros.values.empty()) return;
    avisa({linha.alteracaoPara(outros), 0, mudanca.base, mudanca.identidade},
          "Já estava cadastrado na matriz com outros dados, que ficaram valendo.");
}

// The head office has corrected the document of this line, or deleted it. The branch gets the line as it is here.
bool Aplicacao::ficamOutrasLinhas(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    const std::optional<Linha> document = m_naMatriz ? DocumentoInteiro::Da(change) : std::nullopt;
    if (!document || !mudou(*document, change.table, mudanca.base)) return false;
    if (change.kind == SqlChange::Insert && !mudanca.copia() && !DocumentoInteiro::TemOutraIgual(change))
        avisa(mudanca, document->existe() ? "A matriz também corrigiu este documento: ficaram os itens dela."
                                          : "A matriz havia excluído o documento deste item.");
    devolve(linha);
    if (change.kind == SqlChange::Insert) m_mudadas[linha.id()][anyColumn] = {std::numeric_limits<qint64>::max()};
    return true;
}

// No foreign key has refused the number that an entry invoice no longer has.
void Aplicacao::renomeiaNomeadas()
{
    for (const auto &[place, one] : std::exchange(m_nomeadas, {})) {
        const auto &[named, link] = one;
        Linha now = named;
        if (!m_diario.renomeia(now)) continue;
        now.chave = link->columns;
        const QString script = " UPDATE " + link->table + " SET " + now.igualdades().join(", ") + " WHERE " +
                               Linha{link->table, link->columns, named.valores}.onde();
        try {
            TransactionGuard attempt(database());
            if (database().executeCounting(script) > 0 && m_naMatriz) m_registros.push_back({script});
            attempt.commit();
        } catch (const DatabaseError &error) { // it has such lines already, which are later
            if (error.isConnectionLost()) throw;
        }
    }
}

void Aplicacao::acertaEstoque(const Mudanca &mudanca, const SqlChange &change,
                              const std::vector<EstoqueDosItens::Item> &antes)
{
    if (antes.empty()) return;
    m_julgadas << mudanca.identidade;
    int number = 0;
    for (const QString &script : EstoqueDosItens::Acertos(change, antes, !mudanca.copia())) {
        database().execute(script);
        m_registros.push_back({script, 0, 0, acertoDe(mudanca.identidade, number++)});
    }
}

// On what the head office has decided its values stay. The others go on the lists.
void Aplicacao::mantemDecididas(const Mudanca &mudanca, SqlChange &change, const Linha &linha)
{
    const QStringList decided = decididas(change, linha, mudanca.base);
    const auto stays = [&](const auto &value) { return decided.contains(value.first); };
    SqlChange lost = change;
    std::erase_if(lost.values, std::not_fn(stays));
    if (lost.values.empty() || !linha.existe()) return;
    if (Cobranca::Livre(change, linha) && !mudouDuplicata(change, linha, mudanca.base)) {
        m_ficaram.emplace_back(linha, lost); // it hears first of what the bill had been here
        for (const QString &column : Cobranca::Juntas(linha.tabela)) m_mudadas[linha.id()].remove(column);
        return;
    }
    const bool sends = Cobranca::Envia(change);
    std::erase_if(change.values, stays);
    QStringList others;
    for (const auto &[column, value] : linha.diferenca(lost).values) others += decididasCom(linha.tabela, column);
    std::erase_if(lost.values, [&](const auto &value) { return !others.contains(value.first); });
    if (lost.values.empty()) return;
    m_ficaram.emplace_back(linha, lost);
    if (m_perdida) devolve(linha);
    for (const QString &column : Cobranca::Calculadas(linha.tabela))
        if (!lost.value(column)) m_ficaram.back().second.values.emplace_back(column, "null");
    if (m_itensRecusados.contains(linha.id())) // its value is theirs
        std::erase_if(lost.values, [](const auto &value) { return Cobranca::SegueItens(value.first); });
    ListaDePendencias::TiraAnotacoes(lost);
    if (lost.values.empty()) return;
    const QString toDo = sends ? Cobranca::DoisBoletos(lost) : Cobranca::Falta(lost, linha);
    Cobranca::TiraBoleto(lost);
    avisa({linha.alteracaoPara(lost), 0, mudanca.base, mudanca.identidade}, toDo.isEmpty() ? ficouODela : toDo);
}

bool Aplicacao::altera(const Mudanca &mudanca, SqlChange change, const std::optional<Linha> &linha, QString &feita)
{
    QString script = Linha::comando(mudanca.script);
    // As it became there, whatever its conditions. What a bank has it has, also of an invoice that is paid here.
    if (linha && (!m_naMatriz || Cobranca::Envia(change))) script = linha->alteracaoPara(change);
    if (linha && m_naMatriz) {
        const size_t wanted = change.values.size();
        mantemDecididas(mudanca, change, *linha);
        if (change.values.empty()) return false;
        if (change.values.size() < wanted) script = feita = linha->alteracaoPara(change);
        // It counted from another value than ours: it gets the result.
        if (std::ranges::any_of(change.values, [&](const auto &value) {
                return !SqlChange::isLiteral(value.second) && mudou(*linha, value.first, mudanca.base);
            }))
            devolve(*linha);
    }
    if (database().executeCounting(script) > 0 || !linha || isThereRenamed(change, *linha)) {
        if (linha) mudaDeChave(change, *linha);
        if (linha && m_naMatriz) avisaDoBanco(mudanca, change, *linha);
        return true;
    }
    if (!linha->existe()) {
        Linha now = *linha;
        if (!m_naMatriz || !mudou(*linha, anyColumn, mudanca.base) || m_diario.renomeia(now))
            wait("O registro não existe aqui.");
        avisa(mudanca, Cobranca::Envia(change) ? Cobranca::AvisarOBanco(*linha) : "A matriz o havia excluído.");
        if (const Linha later = linha->depoisDe(change); later.id() != linha->id()) {
            m_mudadas[later.id()][anyColumn] = m_mudadas[linha->id()][anyColumn];
            devolve(later);
        }
        return false;
    }
    avisa(mudanca, "A situação do registro " + naFilial(m_diario.filial()) + " não permite a alteração.");
    devolve(*linha);
    return false;
}

// Who refuses a deletion sends the row back.
bool Aplicacao::exclui(const Mudanca &mudanca, const SqlChange &change, std::optional<Linha> linha, QString &feita)
{
    if (linha && !linha->existe()) {
        Linha now = *linha;
        // A row that got another key before that branch had heard of it was changed. An older plate may be another's.
        if (renomeiaLinha(now) || (m_naMatriz && m_diario.renomeia(now) && mudou(now, {}, mudanca.base))) {
            linha = now;
            feita = now.exclusao();
        }
    }
    Mudanca today = mudanca;
    today.script = feita;
    if (linha && mudouDuplicata(change, *linha, mudanca.base)) {
        recusaItem(today, change, *linha);
        return false;
    }
    const bool exists = linha && linha->existe();
    if (exists && ficamOutrasLinhas(mudanca, change, *linha)) return false;
    std::vector<Linha> all; // with what would go along
    if (exists) {
        all = linha->queVaoJunto();
        all.insert(all.begin(), *linha);
    }
    const auto keeps = [&](const QString &reason) {
        avisa(today, reason);
        for (const Linha &each : all) devolve(each);
        return false;
    };
    if (m_naMatriz && std::ranges::any_of(all, [&](const Linha &each) { return mudou(each, {}, mudanca.base); }))
        return keeps("A matriz o havia alterado: continua cadastrado.");
    try {
        TransactionGuard attempt(database());
        // Under its code may stand another row here, which a restored branch has typed.
        const qint64 gone =
            database().executeCounting(exists && !m_naMatriz ? linha->exclusao() : Linha::comando(feita));
        if (exists && gone == 0) return keeps("Tem outros dados na matriz: continua cadastrado.");
        attempt.commit();
    } catch (const DatabaseError &error) {
        if (!linha || error.code() != DatabaseError::ForeignKey) throw;
        return keeps("Está em uso " + naFilial(m_diario.filial()) + ": continua cadastrado.");
    }
    return true;
}

// ---- What is told of it ---------------------------------------------------------------------------------------------

void Aplicacao::anota(qint64 origem, const Mudanca &mudanca, const QString &motivo, bool tentar)
{
    const SqlChange change = SqlChange::parse(mudanca.script);
    const std::optional<Linha> linha = Linha::De(change);
    // For this branch alone, should its database be restored.
    m_registros.push_back({mudanca.script, origem, m_diario.filial(), mudanca.identidade, tentar ? QString() : motivo});
    const bool settled = motivo == descartada;
    if (!tentar && linha) ListaDePendencias::EsqueceAnteriores(settled ? 0 : origem, change, *linha);
    if (settled || (!tentar && soLibera(change))) return;
    m_lista.anota(origem, mudanca, motivo, tentar);
    ++recusadas;
}

void Aplicacao::pendura(const Mudanca &mudanca, const QString &motivo)
{
    anota(mudanca.origem ? mudanca.origem : m_de.filial, mudanca, motivo, true);
}

void Aplicacao::avisa(const Mudanca &mudanca, const QString &motivo)
{
    anota(m_de.filial, mudanca, motivo, false);
    m_registros.push_back({mudanca.script, 0, m_de.filial, {}, motivo});
}

// The other side has it on its list, too.
void Aplicacao::descarta(const QString &script)
{
    const qint64 other = m_naMatriz ? m_de.filial : Matriz();
    if (other != m_diario.filial()) m_registros.push_back({script, 0, other, {}, descartada});
}

void Aplicacao::solta(const Linha &linha, qint64 antesDe)
{
    for (const Mudanca &change : m_lista.solta(linha, antesDe, m_diario)) {
        if (m_naMatriz) { // its stock was counted, though it is never made
            const SqlChange parsed = SqlChange::parse(change.script);
            acertaEstoque(change, parsed, EstoqueDosItens::De(parsed, linha));
        } else { // a restored head office gets it back
            m_registros.push_back({change.script, m_de.filial, 0, change.identidade});
        }
    }
}

void Aplicacao::tentaPendentes()
{
    m_perdida = false;
    m_lista.tenta([this](const Mudanca &mudanca, qint64 codigo) { return tenta(mudanca, codigo); });
}

// A bill may have come onto an invoice here while a branch that hadn't heard of it cancelled just that invoice.
void Aplicacao::liberaPerdidos()
{
    for (const Linha &ctrc : std::exchange(m_soltos, {})) {
        if (!Cobranca::Perdido(ctrc)) continue;
        const QString script =
            " UPDATE CTRC SET COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null WHERE " + ctrc.onde();
        database().execute(script);
        m_registros.push_back({script});
    }
}

void Aplicacao::riscaOQueVale()
{
    liberaPerdidos();
    for (const QString &made : ListaDePendencias::RiscaOQueVale(m_naMatriz)) m_registros.push_back({made});
}

// ---- Rows that one side lacks ---------------------------------------------------------------------------------------

void Aplicacao::devolve(const Linha &linha)
{
    m_devolver.push_back(linha);
    if (m_perdida) m_paraTodas << linha.id();
}

// As they are after all changes.
void Aplicacao::registraDevolvidas()
{
    for (const auto &[linha, perdida] : std::exchange(m_ficaram, {}))
        if (linha.existe()) m_registros.push_back({linha.alteracao(perdida), 0, m_de.filial});
    QSet<QString> done;
    for (const Linha &linha : std::exchange(m_devolver, {})) {
        if (done.contains(linha.id())) continue;
        done << linha.id();
        const QString script = linha.inclusao();
        // The head office tells who needs it; a branch tells the head office, which passes it on.
        const qint64 destination = m_naMatriz && !m_paraTodas.contains(linha.id()) ? m_de.filial : 0;
        if (!script.isEmpty() || m_naMatriz)
            m_registros.push_back({script.isEmpty() ? linha.exclusao() : script, 0, destination, Mudanca::novaCopia()});
    }
}

void Aplicacao::responde(const QString &pedido)
{
    static const QRegularExpression ofEachBranch(QStringLiteral("^(PARAM|CONFIG|INTEGRACAO|VERSAO)"));
    const std::optional<Linha> linha = Linha::DoPedido(pedido);
    if (!linha || linha->tabela.contains(ofEachBranch)) return;
    devolve(*linha);
    if (Linha now = *linha; m_diario.renomeia(now)) devolve(now);
}

// ---- All or nothing -------------------------------------------------------------------------------------------------

void Aplicacao::commit(bool noDiario)
{
    renomeiaNomeadas();
    registraDevolvidas();
    if (noDiario && !m_registros.empty()) m_diario.grava(m_registros);
    m_tudo.commit();
    m_diario.guardaRecebidos();
}
