// The composition and the goods of a quote or a dispatch note, as they are kept in two tables beside the document.
#pragma once

#include "data/query.h"
#include "pricing/Frete.h"

// The columns of such a table, as stored and as in memory. Bills of lading have the same ones.
using ColunasDoFrete = QList<std::pair<QString, QString>>;
extern const ColunasDoFrete colunasDaComposicao, colunasDasMercadorias;
QString ComoNaMemoria(const ColunasDoFrete &colunas); // SQL: what to select

class FreteGravado
{
public:
    struct Tabelas
    {
        QString numero;           // the column with the document's number; with COD_FILIAL it is its key
        QString composicao, item; // and the column that numbers its rows
        QString mercadorias;
    };
    FreteGravado(QObject *janela, const Tabelas &tabelas); // writes through queries of this window

    void Le(const DataSet &documento, ComposicaoFrete &composicao, MercadoriasFrete &mercadorias) const;
    // In the place of those before. The document's row must be there, and a transaction around it all.
    void Grava(const DataSet &documento, const ComposicaoFrete &composicao, const MercadoriasFrete &mercadorias);

private:
    void Le(const DataSet &documento, const QString &tabela, const QString &ordem, const ColunasDoFrete &colunas,
            MemoryTable &linhas) const;
    void Grava(const DataSet &documento, Query &gravadas, const QString &ordem, const ColunasDoFrete &colunas,
               const DataSet &linhas);
    QString DoDocumento() const;

    Tabelas m_tabelas;
    Query m_composicao, m_mercadorias;
};

// Says that a new document ("Esta cotação") got another number than it showed: the customer may have been told.
void AvisaOutroNumero(const QString &documento, const QString &proposto, const QString &gravado);
