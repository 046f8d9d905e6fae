// What the fields of a dialog ask of a query. Each filter whose field is filled in adds its condition, its values and
// its words for the heading of the report, in the order in which they are stated:
//
//     filtros.periodo(edtDataInicio, edtDataFim, "CTRC.DATA_EMISSAO", "Emitidos entre %1 e %2; ")
//         .quando(rdbCif, "CTRC.CIF_FOB = 'C'", "CIF; ")
//         .igual(edtRota, "CTRC.COD_ROTA", "Rota: %1; ")
//         .com(edtCnpj, ":valor in (CTRC.CNPJ_ORIGEM, CTRC.CNPJ_DESTINO)", "Cliente: %1; ");
//
// %1 and %2 are the fields as the user reads them.
#pragma once

#include "data/query.h"
#include "ui/choices.h"
#include "ui/edits.h"

struct Condicao
{
    Sql sql;          // empty: all rows
    QString palavras; // for the heading

    // One more. The :names of its values need to be its own only within it.
    void junta(const QString &condicao, const QVariantMap &valores = {}, const QString &dito = {});
    // The column is one of these, however many there are. None: no condition.
    void umDe(const QString &coluna, const QVariantList &valores, const QString &dito = {});
};

class Filtros
{
public:
    Filtros &igual(Control &campo, const QString &coluna, const QString &palavras = {});
    Filtros &com(Control &campo, const QString &condicao, const QString &palavras = {}); // its value is :valor
    // Both ends or neither; days, amounts or numbers. Both belong to it. Without a column only its words are added.
    Filtros &periodo(Edit &de, Edit &ate, const QString &coluna, const QString &palavras = {});
    Filtros &quando(QAbstractButton &marca, const QString &condicao, const QString &palavras = {});
    struct Opcao
    {
        QString condicao{}, palavras{}; // neither for "Todos"
    };
    Filtros &opcoes(RadioGroup &grupo, const QList<Opcao> &opcoes); // one for each of its choices
    // The column is one of those that the rows have in `chave`; %1 is what they have in `nome`. No rows: no condition.
    Filtros &umDe(DataSet &linhas, const QString &chave, const QString &coluna, const QString &palavras,
                  const QString &nome);
    Filtros &outro(std::function<void(Condicao &)> filtro);

    QString incompleto = QStringLiteral("Informe o início e o fim para o intervalo");
    bool confere() const; // false: a period lacks an end or runs backwards, and the user knows
    Condicao monta() const;

private:
    std::vector<std::function<void(Condicao &)>> m_filtros;
    std::vector<std::pair<Edit *, Edit *>> m_periodos;
};

// False, and the user knows, when the period that was typed ends before it begins.
bool DatasEmOrdem(DateEdit &inicio, DateEdit &fim);
