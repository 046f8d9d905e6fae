// What must hold in a company whatever its clerks, its stations and the tax authority did: row, CT-e, manifest, invoice,
// slip and tax file tell the same story. Each rule is a line or two of auditor.cpp.
#pragma once

#include <QStringList>

class Connection;
class Sefaz;

struct Achado
{
    QString regra;
    QStringList casos; // numbers of the documents that break it; none: it holds
};

QList<Achado> Audita(Connection &banco, const Sefaz &sefaz);
// The SPED file of the bills issued between these days by branch 1.
QList<Achado> AuditaSped(Connection &banco, const QString &sped, QDate inicio, QDate fim);
