// A counter from which a colleague is drawing is his until he commits: some milliseconds.
#pragma once

#include "base/clock.h"
#include "data/error.h"

template <class Sorteio> auto QuandoLivre(Sorteio numero)
{
    for (int attempt = 1;; ++attempt) {
        try {
            return numero();
        } catch (const DatabaseError &error) {
            if (!error.isLocked() || attempt == 20) throw;
            Clock::sleep(50);
        }
    }
}
