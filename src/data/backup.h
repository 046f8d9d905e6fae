// The server's backup of a whole database, written into one file of this computer while others go on working.
#pragma once

#include "data/connection.h"

#include <functional>

struct BackupCancelled : std::runtime_error
{
    BackupCancelled() : std::runtime_error("Cópia de segurança cancelada") {}
};

// Tells the bytes written so far; `goOn` gives false to stop. Throws BackupCancelled or another std::runtime_error and
// then leaves no file. Only its owner may read the file. May run on a thread of its own.
void backupDatabase(const Connection::Address &address, const QString &file,
                    const std::function<bool(qint64 written)> &goOn);

// Replaces a database to which nobody is connected. Throws the same; an embedded database is then as it was.
void restoreDatabase(const QString &file, const Connection::Address &address);
