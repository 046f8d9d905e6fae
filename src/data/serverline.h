// The line to a database server. On one that has gone silent the library would wait for an answer as long as the system
// does, a quarter of an hour, and its user with it.
#pragma once

#include "data/connection.h"

namespace ServerLine {

// Throws DatabaseError when nobody answers there. The library would wait for two minutes, each time that it is asked.
void expectServer(const Connection::Address &address);

// Where the library finds `name`, a database or a service of the server.
QString place(const Connection::Address &address, const QString &name);

// Within half a minute, on every connection to that host which is open now: events come over a port of their own.
void expectAnswers(int port);

} // namespace ServerLine
