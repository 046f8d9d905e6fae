#include "customers/AlteracaoStatusCliente.h"

TfrmAlteracaoStatusCliente::TfrmAlteracaoStatusCliente()
{
    Titulo("Alteração de Status");
    Conteudo.row(edtDescricao.label("Justifique a mudança de status do cliente").capitals().limit(4500).lines(6));
    FormCreate();
}

void TfrmAlteracaoStatusCliente::BtGravarClick()
{
    if (edtDescricao.isEmpty()) edtDescricao.refuse("É necessário informar uma justificativa");
    else accept();
}
