// The file in which one branch sends its changes to another: numbered, and sealed with the key that the branches share.
#pragma once

#include <QStringList>
#include <QUuid>

#include <optional>
#include <vector>

// One change on its way, with the batch of its sender's diary that it stands in.
struct Mudanca
{
    QString script;
    qint64 lote = 0;
    qint64 base = 0; // the last batch of the receiver that the sender knew when the change was made
    QString identidade{}; // the same in all branches
    QString motivo{};     // why it was not made: it is only told to the branch that had made it
    QString marca{};      // in INTEGRACAO_FEITAS, from when it was made until it stood in a batch
    qint64 origem = 0;    // the branch that made it; 0: the sender
    bool resposta = false; // the row as it is, for one branch alone
    bool perdida = false;  // the head office, which gets it, had it once and has lost it
    bool antiga() const { return identidade.startsWith("antiga"); } // an older version's script
    bool copia() const { return identidade.startsWith("copia"); }   // a row as it stands there, not what somebody did
    Mudanca com(const QString &outroScript) const // a part of it, or the same as its row is called today
    {
        Mudanca other = *this;
        other.script = outroScript;
        return other;
    }
    static QString novaCopia() { return "copia " + QUuid::createUuid().toString(QUuid::WithoutBraces); }
};

struct Pacote
{
    qint64 origem = 0, destino = 0, sequencia = 0;
    std::vector<Mudanca> mudancas{};
    qint64 momento = 0;        // when it was made, in milliseconds since 1970
    qint64 de = 0, ate = 0;    // the batches that it holds: those after `de`, up to `ate`
    qint64 recebido = 0;       // the last batch of the receiver that the sender has
    bool perdeu = false;       // the sender was restored: it lacks its own changes too
    QStringList pedidos{};     // rows that the sender lacks: "SETOR COD_SETOR = 7"
    bool antigo = false;       // of an older version, which told nothing of its batches

    QString nome() const;                                     // "001-002-00000007.sinc"
    static std::optional<Pacote> doNome(const QString &nome); // without its contents; nothing for any other file

    QByteArray conteudo() const;
    static QByteArray sela(const QByteArray &conteudo, const QString &chave); // the file: the seal is its first line
    // Takes the contents of the file of this name. Throws std::runtime_error for one that is forged, altered or cut.
    void abre(const QByteArray &arquivo, const QString &chave);
};
