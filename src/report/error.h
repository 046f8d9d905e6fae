// What is wrong with a report's template or data, with the place in the template's text.
#pragma once

#include <QString>

#include <stdexcept>

class ReportError : public std::runtime_error
{
public:
    explicit ReportError(const QString &reason, int line = 0, int column = 0, const QString &source = {})
        : std::runtime_error(text(reason, line, column, source).toStdString()), m_reason(reason), m_line(line),
          m_column(column)
    {
    }

    QString message() const { return QString::fromUtf8(what()); } // "auditoria.xml, linha 12, coluna 5: …"
    const QString &reason() const { return m_reason; }
    int line() const { return m_line; } // from 1; 0: no place
    int column() const { return m_column; }
    ReportError in(const QString &source) const { return ReportError(m_reason, m_line, m_column, source); }

private:
    static QString text(const QString &reason, int line, int column, const QString &source)
    {
        const QString place = line > 0 ? QStringLiteral("linha %1, coluna %2").arg(line).arg(column) : QString();
        const QString between = source.isEmpty() || place.isEmpty() ? QString() : QStringLiteral(", ");
        const QString before = source + between + place;
        return before.isEmpty() ? reason : before + QStringLiteral(": ") + reason;
    }

    QString m_reason;
    int m_line, m_column;
};
