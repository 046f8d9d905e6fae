// The file in which one branch sends its changes to another: numbered, and sealed with the key that the branches share.
#pragma once

#include <QStringList>

#include <optional>

struct Pacote
{
    qint64 origem = 0, destino = 0, sequencia = 0;
    QStringList scripts{};
    qint64 momento = 0; // when it was made, in milliseconds since 1970

    QString nome() const;                                   // "001-002-00000007.sinc"
    static std::optional<Pacote> doNome(const QString &nome); // without scripts; nothing for any other file

    QByteArray conteudo() const;
    static QByteArray sela(const QByteArray &conteudo, const QString &chave); // the file: the seal is its first line
    static QString selo(const QByteArray &arquivo);
    // Takes the scripts from the file of this name. Throws std::runtime_error for one that is forged, altered or cut.
    void abre(const QByteArray &arquivo, const QString &chave);
};
