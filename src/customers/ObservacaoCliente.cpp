#include "customers/ObservacaoCliente.h"

#include "app/RotinasSistema.h"

TfrmObservacaoCliente::TfrmObservacaoCliente(const QString &cliente, const QString &obs)
{
    Titulo(cliente);
    BtGravar.hide();
    BtCancelar.setText("Fechar");
    imgAviso.setIcon("informacao");
    mmObs.setText(obs);
    Conteudo.row(imgAviso.columns(1), lblAviso.says("Este cliente possui observações")).row(mmObs.readOnly().lines(8));
    FormCreate();
}

static const bool ligado = [] {
    TelasDoSistema().obsCliente = [](const QString &cliente, const QString &obs) {
        TfrmObservacaoCliente(cliente, obs).exec();
    };
    return true;
}();
