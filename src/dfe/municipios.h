// The municipalities by the code that the documents carry (base/municipalities.h).
#pragma once

#include <QString>

struct UFEMunicipio
{
    QString UF, xMun;
};
UFEMunicipio UFEMunicipioDoCodigo(int codigo); // empty for a code that none has

// Letter case and accents don't matter; 0 when there is none of that name in the state.
int CodigoDoMunicipio(const QString &nome, const QString &uf);
