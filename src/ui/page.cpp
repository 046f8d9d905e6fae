#include "ui/page.h"

#include "ui/button.h"
#include "ui/errors.h"
#include "ui/pagelayout.h"

#include <QLabel>
#include <QLayout>
#include <QStackedWidget>
#include <QTabBar>

namespace {

// On a tab of this page that is not in front.
bool isBehind(const QWidget *widget, const Page &page)
{
    for (; widget && widget != &page; widget = widget->parentWidget())
        if (auto *stack = qobject_cast<QStackedWidget *>(widget->parentWidget());
            stack && stack->currentWidget() != widget)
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
    const auto shows = [&dataset](Control *control) {
        if (control && !control->dataset() && !control->column().isEmpty()) control->follow(dataset);
    };
    for (const Row &row : m_rows)
        for (const Item &item : row.items) {
            shows(item.control);
            for (QWidget *widget : item.beside) shows(dynamic_cast<Control *>(widget));
            if (item.page && !item.page->m_dataset) item.page->of(dataset);
            if (auto *pages = dynamic_cast<Pages *>(item.widget))
                for (int i = 0; i < pages->count(); ++i)
                    if (auto *page = dynamic_cast<Page *>(pages->widget(i)); page && !page->m_dataset)
                        page->of(dataset);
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
        const bool typedIn =
            widget.focusPolicy() & Qt::TabFocus && field->isWritable() && widget.isEnabled() && !widget.isHidden();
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

// ---- Layout ---------------------------------------------------------------------------------------------------------

void Page::arrange(int width) const
{
    if (m_arranged || m_rows.empty()) return;
    auto &page = const_cast<Page &>(*this);
    page.m_arranged = true;
    PageLayout::layOut(page, width);
}

QSize Page::sizeHint() const
{
    arrange();
    return {std::max(m_room, minimumSizeHint().width()), QWidget::sizeHint().height()};
}

QSize Page::minimumSizeHint() const
{
    arrange();
    return QWidget::minimumSizeHint();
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
            if (const auto *control = dynamic_cast<Control *>(object)) PageLayout::showLabel(*label, *control);
    }
    return QWidget::eventFilter(object, event);
}

Page &box(const QString &title)
{
    auto *page = new Page;
    page->setProperty("box", true); // the page that shows it owns it
    return page->title(title);
}

// ---- Pages ----------------------------------------------------------------------------------------------------------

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
    if (!title.isEmpty()) page.setContentsMargins(0, 6, 0, 0); // a style sheet's padding would not count in its size
    return *this;
}

// A short page does not scroll for the sake of a long one behind it.
QSize Pages::minimumSizeHint() const
{
    int tallest = 0;
    for (int i = 0; i < count(); ++i) tallest = std::max(tallest, widget(i)->minimumSizeHint().height());
    return QTabWidget::minimumSizeHint()
           - QSize(0, count() ? tallest - currentWidget()->minimumSizeHint().height() : 0);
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
        if (auto *pages = dynamic_cast<Pages *>(tabs); pages && pages->isVisible() && !pages->tabBar()->isHidden())
            inSight << pages;
    // The inner ones come last.
    for (qsizetype i = inSight.size(); i-- > 0;)
        if (inSight[i]->turn(step, i == 0)) return true;
    return false;
}

bool Pages::turn(int step, bool around)
{
    const auto nextFrom = [&](int page) {
        do page += step;
        while (page >= 0 && page < count() && !(isTabVisible(page) && isTabEnabled(page)));
        return page;
    };
    int next = nextFrom(currentIndex());
    if (next < 0 || next >= count()) {
        if (!around) return false;
        next = nextFrom(step > 0 ? -1 : count());
    }
    setCurrentIndex(next);
    // Inner pages are entered at their near end, or those before the current one would never come again.
    for (QTabWidget *tabs : currentWidget()->findChildren<QTabWidget *>()) {
        if (!tabs->isVisible() || tabs->tabBar()->isHidden()) continue;
        int nearest = tabs->currentIndex();
        for (int page = nearest; page >= 0 && page < tabs->count(); page -= step)
            if (tabs->isTabVisible(page) && tabs->isTabEnabled(page)) nearest = page;
        tabs->setCurrentIndex(nearest);
    }
    if (auto *page = dynamic_cast<Page *>(currentWidget())) page->focusFirst();
    return true;
}
