#include "boleto/codigobarras.h"

#include "base/rotinas.h"
#include "base/validator.h"

#include <QStringList>

#include <algorithm>

namespace Boleto {

bool SoDigitos(QStringView texto)
{
    return std::all_of(texto.utf16(), texto.utf16() + texto.size(), [](char16_t c) { return c >= u'0' && c <= u'9'; });
}

int Resto11(QStringView digitos, int maior) { return Validator::weightedSum(digitos, maior) % 11; }
QString Digito11(QStringView digitos, int maior)
{
    return QString::number(Validator::elevenDigit(Validator::weightedSum(digitos, maior)));
}

QString Digito11OuUm(QStringView digitos) { return Resto11(digitos) ? Digito11(digitos) : QStringLiteral("1"); }
QString Digito11OuP(QStringView digitos)
{
    return Resto11(digitos, 7) == 1 ? QStringLiteral("P") : Digito11(digitos, 7);
}

QString CalculaDigitosChaveASBACE(const QString &chave)
{
    QString digitos = chave + Modulo10(chave);
    while (Resto11(digitos, 7) == 1) digitos.back() = QChar(u'0' + (digitos.back().digitValue() + 1) % 10);
    return digitos.right(1) + Digito11(digitos, 7);
}

QString FormatarASBACE(const QString &chave)
{
    QStringList grupos;
    for (int i = 0; i < 25; i += 4) grupos << chave.mid(i, 4);
    return grupos.join(u' ');
}

constexpr qint64 voltaDoFator = 9000;
static const QDate milesimo(2000, 7, 3);

QString CalcularFatorVencimento(QDate vencimento)
{
    const qint64 fator = vencimento.isValid() ? 1000 + milesimo.daysTo(vencimento) % voltaDoFator : 0;
    return QString::number(std::max<qint64>(fator, 0)).rightJustified(4, u'0');
}

QDate VencimentoDoFator(QStringView fator, QDate perto)
{
    if (fator.toInt() < 1000 || !perto.isValid()) return {};
    const QDate primeiro = milesimo.addDays(fator.toInt() - 1000);
    const qint64 voltas = (primeiro.daysTo(perto) + voltaDoFator / 2) / voltaDoFator;
    return primeiro.addDays(std::max<qint64>(voltas, 0) * voltaDoFator);
}

QChar CalcularDigitoCodigoBarras(QStringView digitos)
{
    const int digito = Validator::elevenDigit(Validator::weightedSum(digitos));
    return QChar(u'0' + (digito ? digito : 1));
}

QString ComVencimentoEValor(const QString &codigoBarras, QDate vencimento, qint64 centavos)
{
    QString livre = codigoBarras.mid(19);
    if (codigoBarras.startsWith(u"003") && livre.endsWith(u"00000000")) // this bank's carteira 1 has the date there, too
        livre.replace(11, 6, vencimento.toString(u"ddMMyy"));
    const QString codigo = codigoBarras.left(4) + CalcularFatorVencimento(vencimento)
                           + QString::number(centavos).rightJustified(10, u'0') + livre;
    return QString(codigo).insert(4, CalcularDigitoCodigoBarras(codigo));
}

QString MontarLinhaDigitavel(const QString &codigoBarras, QLatin1String entre)
{
    const auto grupo = [](const QString &digitos) {
        const QString comDigito = digitos + Modulo10(digitos);
        return comDigito.left(5) + u'.' + comDigito.mid(5);
    };
    return QStringList{grupo(codigoBarras.left(3) + u'9' + codigoBarras.mid(19, 5)), grupo(codigoBarras.mid(24, 10)),
                       grupo(codigoBarras.mid(34, 10)), codigoBarras.mid(4, 1), codigoBarras.mid(5, 14)}
        .join(entre);
}

} // namespace Boleto
