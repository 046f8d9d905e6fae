// The bank's side of a collection: its return file for an agreement, in the standard that the agreement names.
//
//     Paths::writeWhole(pasta + "CBR1.ret", ArquivoDeRetorno(LeConvenio(1), {{.numero = 7, .pago = 1000}}));
#pragma once

#include "base/money.h"

#include <QDate>
#include <QVariantMap>

struct TituloDoRetorno
{
    qint64 numero = 0; // of the invoice
    Money pago{};
    const char *codigo = "06"; // paid
    QString seuNumero{};
    Money juros{}, tarifa{};
    QDate dia{2024, 2, 9};
    Money desconto{};                      // that the bank granted as agreed
    Money valor = pago - juros + desconto; // of the title
};

inline QByteArray ArquivoDeRetorno(const QVariantMap &convenio, const QList<TituloDoRetorno> &titulos)
{
    QStringList linhas;
    const auto nova = [&linhas](const char *inicio) { linhas << QString(inicio).leftJustified(400); };
    const auto texto = [&linhas](int posicao, const QString &valor) {
        linhas.last().replace(posicao - 1, valor.size(), valor);
    };
    const auto numero = [&texto](int posicao, int largura, const QVariant &valor) {
        texto(posicao, QString::number(valor.toLongLong()).rightJustified(largura, u'0'));
    };
    const bool brasil = convenio["PADRAO_ARQUIVO_RETORNO"].toString().startsWith("Banco Brasil");
    const bool deSete = brasil && convenio["NUMERO_CONVENIO"].toString().size() == 7; // else it has six digits

    nova("02RETORNO01COBRANCA");
    numero(27, 4, convenio["AGENCIA"]);
    numero(32, brasil ? 8 : 9, convenio[brasil ? "CONTA" : "COD_CEDENTE"]);
    if (brasil) numero(deSete ? 150 : 41, deSete ? 7 : 6, convenio["NUMERO_CONVENIO"]);
    texto(77, brasil ? "001" : "756");
    texto(95, "0902240000001");
    for (const TituloDoRetorno &titulo : titulos) {
        nova(deSete ? "7" : "1");
        if (brasil) numero(deSete ? 64 : 63, deSete ? 7 : 6, convenio["NUMERO_CONVENIO"]);
        numero(deSete ? 71 : brasil ? 69 : 63, deSete ? 10 : brasil ? 5 : 11, titulo.numero);
        numero(107, 2, convenio["CARTEIRA"]);
        texto(109, titulo.codigo + (titulo.dia.isValid() ? titulo.dia.toString(u"ddMMyy") : "000000"));
        texto(117, titulo.seuNumero);
        texto(147, "100224");
        numero(153, 13, titulo.valor.cents());
        numero(176, 117, 0);
        numero(182, 7, titulo.tarifa.cents());
        numero(241, 13, titulo.desconto.cents());
        numero(254, 13, titulo.pago.cents());
        numero(267, 13, titulo.juros.cents());
    }
    nova("9");
    return (linhas.join("\r\n") + "\r\n").toLatin1();
}
