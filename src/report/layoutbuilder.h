// Reads a template and binds it to its data. One object lives for one reading; layOut() is the way in.
#pragma once

#include "report/layout.h"
#include "report/typeface.h"

#include <QRectF>

// The look of every list: small letters, quiet rules, numbers to the right.
inline constexpr double textSize = 7.5;
inline constexpr double cellPadding = 0.9;   // left and right of a cell
inline constexpr double gutter = 1.6;        // more, before a text that follows a figure
inline constexpr double rowPadding = 0.55;   // above and below its text
inline constexpr QRgb headInk = 0xff37424d;  // headings
inline constexpr QRgb ruleInk = 0xff8a96a3;  // under the headings, over the totals
inline constexpr QRgb hairline = 0xffdfe4e9; // between the rows
inline constexpr QRgb stripe = 0xffefefef;
inline constexpr double captionSize = 5; // of a framed field; its value stands below, as far from the frame
inline constexpr double framePadding = 0.8;
inline constexpr double wholeBand = -1; // a height that is known once the band's is

inline double lineOf(double size) { return Typeface::millimetres(size) * Typeface::lineHeight; }

[[noreturn]] void failAt(const TemplateElement &element, const QString &reason);

struct TableColumn
{
    const TemplateElement *element;
    double x = 0, w = 0, indent = 0;
    ItemLook::Align align = ItemLook::Align::Left;
    QString format{}, sum{};                                     // the expression to sum up; empty: none
    double room() const { return w - indent - 2 * cellPadding; } // for its text
};

class LayoutBuilder : public Expression::Names
{
public:
    explicit LayoutBuilder(const LayoutSource &source) : m_source(source), m_layout(std::make_unique<ReportLayout>()) {}

    std::unique_ptr<ReportLayout> run();

private:
    // Where the expressions being read stand: what their names mean, and between which rows their totals run.
    struct Place
    {
        TotalScope *scope = nullptr;
        ListPlan *list = nullptr;         // the rows around, or below a heading
        TotalScope *running = nullptr;    // inside a row: where totals of its own list began
        std::vector<DataCursor *> data{}; // innermost last
        bool ofPage = false;
        std::vector<BandLook::Head> heads{}; // of the groups around
    };
    struct Claim
    {
        DataCursor *data;
        Accumulator *total;
    };

    // ---- The names in expressions ----
    DataCursor *findData(const QString &name);
    bool field(const QString &name, Field &found) override;
    const QVariant *variable(const QString &name) override;
    Accumulator *store(Accumulator::Kind kind, Expression argument);
    Accumulator *total(const QString &function, Expression argument, const QString &source) override;

    // ---- Attributes ----
    void check(const TemplateElement &element);
    static double toNumber(const TemplateElement &at, QStringView name, const QString &text);
    static double number(const TemplateElement &at, QStringView name, double absent);
    static double length(const TemplateElement &at, QStringView name, double whole, double absent);
    Expression parse(const TemplateElement &at, const QString &text);
    // What must be known when it is printed: a condition, a colour.
    Expression immediate(const TemplateElement &at, const QString &text);
    Expression when(const TemplateElement &at)
    {
        return at.has(u"when") ? immediate(at, at.get(u"when")) : Expression();
    }

    static bool isExpression(const QString &text)
    {
        return text.size() > 2 && text.startsWith(u'{') && text.endsWith(u'}');
    }
    // "yes" and "no" are settled at once; "{expression}" at each printing.
    bool flag(const TemplateElement &at, QStringView name, Expression *later = nullptr);
    Expression condition(const TemplateElement &at, QStringView name);
    QRgb color(const TemplateElement &at, QStringView name, QRgb absent, Expression *later);
    void readPage(const TemplateElement &root);
    void checkHeights(const TemplateElement &root);

    // ---- Texts with {values} ----
    void pieces(const TemplateElement &at, const QString &text, const QString &format, ItemLook &look, ItemRule &rule);
    void checkLate(const TemplateElement &at, const Expression &expression);
    static QString formatOf(const Expression &value, const QString &given);
    QString fieldOf(const TemplateElement &element) const; // as an expression names it
    // What an element shows: its field, its value, or what is written in it.
    void contents(const TemplateElement &element, ItemLook &look, ItemRule &rule);
    static QString written(const TemplateElement &element);
    void letters(const TemplateElement &element, ItemLook &look, ItemRule &rule, double size, QRgb ink = 0xff000000);
    static ItemLook::Align alignOf(const QString &name);

    // ---- Objects ----
    struct Flow
    {
        double right = 0, y = 0;
    }; // where the next object stands when it doesn't say so

    struct Space // where objects go: a band, or a region in it
    {
        BandPlan &plan;
        BandLook &look;
        QRectF area;
        int region = -1;
    };
    void objects(const TemplateElement &parent, const Space &space);
    void region(const TemplateElement &element, QRectF place, const Space &space, const QString &data);
    void copy(const TemplateElement &element, const Space &space);
    void object(const TemplateElement &element, const Space &space, Flow &flow);
    void framed(const TemplateElement &element, const Space &space, Flow &flow);
    void textObject(const TemplateElement &element, ItemLook &look, ItemRule &rule);
    void frameObject(const TemplateElement &element, ItemLook &look, ItemRule &rule, double down);
    void codeObject(const TemplateElement &element, ItemLook &look, ItemRule &rule);
    static void add(BandPlan &plan, BandLook &band, ItemLook look, ItemRule rule);
    static ItemLook box(QRectF rect, QRgb line, double thick, QRgb fill);

    // ---- Bands ----
    double width() const { return m_layout->page.body().width(); }

    BandPlan band(const TemplateElement &element, bool isRow = false, bool striped = false);
    void stripes(BandPlan &plan, BandLook &look);
    void finish(const TemplateElement &element, BandPlan &plan, BandLook &look);

    // ---- Lists and groups ----
    void section(const TemplateElement &element, std::vector<SectionPlan> &into);
    static const TemplateElement *rowsIn(const TemplateElement &element);
    std::unique_ptr<ListPlan> list(const TemplateElement &element);
    void group(const TemplateElement &element, ListPlan &plan);
    DataCursor *dataOf(const TemplateElement &rows);
    void link(const TemplateElement &rows, ListPlan &plan);
    void rows(const TemplateElement &element, ListPlan &plan);

    // ---- For the spreadsheet ----
    static QString titleOf(const TemplateElement &element, const ItemLook &look);
    static void findTitles(const BandPlan &plan, BandLook &band);
    void addHeads(const BandPlan &plan);

    // ---- Tables ----
    std::vector<TableColumn> readColumns(const TemplateElement &table);
    void share(double room, const std::vector<TableColumn *> &columns, double digit);
    double charactersOf(const TemplateElement &column);
    // Numbers stand to the right, unless the column says otherwise.
    void describe(TableColumn &column);
    double tableSize(const TemplateElement &table) const { return number(table, u"size", m_size); }
    static int tableStyle(const TemplateElement &table)
    {
        return table.get(u"condensed") == u"yes" ? Typeface::Condensed : 0;
    }

    static ItemLook cell(const TableColumn &column, double size, int style, double height);
    BandPlan heads(const TemplateElement &table, const std::vector<TableColumn> &columns);
    BandPlan tableRow(const TemplateElement &table, const std::vector<TableColumn> &columns, bool striped);
    // The sums of the last table's columns, each under its own, with a label before them.
    BandPlan totalsRow(const TemplateElement &element);

    const LayoutSource &m_source;
    std::unique_ptr<ReportLayout> m_layout;
    Place m_place;
    std::vector<ListPlan *> m_lists;    // whose rows stand before what is being read
    std::vector<Claim> m_claims;        // totals of lists still to come
    std::vector<TableColumn> m_columns; // of the last table
    double m_size = textSize;
    int m_copies = 0;
};
