#include "app/principal/AlterarFilial.h"

TfrmAlterarFilial::TfrmAlterarFilial() : m_antes(Dados->qrFilial.value("COD_FILIAL"))
{
    Titulo("Alterar Filial");
    Conteudo.row(edtFilial.lists(Dados->qrFilial, "APELIDO", {"COD_FILIAL", "CIDADE"}, "COD_FILIAL").label("Filial")
                     .search("Pesquisa Filiais"));
    FormCreate();
}

void TfrmAlterarFilial::BtCancelarClick()
{
    Dados->qrFilial.locate("COD_FILIAL", m_antes);
    TfrmTelaComum::BtCancelarClick();
}
