// What a document that came in says of itself. The window of the entry invoices refuses a wrong one while it is typed;
// the tax files go by the same answers.
#pragma once

#include <QString>
#include <QVariant>

QString ChaveDoDocumento(const QString &digitada); // its 44 digits; empty when it has others

// As its issuer numbers it: "77/2027" is entered where he has had a 77 in another year.
QString NumeroDoDocumento(const QString &digitado);

struct TipoDeDocumento
{
    QString nome, codigoFiscal; // the latter is the model, where somebody has entered it
};
// The model: the key knows it best, then what was typed. Only where that is no model at all, that of the type.
QString ModeloDoDocumento(const QString &chave, const QString &digitado, const TipoDeDocumento &tipo);
bool ModeloTemChave(const QString &modelo);
bool ModeloDeFrete(const QString &modelo); // the others are of goods, of services or of a consumer

bool CfopDeEntrada(const QVariant &cfop); // suppliers write that of their own sale
// The same kind of purchase, but from where the invoice comes: of an invoice with 2556, diesel is 2653 and not 1653.
QVariant CfopDoItem(const QVariant &cfop, const QVariant &daNota);

// Why this can't be the key of the document; empty when it can.
QString ProblemaDaChave(const QString &digitada, const QString &modelo, const QString &numero);
// The month in which the document was issued by its key, where that is another one: "11/2026".
QString OutroMesNaChave(const QString &digitada, QDate emissao);
