// What a document that came in says of itself, for the window of the entry invoices and for the tax files.
#pragma once

#include <QString>
#include <QVariant>

QString ChaveDoDocumento(const QString &digitada); // its 44 digits; empty when it has others

struct TipoDeDocumento
{
    QString nome, codigoFiscal; // the latter is the model, where somebody has entered it
};
// The model: the key knows it best, then what was typed. Only where that is no model at all, that of the type.
QString ModeloDoDocumento(const QString &chave, const QString &digitado, const TipoDeDocumento &tipo);
bool ModeloDeFrete(const QString &modelo); // the others are of goods, of services or of a consumer

bool CfopDeEntrada(const QVariant &cfop); // suppliers write that of their own sale
