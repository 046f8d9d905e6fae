// Eight stations at one server, and what must hold afterwards.
#pragma once

#include <QStringList>

class Connection;
class Sefaz;

// ---- estacao.cpp: a process of its own, in its own program folder ----
// Each job is a line on the standard output: its name, a tab, and what the program said against it.
void Trabalha(); // until it is killed
// Does again what was left without an answer: the transmissions, and the cancellations of these keys.
void Arremata(const QStringList &canceladas);

// ---- conferencia.cpp ----
struct Achado
{
    QString regra;
    QStringList casos; // none: it holds
};
QList<Achado> Confere(Connection &banco, const Sefaz &sefaz);
// No rule can exclude these: a station that dies just after the authority has cancelled leaves no trace in the bill.
int FaturadosAposCancelamento(Connection &banco, const Sefaz &sefaz);
