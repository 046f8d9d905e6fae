// A main database that was restored from a backup lacks what the authority, the bank and the customers have by now.
#pragma once

// At each start. Brings back what this branch has kept for the others, and says how to go on, once.
void RetomaSeFoiRestaurado();
