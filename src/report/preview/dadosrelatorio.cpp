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

const char *const nothing = "Nenhum resultado atendeu à consulta";

QString author() { return TDadosRelatorio::programa().nome + TDadosRelatorio::programa().versao; }

Document *gathered = nullptr; // by MostraJuntos

void mostra(Document document, QWidget *front, bool email, bool pdf)
{
    TfrmVisualizarRelatorio window(std::move(document), front);
    window.Relatorio.showButtons(email, pdf);
    if (const auto &script = TDadosRelatorio::programa().mostra) script(window);
    else window.exec();
}

} // namespace

// ---- The window ---------------------------------------------------------------------------------------------------

TfrmVisualizarRelatorio::TfrmVisualizarRelatorio(Document relatorio, QWidget *parent)
    : QDialog(parent), Relatorio(std::move(relatorio))
{
    const auto &program = TDadosRelatorio::programa();
    setObjectName(QStringLiteral("frmVisualizarRelatorio"));
    setWindowTitle(program.nome + u'-' + program.versao + QStringLiteral(" [Automação e Controle de Transportes]"));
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
    if (Relatorio.isBusy()) Relatorio.cancel();
    else QDialog::reject();
}

void TfrmVisualizarRelatorio::EnviarPorEmail()
{
    const auto &program = TDadosRelatorio::programa();
    const QString title = Relatorio.document().title;
    const PdfDoEmail pdf(title.isEmpty() || title == u"Report" ? QStringLiteral("Relatorio") : title);
    if (!Relatorio.savePdf(pdf.arquivo)) return;
    if (program.email) program.email(title, pdf.arquivo);
    else Message::warning(QStringLiteral("O envio de e-mail não está disponível."));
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
    const Programa &program = programa();
    if (!TituloDoRelatorio.isEmpty()) relatorio.setTitle(TituloDoRelatorio);
    relatorio.set(QStringLiteral("System"), program.nome + QStringLiteral(" - ") + program.versao)
        .set(QStringLiteral("Branch"), program.filial ? program.filial() : QString())
        .set(QStringLiteral("User"), program.usuario ? program.usuario() : QString())
        .set(QStringLiteral("Filter"), DescricaoFiltros);
    relatorio.setHeader(Colocar_Cabecalho ? Report(QStringLiteral("cabecalho")).text().toText() : QString());
    relatorio.setStripes(ZebrarDetalhes);
    if (!relatorio.query) relatorio.query = program.consulta;

    Document document = relatorio.prepare();
    document.info.author = author();
    document.printer = relatorio.printer;
    return document;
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
    Document document;
    try {
        document = Prepara(relatorio, Colocar_Cabecalho, TituloDoRelatorio, DescricaoFiltros, ZebrarDetalhes);
    } catch (const ReportError &error) {
        relatorio.progress = before;
        wait.reset();
        Message::error(error.message());
        return;
    }
    relatorio.progress = before;
    wait.reset();
    if (stopped) return;
    if (document.isEmpty()) {
        Message::information(QString::fromUtf8(nothing));
        return;
    }
    mostra(std::move(document), wait.parentWidget(), BotaoEmail, BotaoPdf); // the active one was `wait`
}

void TDadosRelatorio::Mostra(Document document, bool BotaoEmail, bool BotaoPdf)
{
    if (gathered) gathered->append(document);
    else mostra(std::move(document), QApplication::activeWindow(), BotaoEmail, BotaoPdf);
}

void TDadosRelatorio::MostraJuntos(const QString &title, const std::function<void()> &work)
{
    Document all;
    {
        const QScopedValueRollback here(gathered, &all);
        work();
    }
    all.title = title;
    if (!all.isEmpty()) Mostra(std::move(all), false);
}

void TDadosRelatorio::ExportaRelatorioPDF(Report &relatorio, const QString &arquivo)
{
    Prepara(relatorio).savePdf(arquivo);
}

void TDadosRelatorio::Imprimir_Relatorio_Template(const QString &nome, const QString &impressora,
                                                  const QString &nomeDoArquivo)
{
    if (nome.isEmpty()) return;
    const QString text = programa().modelo ? programa().modelo(nome) : QString();
    if (text.isEmpty()) {
        Message::warning(QStringLiteral("Relatório %1 não encontrado.").arg(nome));
        return;
    }
    try {
        Report relatorio = Report::fromText(text, nome);
        relatorio.printer = impressora;
        relatorio.name = nomeDoArquivo;
        PreparaImpressaoBaseadaNoModelo(relatorio, false, {}, {});
    } catch (const ReportError &error) {
        Message::error(error.message());
    }
}
