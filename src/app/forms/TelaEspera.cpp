#include "app/forms/TelaEspera.h"

#include "app/DataModulo.h"
#include "app/forms/TelaComum.h"
#include "ui/busy.h"

#include <QApplication>
#include <QEventLoop>
#include <QRandomGenerator>
#include <QTimer>

#include <thread>

namespace {

class TfrmTelaEspera : public TfrmTelaComum
{
public:
    TfrmTelaEspera();

    CONTROLS(Label, Label1, mmoFrase)

    void Avisa(const QString &aviso);
    void PodeCancelar(std::stop_source parar);
    void BtCancelarClick() override;

private:
    void MostraFrase();
    QTimer tmr1;
    std::stop_source m_parar{std::nostopstate};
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
    BtCancelar.setEnabled(false);
    BtCancelar.setFocusPolicy(Qt::NoFocus); // a second Enter on "Transmitir" would press it
    FormCreate();

    MostraFrase();
    connect(&tmr1, &QTimer::timeout, this, [this] { MostraFrase(); });
    tmr1.start(10000);
}

void TfrmTelaEspera::MostraFrase()
{
    static QStringList phrases; // read once: each sending waits here twice
    if (phrases.isEmpty())
        for (const DataRow &phrase : Dados->IB_Frelvano.rows("select DESCRICAO from FRASES"))
            phrases << phrase["DESCRICAO"].toString();
    if (!phrases.isEmpty()) mmoFrase.setText(phrases[QRandomGenerator::global()->bounded(phrases.size())]);
}

void TfrmTelaEspera::Avisa(const QString &aviso)
{
    tmr1.stop();
    mmoFrase.setText(aviso);
}

void TfrmTelaEspera::PodeCancelar(std::stop_source parar)
{
    m_parar = std::move(parar);
    Label1.says(QStringLiteral("Aguarde um instante"));
    BtCancelar.setEnabled(m_parar.stop_possible());
    BtCancelar.setVisible(m_parar.stop_possible());
}

void TfrmTelaEspera::BtCancelarClick()
{
    m_parar.request_stop();
    Label1.says(QStringLiteral("Cancelando..."));
    BtCancelar.setEnabled(false);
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
bool EmEspera() { return bool(frmTelaEspera); }

void Espera(const std::function<void(std::stop_token parar)> &trabalho) { EsperaAvisando({}, trabalho); }

void EsperaAvisando(const QString &aviso, const std::function<void(std::stop_token parar)> &trabalho)
{
    const bool before = bool(frmTelaEspera);
    if (!before) frmTelaEspera = std::make_unique<TfrmTelaEspera>();
    const std::stop_source stop;
    frmTelaEspera->hide();
    frmTelaEspera->PodeCancelar(stop);
    if (!aviso.isEmpty()) frmTelaEspera->Avisa(aviso);
    frmTelaEspera->setWindowModality(Qt::ApplicationModal); // the other windows live on, but take no input
    MostraTelaEspera();

    std::exception_ptr error;
    QEventLoop loop;
    std::thread thread([&] {
        try {
            trabalho(stop.get_token());
        } catch (...) {
            error = std::current_exception();
        }
        QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection);
    });
    loop.exec();
    thread.join();
    if (before) frmTelaEspera->PodeCancelar(std::stop_source(std::nostopstate));
    else EscondeTelaEspera();
    if (error) std::rethrow_exception(error);
}
