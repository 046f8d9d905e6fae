// A template bound to its data: bands in the order in which they print, with the expressions that fill them.
#pragma once

#include "report/expression.h"
#include "report/look.h"
#include "report/template.h"

#include <list>
#include <map>
#include <memory>

// The rows between which totals start again, and the values that wait for their end.
struct TotalScope
{
    std::vector<Accumulator *> totals;
    struct Waiting
    {
        const Expression *expression;
        std::vector<QVariant> frozen;
        quint32 slot; // in the document's list of late values
    };
    std::vector<Waiting> waiting;
};

struct ItemRule // what decides an item's changing part
{
    Expression when, bold, color, fill;
    std::vector<Expression> values;
    int region = -1;
    bool everySecond = false; // a stripe
};

struct RegionRule
{
    QString name;
    Expression when;
    int parent = -1;
};

struct BandPlan
{
    QString name;
    int look = 0;
    Expression when, newPage;
    bool repeats = true;         // a group's heading, on each page that the group goes on to
    bool keep = false;           // with what is printed inside it
    bool bottom = false;         // at the foot of the page, with what follows
    bool sums = false;           // has the totals of the table before it
    int columns = 1, column = 0; // rows of data side by side, and where the next one stands
    bool grows = false;
    std::vector<ItemRule> rules; // one for each item of the look
    std::vector<RegionRule> regions;
    std::vector<BandPlan> below; // printed right under it
};

struct GroupPlan
{
    QString name;
    Expression by;
    std::vector<BandPlan> before, after;
    Expression newPage;
    bool restart = false, keep = false;
    TotalScope scope;

    QVariant key;     // of the rows being printed
    int heading = -1; // where its heading stands among the records of the page; -1: on an earlier page
};

struct ListPlan;

struct SectionPlan // one after another: a band, or a list of rows
{
    std::unique_ptr<BandPlan> band;
    std::unique_ptr<ListPlan> list;
};

struct ListPlan
{
    DataCursor *data = nullptr;
    std::list<GroupPlan> groups; // outermost first
    BandPlan row;
    std::vector<SectionPlan> inside; // printed after each row
    TotalScope rowScope;             // totals of the lists inside
    std::vector<Accumulator *> totals;
    std::vector<Accumulator *> pageTotals;

    // Rows that belong to a row outside: the columns here, and what they equal there.
    std::vector<int> linked;
    std::vector<Expression> linkedTo;
};

struct ReportLayout
{
    PageSetup page;
    QString title;
    bool printsEmpty = false;
    std::shared_ptr<std::vector<BandLook>> looks = std::make_shared<std::vector<BandLook>>();

    std::vector<BandPlan> background, header, totals, footer;
    std::vector<SectionPlan> body;
    TotalScope whole, numbering, pageScope; // the run, the pages counted together, one page
    int lastCounted = -1; // the last of the body with rows in the page's totals, which follow it at once
    std::vector<std::pair<DataCursor *, Accumulator *>> unlisted; // over data that no list prints

    std::vector<std::unique_ptr<Accumulator>> totalsStore;
    Accumulator *pages = nullptr;
    qint64 pageNumber = 0;
    QVariant pageValue, rowValue;
};

struct LayoutSource
{
    const Template &text;
    const Template *header = nullptr; // the common one, above the report's own
    std::list<DataCursor> &data;      // in the order given; unnamed rows come from the first
    std::map<QString, QVariant> &variables;
    bool stripes = false;
};

std::unique_ptr<ReportLayout> layOut(const LayoutSource &source); // throws ReportError
