#include "app/principal/AlterarFilial.h"

#include "app/RotinasSistema.h"

TfrmAlterarFilial::TfrmAlterarFilial()
{
    qrFilial.describeLike(Dados->qrFilial);
    AbreTabela(qrFilial); // where his own is inactive by now, no other is proposed
    qrFilial.locate("COD_FILIAL", Dados->qrFilial.value("COD_FILIAL"));
    Titulo("Alterar Filial");
    Conteudo.row(edtFilial.lists(qrFilial, "APELIDO", {"COD_FILIAL", "CIDADE"})
                     .label("Filial")
                     .required("Informe a filial de trabalho")
                     .search("Pesquisa Filiais"));
    FormCreate();
}

void TfrmAlterarFilial::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    if (!qrFilial.refreshRow() || !qrFilial.flag("STATUS")) {
        edtFilial.refuse("Outro usuário desativou esta filial. Escolha outra");
        return;
    }
    const QVariant filial = qrFilial.value("COD_FILIAL");
    if (!Dados->qrFilial.locate("COD_FILIAL", filial)) { // it was added, or made active, since that list was read
        Dados->qrFilial.reopen();
        Dados->qrFilial.locate("COD_FILIAL", filial);
    }
    accept();
}
