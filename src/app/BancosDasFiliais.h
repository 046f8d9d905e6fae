// Which branch works on which database. Those with one of their own exchange with the others (admin/sync/README.md).
#pragma once

#include <QString>

qint64 Matriz();   // the branch with the lowest code, but for those that had closed before any exchange
bool TrocaDados(); // with other branches, which have databases of their own
bool TemBancoProprio(qint64 filial); // it works on another database than this one, and exchanges with it
// The one in which he begins: that of his register, if it is open and works on this database. Else the settings'.
qint64 FilialDoUsuario();
bool NaOutraFilial(); // whether somebody works as another branch than his own
// Asks whoever works as another branch than his own whether to go on with "a Edição".
bool ContinuaEmOutraFilial(const QString &operacao);
