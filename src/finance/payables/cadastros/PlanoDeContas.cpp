#include "finance/payables/cadastros/PlanoDeContas.h"

#include "base/rotinas.h"

#include <QStringList>

QString ProximoCodigoDescritivo(const QString &doPai, const QString &maiorIrmao)
{
    QString digits = SoNumeros(maiorIrmao);
    if (digits.isEmpty()) digits = SoNumeros(doPai) + "00";

    // Digit by digit: nine levels are more than a number holds, and the leading zeros stay as they are.
    qsizetype last = digits.size() - 1;
    for (; last >= 0 && digits[last] == u'9'; --last) digits[last] = u'0';
    if (last < 0) digits.prepend(u'1');
    else digits[last] = QChar(digits[last].unicode() + 1);

    QStringList levels;
    for (qsizetype at = 0; at < digits.size(); at += 2) levels << digits.mid(at, 2);
    return levels.join(u'.');
}
