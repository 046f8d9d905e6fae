// A report to print: a template, the data it lists and what the program wants to say on it.
//
//     Report relatorio("operations/minutas");      // templates/operations/minutas.xml
//     relatorio.data("Minutas", qrRelatorio);
//     relatorio.set("PERIODO", periodo);
//     Document documento = relatorio.prepare();    // throws ReportError: what is wrong, and where in the template
//     if (!documento.isEmpty()) documento.savePdf(arquivo);
//
// The data are read from their first row to the last without moving their cursor. The document needs neither the report
// nor the data afterwards.
#pragma once

#include "report/document.h"
#include "report/error.h"

#include <QColor>
#include <QImage>
#include <QStringList>
#include <QVariant>

#include <list>
#include <map>
#include <optional>
#include <set>

class DataSet;
class Template;
struct DataCursor;
struct ReportLayout;

// An object about to be printed, for a hook to look at and change.
struct PrintedItem
{
    const QString &name;
    QVariant value; // what it shows: a text, or what a bar code, QR code or check mark says
    bool visible = true;
    QImage picture; // of an <image>
    std::optional<bool> bold;
    std::optional<QColor> color;
};

class Report
{
public:
    Report();
    ~Report();
    Report(Report &&) noexcept;
    Report &operator=(Report &&) noexcept;

    // A name stands for a file in the program's own "templates" folder, or for the one that the program brings along.
    // A path ends in ".xml" or in another ending of three letters; a text begins with "<".
    explicit Report(const QString &nameOrText);
    static Report fromFile(const QString &path);
    static Report fromText(const QString &text, const QString &source = {});

    // ---- What it prints ----
    Report &data(const QString &name, DataSet &rows); // the first is what lists without a name print
    Report &data(DataSet &rows) { return data(QStringLiteral("Dados"), rows); }
    Report &set(const QString &name, const QVariant &value); // a name for {expressions}
    // Bands, lists, regions and objects; unknown names do nothing.
    Report &show(const QString &name, bool visible = true);
    Report &hide(const QString &name) { return show(name, false); }

    QString title() const; // as set here, else the template's own
    void setTitle(const QString &title) { m_title = title; }
    void setFirstPage(int number) { m_firstPage = number; }
    void setStripes(bool on);                  // every second row grey, the first one too
    void setHeader(const QString &headerText); // a <pageheader> above the report's own; empty: none

    // Called before each printing of an object that has a name.
    std::function<void(PrintedItem &)> beforePrint;
    // Opens the data that a stored template describes by its own SQL.
    std::function<std::unique_ptr<DataSet>(const QString &name, const QString &sql)> query;
    QString printer; // the one that the preview proposes; empty: the system's own
    QString name;    // of the document and its files, where many papers have one title: "Duplicata 15"
    // Asked now and then with the number of rows read; false stops, and the document stays empty.
    std::function<bool(int rows)> progress;

    Document prepare();
    bool prepare(Document &after); // appends its pages; false when there was nothing to print

    const Template &text() const { return *m_text; }
    Template &edit(); // for what the program places itself: report.edit().root().find("valor")->set("x", "12.5")

private:
    friend class Composer;
    void openQueries();
    ReportLayout &layout();

    std::shared_ptr<Template> m_text, m_header;
    QString m_source, m_title;
    std::list<DataCursor> m_data;
    std::vector<std::unique_ptr<DataSet>> m_queries;
    std::map<QString, QVariant> m_variables;
    std::set<QString> m_hidden;
    int m_firstPage = 1;
    bool m_stripes = false;
    std::unique_ptr<ReportLayout> m_layout; // kept for the next document of the same shape
    QStringList m_shape;                    // the columns that it was made for
};
