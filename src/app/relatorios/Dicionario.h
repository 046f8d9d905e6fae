// The database as people who make reports see it: tables, their columns and what these refer to, by their Portuguese
// names. RB_TABLE, RB_FIELD and RB_JOIN add names and links of the installation's own.
#pragma once

#include "data/dataset.h"

#include <map>

class Dicionario
{
public:
    struct Ligacao // "Remetente" of a bill leads to a customer
    {
        QString tabela;
        QStringList colunas, chave; // the table's own, and what they equal over there
        const QString &nome() const { return colunas.first(); }
    };
    struct Tabela
    {
        QString nome, titulo;
        std::vector<Column> colunas; // label: the Portuguese name
        std::vector<Ligacao> ligacoes;
        const Column *coluna(const QString &nome) const;
        const Ligacao *ligacao(const QString &nome) const;
        QString chamada{}; // the column that says which row it is: a customer's "RAZAOSOCIAL"; empty: none does
    };

    Dicionario();
    const std::vector<std::pair<QString, QString>> &tabelas() const { return m_tabelas; } // name and title, by title
    const Tabela &tabela(const QString &nome) const;

private:
    std::vector<std::pair<QString, QString>> m_tabelas;
    std::map<QString, std::vector<Ligacao>> m_ligacoes;
    mutable std::map<QString, Tabela> m_lidas;
};
