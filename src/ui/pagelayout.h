// Where the fields of a page stand. Page is the way in.
#pragma once

#include "ui/page.h"

class QGridLayout;

class PageLayout
{
public:
    static void layOut(Page &page, int width); // width 0: as its content asks
    static void showLabel(QLabel &label, const Control &field);

private:
    using Item = Page::Item;
    using Row = Page::Row;
    struct Share // of a row, in columns
    {
        int span, least;
        bool grows;
    };

    PageLayout(Page &page, int width);
    static int contentWidth(const Page &page);
    static int listsWidth(const Page &page);
    int checkBoxSpan() const;
    int spanOf(int width) const;
    Share shareOf(const Item &item) const;
    std::vector<int> spans(const Row &row) const;
    void addRow(const Row &row);
    void place(const Item &item, int column, int span, Qt::Alignment inRow);

    Page &m_page;
    QGridLayout &m_grid;
    int m_line = 0;
    bool m_fills = false; // something takes the height that is left
};
