// Prints a bound template into a document: walks the rows, fills the bands, breaks the pages.
#pragma once

#include "report/document_p.h"
#include "report/layout.h"
#include "report/report.h"

#include <QHash>

class Composer
{
public:
    Composer(Report &report, ReportLayout &layout, Document &document);
    bool run(); // false: there was nothing to print, or it was stopped

private:
    struct Record // a band on the page that is being filled; its values lie in m_values
    {
        int look;
        bool continued, bottom;
        double x, y, growth;
        qsizetype from, to;
    };
    struct Stopped
    {
    };

    // ---- The body ----
    void section(SectionPlan &section, bool beforeList = false); // a heading stays with the first row of its list
    void list(ListPlan &plan);
    void printRow(ListPlan &plan);
    void openGroups(ListPlan &plan, int from);
    void closeGroups(ListPlan &plan, int downTo);
    int changedGroup(const ListPlan &plan) const;
    const std::vector<int> *linkedRows(const ListPlan &plan);
    bool isEmpty() const;

    // ---- Bands ----
    bool isPrinted(const BandPlan &plan) const;
    void print(BandPlan &plan);
    void place(BandPlan &plan);
    double fill(BandPlan &plan); // its values into m_band; how much it grows
    void writeItem(const ItemLook &look, const ItemRule &rule, bool hidden);
    void writeValues(const ItemRule &rule, const ItemChange &change);
    void writeMade(const ItemLook &look, const ItemRule &rule, bool hooked, ItemChange change);
    void writeText(const QString &text, ItemChange change);
    quint32 picture(const QVariant &value, QImage image, const QString &text);
    void placeInParts(BandPlan &plan, double growth);
    void add(const BandPlan &plan, double growth, bool continued = false);

    // ---- Pages ----
    void openPage();
    void closePage();
    void breakPage(); // what has to stay together moves on
    void endNumbering();
    void printFixed(std::vector<BandPlan> &bands); // header, footer: they never break the page
    double heightOf(const std::vector<BandPlan> &bands) const;
    double roomOfPage() const;
    void startBlock();
    void sumPage();

    // ---- Totals ----
    static void open(TotalScope &scope);
    void close(TotalScope &scope); // works out the values that waited for it

    Report &m_report;
    ReportLayout &m_layout;
    Document &m_document;
    std::shared_ptr<Document::Run> m_run;
    const std::vector<BandLook> &m_looks;

    struct CountedRow
    {
        ListPlan *list;
        int row;
        size_t record;
    };

    std::vector<Record> m_records;
    QByteArray m_values, m_band;
    std::vector<CountedRow> m_counted; // rows on this page that its totals count
    bool m_open = false;               // a page is being filled
    bool m_fixed = false;              // outside the body
    double m_x = 0, m_y = 0, m_bottom = 0, m_top = 0;
    size_t m_body = 0;                 // the first record after the page's own header and the repeated headings
    size_t m_block = 0;                // from here on the records stay together
    int m_keeping = 0;                 // groups and bands that must not be parted
    bool m_headed = false;             // a heading waits for its first row
    bool m_listEnded = false;          // the total that follows stays with the last row
    int m_depth = 0;                   // lists around
    std::vector<GroupPlan *> m_groups; // those open, outermost first
    std::vector<GroupPlan *> m_ended;  // inside them, those of the last row, while the total stays with it
    bool m_totalsDone = false;         // the rows are all printed, and so are the totals of their last page
    int m_rows = 0;
    bool m_everySecond = false;
    struct Growing
    {
        const ItemLook *item;
        QString text;
        int style;
    };
    std::vector<Growing> m_growing;                                        // texts of the band that grow
    std::map<const ListPlan *, QHash<QString, std::vector<int>>> m_linked; // rows by what they belong to
    std::map<QByteArray, quint32> m_pictures;
};
