// Who pays the tax of a bill hangs on its CFOP alone.
#pragma once

// Who has it carried pays it, as a substitute within the state or beyond.
inline constexpr int cfopsDoSubstituto[] = {5360, 6360};

constexpr bool PagoPeloSubstituto(int cfop) { return cfop == cfopsDoSubstituto[0] || cfop == cfopsDoSubstituto[1]; }
