// A list as a clerk puts it together: columns of a table and of what it refers to, conditions, an order. In the report
// it stands as SQL: what sql() writes, le() reads again. Any other SQL is its author's own.
#pragma once

#include "app/relatorios/Dicionario.h"

#include <optional>

struct Lista
{
    struct Campo
    {
        QString caminho; // "VALOR_TOTAL", or through links: "COD_ROTA.COD_DESTINO.CIDADE"
        QString nome;    // by which the report knows it
    };
    struct Operador
    {
        const char *texto, *sql; // behind the column; % is the value
        const char *tipos;       // t text, n number, d date, f yes or no, c a customer's
        bool pedeValor() const { return QLatin1String(sql).contains(u'%'); }
        // A customer's condition is about his code, whichever column was chosen.
        QString colunaPropria() const { return *tipos == 'c' ? QStringLiteral("COD_CLIENTE") : QString(); }
    };
    struct Condicao
    {
        QString caminho;
        const Operador *operador;
        QString valor; // as typed: "31/12/2026"
        bool operator==(const Condicao &) const = default;
    };

    QString tabela;
    std::vector<Campo> campos{};
    std::vector<Condicao> condicoes{};
    QString ordem{}; // a path; empty: none
    bool decrescente = false;

    const Campo &inclui(const QString &caminho);     // once; gives it a name
    QString sql(const Dicionario &dicionario) const; // throws DatabaseError for a value that can't be one of its column
    static std::optional<Lista> le(const QString &sql, const Dicionario &dicionario);

    // The usual one first.
    static QList<const Operador *> operadores(const Column &coluna, const Dicionario::Tabela &dona);
    // The column at the end of a path and the table that has it; null when the path leads nowhere.
    static const Column *coluna(const Dicionario &dicionario, const QString &tabela, const QString &caminho,
                                const Dicionario::Tabela **dona = nullptr);
    // "Remetente: Cidade"; what the other table calls its rows by is only "Remetente"
    static QString titulo(const Dicionario &dicionario, const QString &tabela, const QString &caminho);
};
