// Rows that many write. A counter from which a colleague is drawing is his until he commits: some milliseconds.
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

// For what may be left out when a colleague has the row: he or the next one will write it.
template <class Anotacao> void SeLivre(Anotacao anota)
{
    try {
        anota();
    } catch (const DatabaseError &error) {
        if (!error.isLocked()) throw;
    }
}
