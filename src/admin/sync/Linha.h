// A row of the main database by the literals of its key, as the scripts name it.
#pragma once

#include "data/catalog.h"
#include "data/sqltext.h"

namespace Troca {

struct Linha
{
    QString tabela;
    QStringList chave, valores;

    static std::optional<Linha> De(const SqlChange &mudanca);      // nothing when it may be about several rows
    static std::optional<Linha> DoPedido(const QString &pedido);   // "SETOR COD_SETOR = 7"
    QString pedido() const { return tabela + u' ' + onde(); }
    QStringList igualdades() const; // COD_SETOR = 7
    QString onde() const { return igualdades().join(" and "); }
    QString id() const; // one for each row, whether a code stands in it as a number or as a text
    Linha depoisDe(const SqlChange &mudanca) const; // with the key that an update gives it
    Linha por(const QStringList &colunas) const;    // by some columns of its key

    bool existe() const;
    bool existeDepoisDe(const SqlChange &mudanca) const;   // under the new key that it gets by it
    std::vector<Linha> queVaoJunto() const;                // rows that are deleted with it, or lose their link to it
    QString inclusao() const;                              // the script that makes it elsewhere as it is here
    QString exclusao() const;
    static QString inclusaoDe(const SqlChange &mudanca);
    QString substituicaoPor(const SqlChange &inclusao) const; // where it stands already
    QString alteracao(const SqlChange &mudanca) const;     // gives who has made the change the values that the row has
    QString alteracaoPara(const SqlChange &mudanca) const; // with its own, whatever its conditions were
    SqlChange diferenca(const SqlChange &mudanca) const;   // less the values that the row has already
    static QString semAspas(const QString &literal);
    static bool eNulo(const QString &literal);
    static QString comando(const QString &script); // without the semicolon that some end with
    QString emPalavras() const; // "Clientes 11444777000161 (TRANSPORTES SILVA)"
};

QStringList Colunas(const SqlChange &mudanca); // that it writes
// Takes these columns out of a change, and gives them as one of their own.
SqlChange Tira(SqlChange &mudanca, const QStringList &colunas);

// Where tables name rows of others.
std::vector<Catalog::ForeignKey> Ligacoes();
const std::vector<Catalog::ForeignKey> &LigacoesSemChave(); // those that only triggers know: they move and delete
// The row that a link names by these values of its columns; nothing where one is missing or null.
std::optional<Linha> Nomeada(const Catalog::ForeignKey &link,
                             const std::function<const QString *(const QString &coluna)> &valor);
std::vector<Linha> Donas(const SqlChange &inclusao); // the rows that take this one along when they are deleted
// What is shared with a table: those whose rows it names, as it couldn't arrive without them, and its own parts.
QStringList Acompanham(const QString &tabela);

} // namespace Troca

using Troca::Linha; // src/issuing has another
