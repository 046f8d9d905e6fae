// A main database that was restored from a backup lacks what the authority, the bank and the customers have by now.
#pragma once

// At each start, after the other branches' exchange has brought back what it can: says how to go on, once.
void AvisaSeFoiRestaurado();
