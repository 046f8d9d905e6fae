#include "customers/ResumoColeta.h"

TfrmResumoColeta::TfrmResumoColeta(qint64 numero)
{
    Conteudo.row(lblNumColeta.says(QString::number(numero)).large().label("Coleta Nº"));
    Pergunta("Coleta de Mercadoria", "Deseja imprimir a coleta agora?");
}

TfrmResumoColeta::TfrmResumoColeta(DataSet &coleta)
{
    Conteudo.of(coleta)
        .row(edtData.bind("DATA").label("Data"), edtHora.bind("HORA").label("Hora"),
             edtSolicitante.bind("SOLICITANTE").label("Solicitante"))
        .row(edtPeso.bind("PESO").label("Peso"), edtDestinatario.bind("DESTINATARIO").label("Destinatário"))
        .row(edtTipoMercadoria.bind("TIPO_MERCADORIA").label("Tipo de Mercadoria"), edtRota.bind("ROTA").label("Rota"));
    coleta.setReadOnly(true);
    Pergunta("Verificação de Coleta", "Continuar com o lançamento da coleta?");
}

void TfrmResumoColeta::Pergunta(const QString &titulo, const QString &pergunta)
{
    Titulo(titulo);
    BtGravar.setText("Sim");
    BtCancelar.setText("Não");
    Conteudo.row(lblPergunta.says(pergunta));
    FormCreate();
}
