// Ships this branch's changes to the others and runs theirs. It may be cut off anywhere and run again:
//
//   - scripts become numbered files in one transaction of the auxiliary database, and these are sent until they
//     are there;
//   - a file is applied in one transaction with the record that it was, and only then taken out of the box.
#pragma once

#include "admin/sync/Caixa.h"
#include "admin/sync/Pacote.h"

#include <functional>

// CHAVE and DESCRICAO of the tables that branches may share. Without a key a change can't be repeated elsewhere;
// numbers, settings and versions are each branch's own.
inline const QString TabelasCompartilhaveis = QStringLiteral(R"(
    select trim(R.RDB$RELATION_NAME) as CHAVE,
           coalesce(cast(R.RDB$DESCRIPTION as varchar(150)), trim(R.RDB$RELATION_NAME)) as DESCRICAO
    from RDB$RELATIONS R
    join RDB$RELATION_CONSTRAINTS C on C.RDB$RELATION_NAME = R.RDB$RELATION_NAME
    where R.RDB$SYSTEM_FLAG = 0 and C.RDB$CONSTRAINT_TYPE = 'PRIMARY KEY'
      and R.RDB$RELATION_NAME not similar to '(PARAM|CONFIG|INTEGRACAO|VERSAO)%'
    order by 2)");

class Sincronizacao
{
public:
    using Relato = std::function<void(const QString &arquivo, const QString &resultado)>;
    explicit Sincronizacao(Relato relato); // throws std::runtime_error without a key

    void Exporta(Caixa &saida);
    void Importa(Caixa &entrada); // a refused file stays, and the later ones of its branch wait

    int enviados = 0, aplicados = 0, recusados = 0;

private:
    struct Recebido
    {
        Pacote pacote;
        QString selo;
    };
    bool Empacota(const QList<qint64> &destinos);           // false: there was nothing
    std::vector<Recebido> Recebe(Caixa &entrada);           // those whose seal holds
    bool Aplica(const Pacote &pacote, const QString &selo); // false: it had been applied before
    void Recusa(const Pacote &pacote, const std::exception &motivo);

    Relato m_relato;
    QString m_chave;
    qint64 m_filial;
};
