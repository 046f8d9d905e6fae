#include "fiscal/DocumentoRecebido.h"

#include "app/TiposDeDocumento.h"
#include "base/rotinas.h"
#include "dfe/chave.h"

namespace {

// A service's invoice names no model, so that it is typed in one of these ways. It has a key of its own, or its town's.
const QStringList nfse{"99", "NFS", "NFSE", "NFS-E"};

} // namespace

QString ChaveDoDocumento(const QString &digitada)
{
    const QString digitos = SoNumeros(digitada);
    return digitos.size() == 44 ? digitos : QString();
}

QString ModeloDoDocumento(const QString &chave, const QString &digitado, const TipoDeDocumento &tipo)
{
    static const QStringList modelos = {"01", "1B", "02", "2D", "2E", "04", "06", "07", "08", "8B", "09", "10", "11",
                                        "13", "14", "15", "16", "18", "21", "22", "26", "27", "28", "29", "55", "57",
                                        "59", "60", "62", "63", "65", "66", "67"};
    if (!chave.isEmpty()) return ModeloDaChave(chave);
    const QString modelo = digitado.trimmed().rightJustified(2, u'0');
    const QString doTipo = tipo.codigoFiscal.isEmpty() ? modeloPorTipo.value(tipo.nome) : tipo.codigoFiscal;
    if (nfse.contains(modelo)) return nfse.first();
    const bool numero = modelo.toInt() > 0;
    return numero || modelos.contains(modelo) || doTipo.isEmpty() ? modelo : doTipo;
}

bool ModeloDeFrete(const QString &modelo)
{
    static const QStringList fretes = {"07", "08", "8B", "09", "10", "11", "26", "27", "57", "63", "67"};
    return fretes.contains(modelo);
}

bool CfopDeEntrada(const QVariant &cfop) { return cfop.toInt() >= 1000 && cfop.toInt() < 4000; }
