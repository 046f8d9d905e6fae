// The municipalities by their IBGE codes. The list is db/postal/municipios.rows, from which the postal-code database
// starts too, built into the program: documents and tax files are written without a database.
#pragma once

#include <QString>

struct Municipality
{
    static constexpr int abroad = 9999999; // no town's code; its state is "EX"

    int code;
    QString uf, name;

    // Null when there is none. Of the name only the letters matter, whatever their case and accents.
    static const Municipality *byCode(int code);
    static const Municipality *byName(const QString &name, const QString &uf);
};
