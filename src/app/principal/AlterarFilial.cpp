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
    const QVariant filial = qrFilial.value("COD_FILIAL");
    if (!Dados->qrFilial.locate("COD_FILIAL", filial)) { // it was added, or made active, since that list was read
        Dados->qrFilial.reopen();
        Dados->qrFilial.locate("COD_FILIAL", filial);
    }
    accept();
}
