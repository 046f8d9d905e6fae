// Documents that went out and whose answer never came. The tax authority may have authorised them all the same, so the
// text of each stays in a file until that is known: who sends the document again asks first, also after the program was
// closed. They have a folder to themselves below that of the saved documents, which may hold very many.
#pragma once

#include <QString>

class TBrDFe;

namespace EnviosSemResposta {

void guardar(TBrDFe &componente, const QString &chave, const QString &digest, const QString &xml);
bool ha(TBrDFe &componente, const QString &chave);
QString texto(TBrDFe &componente, const QString &chave, const QString &digest); // empty: none went out with that digest
void esquecer(TBrDFe &componente, const QString &chave, const QString &digest = {}); // without a digest: all of the key

} // namespace EnviosSemResposta
