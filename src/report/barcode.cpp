#include "report/barcode.h"

#include <zint.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

namespace {

using Symbol = std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)>;

Symbol encode(int symbology, const QString &text, int mode = UNICODE_MODE)
{
    Symbol symbol(ZBarcode_Create(), ZBarcode_Delete);
    symbol->symbology = symbology;
    symbol->input_mode = mode;
    const QByteArray utf8 = text.toUtf8();
    if (ZBarcode_Encode(symbol.get(), reinterpret_cast<const unsigned char *>(utf8.constData()), int(utf8.size()))
        >= ZINT_ERROR)
        throw std::runtime_error(QStringLiteral("\"%1\" não cabe neste código de barras").arg(text).toStdString());
    return symbol;
}

bool isBlack(const zint_symbol &symbol, int row, int column)
{
    return symbol.encoded_data[row][column / 8] >> (column % 8) & 1;
}

// Eight digits as they are given: the last one is printed even where it is not their check digit, which the library
// would refuse.
std::vector<int> ean8(const QString &text)
{
    static const char *const widths[] = {"3211", "2221", "2122", "1411", "1132",
                                         "1231", "1114", "1312", "1213", "3112"};
    std::vector<int> bars = {1, 1, 1};
    for (int i = 0; i < 8; ++i) {
        if (i == 4) bars.insert(bars.end(), {1, 1, 1, 1, 1});
        const int digit = i < text.size() ? text[i].digitValue() : -1;
        if (digit < 0 || text.size() != 8)
            throw std::runtime_error(QStringLiteral("\"%1\" não são oito dígitos").arg(text).toStdString());
        for (int k = 0; k < 4; ++k) bars.push_back(widths[digit][k] - '0');
    }
    bars.insert(bars.end(), {1, 1, 1});
    return bars;
}

} // namespace

std::vector<int> Barcode::bars(Type type, const QString &text)
{
    if (type == Type::Ean8) return ean8(text);
    const int symbology = type == Type::Code39    ? BARCODE_CODE39
                          : type == Type::Code128 ? BARCODE_CODE128
                                                  : BARCODE_C25INTER;
    const Symbol symbol = encode(symbology, text);
    std::vector<int> bars;
    bool black = false;
    for (int column = 0; column < symbol->width; ++column) {
        if (isBlack(*symbol, 0, column) == black && !bars.empty()) {
            ++bars.back();
        } else if (isBlack(*symbol, 0, column) || !bars.empty()) {
            black = isBlack(*symbol, 0, column);
            bars.push_back(1);
        }
    }
    // The library's wide bars are two modules. A label printer's dots are too coarse to tell them from the narrow ones.
    if (type == Type::Code39) std::ranges::replace(bars, 2, 3);
    return bars;
}

std::vector<std::vector<bool>> Barcode::qr(const QString &text)
{
    const Symbol symbol = encode(BARCODE_QRCODE, text, DATA_MODE);
    std::vector<std::vector<bool>> rows(size_t(symbol->rows), std::vector<bool>(size_t(symbol->width)));
    for (int row = 0; row < symbol->rows; ++row)
        for (int column = 0; column < symbol->width; ++column)
            rows[size_t(row)][size_t(column)] = isBlack(*symbol, row, column);
    return rows;
}
