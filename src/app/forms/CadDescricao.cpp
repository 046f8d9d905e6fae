#include "app/forms/CadDescricao.h"

TfrmCadDescricao::TfrmCadDescricao(const QString &titulo, const QString &tabela, const QString &chave)
{
    Titulo(titulo);
    TbPrincipal.select("SELECT * FROM " + tabela)
        .key(chave)
        .editable()
        .orderedBy(chave, "Código")
        .orderedBy("DESCRICAO", "Descrição")
        .setOrderingItem(2);
    Gera_Codigo = true;
    Manutencao.row(edtCodigo.bind(chave).readOnly(), edtDescricao.bind("DESCRICAO").required("Informe a descrição"));
}
