#include "relatorios.h"

#include "app/relatorios/Lista.h"
#include "data/sqltext.h"

namespace {

const Lista::Operador *operador(const Column &coluna, const Dicionario::Tabela &tabela, const char *texto)
{
    for (const Lista::Operador *operation : Lista::operadores(coluna, tabela))
        if (QString::fromUtf8(operation->texto) == QString::fromUtf8(texto)) return operation;
    throw std::runtime_error(std::string("no operation ") + texto);
}

Lista bills()
{
    Lista list{.tabela = "CTRC"};
    for (const char *path : {"CODIGO", "DATA_EMISSAO", "COD_CLIENTE_ORIGEM.RAZAOSOCIAL",
                             "COD_CLIENTE_DESTINO.RAZAOSOCIAL", "COD_ROTA.COD_DESTINO.CIDADE", "VALOR_TOTAL"})
        list.inclui(path);
    return list;
}

TEST_F(Relatorios, AListReadsWhatItsTableRefersTo)
{
    const Dicionario dictionary;
    EXPECT_EQ(Lista::titulo(dictionary, "CTRC", "COD_CLIENTE_ORIGEM.RAZAOSOCIAL"), "Remetente");
    EXPECT_EQ(Lista::titulo(dictionary, "CTRC", "COD_CLIENTE_ORIGEM.CNPJ"), "Remetente: CNPJ ou CPF");
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('1', '1', 'Tecidos Aurora')");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, COD_CLIENTE_ORIGEM, VALOR_TOTAL) values (900, 1, '1', 350.4)");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, VALOR_TOTAL) values (901, 1, 12)");
    Lista list = bills();
    list.ordem = "VALOR_TOTAL";
    Query rows(dados.IB_Frelvano);
    rows.select(list.sql(dictionary)).open();
    EXPECT_EQ(rows.integer("CODIGO"), 901);
    EXPECT_TRUE(rows.next());
    EXPECT_EQ(rows.string(list.campos[2].nome), "Tecidos Aurora");
}

TEST_F(Relatorios, ConditionsComeBackAsTheyWereTyped)
{
    const Dicionario dictionary;
    const struct
    {
        const char *path, *operation, *typed;
        const char *sql;
    } cases[] = {
        {"COD_CLIENTE_ORIGEM.RAZAOSOCIAL", "contém", "D'Ávila & and", "containing 'D''Ávila & and'"},
        {"DATA_EMISSAO", "a partir de", "31/12/2026", ">= '31.12.2026'"},
        {"DATA_EMISSAO", "nos últimos dias", "30", "between current_date - 30 and current_date"},
        {"HORA_CADASTRO", "a partir de", "14:00:00", ">= '14:00:00"},
        {"VALOR_TOTAL", "até", "1234,5", "<= 1234.5"},
        {"CANCELADO", "é igual a", "Sim", "= 'T'"},
        {"CANCELADO", "é igual a", "Não", "is distinct from 'T'"},
        {"COD_CLIENTE_DESTINO", "está vazio", "", "is null"},
        {"COD_CLIENTE_ORIGEM.COD_CLIENTE", "é o escolhido ao imprimir", "",
         "= (select STRING_1 from PARAMETRO_RELATORIO)"},
    };
    Lista all = bills();
    all.ordem = "COD_CLIENTE_ORIGEM.RAZAOSOCIAL";
    all.decrescente = true;
    for (const auto &c : cases) {
        const Dicionario::Tabela *owner = nullptr;
        const Column *column = Lista::coluna(dictionary, "CTRC", c.path, &owner);
        ASSERT_TRUE(column) << c.path;
        all.condicoes.push_back({c.path, operador(*column, *owner, c.operation), c.typed});
        const QString sql = all.sql(dictionary);
        EXPECT_TRUE(sql.contains(QString::fromUtf8(c.sql))) << sql.toStdString();
        const std::optional<Lista> read = Lista::le(QString(sql).replace('\n', "\n      "), dictionary);
        ASSERT_TRUE(read) << sql.toStdString();
        EXPECT_EQ(read->condicoes.back().operador, all.condicoes.back().operador);
        EXPECT_EQ(read->condicoes.back().valor, QString::fromUtf8(c.typed));
        EXPECT_EQ(read->sql(dictionary), sql);
        Query(dados.IB_Frelvano).select(sql).prepare();
    }
    all.condicoes[1].valor = "31/02/2026";
    EXPECT_THROW(all.sql(dictionary), DatabaseError);
    for (const char *own : {"select CODIGO from CTRC", "select CTRC.CODIGO from CTRC where CTRC.CODIGO in (1, 2)",
                            "select max(CTRC.CODIGO) as M from CTRC group by CTRC.COD_FILIAL"})
        EXPECT_FALSE(Lista::le(own, dictionary)) << own;
}

TEST_F(Relatorios, ATickThatWasNeverTouchedIsNone)
{
    const Dicionario dictionary;
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (900, 1, null)");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (901, 1, 'F')");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (902, 1, 'T')");
    const Dicionario::Tabela *owner = nullptr;
    const Column *cancelled = Lista::coluna(dictionary, "CTRC", "CANCELADO", &owner);
    Lista list{.tabela = "CTRC"};
    list.inclui("CODIGO");
    list.condicoes.push_back({"CANCELADO", operador(*cancelled, *owner, "é igual a"), "Não"});
    EXPECT_EQ(banco.value("select list(CODIGO) from (" + list.sql(dictionary) + ")"), "900,901");
}

// Whatever a clerk ticks, the server has to understand.
TEST_F(Relatorios, EveryTableCanBeListedWithAllThatItRefersTo)
{
    const Dicionario dictionary;
    EXPECT_GT(dictionary.tabelas().size(), 100u);
    for (const auto &[table, title] : dictionary.tabelas()) {
        Lista list{.tabela = table};
        for (const Column &column : dictionary.tabela(table).colunas) list.inclui(column.name);
        for (const Dicionario::Ligacao &link : dictionary.tabela(table).ligacoes)
            list.inclui(link.nome() + '.' + dictionary.tabela(link.tabela).colunas.back().name);
        if (list.campos.empty()) continue;
        const QString sql = list.sql(dictionary);
        EXPECT_NO_THROW(Query(dados.IB_Frelvano).select(sql).prepare()) << sql.toStdString();
        EXPECT_TRUE(Lista::le(sql, dictionary)) << sql.toStdString();
    }
}

} // namespace
