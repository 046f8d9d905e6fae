// What the three books have in common: a period, which should be a month, and the taxpayer at the head of each page.
#pragma once

#include "app/forms/TelaComum.h"
#include "fiscal/Periodo.h"

class Report;

void CabecalhoDoLivro(Report &livro, const Periodo &periodo);

class TfrmLivro : public TfrmTelaComum
{
public:
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)

    void BtGravarClick() override;

protected:
    TfrmLivro(const QString &titulo, const QString &semInicio, const QString &semFim); // begins with last month

    virtual void Imprime(const Periodo &periodo) = 0;

    static Query &Abre(Query &consulta, const QString &sql, const Periodo &periodo);
    // Opens a table of books on the one of exactly this period; false when none is recorded.
    static bool IntervaloJaGerado(Query &livros, const Periodo &periodo);
    static bool GeraDeNovo(); // asks
    // Records the book under the branch's next number, or that one anew, with who did it and when.
    static void Registra(Query &livros, const Periodo &periodo, const QVariantMap &valores);
    static void DescreveLivros(Query &livros, const QString &tabela);
};
