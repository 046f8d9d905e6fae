// What the database server refuses, with Firebird's own error code.
#pragma once

#include <QString>

#include <stdexcept>

class DatabaseError : public std::runtime_error
{
public:
    enum Code { // those that the program tells apart
        LockConflict = 335544345,
        UpdateConflict = 335544336,
        ForeignKey = 335544466,
        UniqueKey = 335544665,
        UniqueIndex = 335544349,
        ConversionError = 335544334,
        TextTooLong = 335544914,
        UnknownCharacter = 335544565, // the database has no room for it
        RowGone = 335544348,          // changed or deleted by somebody else
        ConnectionLost = 335544741,
    };

    DatabaseError(int code, const QString &message, const QString &constraint = {})
        : std::runtime_error(message.toStdString()), m_code(code), m_constraint(constraint)
    {
    }

    int code() const { return m_code; }
    QString message() const { return QString::fromUtf8(what()); }
    QString constraint() const { return m_constraint; } // the violated key's name, where the server tells it
    bool isDuplicateKey() const { return m_code == UniqueKey || m_code == UniqueIndex; }
    bool isLocked() const { return m_code == LockConflict || m_code == UpdateConflict; } // by another transaction
    bool isConnectionLost() const;                                                       // or it never came about

    // The column whose value was refused, where that is known: the field to which a form takes the cursor.
    QString column() const { return m_column; }
    DatabaseError &inColumn(const QString &name) { return m_column = name, *this; }

private:
    int m_code;
    QString m_constraint, m_column;
};
