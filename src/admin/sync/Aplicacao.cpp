#include "admin/sync/Aplicacao.h"

#include "admin/sync/AplicacaoNaFilial.h"
#include "admin/sync/AplicacaoNaMatriz.h"
#include "admin/sync/Cobranca.h"
#include "app/DataModulo.h"
#include "ctrc/bill/Pagador.h"
#include "data/catalog.h"

#include <QRegularExpression>

namespace {

const QString descartada = QStringLiteral("Descartada."); // a reason that only tells the other side so

Connection &database() { return Dados->IB_Frelvano; }

QString naFilial(qint64 filial)
{
    return "na filial " +
           database().value("select APELIDO from FILIAL where COD_FILIAL = :filial", {{"filial", filial}}).toString();
}

// A branch has taken a bill off its own invoice; that it is on another by now concerns it no longer.
bool soLibera(const SqlChange &change)
{
    return change.table == u"CTRC" && change.kind == SqlChange::Update &&
           std::ranges::all_of(change.values, [](const auto &value) {
               return Cobranca::Juntas("CTRC").contains(value.first) && Linha::eNulo(value.second);
           });
}

} // namespace

std::unique_ptr<Aplicacao> Aplicacao::De(Diario &diario, const Vizinho &de, bool naMatriz, qint64 base)
{
    if (naMatriz) return std::make_unique<AplicacaoNaMatriz>(diario, de, base);
    return std::make_unique<AplicacaoNaFilial>(diario, de);
}

Aplicacao::Aplicacao(Diario &diario, const Vizinho &de, qint64 outroLado)
    : m_diario(diario), m_de(de), m_tudo(database()), m_lista(de.filial), m_chaves(diario), m_outroLado(outroLado)
{
}

void Aplicacao::espera(const QString &motivo) { throw std::runtime_error(motivo.toStdString()); }

// ---- One change -----------------------------------------------------------------------------------------------------

bool Aplicacao::jaVeio(const Mudanca &mudanca, bool soAEsperar) const
{
    return ListaDePendencias::Tem(mudanca.identidade, soAEsperar) ||
           (m_contadas.contains(mudanca.identidade) && SqlChange::parse(mudanca.script).counts());
}

bool Aplicacao::soAnota(const Mudanca &mudanca)
{
    if (mudanca.motivo.isEmpty()) return false;
    anota(mudanca.origem ? mudanca.origem : m_diario.filial(), mudanca, mudanca.motivo, false);
    return true;
}

bool Aplicacao::tentaOuPendura(const Mudanca &mudanca)
{
    const QString reason = tenta(mudanca, std::numeric_limits<qint64>::max());
    if (!reason.isEmpty()) anota(mudanca.origem ? mudanca.origem : m_de.filial, mudanca, reason, true);
    return reason.isEmpty();
}

void Aplicacao::tentaPendentes()
{
    m_lista.tenta([this](const Mudanca &mudanca, qint64 codigo) { return tenta(mudanca, codigo); });
}

QString Aplicacao::tenta(const Mudanca &mudanca, qint64 codigo)
{
    const QString reason = faz(mudanca, codigo);
    if (reason.isEmpty()) return reason;
    SqlChange change = SqlChange::parse(mudanca.script);
    std::optional<Linha> linha = Linha::De(change);
    const QString before = linha ? linha->id() : QString();
    if (!m_chaves.poeEm(change, linha)) return reason;
    if (linha && linha->id() != before) mantemChave(mudanca, change, *linha);
    const bool updates = change.kind == SqlChange::Update;
    if (updates && change.values.empty()) return {};
    return faz(mudanca.com(change.kind == SqlChange::Insert ? Linha::inclusaoDe(change)
                           : updates                        ? linha->alteracaoPara(change)
                                                            : linha->exclusao()),
               codigo);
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
        realiza(mudanca, change, linha, codigo);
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

bool Aplicacao::realiza(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha,
                        qint64 codigo)
{
    bool done = false;
    QString made = mudanca.script;
    switch (change.kind) {
    case SqlChange::None: espera("Não é uma inclusão, alteração ou exclusão.");
    case SqlChange::Insert: done = inclui(mudanca, change, linha); break;
    case SqlChange::Delete: done = exclui(mudanca, change, linha, made); break;
    case SqlChange::Update:
        if (linha && m_lista.espera(linha->id(), codigo)) espera("Espera por outra alteração do mesmo registro.");
        done = altera(mudanca, change, linha, made);
    }
    if (done && linha && change.kind != SqlChange::Update) solta(*linha, codigo);
    if (mudanca.antiga() && linha) completaPagador(change, *linha);
    if (done) m_registros.push_back({made, m_de.filial, 0, mudanca.identidade});
    return done;
}

void Aplicacao::solta(const Linha &linha, qint64 antesDe)
{
    for (const Mudanca &change : m_lista.solta(linha, antesDe, m_diario)) larga(change, linha);
}

// Since then each bill keeps its payer; a script of an older version has only what he is worked out from.
void Aplicacao::completaPagador(const SqlChange &change, const Linha &linha)
{
    if (change.table != u"CTRC" || change.kind == SqlChange::Delete || change.value("COD_PAGADOR")) return;
    Query bill(database());
    bill.select("select * from CTRC where " + linha.onde()).open();
    if (!bill.first()) return;
    const QString coluna = ColunaDaParte(PartePagadora(bill));
    if (!coluna.isEmpty()) database().execute("update CTRC set COD_PAGADOR = " + coluna + " where " + linha.onde());
}

void Aplicacao::executaInclusao(const SqlChange &change, const QString &script)
{
    database().execute(script);
    // An invoice without a seller gets its customer's, who may have one by now.
    const QString *const seller = change.table == u"DUPLICATA" ? change.value("CPF_VENDEDOR") : nullptr;
    const std::optional<Linha> invoice = seller ? Linha::De(change) : std::nullopt;
    if (invoice && Linha::eNulo(*seller))
        database().execute("update DUPLICATA set CPF_VENDEDOR = null where " + invoice->onde());
    m_chaves.nomeou(change);
}

// As above: with another customer an invoice gets his seller. It had him already where none is named.
qint64 Aplicacao::executaAlteracao(const SqlChange &change, const QString &script, const Linha &linha)
{
    const bool keepsSeller =
        change.table == u"DUPLICATA" && change.value("COD_CLIENTE") && !change.value("CPF_VENDEDOR");
    const QVariant seller =
        keepsSeller ? database().value("select CPF_VENDEDOR from DUPLICATA where " + linha.onde()) : QVariant();
    const qint64 rows = database().executeCounting(script);
    if (keepsSeller)
        database().execute("update DUPLICATA set CPF_VENDEDOR = :vendedor where " + linha.onde(),
                           {{"vendedor", seller}});
    return rows;
}

std::vector<Linha> Aplicacao::queSairiam(const Linha &linha)
{
    if (!linha.existe()) return {};
    std::vector<Linha> all = linha.queVaoJunto();
    all.insert(all.begin(), linha);
    return all;
}

bool Aplicacao::executaExclusao(const Mudanca &mudanca, const QString &script, const std::optional<Linha> &linha,
                                const std::vector<Linha> &todas)
{
    QString reason;
    try {
        TransactionGuard attempt(database());
        if (database().executeCounting(script) > 0 || todas.empty())
            attempt.commit();
        else
            reason = "Tem outros dados na matriz: continua cadastrado."; // typed by a restored branch under its code
    } catch (const DatabaseError &error) {
        if (!linha || error.code() != DatabaseError::ForeignKey) throw;
        reason = "Está em uso " + naFilial(m_diario.filial()) + ": continua cadastrado.";
    }
    return reason.isEmpty() || mantem(mudanca, todas, reason);
}

// Who refuses a deletion sends the row back.
bool Aplicacao::mantem(const Mudanca &exclusao, const std::vector<Linha> &todas, const QString &motivo)
{
    avisa(exclusao, motivo);
    for (const Linha &each : todas) devolve(each);
    return false;
}

bool Aplicacao::naoPermite(const Mudanca &mudanca, const Linha &linha)
{
    const QString toDo = Cobranca::Falta(SqlChange::parse(mudanca.script), linha);
    const bool isAddress = toDo.isEmpty() && linha.tabela == u"DUPLICATA"; // of one that is no longer to be paid
    if (!isAddress)
        avisa(mudanca, toDo.isEmpty()
                           ? "A situação do registro " + naFilial(m_diario.filial()) + " não permite a alteração."
                           : toDo);
    devolve(linha);
    return false;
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

bool Aplicacao::soOQueFoiDigitado(SqlChange &outros)
{
    std::erase_if(outros.values, [](const auto &value) {
        return Linha::eNulo(value.second) || Linha::semAspas(value.second).trimmed().isEmpty();
    });
    ListaDePendencias::TiraAnotacoes(outros);
    return !outros.values.empty();
}

void Aplicacao::avisa(const Mudanca &mudanca, const QString &motivo)
{
    anota(m_de.filial, mudanca, motivo, false);
    m_registros.push_back({mudanca.script, 0, m_de.filial, {}, motivo});
}

// The other side has it on its list, too.
void Aplicacao::descarta(const QString &script)
{
    if (m_outroLado != m_diario.filial()) m_registros.push_back({script, 0, m_outroLado, {}, descartada});
}

// ---- Rows that one side lacks ---------------------------------------------------------------------------------------

void Aplicacao::devolve(const Linha &linha) { m_devolver.push_back(linha); }

// As they are after all changes.
void Aplicacao::registraDevolvidas()
{
    QSet<QString> done;
    for (const Linha &linha : std::exchange(m_devolver, {})) {
        if (done.contains(linha.id())) continue;
        done << linha.id();
        registra(linha);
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
    m_chaves.corrigeNomeadas([this](const QString &script) { contaATodas(script); });
    registraDevolvidas();
    if (noDiario && !m_registros.empty()) m_diario.grava(m_registros);
    m_tudo.commit();
    m_diario.guardaRecebidos();
}
