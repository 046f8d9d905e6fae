// Fields in rows. A page knows its fields, not their places: labels stand above, widths follow the content, and what
// stands in one row shares its width on a grid of twelve columns, so that the edges meet.
//
//     pagina.row(edtCodigo, edtDescricao)
//           .section("Endereço")
//           .row(edtRua, edtNumero)
//           .row(box("Origem").row(edtOrigem), box("Destino").row(edtDestino))
//           .row(grdItens);                       // grids, memos and page controls take the height that is left
#pragma once

#include "ui/control.h"

#include <QTabWidget>

#include <concepts>
#include <vector>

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
        std::vector<Item> beside; // in the same cell
    };

    // The dataset that its fields show unless they name their own.
    Page &of(DataSet &dataset);
    template <class... Items> Page &row(Items &&...items) { return addRow({Item(items)...}); }
    Page &section(const QString &title);
    Page &title(const QString &title); // a frame around it, with this heading
    Page &setTitle(const QString &text) { return title(text); }
    Page &columns(int span) { m_span = span; return *this; } // in the row of another page
    Page &narrow();  // its rows end where their content ends
    Page &onShow(std::function<void()> handler) { m_onShow = std::move(handler); return *this; }

    void focusFirst(); // the first field that can be typed in

protected:
    bool event(QEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    struct Row;
    Page &addRow(std::vector<Item> items);
    void inherit(DataSet &dataset);
    void arrange();

    std::vector<Row> m_rows;
    QPointer<DataSet> m_dataset;
    QString m_title;
    int m_span = 0;
    bool m_arranged = false;
    std::function<void()> m_onShow;
};

// A page on the fly: box("Remetente").row(edtCnpj).row(edtNome)
Page &box(const QString &title = {});

// Several in one cell, under the first one's label: together(edtRota, btnPesquisaRota)
template <class... Items> Page::Item together(Page::Item first, Items &&...others)
{
    first.beside = {Page::Item(others)...};
    return first;
}

// Pages one behind the other, with or without tabs.
class Pages : public QTabWidget, public Fluent<Pages>
{
public:
    explicit Pages(QWidget *parent = nullptr, const QString &name = {});
    ~Pages() override;

    Pages &page(Page &page, const QString &title = {});
    Pages &withoutTabs();
    void activate(Page &page);
    bool isActive(const Page &page) const { return currentWidget() == &page; }
    void setPageVisible(Page &page, bool visible);

protected:
    void setWritable(bool) override {}
};
