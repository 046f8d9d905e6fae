#include "app/principal/AlterarFilial.h"

TfrmAlterarFilial::TfrmAlterarFilial() : m_antes(Dados->qrFilial.value("COD_FILIAL"))
{
    Titulo("Alterar Filial");
    Conteudo.row(edtFilial.lists(Dados->qrFilial, "APELIDO", {"COD_FILIAL", "CIDADE"}).label("Filial")
                     .required("Informe a Filial de Trabalho").search("Pesquisa Filiais"));
    FormCreate();
}

void TfrmAlterarFilial::BtGravarClick()
{
    if (Conteudo.accepts()) accept();
}

void TfrmAlterarFilial::BtCancelarClick()
{
    Dados->qrFilial.locate("COD_FILIAL", m_antes);
    TfrmTelaComum::BtCancelarClick();
}
