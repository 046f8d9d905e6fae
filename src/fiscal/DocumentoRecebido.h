// What a document that came in says of itself, for the window of the entry invoices and for the tax files.
#pragma once

#include <QString>
#include <QVariant>

QString ChaveDoDocumento(const QString &digitada); // its 44 digits; empty when it has others
bool ModeloDeFrete(const QString &modelo);         // the others are of goods, of services or of a consumer
bool CfopDeEntrada(const QVariant &cfop);          // suppliers write that of their own sale
