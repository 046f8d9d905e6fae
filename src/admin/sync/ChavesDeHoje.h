// Who hadn't heard yet that a lorry has a new plate still names it by the old one. Here is what it is called now.
#pragma once

#include "admin/sync/Diario.h"

#include <map>

class ChavesDeHoje
{
public:
    explicit ChavesDeHoje(const Diario &diario) : m_diario(diario) {}

    // The row of a change, and those that it names. False: all are called so.
    bool poeEm(SqlChange &change, std::optional<Linha> &linha) const;
    bool renomeia(Linha &linha) const; // whose key has its document's in it

    // Rows that a new one names without a foreign key: nothing refuses it. They are looked up in the end.
    void nomeou(const SqlChange &inclusao);
    void corrigeNomeadas(const std::function<void(const QString &script)> &feita);

private:
    bool renomeiaPais(const QString &tabela, const std::function<QString *(const QString &coluna)> &onde) const;

    const Diario &m_diario;
    // By the table of the new ones and the named one's own id.
    std::map<std::pair<QString, QString>, std::pair<Linha, const Catalog::ForeignKey *>> m_nomeadas;
};
