#include "base/ansi.h"

#include <QStringDecoder>

#include <array>

namespace {

// Bytes 0x80 to 0x9F; all others are their own Unicode number.
constexpr std::array<char16_t, 32> high = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                           0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                           0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                           0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

char byteOf(char16_t c, char unknown)
{
    if (c < 0x80 || (c >= 0xA0 && c <= 0xFF)) return char(c);
    for (size_t i = 0; i < high.size(); ++i)
        if (high[i] == c) return char(0x80 + i);
    return unknown;
}

} // namespace

QByteArray Ansi::encode(QStringView text, char unknown)
{
    QByteArray bytes(text.size(), Qt::Uninitialized);
    char *out = bytes.data();
    for (QChar c : text) *out++ = byteOf(c.unicode(), unknown);
    return bytes;
}

QString Ansi::decode(QByteArrayView bytes)
{
    QString text(bytes.size(), Qt::Uninitialized);
    QChar *out = text.data();
    for (char b : bytes) {
        const auto c = uchar(b);
        *out++ = QChar(c >= 0x80 && c < 0xA0 ? high[c - 0x80] : char16_t(c));
    }
    return text;
}

QString Ansi::decodeUnlessUtf8(QByteArrayView bytes)
{
    QStringDecoder utf8(QStringDecoder::Utf8);
    const QString text = utf8(bytes);
    return utf8.hasError() ? decode(bytes) : text;
}

QString Ansi::plain(const QString &text)
{
    QString plain = text.normalized(QString::NormalizationForm_C);
    plain.removeIf([](QChar c) { return c.category() == QChar::Other_Format || (c >= u'\uFE00' && c <= u'\uFE0F'); });
    for (QChar &c : plain) {
        if (c.category() == QChar::Separator_Space) c = u' ';
        if (QStringView(u"\u2010\u2011\u2012\u2212").contains(c)) c = u'-'; // as telephones copy a number
    }
    return plain;
}
