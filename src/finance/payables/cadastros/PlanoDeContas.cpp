#include "finance/payables/cadastros/PlanoDeContas.h"

#include "base/rotinas.h"

#include <QStringList>

QString ProximoCodigoDescritivo(const QString &doPai, const QString &maiorIrmao)
{
    QString algarismos = SoNumeros(maiorIrmao);
    if (algarismos.isEmpty()) algarismos = SoNumeros(doPai) + "00";

    // Digit by digit: nine levels are more than a number holds, and the leading zeros stay as they are.
    qsizetype ultimo = algarismos.size() - 1;
    for (; ultimo >= 0 && algarismos[ultimo] == u'9'; --ultimo) algarismos[ultimo] = u'0';
    if (ultimo < 0) algarismos.prepend(u'1');
    else algarismos[ultimo] = QChar(algarismos[ultimo].unicode() + 1);

    QStringList niveis;
    for (qsizetype onde = 0; onde < algarismos.size(); onde += 2) niveis << algarismos.mid(onde, 2);
    return niveis.join(u'.');
}
