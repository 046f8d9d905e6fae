// Fields in rows. A page knows its fields, not their places: labels stand above, widths follow the content, and what
// stands in one row shares its width on a grid of twelve columns, so that edges meet.
//
//     pagina.row(edtCodigo, edtDescricao)
//           .section("Endereço")
//           .row(edtRua, edtNumero, together(edtCidade, btnCidade))
//           .row(box("Origem").row(edtOrigem), box("Destino").row(edtDestino))
//           .row(grdItens);                 // lists, memos and pages of pages take the height that is left
//
// More rows may come at any time.
#pragma once

#include "ui/control.h"

#include <QKeyEvent>
#include <QTabWidget>

#include <concepts>
#include <vector>

class QLabel;

// A window declares its fields as members and pages show them.
// Whichever goes first, the fields go back to their window.
class Borrowed
{
public:
    void take(QWidget &widget, QWidget &by);
    void giveBack();

private:
    struct Loan
    {
        QPointer<QWidget> widget, home;
        QWidget *by;
    };
    QList<Loan> m_loans;
};

class Page : public QWidget
{
public:
    explicit Page(QWidget *parent = nullptr, const QString &name = {});
    ~Page() override;

    struct Item
    {
        template <std::derived_from<QWidget> T> Item(T &widget) : widget(&widget)
        {
            if constexpr (std::is_base_of_v<Control, T>) control = &widget;
            if constexpr (std::is_base_of_v<Page, T>) page = &widget;
        }
        QWidget *widget;
        Control *control = nullptr;
        Page *page = nullptr;
        std::vector<QWidget *> beside; // in the same cell
    };

    // The dataset that its fields show unless they name their own.
    Page &of(DataSet &dataset);
    template <class... Items> Page &row(Items &&...items) { return addRow({Item(items)...}, {}); }
    Page &row(std::vector<Item> items) { return addRow(std::move(items), {}); }
    Page &section(const QString &title) { return addRow({}, title); }
    Page &title(const QString &title); // a frame around the page, with this heading
    Page &wide()
    {
        m_wide = true;
        return *this;
    } // has much to show: takes the width of a laptop's screen
    Page &columns(int span)
    {
        m_span = span;
        return *this;
    } // of the twelve, in the row of another page
    Page &onShow(std::function<void()> handler)
    {
        m_onShow = std::move(handler);
        return *this;
    }

    QList<Control *> fields() const; // those of inner pages too, in the order of their rows
    bool focusFirst();               // the one marked so, else the first that can be typed in
    bool accepts() const;            // all fields do, asked in their order

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    struct Row
    {
        std::vector<Item> items;
        QString section;
    };
    Page &addRow(std::vector<Item> items, const QString &section);
    void arrange(int width = 0) const;
    friend class PageLayout;

    std::vector<Row> m_rows;
    Borrowed m_borrowed;
    QHash<QObject *, QLabel *> m_labels; // shown and hidden with their fields
    QPointer<DataSet> m_dataset;
    QString m_title;
    int m_span = 0;
    int m_room = 0; // the width at which it is comfortable; it gives way on a small screen
    bool m_wide = false;
    bool m_arranged = false; // laid out when first asked for its size
    std::function<void()> m_onShow;
};

// A page on the fly: box("Remetente").row(edtCnpj).row(edtNome)
Page &box(const QString &title = {});

// Several in one cell, under the label of the first: together(edtRota, btnPesquisaRota)
template <class... Widgets> Page::Item together(Page::Item first, Widgets &...others)
{
    first.beside = {&others...};
    return first;
}

// Pages one behind the other, with or without tabs. Ctrl+Tab goes through those with tabs: through inner ones first,
// then on to the next outer one. The cursor does not stop on the tabs themselves.
class Pages : public QTabWidget, public Fluent<Pages>
{
public:
    explicit Pages(QWidget *parent = nullptr, const QString &name = {});
    ~Pages() override;
    using QTabWidget::widget;

    Pages &page(Page &page, const QString &title = {});
    Pages &withoutTabs();
    void activate(Page &page) { setCurrentWidget(&page); }
    bool isActive(const Page &page) const { return currentWidget() == &page; }
    void setPageVisible(Page &page, bool visible)
    {
        const int index = indexOf(&page); // showing a tab twice before it was painted would hide it
        if (isTabVisible(index) != visible) setTabVisible(index, visible);
    }
    int characters() const override { return 0; }
    bool isEmpty() const override { return false; }
    QSize minimumSizeHint() const override;

    // Those in sight in the window, one page on or back; false when it has none.
    static bool turn(QWidget &window, int step);

protected:
    void keyPressEvent(QKeyEvent *event) override { event->ignore(); } // the window turns them, wherever the cursor is

private:
    bool turn(int step, bool around);
    Borrowed m_borrowed;
    int m_pages = 0;
};
