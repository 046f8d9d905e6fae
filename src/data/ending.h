// The end of the program, which may come while code is at work: a long run lets the windows live on.
#pragma once

#include "data/connection.h"

// Whoever still wants it gets an error. Opened anew, it would write the second half of what was one transaction, and
// keep a database that somebody waits for.
void closeForGood(Connection &connection);
