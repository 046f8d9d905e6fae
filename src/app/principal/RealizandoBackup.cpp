#include "app/principal/RealizandoBackup.h"

#include "app/RotinasSistema.h"
#include "app/forms/TelaEspera.h"
#include "base/clock.h"
#include "data/backup.h"

#include <QCoreApplication>
#include <QFile>
#include <QProgressBar>
#include <QSaveFile>
#include <QThread>
#include <QTimer>

#include <stdexcept>

namespace {

void copyWhole(const QString &from, const QString &to)
{
    QFile source(from);
    QSaveFile target(to); // an older file stays until this one is whole
    if (!source.open(QIODevice::ReadOnly)) throw std::runtime_error((from + ": " + source.errorString()).toStdString());
    if (!target.open(QIODevice::WriteOnly)) throw std::runtime_error((to + ": " + target.errorString()).toStdString());
    while (!source.atEnd()) {
        const QByteArray part = source.read(1 << 20);
        if (part.isEmpty() || target.write(part) != part.size())
            throw std::runtime_error(("Não foi possível gravar " + to + ".\nVerifique o espaço em disco.").toStdString());
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
    if (!target.commit()) throw std::runtime_error((to + ": " + target.errorString()).toStdString());
}

} // namespace

TfrmRealizandoBackup::TfrmRealizandoBackup(const QString &arquivo) : m_arquivo(arquivo)
{
    Titulo("Cópia de segurança");
    struct Busy : QProgressBar
    {
        Busy() { setRange(0, 0); }
        QSize sizeHint() const override { return {420, QProgressBar::sizeHint().height()}; }
    };
    auto *busy = new Busy;
    Conteudo.row(lblProgresso.says("Preparando...")).row(*busy);
    BtGravar.hide();
    FormCreate();
}

TfrmRealizandoBackup::~TfrmRealizandoBackup()
{
    m_cancelado = true;
    if (m_thread) m_thread->wait();
}

void TfrmRealizandoBackup::FormShow()
{
    TfrmTelaComum::FormShow();
    auto *progress = new QTimer(this);
    connect(progress, &QTimer::timeout, this, [this] {
        lblProgresso.says(QStringLiteral("%1 MB gravados").arg(double(m_gravado) / (1 << 20), 0, 'f', 1).replace(u'.', u','));
    });
    progress->start(300);
    m_thread = QThread::create([this] { executa(); });
    m_thread->setParent(this);
    m_thread->start();
}

// On the thread: only the address and the two counters are shared.
void TfrmRealizandoBackup::executa()
{
    QString failure;
    try {
        backupDatabase(Dados->IB_Frelvano.address(), m_arquivo, [this](qint64 written) {
            m_gravado = written;
            return !m_cancelado;
        });
    } catch (const std::exception &error) {
        failure = QString::fromUtf8(error.what());
    }
    QMetaObject::invokeMethod(this, [this, failure] { termina(failure); }, Qt::QueuedConnection);
}

void TfrmRealizandoBackup::termina(const QString &erro)
{
    m_thread->wait();
    m_thread = nullptr;
    Realizado_Com_Sucesso = erro.isEmpty();
    if (!Realizado_Com_Sucesso && !m_cancelado) Message::error("Falha ao realizar a cópia de segurança\r\n" + erro);
    done(Realizado_Com_Sucesso ? Accepted : Rejected);
}

void TfrmRealizandoBackup::BtCancelarClick()
{
    m_cancelado = true;
    BtCancelar.setEnabled(false);
}

bool CopiaDeSeguranca(const QString &escolhido)
{
    const QString scratch = PastaTemporaria + "bkp.fbk";
    TfrmRealizandoBackup backup(scratch);
    backup.exec();
    if (!backup.Realizado_Com_Sucesso) return false;
    const QString name = TiraExtensao(escolhido) + Clock::now().toString(u" dd-MM-yyyy 'às' HH_mm_ss") + ".fbk";
    try {
        const TelaEspera wait;
        copyWhole(scratch, name);
    } catch (const std::exception &error) {
        Message::error(QString::fromUtf8(error.what()));
        return false;
    }
    QFile::remove(scratch);
    Query &settings = Dados->tbConfig;
    settings.reopen();
    settings.edit();
    settings.set("CAMINHO_BACKUP", escolhido);
    settings.set("DATA_ULTIMO_BKP", Clock::today());
    settings.post();
    Message::information("A cópia de segurança foi gravada em\r\n" + name);
    return true;
}
