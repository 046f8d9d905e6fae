// A customer's payment, typed by hand. Fine, interest and discount are what the clerk says they are.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "finance/invoices/Comum.h"

// Fills in the payment of the invoice that its caller is editing; the caller saves it.
class TfrmDuplicata_Recebimento : public TfrmTelaComum
{
public:
    explicit TfrmDuplicata_Recebimento(DataSet &duplicata);
    void BtGravarClick() override;

    QUERIES(qrFormaPagamento, qrLocalPagamento)
    CONTROLS(DateEdit, edtDataPagamento, edtVencimento)
    CONTROLS(MoneyEdit, edtValor, edtDesconto, edtOutros, edtJuros, edtMulta, edtValorPago)
    CONTROLS(LookupBox, edtFormaPagamento, edtLocalPagamento)

private:
    DataSet &m_duplicata;
};

// One invoice after the other, by their numbers.
class TfrmRecebimentoDuplicatas : public TfrmTelaComum
{
public:
    TfrmRecebimentoDuplicatas();
    void edtNumeroExit();
    void BtGravarClick() override;

    QUERIES(qrDuplicata, qrConvenio, qrFormaPagamento, qrLocalPagamento)
    MemoryTable cdsBaixas{{.name = "Duplicata", .type = Column::Type::Integer},
                          {.name = "Venc", .type = Column::Type::Date},
                          {.name = "Cliente"}, // shows that a number was mistyped
                          {.name = "ValorPago", .type = Column::Type::Money, .displayFormat = "#,0.00;-#,0.00"}};
    Money ValorTotal;

    CONTROLS(NumberEdit, edtNumero)
    CONTROLS(Edit, edtCnpj, edtNome, edtEndereco, edtCidade)
    CONTROLS(DateEdit, edtDataPagamento, edtVencimento)
    CONTROLS(MoneyEdit, edtValor, edtDesconto, edtOutros, edtJuros, edtMulta, edtValorPago)
    CONTROLS(LookupBox, edtConvenio, edtFormaPagamento, edtLocalPagamento)
    CONTROLS(Grid, grdBaixas)
    CONTROLS(Label, lblTotal)

private:
    void MontaPagina();
    Money ValorComAcrescimos() const;
    bool EmAberto(const QString &dataPgto); // says why not
    void PropoeValores();
    void Grava();

    // The list has the invoice's agreement. An inactive one isn't there, and stays unless another is chosen.
    bool m_convenioOferecido = false;
};
