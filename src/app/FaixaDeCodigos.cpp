#include "app/FaixaDeCodigos.h"

#include "app/DataModulo.h"
#include "app/Registros.h"
#include "data/catalog.h"

namespace {

constexpr qint64 width = 10'000'000, ranges = 214; // what an integer column holds

// Other branches share it, though this one doesn't: its rows come here all the same.
bool comesFromOthers(const QString &table)
{
    Query &shared = Dados->qrTabelasExportacao;
    return shared.isActive() && !shared.isEmpty() // else this branch exchanges nothing
           && !Dados->IB_ConexaoAuxiliar
                   .value("select first 1 1 from INTEGRACAO_CODIGOS where TABELA = :tabela and CODIGO = 0",
                          {{"tabela", table.toUpper()}})
                   .isNull();
}

} // namespace

qint64 Matriz() { return Dados->IB_Frelvano.value("select min(COD_FILIAL) from FILIAL").toLongLong(); }

std::optional<FaixaDeCodigos> FaixaDeCodigos::De(const QString &tabela)
{
    if (!Registros::TabelaExportada(tabela) && !comesFromOthers(tabela)) return {};
    const qint64 filial = Dados->tbConfig.integer("COD_FILIAL");
    const qint64 antes = filial == Matriz() ? 0 : filial % ranges * width;
    return FaixaDeCodigos{tabela.toUpper(), antes, antes + width - 1};
}

qint64 FaixaDeCodigos::proximo(const QString &coluna, const QString &condicao) const
{
    const QVariantMap values{{"antes", antes}, {"ultimo", ultimo}, {"tabela", tabela}};
    const qint64 highest = Dados->IB_Frelvano.value(QStringLiteral("select max(%1) from %2 where %3 and %1 > :antes "
                                                                   "and %1 <= :ultimo").arg(coluna, tabela, condicao),
                                                    values).toLongLong();
    const qint64 deleted = Dados->IB_ConexaoAuxiliar
                               .value("select max(CODIGO) from INTEGRACAO_CODIGOS where TABELA = :tabela "
                                      "and CODIGO > :antes and CODIGO <= :ultimo", values)
                               .toLongLong();
    return std::max({antes, highest, deleted}) + 1;
}

void FaixaDeCodigos::PassaSequencias()
{
    Connection &database = Dados->IB_Frelvano;
    // GEN_SETOR numbers SETOR; the key of a few is a text.
    for (const DataRow &row : database.rows(
             "select trim(C.RDB$RELATION_NAME) as TABELA, trim(S.RDB$FIELD_NAME) as CHAVE, F.RDB$FIELD_TYPE as TIPO, "
             "trim(G.RDB$GENERATOR_NAME) as SEQUENCIA from RDB$GENERATORS G join RDB$RELATION_CONSTRAINTS C "
             "on C.RDB$RELATION_NAME = substring(G.RDB$GENERATOR_NAME from 5) and C.RDB$CONSTRAINT_TYPE = 'PRIMARY "
             "KEY' "
             "join RDB$INDEX_SEGMENTS S on S.RDB$INDEX_NAME = C.RDB$INDEX_NAME and S.RDB$FIELD_POSITION = 0 "
             "join RDB$RELATION_FIELDS R on R.RDB$RELATION_NAME = C.RDB$RELATION_NAME "
             "and R.RDB$FIELD_NAME = S.RDB$FIELD_NAME join RDB$FIELDS F on F.RDB$FIELD_NAME = R.RDB$FIELD_SOURCE "
             "where G.RDB$GENERATOR_NAME starting with 'GEN_'")) {
        const std::optional<FaixaDeCodigos> range = De(row["TABELA"].toString());
        if (!range) continue;
        const QString generator = row["SEQUENCIA"].toString();
        const bool isNumber = row["TIPO"].toInt() == 8;
        const qint64 reached = isNumber ? range->proximo(row["CHAVE"].toString()) - 1 : range->antes;
        const qint64 now = database.value("select gen_id(" + generator + ", 0) from RDB$DATABASE").toLongLong();
        if (now < reached || now > range->ultimo) // a copy of another branch's database comes with that one's numbers
            database.value(QStringLiteral("select gen_id(%1, %2) from RDB$DATABASE").arg(generator).arg(reached - now));
    }
}
