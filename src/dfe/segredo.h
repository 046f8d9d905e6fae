// A password while the program holds it: never in clear in memory, where a crash report or a log could pick it up.
#pragma once

#include <QByteArray>
#include <QRandomGenerator>
#include <QString>

class Segredo
{
public:
    Segredo() = default;
    Segredo(const QString &texto) : m_chave(texto.toUtf8().size(), Qt::Uninitialized)
    {
        for (char &byte : m_chave) byte = char(QRandomGenerator::system()->bounded(1, 256));
        m_mascarado = mascarar(texto.toUtf8());
    }

    bool isEmpty() const { return m_mascarado.isEmpty(); }
    QByteArray utf8() const { return mascarar(m_mascarado); }
    QString texto() const { return QString::fromUtf8(utf8()); }
    bool operator==(const Segredo &outro) const { return utf8() == outro.utf8(); }

private:
    QByteArray mascarar(QByteArray bytes) const
    {
        for (qsizetype i = 0; i < bytes.size(); ++i) bytes[i] = char(bytes[i] ^ m_chave[i]);
        return bytes;
    }

    QByteArray m_mascarado, m_chave;
};
