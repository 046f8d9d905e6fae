#include "ui/page.h"

#include "ui/button.h"
#include "ui/choices.h"
#include "ui/errors.h"

#include <QGridLayout>
#include <QLabel>
#include <QStackedWidget>
#include <QTabBar>

#include <numeric>

namespace {

constexpr int columnCount = 12;
constexpr int gap = 10;     // between fields
constexpr int rowGap = 9;   // between rows
constexpr int labelGap = 3; // between a label and its field
constexpr int margin = 12;  // within a frame
constexpr int wideRoom = 1230;

QLabel *textLabel(const QString &text, const char *role)
{
    auto *label = new QLabel(text);
    label->setProperty("role", role);
    label->setProperty("ofPage", true);
    label->setTextFormat(Qt::PlainText);
    return label;
}

// Lists, memos and pictures use whatever height there is, unless they were given one.
bool growsDown(const QWidget &widget)
{
    if (widget.maximumHeight() < QWIDGETSIZE_MAX) return false;
    return qobject_cast<const QAbstractScrollArea *>(&widget) || qobject_cast<const QTabWidget *>(&widget)
           || dynamic_cast<const Picture *>(&widget);
}

// Texts and what carries its own text is as wide as that; fields are as wide as their place.
bool hasOwnWidth(const QWidget &widget)
{
    return qobject_cast<const QAbstractButton *>(&widget) || dynamic_cast<const RadioGroup *>(&widget)
           || qobject_cast<const QLabel *>(&widget);
}

// On a tab of this page that is not in front.
bool isBehind(const QWidget *widget, const Page &page)
{
    for (; widget && widget != &page; widget = widget->parentWidget())
        if (auto *stack = qobject_cast<QStackedWidget *>(widget->parentWidget()); stack && stack->currentWidget() != widget)
            return true;
    return false;
}

} // namespace

void Borrowed::take(QWidget &widget, QWidget &by)
{
    if (!widget.property("box").toBool()) m_loans << Loan{&widget, widget.parentWidget(), &by};
    widget.setParent(&by);
    widget.show();
}

void Borrowed::giveBack()
{
    for (const Loan &loan : std::exchange(m_loans, {}))
        if (loan.widget && loan.by->isAncestorOf(loan.widget)) loan.widget->setParent(loan.home);
}

Page::Page(QWidget *parent, const QString &name) : QWidget(parent)
{
    setObjectName(name);
    if (parent) hide();
}

Page::~Page() { m_borrowed.giveBack(); }

Page &Page::of(DataSet &dataset)
{
    m_dataset = &dataset;
    for (const Row &row : m_rows)
        for (const Item &item : row.items) {
            if (item.control && !item.control->dataset() && !item.control->column().isEmpty()) item.control->follow(dataset);
            if (item.page && !item.page->m_dataset) item.page->of(dataset);
            if (auto *pages = dynamic_cast<Pages *>(item.widget))
                for (int i = 0; i < pages->count(); ++i)
                    if (auto *page = dynamic_cast<Page *>(pages->widget(i)); page && !page->m_dataset) page->of(dataset);
        }
    return *this;
}

Page &Page::title(const QString &title)
{
    m_title = title;
    return *this;
}

Page &Page::addRow(std::vector<Item> items, const QString &section)
{
    for (const Item &item : items) {
        m_borrowed.take(*item.widget, *this);
        for (QWidget *widget : item.beside) m_borrowed.take(*widget, *this);
        if (item.control && item.control->companion()) m_borrowed.take(*item.control->companion(), *this);
    }
    m_rows.push_back({std::move(items), section});
    if (std::exchange(m_arranged, false)) {
        delete layout();
        for (QLabel *label : findChildren<QLabel *>(Qt::FindDirectChildrenOnly))
            if (label->property("ofPage").toBool()) delete label;
        m_labels.clear();
    }
    updateGeometry();
    if (m_dataset) of(*m_dataset);
    return *this;
}

QList<Control *> Page::fields() const
{
    QList<Control *> fields;
    for (const Row &row : m_rows)
        for (const Item &item : row.items) {
            if (item.page) fields << item.page->fields();
            if (item.control) fields << item.control;
            for (QWidget *widget : item.beside)
                if (auto *control = dynamic_cast<Control *>(widget)) fields << control;
            if (auto *pages = dynamic_cast<Pages *>(item.widget))
                for (int i = 0; i < pages->count(); ++i)
                    if (auto *page = dynamic_cast<Page *>(pages->widget(i))) fields << page->fields();
        }
    return fields;
}

bool Page::focusFirst()
{
    Control *first = nullptr;
    for (Control *field : fields()) {
        const QWidget &widget = *field->widget();
        const bool typedIn = widget.focusPolicy() & Qt::TabFocus && field->isWritable() && widget.isEnabled() && !widget.isHidden();
        if (!typedIn || dynamic_cast<const Button *>(&widget) || dynamic_cast<const Pages *>(&widget)) continue;
        if (isBehind(&widget, *this)) continue;
        if (!first || (field->isFirst() && !first->isFirst())) first = field;
    }
    if (first) first->focus();
    return first;
}

bool Page::accepts() const
{
    const QList<Control *> all = fields();
    return std::all_of(all.begin(), all.end(), [](Control *field) { return field->accepts(); });
}

// ---- Layout ----------------------------------------------------------------------------------------------------------

// The widest row sets it.
int Page::contentWidth() const
{
    int widest = 0;
    for (const Row &row : m_rows) {
        int width = -gap;
        for (const Item &item : row.items) {
            int inner = item.page ? item.page->contentWidth() : std::max(naturalWidth(item), 130);
            if (auto *pages = dynamic_cast<Pages *>(item.widget))
                for (int i = 0; i < pages->count(); ++i)
                    if (auto *page = dynamic_cast<Page *>(pages->widget(i))) inner = std::max(inner, page->contentWidth());
            width += inner + gap;
        }
        widest = std::max(widest, width);
    }
    return widest + (m_title.isEmpty() ? 0 : 2 * margin);
}

// Width in pixels that shows the content comfortably; 0: as much as there is.
int Page::naturalWidth(const Item &item) const
{
    const int character = fontMetrics().averageCharWidth();
    if (item.page || !item.control) return item.page || growsDown(*item.widget) ? 0 : item.widget->sizeHint().width();
    int width = 0;
    if (hasOwnWidth(*item.widget))
        width = item.widget->sizeHint().width();
    else if (const int characters = item.control->characters(); characters > 0)
        width = std::min(characters, 40) * (character + 1) + 24;
    if (width == 0) return 0;
    if (item.control->companion()) width += 36;
    for (const QWidget *widget : item.beside) width += widget->sizeHint().width() + 4;
    return std::max(width, fontMetrics().horizontalAdvance(item.control->labelText()));
}

// How many columns each field of the row gets. What is left goes to those that can use it.
std::vector<int> Page::spans(const Row &row, int unit) const
{
    std::vector<int> spans, growing;
    for (const Item &item : row.items) {
        const int wish = item.page ? item.page->m_span : item.control ? item.control->span() : 0;
        const int natural = naturalWidth(item);
        const bool grows = wish == 0 && (natural == 0 || (item.control && item.control->characters() > 25));
        if (grows) growing.push_back(int(spans.size()));
        spans.push_back(wish > 0 ? wish : natural == 0 ? 2 : std::clamp((natural + gap + unit - 1) / unit, 1, columnCount));
    }
    int left = columnCount - std::accumulate(spans.begin(), spans.end(), 0);
    for (size_t i = 0; left > 0 && !growing.empty(); ++i, --left) ++spans[size_t(growing[i % growing.size()])];
    for (; left < 0; ++left) --*std::max_element(spans.begin(), spans.end());
    return spans;
}

void Page::arrange(int width) const
{
    if (!m_arranged && !m_rows.empty()) const_cast<Page *>(this)->layOut(width);
}

QSize Page::sizeHint() const
{
    arrange();
    return QWidget::sizeHint();
}

QSize Page::minimumSizeHint() const
{
    arrange();
    return QWidget::minimumSizeHint();
}

void Page::layOut(int width)
{
    m_arranged = true;
    auto *grid = new QGridLayout(this);
    if (m_title.isEmpty()) grid->setContentsMargins(0, 0, 0, 0);
    else grid->setContentsMargins(margin, 8, margin, margin);
    grid->setHorizontalSpacing(gap);
    grid->setVerticalSpacing(0);

    const int room = std::max(width, m_wide ? wideRoom : std::clamp(contentWidth(), 300, 940));
    const int unit = room / columnCount;
    for (int i = 0; i < columnCount; ++i) {
        grid->setColumnStretch(i, 1);
        grid->setColumnMinimumWidth(i, unit - gap);
    }

    int line = 0;
    if (!m_title.isEmpty()) {
        setProperty("boxed", true);
        setAttribute(Qt::WA_StyledBackground);
        grid->addWidget(textLabel(m_title, "section"), line++, 0, 1, columnCount);
    }
    bool fills = false;
    for (const Row &row : m_rows) {
        if (line > 0) grid->setRowMinimumHeight(line++, row.section.isEmpty() ? rowGap : rowGap * 2);
        if (!row.section.isEmpty()) {
            grid->addWidget(textLabel(row.section, "section"), line++, 0, 1, columnCount);
            continue;
        }
        const std::vector<int> widths = spans(row, unit);
        int column = 0;
        for (size_t i = 0; i < row.items.size(); ++i) {
            const int share = room * widths[i] / columnCount;
            if (row.items[i].page) row.items[i].page->arrange(share - 2 * margin);
            if (auto *pages = dynamic_cast<Pages *>(row.items[i].widget))
                for (int p = 0; p < pages->count(); ++p)
                    if (auto *page = dynamic_cast<Page *>(pages->widget(p))) page->arrange(share);
            place(*grid, row.items[i], line, column, std::max(1, widths[i]));
            if (growsDown(*row.items[i].widget) || (row.items[i].page && row.items[i].page->property("fills").toBool())) {
                const int height = row.items[i].widget->sizeHint().height(); // a long list gains more than a short memo
                grid->setRowStretch(line + 2, std::max(grid->rowStretch(line + 2), height));
                fills = true;
            }
            column += widths[i];
        }
        line += 3;
    }
    setProperty("fills", fills);
    if (!fills) grid->setRowStretch(line, 1);
}

// A label, a little room, and below it the field with what stands beside it.
void Page::place(QGridLayout &grid, const Item &item, int line, int column, int span)
{
    const QString text = item.control ? item.control->labelText() : QString();
    const bool own = dynamic_cast<Button *>(item.widget) || dynamic_cast<CheckBox *>(item.widget);
    if (!text.isEmpty() && !own) {
        QLabel *label = textLabel(text, "label");
        label->setBuddy(item.widget);
        label->setVisible(!item.widget->isHidden());
        grid.addWidget(label, line, column, 1, span);
        grid.setRowMinimumHeight(line + 1, labelGap);
        m_labels.insert(item.widget, label);
        item.widget->installEventFilter(this);
    }
    std::vector<QWidget *> beside = item.beside;
    if (item.control && item.control->companion()) beside.insert(beside.begin(), item.control->companion());
    const bool natural = hasOwnWidth(*item.widget);
    if (!natural) item.widget->setSizePolicy(QSizePolicy::Ignored, item.widget->sizePolicy().verticalPolicy());
    if (beside.empty()) {
        grid.addWidget(item.widget, line + 2, column, 1, span, natural ? Qt::AlignLeft | Qt::AlignVCenter : Qt::Alignment());
        return;
    }
    auto *cell = new QHBoxLayout;
    cell->setSpacing(natural ? 16 : 4);
    cell->addWidget(item.widget, natural ? 0 : 1);
    QBoxLayout *others = cell;
    if (growsDown(*item.widget)) cell->addLayout(others = new QVBoxLayout); // a list has its buttons down its side
    for (QWidget *widget : beside) others->addWidget(widget);
    if (natural || others != cell) others->addStretch();
    grid.addLayout(cell, line + 2, column, 1, span);
}

bool Page::event(QEvent *event)
{
    if (event->type() == QEvent::Show) arrange();
    const bool handled = QWidget::event(event);
    if (event->type() == QEvent::Show) Errors::guard(this, m_onShow);
    return handled;
}

bool Page::eventFilter(QObject *object, QEvent *event)
{
    if (QLabel *label = m_labels.value(object)) {
        if (event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent)
            label->setVisible(event->type() == QEvent::ShowToParent);
        if (event->type() == QEvent::DynamicPropertyChange)
            if (const auto *control = dynamic_cast<Control *>(object)) label->setText(control->labelText());
    }
    return QWidget::eventFilter(object, event);
}

Page &box(const QString &title)
{
    auto *page = new Page;
    page->setProperty("box", true); // the page that shows it owns it
    return page->title(title);
}

// ---- Pages -----------------------------------------------------------------------------------------------------------

Pages::Pages(QWidget *parent, const QString &name) : QTabWidget(parent), Fluent<Pages>(this, parent, name)
{
    setDocumentMode(true);
    setFocusPolicy(Qt::NoFocus);
    tabBar()->setFocusPolicy(Qt::NoFocus);
    tabBar()->setDrawBase(false);
    connect(this, &QTabWidget::currentChanged, this, [this] {
        updateGeometry();
        if (count() == m_pages) changed(); // not when they go one by one, with their window
    });
}

Pages::~Pages()
{
    const QSignalBlocker quiet(this);
    m_borrowed.giveBack();
}

Pages &Pages::page(Page &page, const QString &title)
{
    m_borrowed.take(page, *this);
    ++m_pages;
    addTab(&page, title);
    if (!title.isEmpty()) setProperty("tabs", true); // for the look
    return *this;
}

// A short page does not scroll for the sake of a long one behind it.
QSize Pages::minimumSizeHint() const
{
    int tallest = 0;
    for (int i = 0; i < count(); ++i) tallest = std::max(tallest, widget(i)->minimumSizeHint().height());
    return QTabWidget::minimumSizeHint() - QSize(0, count() ? tallest - currentWidget()->minimumSizeHint().height() : 0);
}

Pages &Pages::withoutTabs()
{
    tabBar()->hide();
    return *this;
}

bool Pages::turn(QWidget &window, int step)
{
    QList<Pages *> inSight;
    for (QTabWidget *tabs : window.findChildren<QTabWidget *>())
        if (auto *pages = dynamic_cast<Pages *>(tabs); pages && pages->isVisible() && !pages->tabBar()->isHidden()) inSight << pages;
    // The inner ones come last.
    for (qsizetype i = inSight.size(); i-- > 0;)
        if (inSight[i]->turn(step, i == 0)) return true;
    return false;
}

bool Pages::turn(int step, bool around)
{
    int next = currentIndex();
    do next += step;
    while (next >= 0 && next < count() && !(isTabVisible(next) && isTabEnabled(next)));
    if (next < 0 || next >= count()) {
        if (!around) return false;
        next = step > 0 ? 0 : count() - 1;
    }
    setCurrentIndex(next);
    if (auto *page = dynamic_cast<Page *>(currentWidget())) page->focusFirst();
    return true;
}
