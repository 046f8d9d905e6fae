#include "admin/sync/Pendencias.h"

#include "admin/sync/Diario.h"
#include "admin/sync/Linha.h"
#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/Registros.h"
#include "base/clock.h"
#include "data/catalog.h"

namespace {

Connection &database() { return Dados->IB_Frelvano; }

// "Telefone: 1911111111, E-mail: (vazio)"
QString valuesInWords(const SqlChange &change)
{
    QStringList words;
    for (const auto &[column, value] : change.values) {
        const bool isNull = Troca::eNulo(value);
        if (isNull && change.kind == SqlChange::Insert) continue;
        words << Catalog::describe(database(), change.table, column) + ": "
                     + (Registros::ColunaSecreta(change.table, column) ? "********"
                        : isNull                                       ? "(vazio)"
                                                                       : Troca::semAspas(value));
    }
    return words.join(", ").left(1000);
}

// What stands here in its place: ". Agora: Telefone: 1922222222".
QString agora(const SqlChange &change, const Linha &linha)
{
    SqlChange here = linha.diferenca(change);
    if (here.values.empty() || !linha.existe()) return {};
    const DataRow row = database().row("select * from " + linha.tabela + " where " + linha.onde());
    for (auto &[column, value] : here.values) value = SqlLiteral(row[column]);
    return ". Agora: " + valuesInWords(here);
}

void resolve(const DataRow &pendencia, const std::vector<Diario::Registro> &mais = {})
{
    const qint64 aqui = Dados->tbConfig.integer("COD_FILIAL");
    const qint64 outra = aqui == Matriz() ? pendencia["COD_FILIAL_ORIGEM"].toLongLong() : Matriz();
    std::vector<Diario::Registro> told = mais;
    told.push_back(
        {pendencia["SCRIPT"].toString(), 0, outra, pendencia["IDENTIDADE"].toString(), Pendencias::resolvida});
    Diario(aqui).grava(told);
    Pendencias::Apaga(pendencia["CODIGO"].toLongLong());
}

DataRow pendencia(qint64 codigo)
{
    return database().row("select * from INTEGRACAO_PENDENCIAS where CODIGO = :codigo", {{"codigo", codigo}});
}

} // namespace

bool Pendencias::Tem(const QString &identidade)
{
    return !database()
                .value("select first 1 1 from INTEGRACAO_PENDENCIAS where IDENTIDADE = :identidade",
                       {{"identidade", identidade}})
                .isNull();
}

qint64 Pendencias::Anota(qint64 origem, const Mudanca &mudanca, const QString &motivo, bool tentar)
{
    return database()
        .value("insert into INTEGRACAO_PENDENCIAS (CODIGO, COD_FILIAL_ORIGEM, IDENTIDADE, BASE, SCRIPT, MOTIVO, DESDE, "
               "TENTAR) select coalesce(max(CODIGO), 0) + 1, :filial, :identidade, :base, :script, :motivo, :agora, "
               ":tentar from INTEGRACAO_PENDENCIAS returning CODIGO",
               {{"filial", origem},
                {"identidade", mudanca.identidade},
                {"base", mudanca.base},
                {"script", mudanca.script},
                {"motivo", motivo.left(1000)},
                {"agora", Clock::now()},
                {"tentar", tentar ? "T" : "F"}})
        .toLongLong();
}

void Pendencias::Apaga(qint64 codigo)
{
    database().execute("delete from INTEGRACAO_PENDENCIAS where CODIGO = :codigo", {{"codigo", codigo}});
}

QStringList Pendencias::Pedidos(qint64 filial)
{
    QStringList asked;
    for (const DataRow &row : database().rows("select SCRIPT from INTEGRACAO_PENDENCIAS "
                                              "where COD_FILIAL_ORIGEM = :filial and TENTAR = 'T' order by CODIGO",
                                              {{"filial", filial}}))
        for (const Linha &linha : Troca::Faltam(SqlChange::parse(row["SCRIPT"].toString()))) asked << linha.pedido();
    asked.removeDuplicates();
    return asked;
}

QList<QVariantMap> Pendencias::Lista()
{
    QList<QVariantMap> all;
    for (const DataRow &row : database().rows("select P.*, F.APELIDO from INTEGRACAO_PENDENCIAS P "
                                              "left join FILIAL F on F.COD_FILIAL = P.COD_FILIAL_ORIGEM "
                                              "order by P.CODIGO")) {
        const SqlChange change = SqlChange::parse(row["SCRIPT"].toString());
        const std::optional<Linha> linha = Linha::De(change);
        const char *const kinds[] = {"", "Inclusão. ", "", "Exclusão"};
        all << QVariantMap{{"CODIGO", row["CODIGO"]},
                           {"DESDE", row["DESDE"]},
                           {"FILIAL", row["APELIDO"].isNull() ? row["COD_FILIAL_ORIGEM"] : row["APELIDO"]},
                           {"REGISTRO", linha ? linha->emPalavras() : Catalog::describe(database(), change.table)},
                           {"ALTERACAO", QString::fromUtf8(kinds[change.kind]) + valuesInWords(change)
                                             + (linha ? agora(change, *linha) : QString())},
                           {"MOTIVO", row["MOTIVO"]}};
    }
    return all;
}

void Pendencias::Usa(qint64 codigo)
{
    const DataRow one = pendencia(codigo);
    SqlChange change = SqlChange::parse(one["SCRIPT"].toString());
    const std::optional<Linha> linha = Linha::De(change);
    QString script = one["SCRIPT"].toString();
    if (linha && change.kind == SqlChange::Insert && linha->existe()) {
        std::erase_if(change.values, [&](const auto &value) { return linha->chave.contains(value.first); });
        script = linha->alteracaoPara(change);
    }
    TransactionGuard whole(database());
    if (Dados->script.executeCounting(script) == 0)
        throw std::runtime_error("O registro não existe mais aqui. Cadastre-o de novo, se for preciso.");
    resolve(one);
    whole.commit();
}

// A branch whose change the head office never took gets the row as it stands there.
void Pendencias::Descarta(qint64 codigo)
{
    const DataRow one = pendencia(codigo);
    const std::optional<Linha> linha = Linha::De(SqlChange::parse(one["SCRIPT"].toString()));
    TransactionGuard whole(database());
    if (one["TENTAR"] == "T" && linha && Dados->tbConfig.integer("COD_FILIAL") == Matriz())
        resolve(one, {Diario::Devolve(*linha, one["COD_FILIAL_ORIGEM"].toLongLong())});
    else resolve(one);
    whole.commit();
}
