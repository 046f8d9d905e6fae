// What goes with a change but stands in another database, and can be taken back from it: an audit entry, a script for
// the other branches.
#pragma once

#include "data/connection.h"

// Like Transaction::withCommit. A commit that fails after all has `takeBack` called.
void writeWithCommit(Connection &connection, Connection &other, std::function<void()> write,
                     std::function<void()> takeBack);
