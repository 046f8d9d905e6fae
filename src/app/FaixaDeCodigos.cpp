#include "app/FaixaDeCodigos.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/Registros.h"
#include "data/catalog.h"
#include "data/sqltext.h"

#include <algorithm>

namespace {

constexpr qint64 width = 10'000'000, quantas = 214; // so many ranges: what an integer column holds

} // namespace

std::optional<FaixaDeCodigos> FaixaDeCodigos::De(const QString &tabela)
{
    if (!Registros::TabelaExportada(tabela) && !TrocaDados()) return {};
    return DestaFilial(tabela);
}

FaixaDeCodigos FaixaDeCodigos::DestaFilial(const QString &tabela)
{
    const qint64 filial = Dados->tbConfig.integer("COD_FILIAL");
    const qint64 antes = filial == Matriz() ? 0 : filial % quantas * width;
    return {tabela.toUpper(), antes, antes + width - 1};
}

FaixaDeCodigos FaixaDeCodigos::EmNomeDe(qint64 filial)
{
    const qint64 antes = TemBancoProprio(filial) ? Dados->tbConfig.integer("COD_FILIAL") * width : 0;
    return {{}, antes, antes + width - 1};
}

qint64 FaixaDeCodigos::numero() const { return antes / width; }

qint64 FaixaDeCodigos::proximo(const QString &coluna, const QString &condicao) const
{
    const QVariantMap values{{"antes", antes}, {"ultimo", ultimo}, {"tabela", tabela}};
    const qint64 highest = Dados->IB_Frelvano
                               .value(QStringLiteral("select max(%1) from %2 where %3 and %1 > :antes "
                                                     "and %1 <= :ultimo")
                                          .arg(coluna, tabela, condicao),
                                      values)
                               .toLongLong();
    const qint64 deleted = Dados->IB_ConexaoAuxiliar
                               .value("select max(CODIGO) from INTEGRACAO_CODIGOS where TABELA = :tabela "
                                      "and CODIGO > :antes and CODIGO <= :ultimo",
                                      values)
                               .toLongLong();
    return std::max({antes, highest, deleted}) + 1;
}

void FaixaDeCodigos::LembraExcluido(const QString &exclusao)
{
    const SqlChange change = SqlChange::parse(exclusao);
    const auto row = change.row(Catalog::primaryKey(Dados->IB_Frelvano, change.table));
    const bool isCounted = row && (row->size() == 1 || change.table == u"ITENS_NF_ENTRADA"); // with its supplier
    bool isNumber = false;
    const qint64 code = isCounted ? row->first().toLongLong(&isNumber) : 0;
    if (isNumber)
        Dados->IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_CODIGOS (TABELA, CODIGO) values (:tabela, :codigo)",
                                          {{"tabela", change.table}, {"codigo", code}});
}

// Every start asks: one question to each database.
void FaixaDeCodigos::PassaSequencias()
{
    if (!TrocaDados()) return;
    const FaixaDeCodigos range = DestaFilial({});
    QString deleted;
    for (const DataRow &row : Dados->IB_ConexaoAuxiliar.rows(
             "select TABELA, max(CODIGO) as ULTIMO from INTEGRACAO_CODIGOS where CODIGO > :antes and CODIGO <= :ultimo "
             "group by TABELA",
             {{"antes", range.antes}, {"ultimo", range.ultimo}}))
        deleted += " when " + SqlLiteral(row["TABELA"]) + " then " + row["ULTIMO"].toString();
    // GEN_SETOR numbers SETOR; the key of a few is a text. A copy of another branch's database comes with that one's
    // numbers.
    Dados->IB_Frelvano.execute(QStringLiteral(R"(
        execute block as
          declare TABELA varchar(31); declare CHAVE varchar(31); declare SEQUENCIA varchar(31);
          declare TIPO integer; declare ATE bigint; declare AGORA bigint;
        begin
          for select trim(C.RDB$RELATION_NAME), trim(S.RDB$FIELD_NAME), trim(G.RDB$GENERATOR_NAME), F.RDB$FIELD_TYPE,
                     case trim(C.RDB$RELATION_NAME) %3 else %1 end
              from RDB$GENERATORS G
              join RDB$RELATION_CONSTRAINTS C on C.RDB$RELATION_NAME = decode(G.RDB$GENERATOR_NAME,
                  'GEN_DUPLICATA_CAMPO_ALTERACAO', 'DUPLICATA_CAMPOS_ALTERACAO',
                  substring(G.RDB$GENERATOR_NAME from 5))
                and C.RDB$CONSTRAINT_TYPE = 'PRIMARY KEY'
              join RDB$INDEX_SEGMENTS S on S.RDB$INDEX_NAME = C.RDB$INDEX_NAME and S.RDB$FIELD_POSITION = 0
              join RDB$RELATION_FIELDS R on R.RDB$RELATION_NAME = C.RDB$RELATION_NAME
                and R.RDB$FIELD_NAME = S.RDB$FIELD_NAME
              join RDB$FIELDS F on F.RDB$FIELD_NAME = R.RDB$FIELD_SOURCE
              where G.RDB$GENERATOR_NAME starting with 'GEN_'
              into TABELA, CHAVE, SEQUENCIA, TIPO, ATE
          do begin
            if (TIPO = 8) then
              execute statement 'select maxvalue(' || ATE || ', coalesce(max(' || CHAVE || '), 0)) from ' || TABELA
                || ' where ' || CHAVE || ' > %1 and ' || CHAVE || ' <= %2' into ATE;
            execute statement 'select gen_id(' || SEQUENCIA || ', 0) from RDB$DATABASE' into AGORA;
            if (AGORA < ATE or AGORA > %2) then
              execute statement 'select gen_id(' || SEQUENCIA || ', ' || (ATE - AGORA) || ') from RDB$DATABASE'
                into AGORA;
          end
        end)")
                                   .arg(range.antes)
                                   .arg(range.ultimo)
                                   .arg(deleted.isEmpty() ? " when '' then 0" : deleted));
}
