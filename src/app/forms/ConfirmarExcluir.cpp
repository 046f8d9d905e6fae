#include "app/forms/ConfirmarExcluir.h"

TfrmConfirmarExcluir::TfrmConfirmarExcluir()
{
    Titulo("Atenção");
    imgAviso.setIcon("aviso", 40);
    Conteudo.row(imgAviso.columns(2), lblMensagem.says("Deseja realmente excluir\no registro selecionado?").columns(10))
        .row(Label2.says("Para confirmar a exclusão, digite EXCLUIR e pressione Ok"))
        .row(edtExcluir.important());
    FormCreate();
}

void TfrmConfirmarExcluir::BtGravarClick()
{
    if (edtExcluir.text() == u"EXCLUIR") accept();
    else edtExcluir.refuse("O texto informado não confere");
}

bool ConfirmaExclusao(const QString &pergunta)
{
    TfrmConfirmarExcluir dialog;
    if (!pergunta.isEmpty()) dialog.lblMensagem.setText(pergunta);
    return dialog.exec() == QDialog::Accepted;
}

bool ConfirmaRetirada(const DataSet &lista, const QString &qual)
{
    return lista.hasRow()
           && Message::confirm("Deseja realmente excluir o registro selecionado?\r\n\r\n" + qual, Message::Answer::No);
}
