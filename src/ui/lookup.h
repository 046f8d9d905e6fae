// A choice among the rows of another dataset.
//
// The box shows that dataset's current row, and choosing moves it; before its first row nothing is chosen. Bound to a
// column it keeps the row's key there: the list stands where the column says, and moving the list, by hand or by code,
// writes the column while the record is being edited.
//
//     edtRota.lists(qrRota, "DESCRICAO").bind("COD_ROTA_PADRAO").search("Pesquisa Rotas")
#pragma once

#include "data/query.h"
#include "ui/button.h"
#include "ui/edits.h"

class LookupBox : public QLineEdit, public Fluent<LookupBox>
{
public:
    explicit LookupBox(QWidget *parent = nullptr, const QString &name = {});

    // Shows `column` of `list`; the drop-down also has the others. `key` is what a bound column holds; without it the
    // list's own key.
    LookupBox &lists(DataSet &list, const QString &column, const QStringList &others = {}, const QString &key = {});
    LookupBox &keyColumn(const QString &key) { m_key = key; return *this; }
    // A search button beside it, for as long as one may choose, and the search key of the settings: both open the lookup
    // dialog over the list. A button of one's own takes its place.
    LookupBox &search(const QString &title);
    LookupBox &search(const QString &title, Button &button);
    LookupBox &afterSearch(std::function<void()> handler) { m_afterSearch = std::move(handler); return *this; }
    LookupBox &alwaysOpen() { m_alwaysOpen = true; return *this; } // one may also choose while the record is only viewed

    DataSet *list() const { return m_list; }
    QVariant value() const override; // the key of the list's current row
    void setValue(const QVariant &key) override;
    bool isEmpty() const override;
    int characters() const override { return 0; }
    void setDropDownVisible(bool visible);
    void showList();

    // How the search button opens the lookup dialog; the floor that has the dialog sets it.
    using SearchDialog = std::function<bool(Query &list, const QString &title)>;
    static void setSearchDialog(SearchDialog dialog);
    void openSearch();

protected:
    void setWritable(bool on) override;
    void showRow();
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

    QPointer<DataSet> m_list;
    QString m_text, m_key, m_searchTitle;
    QStringList m_others;
    QPointer<Button> m_searchButton;
    QAction *m_dropDown = nullptr;
    bool m_alwaysOpen = false, m_writable = true;
    std::function<void()> m_afterSearch;
};

// The code beside a lookup box: shows the key of its row and finds the row for a typed one.
class CodeEdit : public NumberEdit
{
public:
    explicit CodeEdit(QWidget *parent = nullptr, const QString &name = {});
    CodeEdit &of(LookupBox &lookup, const QString &column);
    // What it says when left with a code that is no number, and with one that the list does not have.
    CodeEdit &messages(const QString &invalid, const QString &unknown);
};
