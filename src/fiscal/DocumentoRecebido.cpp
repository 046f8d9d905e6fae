#include "fiscal/DocumentoRecebido.h"

#include "base/rotinas.h"

QString ChaveDoDocumento(const QString &digitada)
{
    const QString digitos = SoNumeros(digitada);
    return digitos.size() == 44 ? digitos : QString();
}

bool ModeloDeFrete(const QString &modelo)
{
    static const QStringList fretes = {"07", "08", "8B", "09", "10", "11", "26", "27", "57", "63", "67"};
    return fretes.contains(modelo);
}

bool CfopDeEntrada(const QVariant &cfop) { return cfop.toInt() >= 1000 && cfop.toInt() < 4000; }
