// One row as plain values, for the functions that make documents of rows. A column that it lacks throws.
#pragma once

#include "base/money.h"

#include <QDateTime>
#include <QVariantMap>

#include <vector>

struct Linha
{
    QVariantMap valores; // by names in capitals; none when there was no row

    explicit operator bool() const { return !valores.isEmpty(); }
    QVariant operator[](const QString &coluna) const;
    QString texto(const QString &coluna) const { return (*this)[coluna].toString(); }
    // A name or a description, cut to the room that a layout has for it. Never for a number or a key.
    QString texto(const QString &coluna, int maximo) const { return texto(coluna).trimmed().left(maximo).trimmed(); }
    int numero(const QString &coluna) const; // also of a text with points and dashes, such as a postal code
    Money valor(const QString &coluna) const { return (*this)[coluna].value<Money>(); }
    QDate data(const QString &coluna) const { return (*this)[coluna].toDate(); }
};

// From the main database, as it stands now.
Linha LeLinha(const QString &sql, const QVariantMap &valores = {});
std::vector<Linha> LeLinhas(const QString &sql, const QVariantMap &valores = {});
Linha LeFilialDeTrabalho(); // with the abbreviation of its state as UF
// With what issuing needs of the working branch: CERTIFICADO_DIGITAL and UF.
Linha LeParametrosCTRC();

// One statement, which also goes to the other branches. The names are the program's own, never a user's.
void AlteraLinha(const QString &tabela, const QVariantMap &chave, const QVariantMap &valores);
