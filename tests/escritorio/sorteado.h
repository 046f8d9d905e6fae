// A clerk who does whatever there is to do, drawn by lot. The same seed draws the same jobs.
#pragma once

#include "escritorio.h"

#include <QRandomGenerator>

#include <span>

class Sorteado : public Escritorio
{
protected:
    explicit Sorteado(quint32 semente);

    struct Tarefa
    {
        const char *nome;
        int peso; // of so many lots
        std::function<void()> faz;
    };
    const Tarefa &uma(std::span<const Tarefa> tarefas);
    // What the program said against it: empty when it was done, none when there was nothing to do. Only a fault of the
    // program itself is thrown.
    static std::optional<QString> tenta(const std::function<void()> &tarefa);

    int sorteia(int de, int ate) { return m_sorte.bounded(de, ate + 1); }
    bool umaEm(int vezes) { return sorteia(1, vezes) == 1; }
    qint64 umDos(const QString &sql); // of the latest few, where colleagues meet
    NotaDeTeste nota(const QString &remetente, const QString &destinatario);

    static inline const QString motivo = "O CLIENTE DESISTIU DO SERVIÇO";
    static inline const QString valido = "CANCELADO is distinct from 'T'";
    static inline const QString semProtocolo = "coalesce(PROTOCOLO_TRANSMISSAO, '') = ''";

private:
    QRandomGenerator m_sorte;
};
