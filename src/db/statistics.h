// The server chooses its plans by what it knows of each index, and learns that only when it is told to look again.
#pragma once

#include "data/connection.h"

#include <stop_token>

// Measures all indexes, unless somebody has today; others go on working. False: it was not due, or was stopped. Throws
// DatabaseError. May run on a thread of its own.
bool refreshStatistics(const Connection::Address &address, std::stop_token stop = {});
