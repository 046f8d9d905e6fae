// How the objects of a band look: all that is the same each time the band is printed. A prepared document keeps this
// once and, for every printing, only the values that changed.
#pragma once

#include <QColor>
#include <QMarginsF>
#include <QSizeF>
#include <QString>

#include <vector>

struct TextPiece // literal text, then perhaps a value
{
    QString literal;
    bool hasValue = false;
    QString format;
};

struct ItemLook
{
    enum class Kind : quint8 { Text, Box, Image, Barcode, QrCode, Check };
    enum class Align : quint8 { Left, Center, Right };
    enum class Vertical : quint8 { Top, Middle, Bottom };
    enum class Growth : quint8 { Fixed, Stretches, Moves }; // when the band grows: a frame around, what stands below

    Kind kind = Kind::Text;
    QString name;
    double x = 0, y = 0, w = 0, h = 0; // millimetres in the band
    Growth growth = Growth::Fixed;
    bool changes = false; // every printing has a record of it: values, visibility, colour

    std::vector<TextPiece> pieces;
    int style = 0; // of the typeface
    double size = 8;
    Align align = Align::Left;
    Vertical vertical = Vertical::Top;
    double rotation = 0;
    bool grows = false;

    QRgb color = 0xff000000, fill = 0;
    double thick = 0.2, radius = 0;
    bool dotted = false; // a line to cut along
    int barcode = 0;
    double module = 0; // width of a narrow bar, or the quiet zone of a QR code in modules

    QString title;            // heading in a spreadsheet; only texts that show values have one
    int line = 0, column = 0; // in the template, for the designer
};

struct BandLook
{
    double height = 0;
    bool isRow = false; // one row of data: what a spreadsheet takes
    struct Head
    {
        size_t band, item;
    };
    std::vector<Head> heads; // of a row: the values that say which groups it belongs to, outermost first
    std::vector<ItemLook> items;
};

struct PageSetup
{
    QSizeF size{210, 297};
    QMarginsF margins{6.35, 6.35, 6.35, 6.35};
    QSizeF body() const { return size.shrunkBy(margins); }
};
