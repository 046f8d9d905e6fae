#include "admin/sync/ListaDePendencias.h"

#include "admin/sync/Cobranca.h"
#include "admin/sync/DocumentoInteiro.h"
#include "admin/sync/Repetidos.h"
#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "base/clock.h"

#include <QRegularExpression>

namespace {

Connection &database() { return Dados->IB_Frelvano; }

QString idDaLinha(const Mudanca &mudanca)
{
    const std::optional<Linha> linha = Linha::De(SqlChange::parse(mudanca.script));
    return linha ? linha->id() : QString();
}

// The rows that a waiting change needs and that aren't here.
QStringList faltamA(const SqlChange &change)
{
    QStringList missing;
    const std::optional<Linha> linha = Linha::De(change);
    if (linha && change.kind == SqlChange::Update && !linha->existe()) missing << linha->pedido();
    const auto written = [&change](const QString &column) {
        const QString *const value = change.value(column);
        return value && SqlChange::isLiteral(*value) ? value : nullptr;
    };
    for (const Catalog::ForeignKey &link : Catalog::foreignKeys(database())) {
        if (link.table != change.table) continue;
        const std::optional<Linha> parent = Troca::Nomeada(link, written);
        if (parent && !parent->existe()) missing << parent->pedido();
        const bool inPart = std::ranges::any_of(link.columns, written) && !std::ranges::all_of(link.columns, written);
        if (inPart && linha && change.kind == SqlChange::Update) // its other columns have other values here
            missing << linha->pedido();
    }
    return missing;
}

bool isSo(const SqlChange &change, const Linha &linha)
{
    if (change.kind == SqlChange::Delete) return !linha.existe();
    return linha.diferenca(change).values.empty() || DocumentoInteiro::TemOutraIgual(change);
}

} // namespace

ListaDePendencias::ListaDePendencias(qint64 filial)
{
    for (const DataRow &row : database().rows("select CODIGO, BASE, SCRIPT, IDENTIDADE from INTEGRACAO_PENDENCIAS "
                                              "where COD_FILIAL_ORIGEM = :filial and TENTAR = 'T'",
                                              {{"filial", filial}})) {
        const Mudanca change{row["SCRIPT"].toString(), 0, row["BASE"].toLongLong(), row["IDENTIDADE"].toString()};
        m_esperam[row["CODIGO"].toLongLong()] = {change, idDaLinha(change)};
    }
}

bool ListaDePendencias::Tem(const QString &identidade, bool soAEsperar)
{
    return !database()
                .value("select first 1 1 from INTEGRACAO_PENDENCIAS where IDENTIDADE = :identidade" +
                           QString(soAEsperar ? " and TENTAR = 'T'" : ""),
                       {{"identidade", identidade}})
                .isNull();
}

void ListaDePendencias::Apaga(qint64 codigo)
{
    database().execute("delete from INTEGRACAO_PENDENCIAS where CODIGO = :codigo", {{"codigo", codigo}});
}

void ListaDePendencias::anota(qint64 origem, const Mudanca &mudanca, const QString &motivo, bool tentar)
{
    const qint64 code = database().value("select max(CODIGO) from INTEGRACAO_PENDENCIAS").toLongLong() + 1;
    database().execute(
        "insert into INTEGRACAO_PENDENCIAS (CODIGO, COD_FILIAL_ORIGEM, IDENTIDADE, BASE, SCRIPT, MOTIVO, "
        "DESDE, TENTAR) values (:codigo, :filial, :identidade, :base, :script, :motivo, :agora, :tentar)",
        {{"codigo", code},
         {"filial", origem},
         {"identidade", mudanca.identidade},
         {"base", mudanca.base},
         {"script", mudanca.script},
         {"motivo", motivo.left(1000)},
         {"agora", Clock::now()},
         {"tentar", tentar ? "T" : "F"}});
    if (tentar) m_esperam[code] = {mudanca, idDaLinha(mudanca)};
}

void ListaDePendencias::tira(const QString &identidade)
{
    std::erase_if(m_esperam, [&](const auto &waiting) { return waiting.second.mudanca.identidade == identidade; });
    database().execute("delete from INTEGRACAO_PENDENCIAS where IDENTIDADE = :identidade and TENTAR = 'T'",
                       {{"identidade", identidade}});
}

// ---- What waits -----------------------------------------------------------------------------------------------------

qint64 ListaDePendencias::base(qint64 outra) const
{
    for (const auto &[code, waiting] : m_esperam) outra = std::min(outra, waiting.mudanca.base);
    return outra;
}

bool ListaDePendencias::espera(const QString &linha, qint64 codigo) const
{
    return std::ranges::any_of(m_esperam,
                               [&](const auto &other) { return other.first < codigo && other.second.linha == linha; });
}

void ListaDePendencias::tenta(const std::function<QString(const Mudanca &mudanca, qint64 codigo)> &como)
{
    for (bool moved = true; std::exchange(moved, false);) {
        for (const auto &[code, waiting] : std::map(m_esperam)) {
            if (!m_esperam.contains(code)) continue;
            const QString reason = como(waiting.mudanca, code);
            if (reason.isEmpty()) {
                Apaga(code);
                m_esperam.erase(code);
                moved = true;
            } else {
                database().execute("update INTEGRACAO_PENDENCIAS set MOTIVO = :motivo where CODIGO = :codigo "
                                   "and MOTIVO is distinct from :motivo",
                                   {{"codigo", code}, {"motivo", reason.left(1000)}});
            }
        }
    }
}

std::vector<Mudanca> ListaDePendencias::solta(const Linha &linha, qint64 antesDe, const Diario &diario)
{
    const auto isAbout = [&](const QString &script) { // also by the key that the row had before
        std::optional<Linha> other = Linha::De(SqlChange::parse(script));
        return other && other->tabela == linha.tabela && diario.renomeia(*other) && other->id() == linha.id();
    };
    const auto wentAlong = [&, isGone = !linha.existe()](const QString &script) {
        const auto isIt = [&](const Linha &owner) { return owner.id() == linha.id(); };
        return isGone && std::ranges::any_of(Troca::Donas(SqlChange::parse(script)), isIt);
    };
    std::vector<Mudanca> loose;
    std::erase_if(m_esperam, [&](const auto &waiting) {
        const auto &[change, row] = waiting.second;
        const bool settled = row == linha.id() || isAbout(change.script) || wentAlong(change.script);
        if (waiting.first >= antesDe || !settled) return false;
        loose.push_back(change);
        Apaga(waiting.first);
        return true;
    });
    return loose;
}

// ---- What somebody settles ------------------------------------------------------------------------------------------

void ListaDePendencias::TiraAnotacoes(SqlChange &change)
{
    static const QRegularExpression notes(QStringLiteral(
        "\\.(DATA|HORA|DATA_HORA|COD_USUARIO)_(CAD|CADASTRO|VERIF_CAD|IMPRESSAO|(ULTIMA_)?ALTERACAO|ENCERRAMENTO)$|"
        "\\.DATACADASTRO$|^FORNECEDOR\\.COD_FORNECEDOR$|"
        "^CLIENTE\\.(COD_FILIAL|ULTIMA_.*|(USUARIO_ALTE|ALTERACAO)_END_.*)$|"
        "^PRODUTO_FORNECEDOR\\.(UNIDADE|VALOR|ALIQUOTA_ICMS|CST|COD_CFOP)$|" // as it was bought last
        "^(?!VENDEDOR).*\\.COD_USUARIO$")); // a salesman's is his own login
    std::erase_if(change.values,
                  [&](const auto &value) { return notes.match(change.table + u'.' + value.first).hasMatch(); });
}

void ListaDePendencias::EsqueceAnteriores(qint64 origem, const SqlChange &change, const Linha &linha)
{
    for (const DataRow &row : database().rows("select CODIGO, SCRIPT from INTEGRACAO_PENDENCIAS "
                                              "where TENTAR = 'F' and :origem in (0, COD_FILIAL_ORIGEM)",
                                              {{"origem", origem}})) {
        const SqlChange before = SqlChange::parse(row["SCRIPT"].toString());
        const std::optional<Linha> other = Linha::De(before);
        if (before.kind == change.kind && other && other->id() == linha.id() &&
            std::ranges::all_of(before.values, [&](const auto &value) { return change.value(value.first); }) &&
            (origem == 0 || !Cobranca::AindaCobra(before, linha)))
            Apaga(row["CODIGO"].toLongLong());
    }
}

QStringList ListaDePendencias::RiscaOQueVale(bool naMatriz)
{
    QStringList made;
    for (const DataRow &row : database().rows("select CODIGO, SCRIPT from INTEGRACAO_PENDENCIAS where TENTAR = 'F'")) {
        const QString script = row["SCRIPT"].toString();
        const SqlChange change = SqlChange::parse(script);
        const std::optional<Linha> linha = Linha::De(change);
        if (!linha) continue;
        if (naMatriz && Cobranca::AindaCobra(change, *linha) && Cobranca::Livre(change, *linha)) {
            database().execute(Linha::comando(script)); // the other invoice has let it go
            made << script;
        }
        // It was made: the bank has to hear of something, a customer would never be charged, or somebody pays twice.
        const auto twice = Repetidos::Falta(change, *linha);
        const bool onlyNoted =
            twice || Cobranca::Envia(change) || (change.table == u"CTRC" && !Cobranca::Falta(change, *linha).isEmpty());
        const bool oneIsGone = twice && twice->isEmpty();
        if (oneIsGone || Cobranca::Resolvida(change, *linha) || (!onlyNoted && isSo(change, *linha)))
            Apaga(row["CODIGO"].toLongLong());
    }
    return made;
}

// ---- What is asked for ----------------------------------------------------------------------------------------------

void ListaDePendencias::Pede(const Linha &linha)
{
    database().execute("insert into INTEGRACAO_PENDENCIAS (CODIGO, COD_FILIAL_ORIGEM, SCRIPT, MOTIVO) "
                       "select coalesce(max(CODIGO), 0) + 1, :filial, :pedido, :linha from INTEGRACAO_PENDENCIAS "
                       "having count(iif(TENTAR is null and MOTIVO = :linha, 1, null)) = 0",
                       {{"filial", Matriz()}, {"pedido", linha.pedido()}, {"linha", linha.id()}});
}

void ListaDePendencias::Recebeu(const Linha &linha)
{
    database().execute("delete from INTEGRACAO_PENDENCIAS where TENTAR is null and MOTIVO = :linha",
                       {{"linha", linha.id()}});
}

QStringList ListaDePendencias::PedidosA(qint64 filial)
{
    QStringList asked, missing;
    for (const DataRow &row : database().rows("select SCRIPT, TENTAR from INTEGRACAO_PENDENCIAS "
                                              "where COD_FILIAL_ORIGEM = :filial and TENTAR is distinct from 'F' "
                                              "order by CODIGO",
                                              {{"filial", filial}})) {
        const QString script = row["SCRIPT"].toString();
        if (row["TENTAR"].isNull())
            asked << script;
        else
            missing += faltamA(SqlChange::parse(script));
    }
    asked += missing;
    asked.removeDuplicates();
    return asked;
}
