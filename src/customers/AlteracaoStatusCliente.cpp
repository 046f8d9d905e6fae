#include "customers/AlteracaoStatusCliente.h"

TfrmAlteracaoStatusCliente::TfrmAlteracaoStatusCliente()
{
    Titulo("Alteração de Status");
    Conteudo.row(edtDescricao.label("Justifique a mudança de status do cliente").capitals().limit(4500).lines(6));
    FormCreate();
}

// It is stored with the customer, and isn't asked for again when that fails.
void TfrmAlteracaoStatusCliente::BtGravarClick()
{
    const Column justificativa{.name = {}, .type = Column::Type::Memo, .label = "Justificativa"};
    const QString recusa =
        edtDescricao.isEmpty() ? "É necessário informar uma justificativa" : justificativa.refusal(edtDescricao.text());
    if (recusa.isEmpty()) accept();
    else edtDescricao.refuse(recusa);
}
