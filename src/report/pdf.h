// Writes a PDF file page by page as a stream: real text in subsets of the typeface's own outlines, so that it can be
// selected, searched and copied. Nothing but the list of pages stays in memory.
#pragma once

#include "report/canvas.h"

#include <QDateTime>
#include <QHash>
#include <QIODevice>
#include <QSizeF>

#include <bitset>
#include <map>

struct z_stream_s;

struct PdfInfo;
class PdfWriter : public Canvas
{
public:
    explicit PdfWriter(QIODevice &device); // open for writing; what it refuses comes out as std::runtime_error
    ~PdfWriter() override;
    void beginPage(QSizeF size);           // millimetres
    void endPage();
    void finish(const PdfInfo &info, const QDateTime &created);

    void text(QPointF baseline, QStringView text, const TextStyle &style) override;
    void box(const QRectF &rect, double radius, double thick, QRgb line, QRgb fill) override;
    void bars(const std::vector<QRectF> &bars) override;
    void stroke(const std::vector<QPointF> &points, double thick, QRgb line) override;
    void image(const QRectF &rect, const PagePicture &picture) override;

private:
    struct Font
    {
        int object = 0;
        std::bitset<65536> used;
        std::map<quint16, char16_t> characters; // glyph to character
    };

    int reserve();
    int object(const QByteArray &body, int number = 0); // 0: a new number
    int stream(const QByteArray &dictionary, const QByteArray &data, bool packed = true);
    void write(const QByteArray &bytes);

    void number(double value); // with up to three decimals
    void number(qint64 thousandths);
    void point(QPointF p);
    void setColor(QRgb color, QRgb &current, char operation);
    void setLine(double thick, QRgb color);
    void endText();
    void writeFont(int style, const Font &font);

    QIODevice &m_device;
    qint64 m_at = 0;
    std::vector<qint64> m_offsets = {0}; // of each object, by its number
    std::vector<int> m_pages;
    int m_tree = 0, m_resources = 0;
    std::array<std::unique_ptr<Font>, Typeface::count> m_fonts;
    QHash<qint64, int> m_images; // what is in the file already

    std::unique_ptr<z_stream_s> m_deflate;

    QByteArray m_page; // the content of the current one
    QSizeF m_size;
    // What the page has set, so that it is said only once.
    QRgb m_fill = 0, m_line = 0;
    double m_thick = -1, m_fontSize = 0;
    int m_style = -1;
    bool m_inText = false;
    qint64 m_textX = 0, m_textY = 0;
};
