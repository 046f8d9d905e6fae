#include "app/forms/TelaEspera.h"

#include "app/forms/TelaComum.h"
#include "ui/busy.h"

#include <QApplication>
#include <QRandomGenerator>
#include <QTimer>

namespace {

class TfrmTelaEspera : public TfrmTelaComum
{
public:
    TfrmTelaEspera();

    QUERIES(qrFrases)
    CONTROLS(Label, Label1, mmoFrase)

private:
    void MostraFrase();
    QTimer tmr1;
};

std::unique_ptr<TfrmTelaEspera> frmTelaEspera;

TfrmTelaEspera::TfrmTelaEspera()
{
    Titulo("Processando...");
    mmoFrase.setWordWrap(true);
    mmoFrase.setMinimumSize(300, 60);
    mmoFrase.setAlignment(Qt::AlignTop | Qt::AlignLeft);
    auto *dots = new Busy(this);
    Conteudo.row(dots->columns(2), box().columns(10).row(Label1.large().says("Aguarde um instante")).row(mmoFrase));
    BtGravar.hide();
    BtCancelar.hide();
    FormCreate();

    qrFrases.select("select * from FRASES").open();
    MostraFrase();
    connect(&tmr1, &QTimer::timeout, this, [this] { MostraFrase(); });
    tmr1.start(10000);
}

void TfrmTelaEspera::MostraFrase()
{
    const int count = qrFrases.countRows();
    const bool found = count > 0 && qrFrases.locate("COD_FRASE", QRandomGenerator::global()->bounded(count));
    mmoFrase.setText(found ? qrFrases.string("DESCRICAO") : QString());
}

} // namespace

void MostraTelaEspera()
{
    if (!frmTelaEspera) frmTelaEspera = std::make_unique<TfrmTelaEspera>();
    frmTelaEspera->show();
    frmTelaEspera->raise();
    QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

void EscondeTelaEspera() { frmTelaEspera.reset(); }
