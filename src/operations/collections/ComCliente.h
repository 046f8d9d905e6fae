// What the collection windows and the dialog of a destination share: they choose a customer, by his document or by a
// search, and take him only after the checks.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "operations/DocumentoDoCliente.h"

class TfrmComCliente : public TFrModeloCadastro
{
public:
    void edtCnpjExit();
    void PesquisaCliente();
    void AlterarCliente(); // opens the chosen one for review

    QUERIES(qrCliente) // its current row is the chosen one
    CONTROLS(DocumentoDoCliente, edtCnpj)
    CONTROLS(Edit, edtRazaoSocial, edtNomeFantasia, edtTelefone1, edtTelefone2)
    CONTROLS(Button, btnPesquisaCliente)

protected:
    TfrmComCliente();

    void Escolhe(const QVariant &codCliente); // without checks; null: nobody

    enum class Por { Documento, Pesquisa };
    virtual void RecebeCliente(Por) {} // fills the record from the chosen one
    virtual bool SemMovimentacao();    // for so long that he needs a review; says so
    virtual void ConfereEscolhido();   // after a search; may leave nobody chosen
    void Recusa();                     // nobody is chosen, and the clerk begins again
    virtual bool AceitaOutraDeHoje();  // false: the chosen one has a collection of today, and the new one was given up

private:
    QVariant ClienteDoDocumento(const QString &documento);
};
