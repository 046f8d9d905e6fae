// A bill keeps the towns that its route and its parties gave it. When a place, a route or a branch is corrected, those
// that haven't gone out would still declare the wrong one.
#pragma once

#include <functional>

// Around such a register's save: asks whether they follow. False: `grava` has stored nothing.
bool GravaComCidadesDosCtrcs(const std::function<bool()> &grava);
