// The changing part of a printed band, packed into a few bytes: a page of a long list takes a kilobyte or two.
#pragma once

#include <QByteArray>
#include <QRgb>
#include <QVariant>

#include <vector>

// What can differ from the look of an item at one printing.
struct ItemChange
{
    enum Flag : quint8 { Hidden = 1, Bold = 2, NotBold = 4, Color = 8, Fill = 16, Text = 32, Picture = 64 };
    quint8 flags = 0;
    QRgb color = 0, fill = 0;
    QString text{}; // in place of the item's own pieces
    quint32 picture = 0;
};

class RecordWriter
{
public:
    explicit RecordWriter(QByteArray &bytes) : m_bytes(bytes) {}
    void number(quint64 value);
    void value(const QVariant &value);
    void late(quint32 slot); // a value that is known at the end
    void change(const ItemChange &change);

private:
    void bytes(const char *data, qsizetype size) { m_bytes.append(data, size); }
    void text(const QString &text);
    void tagged(char tag, qint64 value);
    QByteArray &m_bytes;
};

class RecordReader
{
public:
    RecordReader(const QByteArray &bytes, const std::vector<QVariant> &late)
        : m_at(bytes.constData()), m_end(m_at + bytes.size()), m_late(late)
    {
    }
    bool atEnd() const { return m_at >= m_end; }
    quint64 number();
    QVariant value();
    ItemChange change();

private:
    QString text(bool wide);
    const char *m_at, *m_end;
    const std::vector<QVariant> &m_late;
};
