#include "app/principal/AlterarFilial.h"

TfrmAlterarFilial::TfrmAlterarFilial()
{
    qrFilial.describeLike(Dados->qrFilial);
    qrFilial.open();
    qrFilial.locate("COD_FILIAL", Dados->qrFilial.value("COD_FILIAL"));
    Titulo("Alterar Filial");
    Conteudo.row(edtFilial.lists(qrFilial, "APELIDO", {"COD_FILIAL", "CIDADE"}).label("Filial")
                     .required("Informe a Filial de Trabalho").search("Pesquisa Filiais"));
    FormCreate();
}

void TfrmAlterarFilial::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    Dados->qrFilial.locate("COD_FILIAL", qrFilial.value("COD_FILIAL"));
    accept();
}
