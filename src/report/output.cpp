// Where prepared pages go: PDF, spreadsheet, printers.
#include "report/document_p.h"

#include "base/wholefile.h"
#include "report/expression.h"
#include "report/paintercanvas.h"

#include <QFile>
#include <QLibrary>
#include <QPageRanges>
#include <QPdfWriter>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QPrinterInfo>

#include <xlsxwriter.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <unordered_map>

namespace {

constexpr int often = 64; // pages between two looks at whether to go on

QString reasonOf(const QString &path, const QString &reason)
{
    return QStringLiteral("Não foi possível gravar %1: %2").arg(path, reason);
}

} // namespace

// ---- PDF ----------------------------------------------------------------------------------------------------------

namespace {

// Qt's writer has no words of its own for author, subject and keywords.
QByteArray descriptionOf(const QString &title, const PdfInfo &info)
{
    return QStringLiteral(R"(<?xpacket begin="" id="W5M0MpCehiHzreSzNTczkc9d"?>
<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
<rdf:Description rdf:about="" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:pdf="http://ns.adobe.com/pdf/1.3/">
<dc:title><rdf:Alt><rdf:li xml:lang="x-default">%1</rdf:li></rdf:Alt></dc:title>
<dc:description><rdf:Alt><rdf:li xml:lang="x-default">%3</rdf:li></rdf:Alt></dc:description>
<dc:creator><rdf:Seq><rdf:li>%2</rdf:li></rdf:Seq></dc:creator><pdf:Keywords>%3</pdf:Keywords>
</rdf:Description></rdf:RDF></x:xmpmeta><?xpacket end="w"?>)")
        .arg(title.toHtmlEscaped(), info.author.toHtmlEscaped(), info.subject.toHtmlEscaped())
        .toUtf8();
}

} // namespace

bool Document::savePdf(const QString &path, const Progress &progress) const
{
    if (isEmpty()) throw std::runtime_error("O relatório não tem páginas.");
    WholeFile file(path);
    if (!file.open(QIODevice::WriteOnly)) throw std::runtime_error(reasonOf(path, file.errorString()).toStdString());
    QPdfWriter writer(&file);
    const QString called = info.title.isEmpty() ? title : info.title;
    writer.setTitle(called);
    writer.setCreator(info.author);
    writer.setDocumentXmpMetadata(descriptionOf(called, info));
    QPainter painter;
    for (int page = 0; page < pageCount(); ++page) {
        if (page % often == 0 && progress && !progress(page, pageCount())) return false;
        const QPageSize size(pageSize(page), QPageSize::Millimeter, {}, QPageSize::ExactMatch);
        writer.setPageLayout({size, QPageLayout::Portrait, {}});
        if (page > 0) writer.newPage();
        else painter.begin(&writer);
        PainterCanvas canvas(painter, writer.resolution() / 25.4);
        draw(page, canvas);
    }
    painter.end();
    if (!file.commit()) throw std::runtime_error(reasonOf(path, file.errorString()).toStdString());
    return true;
}

// ---- Spreadsheet --------------------------------------------------------------------------------------------------

namespace {

bool isAmount(const QVariant &value)
{
    return value.typeId() == qMetaTypeId<Money>() || value.typeId() == QMetaType::Double;
}

class Sheet
{
public:
    explicit Sheet(const QString &path)
    {
        lxw_workbook_options options{};
        options.constant_memory = 1;
        m_book = workbook_new_opt(path.toUtf8().constData(), &options);
        m_sheet = workbook_add_worksheet(m_book, "Dados");
        m_bold = workbook_add_format(m_book);
        format_set_bold(m_bold);
        format_set_bottom(m_bold, LXW_BORDER_THIN);
    }
    ~Sheet()
    {
        if (m_book) workbook_close(m_book);
    }

    void heading(const std::vector<const ItemLook *> &columns)
    {
        if (m_row > 0) ++m_row; // another list in the same report
        for (uint16_t i = 0; i < columns.size(); ++i) {
            const QString title = columns[i]->title.trimmed();
            if (m_row == 0) widen(i, std::clamp(std::max(columns[i]->w / 1.7, double(title.size())), 6.0, 50.0));
            worksheet_write_string(m_sheet, m_row, i, title.toUtf8().constData(), m_bold);
        }
        if (m_row == 0) worksheet_freeze_panes(m_sheet, 1, 0);
        ++m_row;
    }
    void cell(uint16_t column, const QVariant &value, const QString &text, const QString &pattern)
    {
        if (value.isNull() || value.typeId() == QMetaType::QString) {
            const QString lines = QString(text).replace("\r\n", "\n").replace(u'\r', u'\n').left(32767);
            if (!text.isEmpty()) worksheet_write_string(m_sheet, m_row, column, lines.toUtf8().constData(), nullptr);
        } else if (Value::isNumber(value) && value.typeId() != QMetaType::Bool) {
            const double number =
                value.typeId() == qMetaTypeId<Money>() ? value.value<Money>().toDouble() : value.toDouble();
            widen(column, text.size());
            worksheet_write_number(m_sheet, m_row, column, number, format(numberFormat(value, pattern)));
        } else if (value.typeId() == QMetaType::QDate || value.typeId() == QMetaType::QDateTime) {
            const QDateTime moment = value.toDateTime();
            const bool hasTime = value.typeId() == QMetaType::QDateTime;
            lxw_datetime date{moment.date().year(),
                              moment.date().month(),
                              moment.date().day(),
                              hasTime ? moment.time().hour() : 0,
                              hasTime ? moment.time().minute() : 0,
                              0};
            widen(column, hasTime ? 16 : 10);
            worksheet_write_datetime(m_sheet, m_row, column, &date,
                                     format(hasTime ? "dd/mm/yyyy hh:mm" : "dd/mm/yyyy"));
        } else {
            worksheet_write_string(m_sheet, m_row, column, text.toUtf8().constData(), nullptr);
        }
    }
    void next() { ++m_row; }
    bool isFull() const { return m_row >= LXW_ROW_MAX - 2; }
    void save(const QString &path)
    {
        if (workbook_close(std::exchange(m_book, nullptr)) != LXW_NO_ERROR)
            throw std::runtime_error(reasonOf(path, WholeFile::reasonAt(path)).toStdString());
    }

private:
    // Paper has smaller letters, and shorter dates. What a sheet's column is too narrow for is "####" there.
    void widen(uint16_t column, double characters)
    {
        double &width = m_widths[column];
        if (characters <= width) return;
        width = characters;
        worksheet_set_column(m_sheet, column, column, width, nullptr);
    }
    // A whole number shows as one; grouped and decimal places as in the report.
    static QByteArray numberFormat(const QVariant &value, const QString &pattern)
    {
        const QString first = pattern.section(u';', 0, 0);
        const bool amount = isAmount(value);
        const qsizetype point = first.indexOf(u'.');
        const qsizetype places = first.isEmpty() ? (amount ? 2 : 0) : point < 0 ? 0 : first.mid(point + 1).count(u'0');
        QByteArray format = first.contains(u',') || (amount && first.isEmpty()) ? "#,##0" : "0";
        if (places > 0) format += '.' + QByteArray(places, '0');
        return format;
    }
    lxw_format *format(const QByteArray &pattern)
    {
        lxw_format *&known = m_formats[pattern];
        if (!known) {
            known = workbook_add_format(m_book);
            format_set_num_format(known, pattern.constData());
        }
        return known;
    }

    lxw_workbook *m_book;
    lxw_worksheet *m_sheet;
    lxw_format *m_bold;
    std::map<QByteArray, lxw_format *> m_formats;
    std::map<uint16_t, double> m_widths; // in digits
    lxw_row_t m_row = 0;
};

// Makes lines of the items as they were printed: one for each row of data, after the values that head its groups. Their
// amounts stand only in a group's first line, for a sheet's columns are added up.
class SheetRows
{
public:
    explicit SheetRows(Sheet &sheet) : m_sheet(sheet) {}

    // The items of a band come one after the other, with the same number.
    void add(const std::vector<BandLook> &bands, const BandLook &band, int record, const ItemLook &look,
             const QVariant &value, const QString &text)
    {
        if (!m_band || record != m_record) {
            endBand();
            m_bands = &bands;
            m_band = &band;
            m_record = record;
            for (const ItemLook &item : band.items) m_cells.erase(&item); // what is hidden this time stays empty
        }
        const QString before = look.pieces.empty() ? QString() : look.pieces.front().literal;
        const bool captioned = before.trimmed().endsWith(u':') && text.startsWith(before); // "Cliente: {NOME}"
        const QString shown = captioned ? text.mid(before.size()) : text;
        m_cells[&look] = {look.pieces.size() == 1 ? value : QVariant(shown), shown};
    }

    void endBand()
    {
        const BandLook *band = std::exchange(m_band, nullptr);
        if (!band || !band->isRow) return;
        if (std::exchange(m_headed, band) != band) {
            m_columns.clear();
            for (const BandLook::Head &head : band->heads) m_columns.push_back(&(*m_bands)[head.band].items[head.item]);
            for (const ItemLook &item : band->items)
                if (!item.title.isEmpty()) m_columns.push_back(&item);
            m_sheet.heading(m_columns);
            m_groups.clear();
        }
        const size_t known = headsAsBefore(band->heads);
        for (uint16_t i = 0; i < m_columns.size(); ++i) {
            const auto cell = m_cells.find(m_columns[i]);
            if (cell == m_cells.end() || (i < known && isAmount(cell->second.value))) continue;
            m_sheet.cell(i, cell->second.value, cell->second.text,
                         m_columns[i]->pieces.empty() ? QString() : m_columns[i]->pieces.front().format);
        }
        m_sheet.next();
    }

private:
    struct Cell
    {
        QVariant value;
        QString text;
    };

    // How many columns head groups that go on. A group on its next page has its heading printed again.
    size_t headsAsBefore(const std::vector<BandLook::Head> &heads)
    {
        QStringList groups;
        for (size_t i = 0; i < heads.size(); ++i) groups << m_cells[m_columns[i]].text;
        size_t same = 0;
        while (same < heads.size() && !m_groups.isEmpty() && groups[same] == m_groups[same]) ++same;
        while (same > 0 && same < heads.size() && heads[same - 1].band == heads[same].band) --same;
        m_groups = groups;
        return same;
    }

    Sheet &m_sheet;
    const std::vector<BandLook> *m_bands = nullptr;
    const BandLook *m_band = nullptr, *m_headed = nullptr;
    int m_record = 0;
    std::vector<const ItemLook *> m_columns;
    QStringList m_groups;                               // of the line before, as they are headed
    std::unordered_map<const ItemLook *, Cell> m_cells; // what each item showed last
};

} // namespace

bool Document::saveSpreadsheet(const QString &path, const Progress &progress) const
{
    const QString partial = path + QStringLiteral(".parte");
    const auto drop = qScopeGuard([&] { QFile::remove(partial); });
    {
        Sheet sheet(partial);
        SheetRows rows(sheet);
        for (int page = 0; page < pageCount(); ++page) {
            if (page % often == 0 && progress && !progress(page, pageCount())) return false;
            visit(page, [&](const Placed &item) {
                if (item.look.title.isEmpty()) return;
                rows.add(*item.run.looks, item.band, item.record, item.look, item.value, item.text);
            });
            rows.endBand();
            if (sheet.isFull())
                throw std::runtime_error(
                    reasonOf(path, QStringLiteral("há linhas demais para uma planilha")).toStdString());
        }
        sheet.save(path);
    }
    WholeFile::replace(path, partial);
    return true;
}

// ---- Printers -----------------------------------------------------------------------------------------------------

namespace {

// QPrinter gives the whole job to CUPS when the painter ends. It tells nobody whether the job was taken, and its
// abort() does nothing: both have to be settled with CUPS, which is there when QPrinter could load it.
template <class Function> Function *cups(const char *name)
{
    return reinterpret_cast<Function *>(QLibrary::resolve(QStringLiteral("cups"), 2, name));
}

void finishJob(QPainter &painter, const QPrinter &printer)
{
    painter.end();
    if (const QString path = printer.outputFileName(); printer.outputFormat() != QPrinter::NativeFormat) {
        QFile file(path);
        if (file.open(QIODevice::ReadOnly) && file.seek(std::max(0LL, file.size() - 6)) && file.readAll() == "%%EOF\n")
            return;
        QFile::remove(path); // nor does it tell of a full disk
        throw std::runtime_error(reasonOf(path, WholeFile::reasonAt(path)).toStdString());
    }
    const auto status = cups<int()>("cupsLastError");
    constexpr int firstError = 0x400;
    if (!status || status() < firstError) return;
    const auto reason = cups<const char *()>("cupsLastErrorString");
    throw std::runtime_error(QStringLiteral("A impressora %1 não aceitou a impressão, e nada foi impresso.\r\n%2")
                                 .arg(printer.printerName(), QString::fromUtf8(reason ? reason() : ""))
                                 .toStdString());
}

void dropJob(QPainter &painter, const QPrinter &printer)
{
    const auto setServer = cups<void(const char *)>("cupsSetServer");
    if (setServer) setServer("/dev/null"); // where nobody takes it
    painter.end();
    if (setServer) setServer(nullptr);
    if (printer.outputFormat() != QPrinter::NativeFormat) QFile::remove(printer.outputFileName());
}

// The print dialog leaves a list of pages, and odd or even ones, to CUPS as well. That would choose once more among the
// pages that it gets: of "2-3,6" the last two, and of "6" none. Tells which set is wanted: "odd", "even" or any.
QString takeChoiceFromCups(const QPrinter &printer)
{
    constexpr auto jobOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00); // the toolkit's own: name, value, name...
    const QStringList options = printer.printEngine()->property(jobOptions).toStringList();
    QStringList others;
    QString set;
    for (qsizetype i = 0; i + 1 < options.size(); i += 2)
        if (options[i] == u"page-set") set = options[i + 1];
        else if (options[i] != u"page-ranges") others << options[i] << options[i + 1];
    if (others.size() < options.size()) printer.printEngine()->setProperty(jobOptions, others);
    return set;
}

std::vector<int> chosenPages(const QPrinter &printer, int count)
{
    const QPageRanges chosen = printer.pageRanges();
    const QString set = takeChoiceFromCups(printer);
    std::vector<int> pages;
    for (int page = 0; page < count; ++page) {
        const bool isOfSet = set != (page % 2 == 0 ? u"even" : u"odd");
        if (isOfSet && (chosen.isEmpty() || chosen.contains(page + 1))) pages.push_back(page);
    }
    if (printer.pageOrder() == QPrinter::LastPageFirst) std::ranges::reverse(pages);
    return pages;
}

// Sheets lie upright in their tray, and a wide page is turned on them. Labels and forms are fed as they are read.
void setPaper(QPrinter &printer, const QSizeF &size)
{
    const bool wide = size.width() > size.height();
    const QPageSize sheet(wide ? size.transposed() : size, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch);
    const bool turned = wide && sheet.id() != QPageSize::Custom;
    printer.setFullPage(true);
    printer.setPageSize(wide && !turned ? QPageSize(size, QPageSize::Millimeter) : sheet);
    printer.setPageOrientation(turned ? QPageLayout::Landscape : QPageLayout::Portrait);
    printer.setPageMargins(QMarginsF());
}

// The paper without the printer's own blank edges, in millimetres.
QRectF reachOf(const QPrinter &printer)
{
    QPageLayout paper = printer.pageLayout();
    paper.setUnits(QPageLayout::Millimeter);
    QMarginsF edges = paper.minimumMargins();
    if (paper.orientation() == QPageLayout::Landscape) { // they are told of the upright sheet, turned to either side
        const double ends = std::max(edges.top(), edges.bottom()), sides = std::max(edges.left(), edges.right());
        edges = {ends, sides, ends, sides};
    }
    return paper.fullRect().marginsRemoved(edges);
}

} // namespace

QTransform Document::within(const QRectF &reach, int page) const
{
    if (reach.isEmpty() || m_pages[size_t(page)].run->setup.margins.isNull()) return {};
    QRectF content;
    visit(page, [&](const Placed &item) { content |= item.place; });
    const QMarginsF line(0.1, 0.1, 0.1, 0.1); // half of a frame's stands outside
    if ((reach + line).contains(content)) return {};
    content += line;
    const double scale = std::min({1.0, reach.width() / content.width(), reach.height() / content.height()});
    QRectF drawn({}, content.size() * scale);
    drawn.moveCenter(content.center());
    drawn.moveLeft(std::max(reach.left(), std::min(drawn.left(), reach.right() - drawn.width())));
    drawn.moveTop(std::max(reach.top(), std::min(drawn.top(), reach.bottom() - drawn.height())));
    return {scale, 0, 0, scale, drawn.x() - content.x() * scale, drawn.y() - content.y() * scale};
}

void Document::print(const QString &name, int copies) const
{
    const QPrinterInfo chosen = name.isEmpty() ? QPrinterInfo::defaultPrinter() : QPrinterInfo::printerInfo(name);
    if (chosen.isNull()) {
        if (!name.isEmpty())
            throw std::runtime_error(QStringLiteral("A impressora %1 não foi encontrada.").arg(name).toStdString());
        throw std::runtime_error(QPrinterInfo::availablePrinterNames().isEmpty()
                                     ? "Nenhuma impressora está instalada."
                                     : "Este computador não tem impressora padrão.\r\nDefina uma e imprima de novo.");
    }
    QPrinter printer(chosen, QPrinter::HighResolution);
    printer.setCopyCount(std::max(1, copies));
    printer.setDuplex(QPrinter::DuplexNone);
    print(printer);
}

bool Document::choosePrinter(QPrinter &printer, QWidget *window, int shown) const
{
    // CUPS takes a name in any letter case. The dialog doesn't, and would propose the first printer of its list.
    for (const QString &name : QPrinterInfo::availablePrinterNames())
        if (name.compare(printer.printerName(), Qt::CaseInsensitive) == 0) printer.setPrinterName(name);
    printer.setDuplex(QPrinter::DuplexNone); // whatever the printer does by itself
    QPrintDialog dialog(&printer, window);
    dialog.setMinMax(1, pageCount());
    dialog.setFromTo(1, pageCount()); // without them it refuses each list of pages
    dialog.setOption(QAbstractPrintDialog::PrintCurrentPage, shown >= 0);
    if (dialog.exec() != QDialog::Accepted) return false;
    if (dialog.printRange() == QAbstractPrintDialog::CurrentPage) printer.setFromTo(shown + 1, shown + 1);
    return true;
}

bool Document::print(QPrinter &printer, const Progress &progress) const
{
    if (isEmpty()) return true;
    const std::vector<int> pages = chosenPages(printer, pageCount());
    if (pages.empty()) throw std::runtime_error("Nenhuma das páginas escolhidas existe, e nada foi impresso.");
    if (printer.docName().isEmpty()) printer.setDocName(title);
    setPaper(printer, pageSize(pages.front()));
    QPainter painter;
    if (!painter.begin(&printer)) throw std::runtime_error("A impressora não aceitou a impressão.");
    auto unfinished = qScopeGuard([&] { dropJob(painter, printer); });

    // Printers that cannot repeat pages by themselves get them as often as wanted.
    const int copies = printer.supportsMultipleCopies() ? 1 : printer.copyCount();
    for (int copy = 0; copy < copies; ++copy)
        for (size_t i = 0; i < pages.size(); ++i) {
            if (progress && !progress(int(i), int(pages.size()))) return false;
            if (copy > 0 || i > 0) {
                setPaper(printer, pageSize(pages[i]));
                printer.newPage();
            }
            const double dots = printer.resolution() / 25.4;
            const QTransform place = within(reachOf(printer), pages[i]);
            painter.setTransform(QTransform::fromTranslate(place.dx() * dots, place.dy() * dots));
            PainterCanvas canvas(painter, dots * place.m11());
            draw(pages[i], canvas);
        }
    unfinished.dismiss();
    finishJob(painter, printer);
    return true;
}
