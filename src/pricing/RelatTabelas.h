// The rate sheet: the rules of rate tables, a page for each table and a block for each route.
#pragma once

#include "data/query.h"
#include "report/report.h"

#include <memory>

class RelatTabelas
{
public:
    // What is listed; the caller narrows it by conditions on T (TABELA), C (TABELA_COMPOSICAO) and R (ROTA).
    static Query &Regras(Query &consulta);
    static constexpr auto impressas = "C.NAO_IMPRIMIR is distinct from 'T'"; // what customers get to see

    explicit RelatTabelas(DataSet &regras);
    // Of one table. The user is asked to whom it goes and whether it has the company's heading; null when he gives up.
    static std::unique_ptr<RelatTabelas> DaTabela(qint64 tabela);

    // The customer's data on every page, and his transport remarks below each table. False: the user chose none.
    bool EscolheCliente();
    RelatTabelas &ComDescricao(); // what the tables are called in the house, which customers don't get to see
    void Visualiza(const QString &titulo = {});

    Report relatorio;
    QString emailDoCliente; // whom it was made for

private:
    void MostraCabecalho(bool mostra);
    void Endereca(const DataSet *cliente); // null: to nobody

    std::unique_ptr<Query> m_regras;
};
