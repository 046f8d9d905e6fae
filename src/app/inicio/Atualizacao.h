// At the start, the databases are brought up to this version of the program.
#pragma once

// False: the program can't work on them, and the user has been told why.
bool AtualizaBancos();
// Before they are opened: ends a restore that was cut off.
bool RetomaRestauracao();
