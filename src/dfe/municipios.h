// The municipalities by the code that the documents carry. Their list is a file, BrIBGE.txt in the given folder or in
// the program's, with a line "3550308;SP;São Paulo" for each. Without it nothing is found.
#pragma once

#include <QString>

struct UFEMunicipio
{
    QString UF, xMun;
};
UFEMunicipio UFEMunicipioDoCodigo(int codigo, const QString &pasta = {});

// Letter case and accents don't matter; 0 when there is none of that name in the state.
int CodigoDoMunicipio(const QString &nome, const QString &uf, const QString &pasta = {});
