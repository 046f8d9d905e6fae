// An installation whose databases are on a server.
#pragma once

#include "../data/testserver.h"
#include "app/IniConf.h"
#include "base/paths.h"
#include "base/settings.h"

inline void mudaParaServidor(const Connection::Address &servidor)
{
    const QDir pasta(Paths::real("servidor")); // files that the embedded engine never held
    pasta.mkpath(".");
    for (const QString &nome : QDir(Paths::programFolder()).entryList({"*.FDB"}))
        QFile::copy(Paths::programFolder() + nome, pasta.filePath(nome));
    Paths::writeWhole(Paths::real("Instalacao.conf"), "banco.senha = " + servidor.password.toUtf8() + '\n');
    Settings::reload();
    IniConf conf;
    conf.banco = pasta.filePath("FRELVANO.FDB");
    conf.ceps = pasta.filePath("CEP.FDB");
    conf.servidor = servidor.server;
    conf.porta = QString::number(servidor.port);
    conf.grava();
}
