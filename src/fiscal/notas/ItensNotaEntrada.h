// The items of an entry invoice, typed into a table in memory. They are completed from the supplier's catalogue, and
// the catalogue learns each one that is added, however the dialog ends.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"

class ItensDaNota : public MemoryTable // its columns are called as those of ITENS_NF_ENTRADA
{
public:
    ItensDaNota();
    void passaASer(DataSet &outros); // the same lines as these
    Money soma(const char *coluna) const;
};

class TfrmItensNotasEntrada : public TfrmTelaComum
{
public:
    TfrmItensNotasEntrada(const QString &cnpj, const QVariant &cfopEntrada);

    ItensDaNota cdsItens;

    void BtGravarClick() override; // adds first what still stands in the fields
    void FormShow() override;
    void BtCancelarClick() override;
    void edtCodProdutoExit();
    void btnPesquisaItemClick();
    bool BitBtn1Click(); // adds what is typed; false: refused
    void BitBtn2Click(); // removes the selected line
    void BitBtn3Click(); // removes all

    QUERIES(qrProdutos, qrCST, qrCfop)
    CONTROLS(Edit, edtCodProduto, edtDescricao, edtUnidade, edtNcm)
    CONTROLS(MoneyEdit, edtQuantidade, edtValorUnitario, edtDesconto, edtValorTotal, edtAliqICMS, edtValorBase)
    CONTROLS(LookupBox, edtCST, edtCFOP)
    CONTROLS(Button, btnPesquisaItem, BitBtn1, BitBtn2, BitBtn3)
    CONTROLS(Grid, grdItens)

private:
    void MontaPagina();
    void LimpaCampos();
    void PreencheDadosProduto();
    Money TotalDaLinha() const;
    bool Confere();
    void AprendeProduto();
    bool TemLinhaDigitada() const;

    QByteArray m_recebidos; // the items as the invoice had them
    QVariant m_cfopEntrada;
    QString m_codigo; // the product that the fields were filled in for
};

// Heads and formats the columns of a list of items, and shows them.
Grid &MostraItens(Grid &grade, DataSet &itens);
