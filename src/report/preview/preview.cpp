#include "report/preview/preview.h"

#include "base/message.h"
#include "base/paths.h"
#include "base/usualfolder.h"

#include <QApplication>
#include <QFileDialog>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPrinter>
#include <QPushButton>
#include <QRegularExpression>
#include <QShortcut>

std::function<QIcon(const QString &)> Preview::icon;

Preview::Preview(Document document, QWidget *parent) : QWidget(parent), m_document(std::move(document))
{
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(m_tools = tools());
    column->addWidget(&m_view, 1);
    column->addWidget(foot());
    m_view.setDocument(&m_document);
    setFocusProxy(&m_view);
    connectTools();
    showPage();
    showZoom();
}

QWidget *Preview::tools()
{
    auto *tools = new QWidget;
    tools->setProperty("band", true);
    auto *row = new QHBoxLayout(tools);
    row->setContentsMargins(8, 6, 8, 6);
    row->setSpacing(4);
    const auto add = [&](QWidget *widget) { row->addWidget(widget); };
    const auto edit = [&](const char *name, const QString &hint, int width) {
        auto *edit = new QLineEdit;
        edit->setObjectName(QLatin1String(name));
        edit->setToolTip(hint);
        edit->setFixedWidth(width);
        add(edit);
        return edit;
    };

    add(m_first = button("btnPrimeiraPagina", "Primeira página", "primeira-pagina", {}, [this] { m_view.goTo(0); }));
    add(m_previous =
            button("btnPaginaAnterior", "Página anterior", "anterior", {}, [this] { m_view.goTo(m_view.page() - 1); }));
    m_page = edit("edtPagina", "Página", 52);
    m_page->setAlignment(Qt::AlignCenter);
    add(m_pages = new QLabel(QStringLiteral("de %1").arg(m_document.pageCount())));
    add(m_next =
            button("btnProximaPagina", "Próxima página", "proximo", {}, [this] { m_view.goTo(m_view.page() + 1); }));
    add(m_last = button("btnUltimaPagina", "Última página", "ultima-pagina", {},
                        [this] { m_view.goTo(m_document.pageCount() - 1); }));
    row->addSpacing(12);
    add(button("btnPaginaInteira", "Página inteira", "pagina-inteira", {},
               [this] { m_view.fit(PageView::Fit::Page); }));
    add(button("btnLarguraPagina", "Largura da página", "largura-pagina", {},
               [this] { m_view.fit(PageView::Fit::Width); }));
    add(button("btnZoom100", "Zoom de 100 %", "tamanho-real", {}, [this] { m_view.setZoom(1); }));
    m_zoom = edit("edtZoom", "Zoom", 58);
    m_zoom->setAlignment(Qt::AlignCenter);
    row->addSpacing(12);
    m_search = edit("edtLocalizar", "Localizar no relatório", 150);
    m_search->setPlaceholderText(QStringLiteral("Localizar"));
    add(m_hits = new QLabel);
    row->addStretch(1);
    add(m_print = button("btnImprimir", "Imprimir relatório", "imprimir", "&Imprimir", [this] { print(); }));
    add(m_pdf = button("btnPdf", "Salvar como arquivo PDF", "pdf", "&PDF",
                       [this] { saveAs("Arquivo PDF (*.pdf)", ".pdf", &Preview::savePdf); }));
    add(m_sheet = button("btnExcel", "Salvar como arquivo Excel", "planilha", "E&xcel",
                         [this] { saveAs("Planilha (*.xlsx)", ".xlsx", &Preview::saveSpreadsheet); }));
    add(m_email = button("btnEmail", "Enviar por e-mail", "email", "&E-mail", [this] { emit emailWanted(); }));
    add(button("btnSair", "Sair", "sair", "Sair", [this] { emit closeWanted(); }));
    return tools;
}

QWidget *Preview::foot()
{
    auto *foot = new QWidget;
    auto *row = new QHBoxLayout(foot);
    row->setContentsMargins(10, 3, 10, 3);
    row->addWidget(m_status = new QLabel);
    row->addStretch(1);
    row->addWidget(m_cancel =
                       button("btnCancelar", "Cancelar a impressão", "cancelar", "Cancelar", [this] { cancel(); }));
    foot->setMinimumHeight(m_cancel->sizeHint().height() + 6);
    foot->hide(); // the room is the page's until there is something to tell
    return foot;
}

void Preview::connectTools()
{
    connect(&m_view, &PageView::pageChanged, this, [this] { showPage(); });
    connect(&m_view, &PageView::zoomChanged, this, [this] { showZoom(); });
    connect(m_page, &QLineEdit::returnPressed, this, [this] {
        bool valid = false;
        const int page = m_page->text().toInt(&valid);
        if (valid) m_view.goTo(page - 1);
        showPage();
    });
    connect(m_zoom, &QLineEdit::returnPressed, this, [this] {
        bool valid = false;
        const double percent = m_zoom->text().remove(u'%').trimmed().replace(u',', u'.').toDouble(&valid);
        m_view.setZoom(valid ? percent / 100 : 1);
        showZoom();
    });
    connect(m_search, &QLineEdit::returnPressed, this, [this] { find(m_search->text()); });
    connect(new QShortcut(QKeySequence::Find, this), &QShortcut::activated, this, [this] {
        m_search->setFocus();
        m_search->selectAll();
    });
    connect(new QShortcut(QKeySequence::Print, this), &QShortcut::activated, this, [this] { print(); });
}

QPushButton *Preview::button(const char *name, const QString &hint, const QString &picture, const QString &caption,
                             std::function<void()> action)
{
    auto *button = new QPushButton;
    button->setObjectName(QLatin1String(name));
    button->setToolTip(hint);
    button->setAccessibleName(hint);
    button->setFocusPolicy(Qt::TabFocus);
    button->setAutoDefault(false);
    button->setText(caption);
    if (icon) button->setIcon(icon(picture));
    else if (caption.isEmpty()) button->setText(hint);
    button->setIconSize({18, 18});
    if (caption.isEmpty()) button->setProperty("bare", true);
    connect(button, &QPushButton::clicked, this, std::move(action));
    return button;
}

// Enter presses the button with the cursor, as in the program's other windows.
void Preview::keyPressEvent(QKeyEvent *event)
{
    auto *button = qobject_cast<QPushButton *>(window()->focusWidget());
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (button && enter && !event->isAutoRepeat()) button->click();
    else QWidget::keyPressEvent(event);
}

void Preview::showButtons(bool email, bool pdf)
{
    m_email->setVisible(email);
    m_pdf->setVisible(pdf);
}

void Preview::showPage()
{
    const int page = m_view.page(), last = m_document.pageCount() - 1;
    m_page->setText(QString::number(page + 1));
    m_first->setEnabled(page > 0);
    m_previous->setEnabled(page > 0);
    m_next->setEnabled(page < last);
    m_last->setEnabled(page < last);
}

void Preview::showZoom() { m_zoom->setText(QString::number(qRound(m_view.zoom() * 100)) + QStringLiteral(" %")); }

void Preview::find(const QString &text)
{
    if (text == m_wanted && m_hitCount > 0) {
        m_hit = (m_hit + 1) % m_hitCount;
        m_view.showFound(m_hit);
    } else {
        m_wanted = text;
        std::vector<Document::Found> found = m_document.find(text);
        m_hitCount = int(found.size());
        // From the page that is seen onwards.
        const auto here =
            std::find_if(found.begin(), found.end(), [&](const Document::Found &f) { return f.page >= m_view.page(); });
        m_hit = here == found.end() ? 0 : int(here - found.begin());
        m_view.setFound(std::move(found), m_hit);
    }
    m_hits->setText(text.trimmed().isEmpty() ? QString()
                    : m_hitCount == 0        ? QStringLiteral("nada encontrado")
                                             : QStringLiteral("%1 de %2").arg(m_hit + 1).arg(m_hitCount));
}

// ---- Printing and saving ------------------------------------------------------------------------------------------

// Long work lets the window breathe: it shows how far it is and can be stopped.
bool Preview::work(const QString &what, const std::function<bool(const Document::Progress &)> &action)
{
    if (m_busy) return false;
    m_busy = true;
    m_stopped = false;
    m_tools->setEnabled(false);
    m_cancel->show();
    m_status->parentWidget()->show();
    bool done = false;
    QString problem;
    try {
        done = action([&](int page, int pages) {
            m_status->setText(QStringLiteral("%1: página %2 de %3").arg(what).arg(page + 1).arg(pages));
            QApplication::processEvents();
            return !m_stopped;
        });
    } catch (const std::exception &error) {
        problem = QString::fromUtf8(error.what());
    }
    m_cancel->hide();
    m_tools->setEnabled(true);
    m_busy = false;
    m_status->setText(done                ? what + QStringLiteral(": concluído")
                      : problem.isEmpty() ? what + QStringLiteral(": cancelado")
                                          : QString());
    if (!problem.isEmpty()) Message::error(problem);
    return done;
}

void Preview::print()
{
    m_status->parentWidget()->hide(); // what it tells is of the work before
    QPrinter printer(QPrinter::HighResolution);
    if (!m_document.printer.isEmpty()) printer.setPrinterName(m_document.printer);
    printer.setDocName(m_document.title);
    if (!m_document.choosePrinter(printer, this, m_view.page())) return;
    const bool printed = work(QStringLiteral("Imprimindo"),
                              [&](const Document::Progress &progress) { return m_document.print(printer, progress); });
    if (printed && printer.outputFormat() != QPrinter::NativeFormat) // proposed where no printer is found
        m_status->setText(QStringLiteral("Gravado em ") + printer.outputFileName());
}

// The ending is the kind's own, whatever was typed. "Proposta 26.12" has none yet.
static QString withEnding(const QString &path, const QString &ending)
{
    static const QRegularExpression typed(QStringLiteral(R"(\.([A-Za-z]\w{2,3})?$)"));
    return QString(path).remove(typed) + ending;
}

void Preview::saveAs(const QString &filter, const QString &ending, bool (Preview::*save)(const QString &))
{
    m_status->parentWidget()->hide();
    const QString proposed =
        Paths::fileName(m_document.title.isEmpty() ? QStringLiteral("Relatorio") : m_document.title);
    QString path = usualFolder().filePath(proposed + ending);
    const QString question = QStringLiteral("O arquivo \"%1\" já existe. Deseja substituí-lo?");
    do { // the dialog would ask about the name as it was typed
        path = QFileDialog::getSaveFileName(this, QStringLiteral("Salvar"), path, filter, nullptr,
                                            QFileDialog::DontConfirmOverwrite);
        if (path.isEmpty()) return;
        path = withEnding(path, ending);
    } while (QFile::exists(path) && !Message::confirm(question.arg(QFileInfo(path).fileName()), Message::Answer::No));
    if (const QDir folder = QFileInfo(path).dir(); folder.exists()) usualFolder() = folder; // no "Fretes 12/"
    (this->*save)(path);
}

bool Preview::savePdf(const QString &path)
{
    return work(QStringLiteral("Salvando PDF"), [&](const Document::Progress &progress) {
        return m_document.savePdf(withEnding(path, QStringLiteral(".pdf")), progress);
    });
}

bool Preview::saveSpreadsheet(const QString &path)
{
    return work(QStringLiteral("Salvando planilha"), [&](const Document::Progress &progress) {
        return m_document.saveSpreadsheet(withEnding(path, QStringLiteral(".xlsx")), progress);
    });
}
