// The server's backup of a whole database, written into one file of this computer while others go on working.
#pragma once

#include "data/connection.h"

#include <functional>

// Tells the bytes written so far; `goOn` gives false to stop. Throws DatabaseError or std::runtime_error and then leaves
// no file. May run on a thread of its own.
void backupDatabase(const Connection::Address &address, const QString &file, const std::function<bool(qint64 written)> &goOn);
