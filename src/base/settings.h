// What belongs to this installation and to no database: access codes, accounts, addresses. They stand in
// Instalacao.conf beside Ini.conf, one "name = value" a line, which only its owner may read.
#pragma once

#include <QString>
#include <QStringList>

namespace Settings {

QString text(const QString &name, const QString &standard = {});
int number(const QString &name, int standard = 0);
QStringList list(const QString &name); // separated by commas

// Writes the file of a new installation, with its explanations and codes of its own. An existing one is left alone.
void prepare();
void reload(); // after the program folder or the file has changed

} // namespace Settings
