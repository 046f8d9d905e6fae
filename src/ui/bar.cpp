#include "ui/bar.h"

#include "ui/style.h"
#include "ui/window.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QScrollArea>

namespace {

int sideMargin() { return Style::space(16, 9); } // of a window

QWidget *line(const QColor &color, int height)
{
    auto *line = new QWidget;
    line->setFixedHeight(height);
    line->setAutoFillBackground(true);
    QPalette palette;
    palette.setColor(QPalette::Window, color);
    line->setPalette(palette);
    line->setStyleSheet("background: " + color.name());
    return line;
}

// Shows the content as it is, and scrolls it where the screen is too small for it. The buttons always stay in sight.
class Content : public QScrollArea
{
public:
    explicit Content(QWidget &content)
    {
        setFrameShape(NoFrame);
        setWidgetResizable(true);
        setFocusPolicy(Qt::NoFocus);
        setWidget(&content);
    }
    ~Content() override { takeWidget(); } // it is the window's

    // With some slack: at a scale of 125 or 150 % a window may come out a pixel short, and one bar would call for the
    // other.
    QSize sizeHint() const override { return widget()->sizeHint() + QSize(2, 2); }
    QSize minimumSizeHint() const override { return widget()->minimumSizeHint().boundedTo({320, 200}); }

protected:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (object == widget() && event->type() == QEvent::LayoutRequest) makeRoom();
        return QScrollArea::eventFilter(object, event);
    }

private:
    // A field that appears makes the window grow, as long as the screen lets it.
    void makeRoom()
    {
        updateGeometry();
        if (!isVisible()) return;
        const QSize now = window()->size(),
                    wanted = now + widget()->minimumSizeHint() + QSize(2, 2) - maximumViewportSize();
        window()->resize(wanted.boundedTo(roomOnScreen(*this)).expandedTo(now));
    }
};

} // namespace

Bar::Bar(QWidget *parent) : QWidget(parent), m_layout(new QHBoxLayout(this))
{
    setProperty("band", true);
    setAttribute(Qt::WA_StyledBackground);
    fit();
    m_layout->setSpacing(8);
    m_layout->addStretch();
}

void Bar::take(QWidget &widget, int place)
{
    m_layout->insertWidget(place, &widget);
    widget.installEventFilter(this);
    widget.show();
}

void Bar::fit()
{
    bool empty = true;
    for (int i = 0; i < m_layout->count(); ++i)
        if (const QWidget *widget = m_layout->itemAt(i)->widget()) empty = empty && widget->isHidden();
    const int height = empty ? 0 : Style::space(7, 5), side = sideMargin();
    m_layout->setContentsMargins(side, height, side, height);
}

bool Bar::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent) fit();
    return QWidget::eventFilter(object, event);
}

Bar &Bar::left(QWidget &widget)
{
    take(widget, m_left++);
    return *this;
}

Bar &Bar::right(QWidget &widget)
{
    take(widget, m_layout->count());
    return *this;
}

void layOutWindow(QWidget &window, QLabel &title, QWidget &content, QWidget &buttons, QWidget *action)
{
    auto *heading = new QHBoxLayout;
    heading->setContentsMargins(sideMargin(), Style::space(8, 4), sideMargin(), Style::space(6, 3));
    heading->addWidget(&title, 1);
    if (action) heading->addWidget(action);
    auto *middle = new QHBoxLayout;
    middle->setContentsMargins(sideMargin(), Style::space(8, 5), sideMargin(), Style::space(10, 5));
    middle->addWidget(new Content(content));

    auto *layout = new QVBoxLayout(&window);
    layout->setContentsMargins(1, 1, 1, 1); // the window's border
    layout->setSpacing(0);
    layout->addLayout(heading);
    layout->addWidget(line(Style::focus, 2));
    layout->addLayout(middle, 1);
    layout->addWidget(line(Style::line, 1));
    layout->addWidget(&buttons);
    title.show();
    content.show();
}
