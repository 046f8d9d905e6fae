#include "finance/NumeroDeConta.h"

#include "base/rotinas.h"

#include <QRegularExpression>

NumeroDeConta::NumeroDeConta(const QString &escrito) : numero(escrito.trimmed())
{
    static const QRegularExpression partes("^([\\d. ]*?\\d)(?: *[-/ ] *(\\w{1,2}))?$");
    const QRegularExpressionMatch lido = partes.match(numero);
    if (!lido.hasMatch()) return;
    numero = SoNumeros(lido.captured(1));
    digito = lido.captured(2).toUpper();
}

bool NumeroDeConta::mesmo(const NumeroDeConta &outro) const
{
    return TiraZerosEsquerda(numero) == TiraZerosEsquerda(outro.numero)
           || TiraZerosEsquerda(numero + digito) == TiraZerosEsquerda(outro.numero + outro.digito);
}

bool SeparaDigitos(DataSet &conta, Edit &agenciaDv, Edit &contaDv)
{
    for (const auto &[coluna, campoDv] : {std::pair{QString("AGENCIA"), &agenciaDv}, {"CONTA", &contaDv}}) {
        if (!conta.isModified(coluna) && !conta.isModified(coluna + "_DV")) continue;
        const QString escrito = conta.string(coluna), dv = campoDv->text().trimmed();
        const NumeroDeConta lido(escrito);
        if (!dv.isEmpty() && !lido.digito.isEmpty() && dv.toUpper() != lido.digito)
            return campoDv->refuse(
                QStringLiteral("O número %1 termina no dígito %2, mas o DV é %3.").arg(escrito, lido.digito, dv));
        conta.set(coluna, lido.numero);
        if (!lido.digito.isEmpty()) conta.set(coluna + "_DV", lido.digito);
    }
    return true;
}
