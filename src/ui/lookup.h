// A choice among the rows of another dataset, whose property "menu" tells where the first of them is entered.
//
// The box shows that dataset's current row, and choosing moves it; before its first row nothing is chosen. Bound to a
// column it keeps the row's key there: the list stands where the column says, and whoever moves the list, by hand or in
// code, writes the column.
//
//     edtRota.lists(qrRota, "DESCRICAO").bind("COD_ROTA_PADRAO").search("Pesquisa Rotas")
#pragma once

#include "data/query.h"
#include "ui/button.h"
#include "ui/edits.h"

class DataSetModel;
class QTableView;

class LookupBox : public QLineEdit, public Fluent<LookupBox>
{
public:
    explicit LookupBox(QWidget *parent = nullptr, const QString &name = {});
    ~LookupBox() override;

    // Shows `text` of the list's row; the drop-down has the `others` beside it, and the first of them finds a row, too.
    // What a bound column holds is the list's own key, or `key`.
    LookupBox &lists(DataSet &list, const QString &text, const QStringList &others = {}, const QString &key = {});
    // A search button beside it, for as long as one may choose, and the search key of the settings: both open the
    // lookup dialog over the list. A button of one's own takes its place.
    LookupBox &search(const QString &title);
    LookupBox &search(const QString &title, Button &button);
    LookupBox &afterSearch(std::function<void()> handler)
    {
        m_afterSearch = std::move(handler);
        return *this;
    }
    void registersBy(Button &button); // beside it, too: begins a row that the list lacks
    LookupBox &alwaysOpen();          // one may choose while the record is only viewed, too

    DataSet *list() const { return m_list; }
    QVariant value() const override; // the key of the list's current row
    void setValue(const QVariant &key) override;
    bool isEmpty() const override;
    QString problem() const override; // a text that no row begins with stays, to be corrected
    void finish() override { take(); }
    int characters() const override { return 0; }
    QWidget *companion() const override { return m_button; }
    void clear() { setValue({}); }

    void setDropDownVisible(bool visible); // hidden: nothing can be chosen
    void showList();
    void openSearch();

    // How a search opens the lookup dialog; the floor that has the dialog sets it.
    using SearchDialog = std::function<bool(Query &list, const QString &title)>;
    static void setSearchDialog(SearchDialog dialog);

protected:
    void setWritable(bool on) override;
    void leave() override;
    QString firstStep() const override;
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    QString key() const;
    bool mayChoose() const;
    void listMoved();
    void showRow();
    void position(const QVariant &key);
    void typed(const QString &text);
    struct Match
    {
        QString text, column{}; // empty: none
        QVariant key{};
        int row = -1; // where it is known
    };
    Match find(const QString &text);
    Match find(const QString &text, const QString &name);
    void take(); // what was typed becomes the choice
    void choose(int row);
    void makePopup();
    QSize fitPopup(); // its columns to their texts

    QPointer<DataSet> m_list;
    QString m_text, m_key, m_searchTitle;
    QStringList m_others;
    QPointer<Button> m_button, m_registers;
    QAction *m_dropDown;
    QTableView *m_popup = nullptr;
    std::function<void()> m_afterSearch;
    std::unique_ptr<QObject> m_listLink;
    bool m_alwaysOpen = false, m_closed = false;
    bool m_wasActive = false, m_positioning = false;
    bool m_typed = false;   // the text is not the current row's yet
    bool m_unknown = false; // nor that of any other, or ...
    bool m_several = false; // ... that of several
    bool m_erasing = false; // no proposals now
};

// The code beside a lookup box: shows the key of its row, and finds the row for a typed one.
class CodeEdit : public NumberEdit
{
public:
    explicit CodeEdit(QWidget *parent = nullptr, const QString &name = {});
    // What it says when it is left with a code that is no number, and with one that the list does not have.
    CodeEdit &of(LookupBox &lookup, const QString &column, const QString &invalid, const QString &unknown);
    void finish() override { take(); }
    bool accepts() override { return isKnown() && NumberEdit::accepts(); }

protected:
    void leave() override;

private:
    bool take();    // false: nothing is chosen, and what was typed stays to be corrected
    bool isKnown(); // the same, and says so
    void showKey();
    LookupBox *m_lookup = nullptr;
    QString m_listColumn, m_invalid, m_unknown;
};
