// The municipalities that the tax file knows: the official list before the five of 2013, and 9999999 for abroad.
#pragma once

namespace Sped {

bool municipioConhecido(int codigo);

} // namespace Sped
