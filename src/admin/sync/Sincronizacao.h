// Exchanges the changes with the other branches, through the head office: README.md has the rule. It may be cut off
// anywhere and run again.
#pragma once

#include "admin/sync/Caixa.h"
#include "admin/sync/Diario.h"
#include "data/connection.h"

#include <QSet>

#include <functional>

// CHAVE and DESCRICAO of the tables that branches may share. Without a key a change can't be repeated elsewhere;
// numbers, settings and versions are each branch's own.
inline const QString TabelasCompartilhaveis = QStringLiteral(R"(
    select trim(R.RDB$RELATION_NAME) as CHAVE,
           coalesce(cast(R.RDB$DESCRIPTION as varchar(150)), trim(R.RDB$RELATION_NAME)) as DESCRICAO
    from RDB$RELATIONS R
    join RDB$RELATION_CONSTRAINTS C on C.RDB$RELATION_NAME = R.RDB$RELATION_NAME
    where R.RDB$SYSTEM_FLAG = 0 and C.RDB$CONSTRAINT_TYPE = 'PRIMARY KEY'
      and R.RDB$RELATION_NAME not similar to '(PARAM|CONFIG|INTEGRACAO|VERSAO|CTRC_PULADOS)%'
    order by 2)");

class Sincronizacao
{
public:
    using Relato = std::function<void(const QString &arquivo, const QString &resultado)>;
    explicit Sincronizacao(Relato relato); // throws std::runtime_error without a key, or when another station does it

    void Importa(Caixa &entrada); // first: what goes out then tells what has come in
    void Exporta(Caixa &saida);

    int enviados = 0, aplicados = 0, recusados = 0;

private:
    void Recebe(const Pacote &pacote);
    void AvisaSeNaoBusca(const Vizinho &vizinho, const QStringList &naCaixa) const;
    bool DizAlgo(const Vizinho &vizinho, bool comMudancas) const; // also without changes
    void Envia(const Vizinho &vizinho, bool comMudancas, Caixa &saida, const QStringList &naCaixa);
    void Enche(Pacote &pacote, const Vizinho &vizinho) const;
    qint64 Coberto(const Vizinho &vizinho,
                   const QStringList &naCaixa) const; // the batch up to which it has or will find all
    qint64 Numera(const Pacote &pacote, const QStringList &naCaixa);
    void Enviado(const Pacote &pacote);
    bool NaMatriz() const { return m_filial == m_matriz; }
    qint64 Base() const { return NaMatriz() ? 0 : Vizinho::De(m_matriz).lote; }

    Relato m_relato;
    QString m_chave;
    qint64 m_filial, m_matriz;
    Diario m_diario;
    QSet<qint64> m_responde; // branches that don't seem to know what is here
    Connection m_vez;        // holds this station's turn
    TransactionGuard m_minhaVez;
};
