#include "ui/pagelayout.h"

#include "ui/button.h"
#include "ui/choices.h"
#include "ui/edits.h"
#include "ui/grid.h"
#include "ui/lookup.h"
#include "ui/style.h"

#include <QGridLayout>
#include <QLabel>

#include <numeric>

namespace {

constexpr int columnCount = 12;
constexpr int labelGap = 2; // between a label and its field
constexpr int wideRoom = 1230;

int gap() { return Style::space(10, 5); }    // between fields
int rowGap() { return Style::space(6, 3); }  // between rows
int margin() { return Style::space(10, 7); } // within a frame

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

bool isCheckBox(const Page::Item &item) { return dynamic_cast<CheckBox *>(item.widget) && item.beside.empty(); }

std::vector<Page *> pagesIn(const Page::Item &item)
{
    if (item.page) return {item.page};
    std::vector<Page *> inside;
    if (auto *pages = dynamic_cast<Pages *>(item.widget))
        for (int i = 0; i < pages->count(); ++i)
            if (auto *page = dynamic_cast<Page *>(pages->widget(i))) inside.push_back(page);
    return inside;
}

int widthBeside(const Page::Item &item)
{
    int width = item.control && item.control->companion() ? 36 : 0;
    for (const QWidget *widget : item.beside) width += widget->sizeHint().width() + 4;
    return width;
}

// Below this width a field is of no use: an amount, a date or a document number would be cut.
int leastWidth(const Page::Item &item)
{
    if (!item.control || growsDown(*item.widget)) return 0;
    if (hasOwnWidth(*item.widget)) return item.widget->minimumSizeHint().width() + widthBeside(item);
    if (const auto *edit = dynamic_cast<Edit *>(item.widget); edit && edit->wholeWidth() > 0)
        return edit->wholeWidth() + widthBeside(item);
    const int characters = item.control->characters(), enough = dynamic_cast<Edit *>(item.widget) ? 8 : 16;
    return (characters > 0 ? std::min(characters, enough) : enough) * item.widget->fontMetrics().averageCharWidth() + 24
           + widthBeside(item);
}

// The width that shows the content comfortably; 0: as much as there is.
int naturalWidth(const Page::Item &item)
{
    if (!item.control) return item.page || growsDown(*item.widget) ? 0 : item.widget->sizeHint().width();
    const QFontMetrics metrics = item.widget->fontMetrics();
    int width = 0;
    if (hasOwnWidth(*item.widget)) width = item.widget->sizeHint().width();
    else if (const int characters = item.control->characters(); characters > 0)
        width = std::min(characters, 40) * (metrics.averageCharWidth() + 1) + 24;
    if (width == 0 || isCheckBox(item)) return width;
    return std::max(
        {width + widthBeside(item), leastWidth(item), metrics.horizontalAdvance(item.control->labelText())});
}

} // namespace

PageLayout::PageLayout(Page &page, int width) : m_page(page), m_grid(*new QGridLayout(&page))
{
    const int wanted = std::max(std::clamp(contentWidth(page), 300, 940), std::min(listsWidth(page), wideRoom));
    page.m_room = std::max(width, page.m_wide ? wideRoom : wanted);
    if (page.m_title.isEmpty()) m_grid.setContentsMargins(0, 0, 0, 0);
    else m_grid.setContentsMargins(margin(), 6, margin(), margin());
    m_grid.setHorizontalSpacing(gap());
    m_grid.setVerticalSpacing(0);
    for (int i = 0; i < columnCount; ++i) {
        m_grid.setColumnStretch(i, 1);
        m_grid.setColumnMinimumWidth(i, 1); // an empty column keeps its gap
    }
}

void PageLayout::layOut(Page &page, int width)
{
    PageLayout layout(page, width);
    if (!page.m_title.isEmpty()) {
        page.setProperty("boxed", true);
        page.setAttribute(Qt::WA_StyledBackground);
        Style::refresh(page);
        layout.addRow({{}, page.m_title});
    }
    for (const Row &row : page.m_rows) layout.addRow(row);
    page.setProperty("fills", layout.m_fills);
    if (!layout.m_fills) layout.m_grid.setRowStretch(layout.m_line, 1);
}

void PageLayout::showLabel(QLabel &label, const Control &field)
{
    const bool required = field.widget()->property("important").toBool();
    if (required != label.text().endsWith(u'*')) Style::refresh(*field.widget()); // its colour, too
    label.setText(required ? field.labelText() + QStringLiteral(" *") : field.labelText());
}

// ---- Columns --------------------------------------------------------------------------------------------------------

// The widest row sets it.
int PageLayout::contentWidth(const Page &page)
{
    int widest = 0;
    for (const Row &row : page.m_rows) {
        int width = -gap();
        for (const Item &item : row.items) {
            int inner = item.page ? 0 : std::max(naturalWidth(item), 130);
            for (const Page *inside : pagesIn(item)) inner = std::max(inner, contentWidth(*inside));
            width += inner + gap();
        }
        widest = std::max(widest, width);
    }
    return widest + (page.m_title.isEmpty() ? 0 : 2 * margin());
}

// What it takes to see every column of its lists without scrolling sideways.
int PageLayout::listsWidth(const Page &page)
{
    int widest = 0;
    for (const Row &row : page.m_rows) {
        int width = 0;
        for (const Item &item : row.items) {
            int inner = dynamic_cast<Grid *>(item.widget) ? item.widget->sizeHint().width() + widthBeside(item) : 0;
            for (const Page *inside : pagesIn(item)) inner = std::max(inner, listsWidth(*inside));
            width += inner;
        }
        widest = std::max(widest, width);
    }
    return widest;
}

int PageLayout::spanOf(int width) const
{
    const int unit = (m_page.m_room + gap()) / columnCount;
    return std::clamp((width + gap() + unit - 1) / unit, 1, columnCount);
}

// Rows of check boxes make columns: as many as the fullest of them has.
int PageLayout::checkBoxSpan() const
{
    size_t most = 2;
    for (const Row &row : m_page.m_rows)
        if (std::all_of(row.items.begin(), row.items.end(), isCheckBox)) most = std::max(most, row.items.size());
    return std::max(1, columnCount / int(most));
}

PageLayout::Share PageLayout::shareOf(const Item &item) const
{
    const int wish = item.page ? item.page->m_span : item.control ? item.control->span() : 0;
    if (wish > 0) return {wish, wish, false};
    const int natural = naturalWidth(item), least = spanOf(leastWidth(item));
    if (natural == 0) return {std::max(2, least), least, true};
    return {spanOf(natural), least, item.control && item.control->characters() > 25};
}

// How many columns each field of the row gets. What is left goes to those that can use it; what is missing comes from
// those that can best spare it.
std::vector<int> PageLayout::spans(const Row &row) const
{
    std::vector<Share> shares;
    for (const Item &item : row.items) shares.push_back(shareOf(item));
    const auto left = [&] {
        return std::accumulate(shares.begin(), shares.end(), columnCount,
                               [](int rest, Share one) { return rest - one.span; });
    };
    if (std::all_of(row.items.begin(), row.items.end(), isCheckBox)) {
        const int step = checkBoxSpan();
        for (size_t i = 0; i < shares.size(); ++i)
            if (row.items[i].control->span() == 0)
                shares[i].span += std::clamp((step - shares[i].span % step) % step, 0, std::max(0, left()));
    }
    const bool anyGrows = std::any_of(shares.begin(), shares.end(), [](Share one) { return one.grows; });
    for (size_t i = 0; anyGrows && left() > 0; i = (i + 1) % shares.size()) shares[i].span += shares[i].grows;
    // A text that is set later would widen its few columns, and with them the fields of every other row.
    if (dynamic_cast<Label *>(row.items.back().widget)) shares.back().span += std::max(0, left());
    const auto sparesLess = [](Share a, Share b) {
        return std::pair(a.span - a.least, a.span) < std::pair(b.span - b.least, b.span);
    };
    while (left() < 0) {
        Share &giver = *std::max_element(shares.begin(), shares.end(), sparesLess);
        if (giver.span == 1) giver.least = columnCount; // has nothing to give
        else --giver.span;
        if (shares.size() > columnCount) throw std::logic_error("a row of a page has at most twelve fields");
    }
    std::vector<int> spans;
    for (const Share &share : shares) spans.push_back(share.span);
    return spans;
}

// ---- Rows -----------------------------------------------------------------------------------------------------------

void PageLayout::addRow(const Row &row)
{
    if (m_line > 0) m_grid.setRowMinimumHeight(m_line++, row.section.isEmpty() ? rowGap() : rowGap() * 2);
    if (!row.section.isEmpty()) return m_grid.addWidget(textLabel(row.section, "section"), m_line++, 0, 1, columnCount);
    const std::vector<int> widths = spans(row);
    const bool tall = std::ranges::any_of(row.items, [](const Item &item) { return growsDown(*item.widget); });
    int column = 0;
    for (size_t i = 0; i < row.items.size(); ++i) {
        const Item &item = row.items[i];
        const int share = (m_page.m_room + gap()) * widths[i] / columnCount - gap();
        for (Page *inside : pagesIn(item)) inside->arrange(inside->m_title.isEmpty() ? share : share - 2 * margin());
        place(item, column, widths[i], tall ? Qt::AlignTop : Qt::AlignVCenter);
        if (growsDown(*item.widget) || (item.page && item.page->property("fills").toBool())) {
            const int height = item.widget->sizeHint().height(); // a long list gains more than a short memo
            m_grid.setRowStretch(m_line + 2, std::max(m_grid.rowStretch(m_line + 2), height));
            m_fills = true;
        }
        column += widths[i];
    }
    m_line += 3;
}

// A label, a little room, and below it the field with what stands beside it.
void PageLayout::place(const Item &item, int column, int span, Qt::Alignment inRow)
{
    const bool own = dynamic_cast<Button *>(item.widget) || dynamic_cast<CheckBox *>(item.widget);
    if (item.control && !own && !item.control->labelText().isEmpty()) {
        QLabel *label = textLabel({}, "label");
        showLabel(*label, *item.control);
        label->setBuddy(item.widget);
        m_grid.addWidget(label, m_line, column, 1, span);
        label->setVisible(!item.widget->isHidden());
        m_grid.setRowMinimumHeight(m_line + 1, labelGap);
        m_page.m_labels.insert(item.widget, label);
        item.widget->installEventFilter(&m_page);
    }
    std::vector<QWidget *> beside = item.beside;
    if (item.control && item.control->companion()) beside.insert(beside.begin(), item.control->companion());
    const bool natural = hasOwnWidth(*item.widget);
    if (!natural) { // whatever it would like itself, it gets its columns
        item.widget->setSizePolicy(QSizePolicy::Ignored, item.widget->sizePolicy().verticalPolicy());
        if (const int least = leastWidth(item) - widthBeside(item); least > item.widget->minimumWidth())
            item.widget->setMinimumWidth(least);
    }
    if (!pagesIn(item).empty())
        item.widget->setSizePolicy(QSizePolicy::Preferred, item.widget->sizePolicy().verticalPolicy());
    if (beside.empty()) {
        // The height of a wrapped text is reckoned for all of its columns: in fewer its last lines would be cut.
        const auto *text = qobject_cast<const QLabel *>(item.widget);
        const bool wrapped = text && text->wordWrap();
        const Qt::Alignment alignment = natural && !wrapped ? Qt::AlignLeft | inRow : Qt::Alignment();
        return m_grid.addWidget(item.widget, m_line + 2, column, 1, span, alignment);
    }
    auto *cell = new QHBoxLayout;
    cell->setSpacing(natural ? 16 : 4);
    cell->addWidget(item.widget, natural ? 0 : 1);
    QBoxLayout *others = cell;
    if (growsDown(*item.widget)) cell->addLayout(others = new QVBoxLayout); // a list has its buttons down its side
    for (QWidget *widget : beside) {
        const bool another = !natural && dynamic_cast<Edit *>(widget); // fields side by side are equally wide
        others->addWidget(widget, another ? 1 : 0);
        // Enter goes from a field to the next, not to the little button beside it, unless that one adds what was typed.
        const bool bare = widget->property("bare").toBool(), adds = widget->property("adds").toBool();
        auto *field = dynamic_cast<Edit *>(item.widget);
        if (adds && widget->focusPolicy() != Qt::ClickFocus && qobject_cast<QLineEdit *>(item.widget))
            item.widget->setProperty("listed", true);
        if (others == cell && !natural && bare && !adds) {
            widget->setFocusPolicy(Qt::ClickFocus);
            auto *button = qobject_cast<QPushButton *>(widget); // which the next Enter would press again
            if (field && button)
                QObject::connect(button, &QPushButton::clicked, field, [button, field] {
                    const bool stays = button->window()->focusWidget() == button;
                    if (stays && field->focusPolicy() == Qt::StrongFocus) field->focus();
                });
        }
    }
    if (natural || others != cell) others->addStretch();
    m_grid.addLayout(cell, m_line + 2, column, 1, span);
}
