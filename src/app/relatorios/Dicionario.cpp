#include "app/relatorios/Dicionario.h"

#include "app/DataModulo.h"
#include "app/Registros.h"
#include "data/catalog.h"

#include <algorithm>

const Column *Dicionario::Tabela::coluna(const QString &nome) const
{
    const auto found =
        std::find_if(colunas.begin(), colunas.end(), [&](const Column &column) { return column.name == nome; });
    return found == colunas.end() ? nullptr : &*found;
}

const Dicionario::Ligacao *Dicionario::Tabela::ligacao(const QString &nome) const
{
    const auto found =
        std::find_if(ligacoes.begin(), ligacoes.end(), [&](const Ligacao &link) { return link.nome() == nome; });
    return found == ligacoes.end() ? nullptr : &*found;
}

Dicionario::Dicionario()
{
    for (const DataRow &table : Dados->IB_Frelvano.rows("select TABLE_NAME, TABLE_ALIAS from RB_TABLE"))
        m_tabelas.emplace_back(table["TABLE_NAME"].toString(), table["TABLE_ALIAS"].toString());
    if (m_tabelas.empty())
        for (const QString &table : Catalog::tables(Dados->IB_Frelvano))
            m_tabelas.emplace_back(table, Catalog::describe(Dados->IB_Frelvano, table));
    std::sort(m_tabelas.begin(), m_tabelas.end(),
              [](const auto &a, const auto &b) { return a.second.localeAwareCompare(b.second) < 0; });

    for (const Catalog::ForeignKey &link : Catalog::foreignKeys(Dados->IB_Frelvano))
        m_ligacoes[link.table].push_back({link.parent, link.columns, link.key});
    for (const DataRow &join : Dados->IB_Frelvano.rows("select * from RB_JOIN"))
        m_ligacoes[join["TABLE_NAME1"].toString()].push_back({join["TABLE_NAME2"].toString(),
                                                              join["FIELD_NAMES1"].toString().split(u';'),
                                                              join["FIELD_NAMES2"].toString().split(u';')});
}

const Dicionario::Tabela &Dicionario::tabela(const QString &nome) const
{
    const auto known = m_lidas.find(nome);
    if (known != m_lidas.end()) return known->second;

    Tabela read{nome, Catalog::describe(Dados->IB_Frelvano, nome), {}, {}};
    if (Catalog::columns(Dados->IB_Frelvano, nome).isEmpty()) // no table
        return m_lidas.emplace(nome, read).first->second;
    QHash<QString, QString> given;
    for (const DataRow &field : Dados->IB_Frelvano.rows(
             "select FIELD_NAME, FIELD_ALIAS from RB_FIELD where TABLE_NAME = :tabela", {{"tabela", nome}}))
        given[field["FIELD_NAME"].toString()] = field["FIELD_ALIAS"].toString();

    Query rows(Dados->IB_Frelvano);
    rows.select("select * from " + nome).prepare();
    for (Column column : rows.columns()) {
        if (column.type == Column::Type::Binary || Registros::ColunaSecreta(nome, column.name)) continue;
        column.label = given.value(column.name, Catalog::describe(Dados->IB_Frelvano, nome, column.name));
        column.flag = Catalog::isFlag(Dados->IB_Frelvano, nome, column.name);
        read.colunas.push_back(column);
    }
    for (const char *name : {"DESCRICAO", "NOME", "RAZAOSOCIAL", "APELIDO", "RAZAO_SOCIAL"})
        if (read.chamada.isEmpty() && read.coluna(name)) read.chamada = name;
    if (const auto links = m_ligacoes.find(nome); links != m_ligacoes.end()) read.ligacoes = links->second;
    return m_lidas.emplace(nome, std::move(read)).first->second;
}
