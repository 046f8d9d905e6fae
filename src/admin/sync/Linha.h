// A row of the main database by the literals of its key, as the scripts name it.
#pragma once

#include "data/sqltext.h"

namespace Troca {

struct Linha
{
    QString tabela;
    QStringList chave, valores;

    static std::optional<Linha> De(const SqlChange &mudanca);    // nothing when it may be about several rows
    static std::optional<Linha> DoPedido(const QString &pedido); // "SETOR COD_SETOR = 7"
    QString pedido() const { return tabela + u' ' + onde(); }
    QString onde() const;
    QString id() const; // one for each row, whether a code stands in it as a number or as a text
    Linha depoisDe(const SqlChange &mudanca) const; // with the key that an update gives it

    bool existe() const;
    std::vector<Linha> comAsPartes() const; // and the rows that are deleted with it, or lose their link to it
    QString inclusao() const;               // the script that makes it elsewhere as it is here; empty without the row
    QString exclusao() const { return " DELETE FROM " + tabela + " WHERE " + onde(); }
    QString substituicaoPor(const SqlChange &inclusao) const; // where it stands already
    QString alteracaoPara(const SqlChange &mudanca) const;
    SqlChange diferenca(const SqlChange &mudanca) const; // less the values that the row has already
    QString emPalavras() const;                          // "Clientes 11444777000161 (TRANSPORTES SILVA)"
};

QString semAspas(const QString &literal);
bool eNulo(const QString &literal);
// The rows that a change names, or is about, and that aren't here.
std::vector<Linha> Faltam(const SqlChange &mudanca);
// What is shared with a table: those whose rows it names, as it couldn't arrive without them, and its own parts.
QStringList Acompanham(const QString &tabela);

} // namespace Troca

using Troca::Linha; // src/issuing has another
