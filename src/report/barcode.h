// Bar codes and QR codes as the widths of their bars, to be drawn sharp at any size.
#pragma once

#include <QString>

#include <vector>

namespace Barcode {

enum class Type { Code39, Code128, Ean8, Interleaved };

// The modules of one row from left to right, black and white in turn, beginning with black. Throws std::runtime_error
// in Portuguese when the text cannot be coded. No type adds a check digit of its own: what is given is what is read.
std::vector<int> bars(Type type, const QString &text);

// Rows of black (true) and white modules.
std::vector<std::vector<bool>> qr(const QString &text);

} // namespace Barcode
