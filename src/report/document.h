// A prepared report: numbered pages that need neither the data nor the template any more. Pages are drawn when somebody
// looks at them; until then a page of a list takes a kilobyte or two.
#pragma once

#include <QMarginsF>
#include <QRectF>
#include <QString>

#include <functional>
#include <memory>
#include <vector>

class Canvas;
class QPrinter;
class QTransform;
class QWidget;
struct ItemLook;

struct PdfInfo
{
    QString title, author, subject; // without a title: the document's own
};

class Document
{
public:
    int pageCount() const { return int(m_pages.size()); }
    bool isEmpty() const { return m_pages.empty(); }
    QSizeF pageSize(int page) const; // millimetres
    void draw(int page, Canvas &canvas) const;

    QString title;   // window captions and proposed file names
    QString printer; // the one that the preview proposes; empty: the system's own
    PdfInfo info;

    // Replaces the margins of all pages; a side of 0 or less keeps its own. What is printed moves along.
    void setMargins(const QMarginsF &margins);
    void append(const Document &next); // its pages keep their numbers

    // ---- Outputs. All throw std::runtime_error with the reason when they fail ----
    // Asked now and then with what is done and what there is to do; false stops the work, and then nothing is written.
    using Progress = std::function<bool(int done, int all)>;
    bool savePdf(const QString &path, const Progress &progress = {}) const;
    // The rows of data as typed cells, each after the values that head its groups, without pages: an .xlsx file.
    bool saveSpreadsheet(const QString &path, const Progress &progress = {}) const;
    // Without a dialog, on the printer of that name; on the system's own when none is named.
    void print(const QString &printer = {}, int copies = 1) const;
    bool print(QPrinter &printer, const Progress &progress = {}) const; // the pages and copies that it was set to
    // How a page is moved, and drawn smaller if need be, to stand within what a printer reaches. One without margins, a
    // label or a cheque, stays: its places are those of its paper.
    QTransform within(const QRectF &reach, int page) const;
    // Asks for printer, pages and copies; false: cancelled. The page that is shown, if any, may be chosen as such.
    bool choosePrinter(QPrinter &printer, QWidget *window, int shown = -1) const;

    struct Found
    {
        int page;
        QRectF place;
    };
    std::vector<Found> find(const QString &text, int most = 10000) const; // whatever the letter case and accents
    const ItemLook *itemAt(int page, QPointF place) const;                // for a designer; null: nothing there
    std::vector<QRectF> placesOf(int page, int line, int column) const; // of the element that stands there in the text

    struct Placed; // an item as it stands on a page: report/document_p.h
    void visit(int page, const std::function<void(const Placed &)> &visitor) const;

private:
    friend class Composer;
    struct Run; // what one preparation made
    struct Page
    {
        std::shared_ptr<Run> run;
        QByteArray records;
    };
    static void draw(const Placed &item, Canvas &canvas);

    std::vector<Page> m_pages;
};
