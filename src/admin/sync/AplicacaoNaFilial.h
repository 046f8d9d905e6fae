// A branch makes all that comes from the head office, in its order. Where that falls upon a change of its own it asks
// for the row once more. So does any database that was restored and repeats its own diary.
#pragma once

#include "admin/sync/Aplicacao.h"

class AplicacaoNaFilial : public Aplicacao
{
public:
    AplicacaoNaFilial(Diario &diario, const Vizinho &de);

    void aplica(const Mudanca &mudanca) override;
    void conclui() override;

private:
    void pedeSeMudou(const Mudanca &mudanca);
    void refazMinhas(const Linha &linha);
    void anotaOQueHavia(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);

    bool inclui(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha) override;
    bool altera(const Mudanca &mudanca, SqlChange change, const std::optional<Linha> &linha, QString &feita) override;
    bool exclui(const Mudanca &mudanca, const SqlChange &change, std::optional<Linha> linha, QString &feita) override;
    void mantemChave(const Mudanca &mudanca, SqlChange &change, const Linha &linha) override;
    void larga(const Mudanca &mudanca, const Linha &linha) override;
    void registra(const Linha &devolvida) override;

    const qint64 m_matriz;
    const bool m_repete, m_daMatriz;                 // its own diary; what the head office has sent
    QHash<QString, std::vector<SqlChange>> m_minhas; // by their rows: what the head office hasn't judged yet
};
