#include "report/preview/dadosrelatorio.h"

#include "base/message.h"
#include "report/preview/pdfdoemail.h"
#include "report/template.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProgressDialog>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QScreen>
#include <QVBoxLayout>

namespace {

const char *const nothing = "Nenhum resultado respondeu à consulta";

QString author() { return TDadosRelatorio::programa().nome + TDadosRelatorio::programa().versao; }

Document *reunidos = nullptr; // by MostraJuntos

void mostra(Document documento, QWidget *front, bool email, bool pdf)
{
    TfrmVisualizarRelatorio janela(std::move(documento), front);
    janela.Relatorio.showButtons(email, pdf);
    if (const auto &script = TDadosRelatorio::programa().mostra) script(janela);
    else janela.exec();
}

} // namespace

// ---- The window ---------------------------------------------------------------------------------------------------

TfrmVisualizarRelatorio::TfrmVisualizarRelatorio(Document relatorio, QWidget *parent)
    : QDialog(parent), Relatorio(std::move(relatorio))
{
    const auto &programa = TDadosRelatorio::programa();
    setObjectName(QStringLiteral("frmVisualizarRelatorio"));
    setWindowTitle(programa.nome + u'-' + programa.versao + QStringLiteral(" [Automação e Controle de Transportes]"));
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(&Relatorio);
    resize(QGuiApplication::primaryScreen()->availableSize() * 0.9);
    Relatorio.setFocus();
    connect(&Relatorio, &Preview::closeWanted, this, [this] { reject(); });
    connect(&Relatorio, &Preview::emailWanted, this, [this] { EnviarPorEmail(); });
}

void TfrmVisualizarRelatorio::showEvent(QShowEvent *event)
{
    setWindowState(windowState() | Qt::WindowMaximized);
    QDialog::showEvent(event);
}

void TfrmVisualizarRelatorio::reject()
{
    if (Relatorio.isBusy())
        Relatorio.cancel();
    else
        QDialog::reject();
}

void TfrmVisualizarRelatorio::EnviarPorEmail()
{
    const auto &programa = TDadosRelatorio::programa();
    const QString title = Relatorio.document().title;
    const PdfDoEmail pdf(title.isEmpty() || title == u"Report" ? QStringLiteral("Relatorio") : title);
    if (!Relatorio.savePdf(pdf.arquivo)) return;
    if (programa.email)
        programa.email(title, pdf.arquivo);
    else
        Message::warning(QStringLiteral("O envio de e-mail não está disponível."));
}

// ---- The way there ------------------------------------------------------------------------------------------------

TDadosRelatorio::Programa &TDadosRelatorio::programa()
{
    static Programa programa;
    return programa;
}

Document TDadosRelatorio::Prepara(Report &relatorio, bool Colocar_Cabecalho, const QString &TituloDoRelatorio,
                                  const QString &DescricaoFiltros, bool ZebrarDetalhes)
{
    const Programa &por = programa();
    if (!TituloDoRelatorio.isEmpty()) relatorio.setTitle(TituloDoRelatorio);
    relatorio.set(QStringLiteral("System"), por.nome + QStringLiteral(" - ") + por.versao)
        .set(QStringLiteral("Branch"), por.filial ? por.filial() : QString())
        .set(QStringLiteral("User"), por.usuario ? por.usuario() : QString())
        .set(QStringLiteral("Filter"), DescricaoFiltros);
    relatorio.setHeader(Colocar_Cabecalho ? Report(QStringLiteral("cabecalho")).text().toText() : QString());
    relatorio.setStripes(ZebrarDetalhes);
    if (!relatorio.query) relatorio.query = por.consulta;

    Document documento = relatorio.prepare();
    documento.info.author = author();
    documento.printer = relatorio.printer;
    return documento;
}

void TDadosRelatorio::PreparaImpressaoBaseadaNoModelo(Report &relatorio, bool Colocar_Cabecalho,
                                                      const QString &TituloDoRelatorio, const QString &DescricaoFiltros,
                                                      bool BotaoEmail, bool BotaoPdf, bool ZebrarDetalhes)
{
    // Most reports stand at once; a long one says that it is coming, and can be given up.
    QProgressDialog wait(QStringLiteral("Preparando o relatório..."), QStringLiteral("Cancelar"), 0, 0,
                         QApplication::activeWindow());
    wait.setWindowModality(Qt::ApplicationModal);
    wait.findChild<QPushButton *>()->setAutoDefault(false); // an impatient Enter gives up nothing
    bool stopped = false;
    QElapsedTimer since;
    since.start();
    const auto before = relatorio.progress;
    relatorio.progress = [&](int rows) {
        if (!since.hasExpired(600)) return true;
        wait.setLabelText(QStringLiteral("Preparando o relatório: %L1 linhas").arg(rows));
        wait.show(); // no other window takes clicks from now on
        QApplication::processEvents();
        return !(stopped = wait.wasCanceled());
    };
    Document documento;
    try {
        documento = Prepara(relatorio, Colocar_Cabecalho, TituloDoRelatorio, DescricaoFiltros, ZebrarDetalhes);
    } catch (const ReportError &error) {
        relatorio.progress = before;
        wait.reset();
        Message::error(error.message());
        return;
    }
    relatorio.progress = before;
    wait.reset();
    if (stopped) return;
    if (documento.isEmpty()) {
        Message::information(QString::fromUtf8(nothing));
        return;
    }
    mostra(std::move(documento), wait.parentWidget(), BotaoEmail, BotaoPdf); // the active one was `wait`
}

void TDadosRelatorio::Mostra(Document documento, bool BotaoEmail, bool BotaoPdf)
{
    if (reunidos) reunidos->append(documento);
    else mostra(std::move(documento), QApplication::activeWindow(), BotaoEmail, BotaoPdf);
}

void TDadosRelatorio::MostraJuntos(const QString &titulo, const std::function<void()> &trabalho)
{
    Document todos;
    {
        const QScopedValueRollback daqui(reunidos, &todos);
        trabalho();
    }
    todos.title = titulo;
    if (!todos.isEmpty()) Mostra(std::move(todos), false);
}

void TDadosRelatorio::ExportaRelatorioPDF(Report &relatorio, const QString &arquivo)
{
    Prepara(relatorio).savePdf(arquivo);
}

void TDadosRelatorio::Imprimir_Relatorio_Template(const QString &nome, const QString &impressora,
                                                  const QString &nomeDoArquivo)
{
    if (nome.isEmpty()) return;
    const QString texto = programa().modelo ? programa().modelo(nome) : QString();
    if (texto.isEmpty()) {
        Message::warning(QStringLiteral("Relatório %1 não encontrado.").arg(nome));
        return;
    }
    try {
        Report relatorio = Report::fromText(texto, nome);
        relatorio.printer = impressora;
        relatorio.name = nomeDoArquivo;
        PreparaImpressaoBaseadaNoModelo(relatorio, false, {}, {});
    } catch (const ReportError &error) {
        Message::error(error.message());
    }
}
