#include "fiscal/DocumentoRecebido.h"

#include "app/DataModulo.h"
#include "app/MesAberto.h"
#include "app/TiposDeDocumento.h"
#include "base/rotinas.h"
#include "dfe/chave.h"

#include <QRegularExpression>

namespace {

// A service's invoice names no model, so that it is typed in one of these ways. It has a key of its own, or its town's.
const QStringList nfse{"99", "NFS", "NFSE", "NFS-E"};
constexpr int digitosDaNfse = 50;

} // namespace

QString ChaveDoDocumento(const QString &digitada)
{
    const QString digitos = SoNumeros(digitada);
    return digitos.size() == 44 ? digitos : QString();
}

QString NumeroDoDocumento(const QString &digitado)
{
    static const QRegularExpression ano(QStringLiteral("/20\\d\\d$"));
    return digitado.trimmed().remove(ano);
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

bool ModeloTemChave(const QString &modelo)
{
    static const QStringList eletronicos = {"55", "57", "62", "63", "65", "66", "67"};
    return eletronicos.contains(modelo);
}

bool ModeloDeFrete(const QString &modelo)
{
    static const QStringList fretes = {"07", "08", "8B", "09", "10", "11", "26", "27", "57", "63", "67"};
    return fretes.contains(modelo);
}

bool CfopDeEntrada(const QVariant &cfop) { return cfop.toInt() >= 1000 && cfop.toInt() < 4000; }

QVariant CfopDoItem(const QVariant &cfop, const QVariant &daNota)
{
    constexpr int alcance = 1000; // the first digit: the state, another one, abroad
    const int mesmaCompra = daNota.toInt() / alcance * alcance + cfop.toInt() % alcance;
    if (!CfopDeEntrada(cfop) || !CfopDeEntrada(daNota) || mesmaCompra == cfop.toInt()) return cfop;
    const QVariant existe =
        Dados->IB_Frelvano.value("select COD_CFOP from CFOP where COD_CFOP = :cfop", {{"cfop", mesmaCompra}});
    return existe.isNull() ? daNota : existe;
}

QString ProblemaDaChave(const QString &digitada, const QString &modelo, const QString &numero)
{
    const QString chave = ChaveDoDocumento(digitada);
    if (digitada.trimmed().isEmpty())
        return ModeloTemChave(modelo) ? QStringLiteral("falta a chave de 44 dígitos") : QString();
    if (chave.isEmpty() && nfse.contains(modelo.trimmed())) return {};
    if (SoNumeros(digitada).size() == digitosDaNfse) return "a chave é de uma NFS-e, que tem o modelo " + nfse.first();
    if (chave.isEmpty()) return QStringLiteral("a chave não tem 44 dígitos");
    if (!ChaveAcessoValida(chave)) return QStringLiteral("a chave tem algum dígito errado");
    if (const QString daChave = ModeloDaChave(chave); daChave != modelo.trimmed().rightJustified(2, u'0'))
        return QStringLiteral("a chave é de um documento do modelo ") + daChave;
    if (NumeroDaChave(chave) != SoNumeros(NumeroDoDocumento(numero)).toLongLong())
        return QStringLiteral("a chave é de um documento de outro número");
    return {};
}

QString OutroMesNaChave(const QString &digitada, QDate emissao)
{
    const QDate mes = MesDaChave(ChaveDoDocumento(digitada));
    return !mes.isValid() || mes == PrimeiroDoMes(emissao) ? QString() : mes.toString("MM/yyyy");
}
