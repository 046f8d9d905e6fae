// The file in which one branch sends its changes to another: numbered, and sealed with the key that the branches share.
#pragma once

#include <QStringList>

#include <optional>
#include <vector>

// One change on its way, with the batch of its sender's diary that it stands in.
struct Mudanca
{
    QString script;
    qint64 lote = 0;
    qint64 base = 0;      // the last batch of the receiver that the sender knew when the change was made
    QString identidade{}; // the same in all branches
    QString motivo{};     // why it was not made: it is only told to the branch that had made it
    // No change, but a row that goes to one branch as it is when the file is made.
    bool ehLinha() const { return identidade.startsWith("linha"); }
    Mudanca com(const QString &outroScript) const // a part of it
    {
        Mudanca other = *this;
        other.script = outroScript;
        return other;
    }
};

struct Pacote
{
    qint64 origem = 0, destino = 0, sequencia = 0;
    std::vector<Mudanca> mudancas{};
    qint64 momento = 0;     // when it was made, in milliseconds since 1970
    qint64 de = 0, ate = 0; // the batches that it holds: those after `de`, up to `ate`
    qint64 recebido = 0;    // the last batch of the receiver that the sender has
    QStringList pedidos{};  // rows that the sender lacks: "SETOR COD_SETOR = 7"

    QString nome() const;                                     // "001-002-00000007.sinc"
    static std::optional<Pacote> doNome(const QString &nome); // without its contents; nothing for any other file

    QByteArray conteudo() const;
    static QByteArray sela(const QByteArray &conteudo, const QString &chave); // the file: the seal is its first line
    // Takes the contents of the file of this name. Throws std::runtime_error for one that is forged, altered or cut.
    void abre(const QByteArray &arquivo, const QString &chave);
};
