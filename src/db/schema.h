// One database as this program needs it: its files of db/, and how an older one is made like them. See db/README.md.
#pragma once

#include "data/connection.h"

#include <QMap>

class Schema
{
public:
    using Files = QMap<QString, QByteArray>; // by their path below db/: "main/steps/..."

    explicit Schema(Files files) : m_files(std::move(files)) {}
    static Schema main();
    static Schema auxiliary();
    const Files &files() const { return m_files; }

    // Newer: it knows steps that this program doesn't. Replaced: all that this program would change has been so before.
    enum class Age { Current, Older, Replaced, Newer };
    Age ageOf(Connection &database) const;

    // Runs the steps that the database lacks and makes the rest anew. Every statement commits by itself: only
    // Upgrade::run makes a whole of it. Throws std::runtime_error, which names the file.
    void bringUp(Connection &database) const;

private:
    Files m_files;
};
