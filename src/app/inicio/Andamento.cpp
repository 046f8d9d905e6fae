#include "app/inicio/Andamento.h"

#include "data/backup.h"

#include <QProgressBar>
#include <QTimer>

TfrmAndamento::TfrmAndamento(const QString &titulo, const QString &falha, Trabalho trabalho)
    : m_falha(falha), m_trabalho(std::move(trabalho))
{
    Titulo(titulo);
    struct Busy : QProgressBar
    {
        explicit Busy(QWidget *parent) : QProgressBar(parent) { setRange(0, 0); }
        QSize sizeHint() const override { return {420, QProgressBar::sizeHint().height()}; }
    };
    auto *busy = new Busy(this);
    Conteudo.row(lblProgresso.says(m_texto)).row(*busy);
    BtGravar.hide();
    BtCancelar.setFocusPolicy(Qt::NoFocus); // a second Enter on "Backup" would press it, or a login typed ahead
    FormCreate();
}

void TfrmAndamento::FormShow()
{
    TfrmTelaComum::FormShow();
    if (m_thread.joinable()) return;
    auto *progress = new QTimer(this);
    connect(progress, &QTimer::timeout, this, [this] {
        const std::lock_guard lock(m_mutex);
        lblProgresso.says(m_texto);
    });
    progress->start(300);
    m_thread = std::jthread([this] { executa(); });
}

// On the thread.
void TfrmAndamento::executa()
{
    QString failure;
    try {
        m_trabalho([this](const QString &texto) {
            const std::lock_guard lock(m_mutex);
            m_texto = texto;
            return !m_cancelado;
        });
    } catch (const BackupCancelled &) {
        m_interrompido = true;
    } catch (const std::exception &error) {
        failure = QString::fromUtf8(error.what());
    }
    QMetaObject::invokeMethod(this, [this, failure] { termina(failure); }, Qt::QueuedConnection);
}

void TfrmAndamento::termina(const QString &erro)
{
    m_thread.join();
    Realizado_Com_Sucesso = erro.isEmpty() && !m_interrompido;
    if (!erro.isEmpty()) Message::error(m_falha + erro);
    done(Realizado_Com_Sucesso ? Accepted : Rejected);
}

void TfrmAndamento::BtCancelarClick()
{
    m_cancelado = true;
    BtCancelar.setEnabled(false);
}
