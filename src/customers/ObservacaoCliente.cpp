#include "customers/ObservacaoCliente.h"

TfrmObservacaoCliente::TfrmObservacaoCliente(const QString &cliente, const QString &obs)
{
    Titulo(cliente);
    BtGravar.hide();
    BtCancelar.setText("Fechar");
    imgAviso.setIcon("informacao");
    mmObs.setText(obs);
    Conteudo.row(imgAviso.columns(1), lblAviso.says("Este Cliente possui observações"))
        .row(mmObs.readOnly().lines(8));
    FormCreate();
}
