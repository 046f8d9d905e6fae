// A commit that is neither a success nor a failure: its answer was lost. Who catches it lets the user look before he
// repeats anything, and repeats nothing himself.
#pragma once

#include "data/error.h"

struct OutcomeUnknown : DatabaseError
{
    OutcomeUnknown();
};
