#include "app/mail/EmailEnviado.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "ui/style.h"

REGISTER_FORM(TfrmEmailEnviado);

TfrmEmailEnviado::TfrmEmailEnviado()
{
    Titulo("E-mails Enviados");
    BtGravar.hide();
    BtCancelar.action("Sair", "sair", [this] { BtCancelarClick(); });

    qrEmails.select("select ID, DATA_HORA, ASSUNTO, DESTINATARIO, CORPO, ERRO_MSG, iif(ANEXO <> '', 'T', 'F') as ANEXO "
                    "from EMAIL_ENVIADO order by ID desc");
    qrEmails.column("ANEXO").flag = true;
    qrEmails.column("DATA_HORA").displayFormat = "dd/mm/yyyy hh:nn";
    grdEmails
        .shows(qrEmails, {{"ANEXO", "Anexo", 6},
                          {"ASSUNTO", "Assunto", 40},
                          {"DATA_HORA", "Data", 15},
                          {"DESTINATARIO", "Destinatário", 40}})
        .rowColor([](const DataSet &emails, int row) {
            return emails.valueAt(row, "ERRO_MSG").isNull() ? QColor() : Style::danger;
        })
        .lines(8)
        .onDoubleClick([this] { Abre(); });
    Conteudo.row(grdEmails).row(mmoErro.label("Aviso").lines(2).readOnly()).row(mmoCorpo.lines(6).readOnly());
    mmoErro.setMaximumHeight(56);
    FormCreate();
    resize(900, 680);

    connect(&qrEmails, &DataSet::rowChanged, this, [this] { MostraAtual(); });
    qrEmails.open();
    MostraAtual();
}

void TfrmEmailEnviado::MostraAtual()
{
    mmoCorpo.setText(qrEmails.string("CORPO"));
    mmoErro.setText(qrEmails.string("ERRO_MSG"));
    mmoErro.setVisible(!qrEmails.isNull("ERRO_MSG"));
}

void TfrmEmailEnviado::Abre()
{
    if (!qrEmails.hasRow()) return;
    const QVariant message = Dados->IB_ConexaoAuxiliar.value("select ARQUIVO_EML from EMAIL_ENVIADO where ID = :id",
                                                             {{"id", qrEmails.value("ID")}});
    const QString file = ArquivoTemporario(MD5Texto(DataParaTexto(Clock::today())) + ".eml");
    Paths::writeWhole(Paths::real(file), message.toByteArray());
    AbrirArquivo(file);
}
