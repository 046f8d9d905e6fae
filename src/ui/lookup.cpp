#include "ui/lookup.h"

#include "base/anothercopy.h"
#include "data/again.h"
#include "data/format.h"
#include "ui/datasetmodel.h"
#include "ui/errors.h"
#include "ui/icons.h"
#include "ui/keyboard.h"
#include "ui/popup.h"
#include "ui/searchdialog.h"

#include <QAction>
#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>
#include <QTableView>

namespace {

constexpr int rowsInSight = 12;
constexpr int longList = 2000; // rows; from there on the server searches

struct Seen // of a list, since it last moved
{
    QVariant key;
    bool readAgain = false;
};

// A code as the list shows it, "49302-02", or as it is stored, for who types its digits only.
QString asWritten(const DataSet &list, int row, const QString &name, const QString &typed)
{
    const int column = list.columnIndex(name);
    const QString shown = list.displayText(row, column);
    const bool masked = !list.columns()[size_t(column)].editMask.isEmpty();
    return !masked || Format::folded(shown).startsWith(Format::folded(typed)) ? shown
                                                                              : list.valueAt(row, column).toString();
}

void goTo(QTableView &list, int row)
{
    if (row < 0) return list.selectionModel()->clear(); // and the arrows begin above
    list.doItemsLayout();                               // or it can't scroll to rows that have come this moment
    list.selectRow(row);
    list.scrollTo(list.model()->index(row, 0), QAbstractItemView::PositionAtCenter); // among those with its name
}

} // namespace

LookupBox::LookupBox(QWidget *parent, const QString &name)
    : QLineEdit(parent), Fluent<LookupBox>(this, parent, name),
      m_dropDown(addAction(Icon("abrir-lista"), QLineEdit::TrailingPosition))
{
    connect(m_dropDown, &QAction::triggered, this, [this] { showList(); });
    connect(this, &QLineEdit::textEdited, this, &LookupBox::typed);
}

LookupBox::~LookupBox() { delete m_popup; }

LookupBox &LookupBox::lists(DataSet &list, const QString &text, const QStringList &others, const QString &key)
{
    m_list = &list;
    m_text = text;
    m_others = others;
    m_key = key;
    m_wasActive = list.isActive();
    m_listLink = std::make_unique<QObject>();
    QObject *link = m_listLink.get();
    // Every commit has the list read again. While that leaves it on the same row, nobody has chosen anything.
    const auto seen = std::make_shared<Seen>(Seen{value()});
    connect(&list, &DataSet::rowsReset, link, [seen] { seen->readAgain = true; });
    connect(&list, &DataSet::rowChanged, link, [this, seen] {
        const Seen before = std::exchange(*seen, {value()});
        const bool sameList = m_wasActive == m_list->isActive();
        // Nor when the stored choice has got another key: the stored record has it, too.
        const bool renamed = before.readAgain && sameList && isEmpty() && m_dataset
                             && m_dataset->state() == DataState::Edit && !m_dataset->isModified(m_column);
        if (!renamed && (!before.readAgain || before.key != seen->key || !sameList)) listMoved();
        else if (!m_typed) showRow();
    });
    connect(&list, &DataSet::valueChanged, link, [this] { showRow(); });
    connect(&list, &DataSet::readOnlyChanged, link, [this] { setWritable(isWritable()); });
    refresh();
    showRow();
    return *this;
}

QString LookupBox::key() const
{
    const auto *query = qobject_cast<const Query *>(m_list);
    return !m_key.isEmpty()                    ? m_key
           : query && !query->keys().isEmpty() ? query->keys().first().section(u'.', -1)
                                               : m_text;
}

// ---- The choice and the list's row ----------------------------------------------------------------------------------

QVariant LookupBox::value() const { return m_list && m_list->hasRow() ? m_list->value(key()) : QVariant(); }
bool LookupBox::isEmpty() const { return !m_list || !m_list->hasRow(); }

QString LookupBox::firstStep() const
{
    const QString menu = m_list ? m_list->property("menu").toString() : QString();
    const bool isMissing = m_unknown && !m_several && !m_registers && !column().isEmpty(); // a filter needs none
    if (menu.isEmpty() || !(isMissing || m_list->isEmpty())) return {};
    if (m_registers && !m_registers->isHidden())
        return QStringLiteral("\r\nEsta lista ainda está vazia. Cadastre pelo + ao lado.");
    return m_list->isEmpty() ? "\r\nEsta lista ainda está vazia. Inclua em " + menu + '.' + inAnotherCopy
                             : ifMissing(menu);
}

void LookupBox::setValue(const QVariant &key)
{
    const bool before = std::exchange(m_positioning, m_refreshing);
    position(key);
    m_positioning = before;
}

void LookupBox::position(const QVariant &key)
{
    if (!m_list || !m_list->isActive()) return showRow();
    if (key.isNull()) m_list->moveBeforeFirst();
    else if (value() != key && !m_list->locate(this->key(), key)) m_list->moveBeforeFirst();
    showRow();
}

void LookupBox::listMoved()
{
    // A list that has just been opened goes where the record says.
    const bool opened = m_list->isActive() && !m_wasActive;
    m_wasActive = m_list->isActive();
    if (opened) refresh();
    showRow();
    if (m_wasActive && !opened && !m_positioning) changed();
}

void LookupBox::showRow()
{
    m_typed = m_unknown = false;
    const QString now =
        m_list && m_list->hasRow() && m_list->columnIndex(m_text) >= 0 ? m_list->shownText(m_text) : QString();
    if (now == text()) return;
    refill(*this, now);
    if (!hasSelectedText()) setCursorPosition(0);
}

// ---- Who may choose -------------------------------------------------------------------------------------------------

bool LookupBox::mayChoose() const
{
    if (!isEnabled()) return false; // nor through the button beside it
    if (m_alwaysOpen) return true;
    return !m_closed && isWritable() && !(column().isEmpty() && m_list && m_list->isReadOnly());
}

void LookupBox::setWritable(bool)
{
    const bool open = mayChoose();
    if (!open && m_typed) showRow(); // the edit was given up
    QLineEdit::setReadOnly(!open);
    setFocusPolicy(open ? Qt::StrongFocus : Qt::ClickFocus);
    m_dropDown->setVisible(open);
    if (m_button) m_button->setVisible(open && !isHidden());
}

bool LookupBox::event(QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::ShowToParent || type == QEvent::HideToParent || type == QEvent::EnabledChange)
        setWritable(isWritable()); // the button too
    const bool done = QLineEdit::event(event);
    if (type == QEvent::MouseButtonDblClick && mayChoose()) selectWhole(*this); // not just a word, as in a text
    return done;
}

void LookupBox::setDropDownVisible(bool visible)
{
    m_closed = !visible;
    setWritable(visible);
}

LookupBox &LookupBox::alwaysOpen()
{
    m_alwaysOpen = true;
    setWritable(true);
    return *this;
}

// ---- Searching ------------------------------------------------------------------------------------------------------

LookupBox &LookupBox::search(const QString &title)
{
    return search(title, *new Button(parentWidget(), QStringLiteral("btnPesquisa_") + objectName()));
}

LookupBox &LookupBox::search(const QString &title, Button &button)
{
    m_searchTitle = title;
    m_button = &button;
    button.action({}, "pesquisar", [this] { openSearch(); });
    button.hint(title.isEmpty() ? QStringLiteral("Pesquisar") : title);
    button.finds(*this).setFocusPolicy(Qt::ClickFocus); // the search key does it without the detour
    onSearch([this] { openSearch(); });
    return *this;
}

void LookupBox::registersBy(Button &button)
{
    m_registers = &button;
    button.finds(*this);
}

void LookupBox::openSearch()
{
    auto *query = qobject_cast<Query *>(m_list);
    if (!query || !searchDialog() || !mayChoose()) return;
    if (m_unknown) showRow();
    const bool chosen = searchDialog()(*query, m_searchTitle);
    if (chosen && m_afterSearch) m_afterSearch();
    // Else one is where one began, in the code beside it. The keyboard may still be on its way back to this window.
    if (chosen || (m_button && window()->focusWidget() == m_button)) focus();
}

// ---- Typing ---------------------------------------------------------------------------------------------------------

// By its name, or by what stands first beside it: CAMPINAS is CPQ.
LookupBox::Match LookupBox::find(const QString &text)
{
    const Match named = find(text, m_text);
    return named.text.isEmpty() && !m_others.isEmpty() ? find(text, m_others.first()) : named;
}

// The first row that begins so. Short lists are at hand; in a long one the server looks.
LookupBox::Match LookupBox::find(const QString &text, const QString &name)
{
    const int column = m_list ? m_list->columnIndex(name) : -1;
    if (column < 0 || text.isEmpty() || m_list->isEmpty()) return {};  // asked, the list brings itself up to date
    if (m_popup && m_popup->isVisible()) m_list->fetchMore(1'000'000); // it goes there
    else if (m_list->fetchedRows() < longList) m_list->fetchMore(longList);
    if (const auto *query = qobject_cast<Query *>(m_list); query && query->hasMoreRows()) {
        Query others(query->connection());
        others.describeLike(*query);
        others.search(name, text, Query::Search::StartsWith).open();
        return others.first() ? Match{asWritten(others, 0, name, text), name, others.value(key())} : Match();
    }
    const QString wanted = Format::folded(text);
    Match begins; // the first one that does; the text itself goes before it, wherever it stands
    for (int row = 0; row < m_list->fetchedRows(); ++row) {
        const QString written = asWritten(*m_list, row, name, text), found = Format::folded(written);
        if (!found.startsWith(wanted) || (begins.row >= 0 && found != wanted)) continue;
        begins = {written, name, m_list->valueAt(row, key()), row};
        if (found == wanted) break;
    }
    return begins;
}

// It is proposed; what one has not typed of it is marked, so that the next letter replaces it.
void LookupBox::typed(const QString &text)
{
    m_typed = true;
    m_unknown = false;
    const Match match = find(text);
    const bool goesOn = Format::folded(match.text).startsWith(Format::folded(text)); // ABC1234 doesn't, after ABC-1
    if (!match.text.isEmpty() && goesOn && cursorPosition() == text.size() && !m_erasing) {
        setText(text + match.text.mid(text.size()));
        setSelection(int(match.text.size()), int(text.size() - match.text.size()));
    }
    if (!m_popup || !m_popup->isVisible()) return;
    goTo(*m_popup, match.row);
}

void LookupBox::take()
{
    if (!m_typed) return;
    static const QRegularExpression plate(QStringLiteral("^[A-Za-z]{3}-\\d\\w\\d\\d$"));
    QString wanted = text().trimmed();
    Match match = find(wanted);
    if (match.text.isEmpty() && plate.match(wanted).hasMatch()) match = find(wanted.remove(u'-')); // so it is stored
    if (!wanted.isEmpty() && match.text.isEmpty()) { // a colleague may have registered it just now
        readAgain(*m_list);
        match = find(wanted);
    }
    auto *query = qobject_cast<Query *>(m_list);
    m_several = query && areSeveral(*query, match.column, match.text);
    m_unknown = m_several || (!wanted.isEmpty() && match.text.isEmpty());
    if (m_several) setText(match.text);
    if (m_unknown) return;
    if (wanted.isEmpty() || match.row >= 0) choose(match.row);
    else Errors::guard(this, [&] { m_list->locate(key(), match.key); });
    showRow();
}

QString LookupBox::problem() const
{
    if (!m_unknown) return {};
    const QString typed = u'"' + text().trimmed() + u'"';
    if (m_several) return "Há mais de um " + typed + " na lista.";
    // Who types the town of a route, which begins with where it starts, finds it there.
    const auto offers = [](const Button *button) { return button && button->isVisible(); };
    const QString where = !offers(m_button)     ? ""
                          : offers(m_registers) ? "\r\nProcure pela lupa ao lado, ou cadastre pelo + depois dela."
                                                : "\r\nProcure pela lupa ao lado.";
    return typed + " não está na lista." + where;
}

void LookupBox::leave()
{
    if (Button::isFinding(*this)) return;
    if (m_unknown && m_several) {
        const QString title = m_searchTitle.isEmpty() ? "Pesquisa " + labelText() : m_searchTitle;
        const bool said = chooseAmong(static_cast<Query &>(*m_list), find(text()).column, text(), title);
        showRow();
        if (!said) return focus();
    }
    if (m_unknown) refuse(problem());
    else Control::leave();
}

void LookupBox::choose(int row)
{
    m_unknown = false;
    if (m_popup) m_popup->hide();
    if (!m_list || !m_list->isActive()) return;
    Errors::guard(this, [this, row] {
        if (row < 0) m_list->moveBeforeFirst();
        else m_list->moveTo(row);
    });
    showRow();
    selectWhole(*this);
}

void LookupBox::keyPressEvent(QKeyEvent *event)
{
    m_erasing = event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete;
    const bool begins = selectedText() == text(); // no name begins with a blank
    const bool opens = event->key() == Qt::Key_F4 || (event->key() == Qt::Key_Space && begins)
                       || (event->key() == Qt::Key_Down && event->modifiers() & Qt::AltModifier);
    if (!mayChoose()) return QLineEdit::keyPressEvent(event);
    if (opens) return showList();
    if (m_typed && event->matches(QKeySequence::Undo)) return showRow(), selectWhole(*this);
    if (event->key() != Qt::Key_Down && event->key() != Qt::Key_Up) return QLineEdit::keyPressEvent(event);
    take();
    if (m_unknown && m_several) Errors::guard(this, [&] { m_list->locate(key(), find(text()).key); }); // the first
    if (m_list && !m_list->isEmpty()) // asked, as above
        choose(std::max(0, m_list->row() + (event->key() == Qt::Key_Down ? 1 : -1)));
}

void LookupBox::mousePressEvent(QMouseEvent *event)
{
    QLineEdit::mousePressEvent(event);
    if (mayChoose() && !hasSelectedText()) selectWhole(*this);
}

void LookupBox::focusOutEvent(QFocusEvent *event)
{
    if (event->reason() != Qt::PopupFocusReason) take();
    QLineEdit::focusOutEvent(event);
    const bool comesBack = event->reason() == Qt::PopupFocusReason || event->reason() == Qt::ActiveWindowFocusReason;
    if (!m_typed && !comesBack) setCursorPosition(0); // else what is selected stays so, to be typed over
}

// ---- The list -------------------------------------------------------------------------------------------------------

void LookupBox::makePopup()
{
    m_popup = new QTableView(this);
    m_popup->setWindowFlag(Qt::Popup);
    m_popup->installEventFilter(this);
    m_popup->setSelectionBehavior(QAbstractItemView::SelectRows);
    m_popup->setSelectionMode(QAbstractItemView::SingleSelection);
    m_popup->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_popup->setShowGrid(false);
    m_popup->setWordWrap(false);
    m_popup->verticalHeader()->hide();
    m_popup->horizontalHeader()->hide();
    m_popup->horizontalHeader()->setStretchLastSection(true);
    m_popup->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    connect(m_popup, &QTableView::clicked, this, [this](const QModelIndex &index) { choose(index.row()); });
    m_list->isEmpty(); // as above
    auto *model = new DataSetModel(m_popup);
    QList<GridColumn> columns{GridColumn(m_text)};
    for (const QString &other : m_others) columns << GridColumn(other);
    model->show(*m_list, columns);
    m_popup->setModel(model);
}

QSize LookupBox::fitPopup()
{
    constexpr int measured = 500, padding = 20;
    const QAbstractItemModel &model = *m_popup->model();
    const int line = fontMetrics().height() + 8;
    m_popup->verticalHeader()->setDefaultSectionSize(line);
    int content = m_popup->verticalScrollBar()->sizeHint().width() + 4;
    QList<int> widths; // the header would tell how far it has stretched the last one
    for (int column = 0; column < model.columnCount(); ++column) {
        int widest = 0;
        for (int row = 0; row < std::min(model.rowCount(), measured); ++row)
            widest = std::max(widest, fontMetrics().horizontalAdvance(model.index(row, column).data().toString()));
        widest = std::min(widest, screen()->availableGeometry().width() * 3 / 5);
        widths << widest + padding;
        content += widths.last();
    }
    const int wide = std::max(width(), std::min(content, screen()->availableGeometry().width() * 2 / 3));
    const int spare = std::max(0, wide - content) / model.columnCount(); // rows further down may need it
    for (int column = 0; column < model.columnCount(); ++column)
        m_popup->setColumnWidth(column, widths[column] + spare);
    return {wide, std::clamp(model.rowCount(), 1, rowsInSight) * line + 4};
}

void LookupBox::showList()
{
    if (!m_list || !m_list->isActive() || !mayChoose()) return;
    if (!m_popup) makePopup();
    if (m_popup->isVisible()) return;
    // What was missing may have been registered since, in another copy of the program.
    if (auto *query = qobject_cast<Query *>(m_list)) Errors::guard(this, [query] { query->readAgain(); });
    if (!m_typed) selectWhole(*this); // what one types now takes its place
    m_popup->resize(fitPopup());
    m_popup->setFocusProxy(this); // one goes on typing
    popUp(*m_popup, *this);
    goTo(*m_popup, m_typed ? find(text()).row : m_list->row()); // Enter takes what is marked
}

// The open list gets the keys: it moves by them or hands them to the text. A table doesn't close by itself when one
// clicks elsewhere.
bool LookupBox::eventFilter(QObject *object, QEvent *event)
{
    if (object == m_popup && event->type() == QEvent::MouseButtonPress
        && !m_popup->rect().contains(static_cast<QMouseEvent *>(event)->position().toPoint()))
        return m_popup->hide(), true;
    // Told late that the list has come, the toolkit would take the cursor from the next field.
    if (object == m_popup && event->type() == QEvent::Hide) m_popup->setFocusProxy(nullptr);
    if (object != m_popup || event->type() != QEvent::KeyPress) return QLineEdit::eventFilter(object, event);
    auto *key = static_cast<QKeyEvent *>(event);
    switch (key->key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown: return false;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
        if (m_popup->selectionModel()->hasSelection()) choose(m_popup->currentIndex().row());
        else m_popup->hide(), take();
        if (key->key() == Qt::Key_Tab) focusNextChild();
        if (key->key() == Qt::Key_Backtab) focusPreviousChild();
        return true;
    case Qt::Key_Escape:
    case Qt::Key_F4:
        m_popup->hide();
        showRow();
        selectWhole(*this); // what one types now takes its place
        return true;
    default:
        if (key->modifiers() != Qt::AltModifier) keyPressEvent(key); // a button's letter isn't text
        return true;
    }
}

// ---- CodeEdit -------------------------------------------------------------------------------------------------------

CodeEdit::CodeEdit(QWidget *parent, const QString &name) : NumberEdit(parent, name) {}

CodeEdit &CodeEdit::of(LookupBox &lookup, const QString &column, const QString &invalid, const QString &unknown)
{
    m_lookup = &lookup;
    m_listColumn = column;
    m_invalid = invalid;
    m_unknown = unknown;
    onSearch([&lookup] { lookup.openSearch(); });
    connect(lookup.list(), &DataSet::rowChanged, this, [this] { showKey(); });
    connect(lookup.list(), &DataSet::readOnlyChanged, this, [this] {
        readOnly(m_lookup->list()->isReadOnly());
        showKey(); // what was typed when the edit was given up chose nothing
    });
    showKey();
    return *this;
}

void CodeEdit::showKey()
{
    const DataSet *list = m_lookup->list();
    refill(*this, list && list->hasRow() ? list->string(m_listColumn) : QString());
}

bool CodeEdit::take()
{
    DataSet *list = m_lookup ? m_lookup->list() : nullptr;
    if (!list || isReadOnly() || !m_lookup->isEnabled()) return true;
    const QVariant code = value();
    const QString typed = text();
    if (!code.isNull() && (code == list->value(m_listColumn) || locateNow(*list, {{m_listColumn, code}}))) return true;
    list->moveBeforeFirst();
    setText(typed);
    return isEmpty();
}

bool CodeEdit::isKnown()
{
    return take() || (value().isNull() ? refuse(m_invalid, Message::Kind::Information) : refuse(m_unknown));
}

void CodeEdit::leave()
{
    if (m_lookup && Button::isFinding(*m_lookup) && !take()) return;
    if (isKnown()) NumberEdit::leave();
}
