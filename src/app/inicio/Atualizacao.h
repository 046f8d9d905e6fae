// At the start, the databases are brought up to this version of the program.
#pragma once

// False: the program can't work on them, and the user has been told why.
bool AtualizaBancos();
