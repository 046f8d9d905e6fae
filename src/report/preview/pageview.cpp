#include "report/preview/pageview.h"

#include "report/paintercanvas.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

#include <algorithm>
#include <cmath>

namespace {
constexpr int gap = 14; // around the pages, in pixels
constexpr double least = 0.1, most = 5;
} // namespace

PageView::PageView(QWidget *parent) : QAbstractScrollArea(parent)
{
    setFocusPolicy(Qt::StrongFocus);
    setFrameShape(NoFrame);
    viewport()->setCursor(Qt::OpenHandCursor);
    verticalScrollBar()->setSingleStep(40);
    horizontalScrollBar()->setSingleStep(40);
}

void PageView::setDocument(const Document *document)
{
    m_document = document;
    m_page = 0;
    m_found.clear();
    m_drawn.clear();
    m_widest = 0;
    for (int page = 0; document && page < document->pageCount(); ++page)
        m_widest = std::max(m_widest, document->pageSize(page).width());
    verticalScrollBar()->setValue(0);
    applyFit();
    arrange();
}

double PageView::scale() const { return m_zoom * logicalDpiX() / 25.4; }

void PageView::arrange()
{
    const double before = m_tops.empty() || m_tops.back() <= 0 ? 0 : verticalScrollBar()->value() / m_tops.back();
    m_tops.clear();
    double y = gap;
    for (int page = 0; m_document && page < m_document->pageCount(); ++page) {
        m_tops.push_back(y);
        y += std::round(m_document->pageSize(page).height() * scale()) + gap;
    }
    m_tops.push_back(y);
    const QSize room = viewport()->size();
    verticalScrollBar()->setPageStep(room.height());
    verticalScrollBar()->setRange(0, std::max(0, int(y) - room.height()));
    verticalScrollBar()->setValue(int(std::round(before * y)));
    const int width = int(std::round(m_widest * scale())) + 2 * gap;
    horizontalScrollBar()->setPageStep(room.width());
    horizontalScrollBar()->setRange(0, std::max(0, width - room.width()));
    if (width > room.width()) horizontalScrollBar()->setValue((width - room.width()) / 2);
    viewport()->update();
}

int PageView::pageAt(double y) const
{
    const auto below = std::upper_bound(m_tops.begin(), m_tops.end() - 1, y);
    return std::max(0, int(below - m_tops.begin()) - 1);
}

QRectF PageView::rectOf(int page) const
{
    const QSizeF size = m_document->pageSize(page) * scale();
    const double room = std::max(double(viewport()->width()), m_widest * scale() + 2 * gap);
    return {std::round((room - size.width()) / 2) - horizontalScrollBar()->value(),
            m_tops[size_t(page)] - verticalScrollBar()->value(), std::round(size.width()), std::round(size.height())};
}

PageView::Spot PageView::spotAt(QPointF point) const
{
    if (!m_document || m_document->isEmpty()) return {-1, {}};
    const int page = pageAt(point.y() + verticalScrollBar()->value());
    const QRectF rect = rectOf(page);
    return {rect.contains(point) ? page : -1, (point - rect.topLeft()) / scale()};
}

QRectF PageView::inView(int page, const QRectF &place) const
{
    return {rectOf(page).topLeft() + place.topLeft() * scale(), place.size() * scale()};
}

void PageView::goTo(int page)
{
    if (!m_document || m_document->isEmpty()) return;
    page = std::clamp(page, 0, m_document->pageCount() - 1);
    verticalScrollBar()->setValue(int(m_tops[size_t(page)]) - gap);
    if (page != m_page) emit pageChanged(m_page = page); // also when the last ones are seen together
}

void PageView::setZoom(double zoom)
{
    m_fit = Fit::None;
    m_zoom = std::clamp(zoom, least, most);
    m_drawn.clear();
    arrange();
    emit zoomChanged(m_zoom);
}

void PageView::fit(Fit fit)
{
    m_fit = fit;
    const int page = m_page;
    applyFit();
    arrange();
    goTo(page);
    emit zoomChanged(m_zoom);
}

void PageView::applyFit()
{
    if (m_fit == Fit::None || !m_document || m_document->isEmpty()) return;
    const QSizeF size = m_document->pageSize(m_page);
    const double pixels = logicalDpiX() / 25.4;
    const double wide = (viewport()->width() - 2 * gap) / (size.width() * pixels),
                 high = (viewport()->height() - 2 * gap) / (size.height() * pixels);
    const double zoom = std::clamp(m_fit == Fit::Width ? wide : std::min(wide, high), least, most);
    if (std::abs(zoom - m_zoom) < 1e-6) return;
    m_zoom = zoom;
    m_drawn.clear();
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

const QPixmap &PageView::pixmap(int page)
{
    const auto known =
        std::find_if(m_drawn.begin(), m_drawn.end(), [&](const Drawn &drawn) { return drawn.page == page; });
    if (known != m_drawn.end()) return known->pixmap;
    if (m_drawn.size() > 8) m_drawn.pop_front();
    const double ratio = devicePixelRatioF();
    const QSizeF size = rectOf(page).size() * ratio;
    QPixmap pixmap(size.toSize().expandedTo({1, 1}));
    pixmap.fill(Qt::white);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    PainterCanvas canvas(painter, scale() * ratio);
    m_document->draw(page, canvas);
    painter.end();
    pixmap.setDevicePixelRatio(ratio);
    m_drawn.push_back({page, std::move(pixmap)});
    return m_drawn.back().pixmap;
}

void PageView::paintEvent(QPaintEvent *)
{
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), QColor(0xe6eaee));
    if (!m_document || m_document->isEmpty()) return;
    const int top = verticalScrollBar()->value(), bottom = top + viewport()->height();
    for (int page = pageAt(top); page < m_document->pageCount() && m_tops[size_t(page)] < bottom; ++page) {
        const QRectF rect = rectOf(page);
        painter.fillRect(rect.translated(1.5, 2), QColor(0, 0, 0, 28));
        painter.drawPixmap(rect.topLeft(), pixmap(page));
        painter.setPen(QColor(0xc3cbd3));
        painter.drawRect(rect.adjusted(-0.5, -0.5, 0, 0));
    }
    for (size_t i = 0; i < m_found.size(); ++i) {
        const QRectF page = rectOf(m_found[i].page);
        if (!page.intersects(viewport()->rect())) continue;
        const QRectF place(page.topLeft() + m_found[i].place.topLeft() * scale(), m_found[i].place.size() * scale());
        painter.fillRect(place.adjusted(-1, 0, 1, 0),
                         int(i) == m_current ? QColor(255, 140, 0, 110) : QColor(255, 220, 0, 90));
    }
}

void PageView::resizeEvent(QResizeEvent *)
{
    const double before = m_zoom;
    applyFit();
    arrange();
    if (m_zoom != before) emit zoomChanged(m_zoom);
}

void PageView::scrollContentsBy(int, int)
{
    viewport()->update();
    if (!m_document || m_document->isEmpty()) return;
    const int page = pageAt(verticalScrollBar()->value() + viewport()->height() / 3.0);
    if (page != m_page) emit pageChanged(m_page = page);
}

// ---- Finding ------------------------------------------------------------------------------------------------------

void PageView::setFound(std::vector<Document::Found> found, int current)
{
    m_found = std::move(found);
    showFound(current);
}

void PageView::showFound(int current)
{
    m_current = current;
    viewport()->update();
    if (current < 0 || current >= int(m_found.size())) return;
    const Document::Found &found = m_found[size_t(current)];
    const double y = m_tops[size_t(found.page)] + found.place.y() * scale();
    const int top = verticalScrollBar()->value();
    if (y < top + 20 || y > top + viewport()->height() - 40)
        verticalScrollBar()->setValue(int(y) - viewport()->height() / 3);
}

// ---- Mouse and keys -----------------------------------------------------------------------------------------------

void PageView::wheelEvent(QWheelEvent *event)
{
    if (!(event->modifiers() & Qt::ControlModifier)) {
        QAbstractScrollArea::wheelEvent(event);
        return;
    }
    setZoom(m_zoom * std::pow(1.1, event->angleDelta().y() / 120.0));
    event->accept();
}

void PageView::keyPressEvent(QKeyEvent *event)
{
    QScrollBar &scroll = *verticalScrollBar();
    switch (event->key()) {
    case Qt::Key_PageDown: scroll.triggerAction(QScrollBar::SliderPageStepAdd); break; // what is seen, not a sheet
    case Qt::Key_PageUp: scroll.triggerAction(QScrollBar::SliderPageStepSub); break;
    case Qt::Key_Home: scroll.setValue(0); break;
    case Qt::Key_End: scroll.setValue(scroll.maximum()); break;
    case Qt::Key_Plus: setZoom(m_zoom * 1.25); break;
    case Qt::Key_Minus: setZoom(m_zoom / 1.25); break;
    default: QAbstractScrollArea::keyPressEvent(event);
    }
}

void PageView::mousePressEvent(QMouseEvent *event)
{
    m_dragged = event->pos();
    viewport()->setCursor(Qt::ClosedHandCursor);
}

void PageView::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint moved = event->pos() - m_dragged;
    m_dragged = event->pos();
    verticalScrollBar()->setValue(verticalScrollBar()->value() - moved.y());
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() - moved.x());
}

void PageView::mouseReleaseEvent(QMouseEvent *) { viewport()->setCursor(Qt::OpenHandCursor); }
