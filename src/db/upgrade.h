// Brings the main and the auxiliary database of an installation up to this program: both or neither, after a backup,
// and only while nobody else is connected. What it throws is a std::runtime_error in words for the user.
#pragma once

#include "db/schema.h"

#include <functional>

struct Upgrade
{
    Connection::Address main, auxiliary;
    QString backups; // the folder in which each upgrade leaves a folder with its backup
    Schema mainSchema = Schema::main(), auxiliarySchema = Schema::auxiliary();

    // Asks through the program's own connections, which keep others from upgrading for as long as they stay open.
    // Throws when the databases belong to a newer program, or another station is upgrading them.
    bool isNeeded(Connection &toMain, Connection &toAuxiliary) const;

    // Told what is being done. False stops the upgrade (BackupCancelled), unless its backup is finished.
    using Progress = std::function<bool(const QString &doing)>;

    // The program's own connections must be closed. Begins by taking back an upgrade that was cut off. May run on a
    // thread of its own.
    void run(const Progress &goOn) const;

    // On a server a restore overwrites the only databases. One that was cut off is known by the station that has the
    // backup: before it opens them it goes on. Empty: none.
    QString cutOffRestore() const;
    void restore(const QString &backup, const Progress &goOn) const;
};
