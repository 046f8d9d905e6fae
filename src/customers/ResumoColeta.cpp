#include "customers/ResumoColeta.h"

TfrmResumoColeta::TfrmResumoColeta(DataSet &coleta)
{
    Titulo("Verificação de Coleta");
    BtGravar.setText("Sim");
    BtCancelar.setText("Não");
    Conteudo.of(coleta)
        .row(edtData.bind("DATA").label("Data"), edtHora.bind("HORA").label("Hora"), edtSolicitante.bind("SOLICITANTE").label("Solicitante"))
        .row(edtPeso.bind("PESO").label("Peso"), edtDestinatario.bind("DESTINATARIO").label("Destinatário"))
        .row(edtTipoMercadoria.bind("TIPO_MERCADORIA").label("Tipo Mercadoria"), edtRota.bind("ROTA").label("Rota"))
        .row(lblPergunta.says("Continuar com o lançamento da coleta?"));
    coleta.setReadOnly(true);
    FormCreate();
}
