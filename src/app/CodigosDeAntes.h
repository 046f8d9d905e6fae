// Before branches numbered in ranges each one counted for itself, and two payables could have one number. What a branch
// had entered then and not yet sent moves into its range, with all that refers to it: branch 2's payable 5 is 20000005.
#pragma once

void SeparaCodigosDeAntes(); // at the start, when nobody works yet; may be cut off anywhere
