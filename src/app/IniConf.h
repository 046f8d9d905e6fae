// Where the databases are: the six lines of Ini.conf in the program folder.
#pragma once

#include "data/connection.h"

#include <QString>

struct IniConf
{
    QString banco;     // the main database, as its server sees it
    QString ceps;      // the postal codes
    QString protocolo; // index of the dialog's list; kept for older copies of the program, which read it
    QString conexao;   // "0" local, "1" remote, "-1" not chosen
    QString servidor;  // empty: the embedded engine
    QString porta;     // empty: 3050

    static QString arquivo();
    static bool existe();
    static IniConf le(); // missing lines are empty
    void grava() const;  // whole or not at all; throws std::runtime_error

    Connection::Address principal() const { return endereco(banco); }
    Connection::Address postal() const { return endereco(ceps); }
    Connection::Address auxiliar() const; // in the folder of the main database

private:
    Connection::Address endereco(const QString &caminho) const;
};
