// One branch at work: a process of its own, in its own installation.
#pragma once

#include <QDateTime>

// Each job is a line on the standard output: its name, a tab, and what the program said against it.
void Prepara(quint32 semente);                           // what its work needs, before there are other branches
void Trabalha(const QDateTime &inicio, quint32 semente); // a day, with two exchanges
int Sincroniza(const QDateTime &agora, int resolvendo);  // so many entries of the list; the files sent
