#include "app/relatorios/Folha.h"

#include "ui/style.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

#include <cmath>

namespace {

constexpr double edge = 5;  // pixels around an edge that take hold of it
constexpr double still = 4; // a click may tremble as much

double halves(double millimetres) { return std::round(millimetres * 2) / 2; }

} // namespace

Folha::Folha(QWidget *parent) : PageView(parent)
{
    setObjectName(QStringLiteral("folha"));
    viewport()->setMouseTracking(true);
    viewport()->setCursor(Qt::ArrowCursor);
}

void Folha::mostra(Document documento)
{
    const int x = horizontalScrollBar()->value(), y = verticalScrollBar()->value();
    m_documento = std::move(documento);
    m_aviso.clear();
    setDocument(&m_documento);
    horizontalScrollBar()->setValue(x);
    verticalScrollBar()->setValue(y);
}

void Folha::marca(int linha, int coluna, bool largura)
{
    m_linha = linha;
    m_coluna = coluna;
    m_soLargura = largura;
    viewport()->update();
}

void Folha::avisa(const QString &texto)
{
    m_aviso = texto;
    viewport()->update();
}

double Folha::milimetros(double pixels) const { return pixels / inView(0, {0, 0, 1, 1}).width(); }

std::vector<QRectF> Folha::lugares() const
{
    std::vector<QRectF> places;
    if (m_linha > 0)
        for (int page = std::max(0, this->page() - 1); page < std::min(this->page() + 3, m_documento.pageCount());
             ++page)
            for (const QRectF &place : m_documento.placesOf(page, m_linha, m_coluna))
                places.push_back(inView(page, place));
    return places;
}

const ItemLook *Folha::aparencia() const
{
    for (int page = 0; m_linha > 0 && page < m_documento.pageCount(); ++page)
        for (const QRectF &place : m_documento.placesOf(page, m_linha, m_coluna))
            if (const ItemLook *look = m_documento.itemAt(page, place.center());
                look && look->line == m_linha && look->column == m_coluna)
                return look;
    return nullptr;
}

// The margins are alike, and a band begins at the left one.
double Folha::foraDaFolha() const
{
    const ItemLook *look = aparencia();
    for (int page = 0; look && page < m_documento.pageCount(); ++page)
        for (const QRectF &place : m_documento.placesOf(page, m_linha, m_coluna))
            return place.right() - (m_documento.pageSize(page).width() - (place.left() - look->x));
    return 0;
}

void Folha::paintEvent(QPaintEvent *event)
{
    PageView::paintEvent(event);
    QPainter painter(viewport());
    if (!m_aviso.isEmpty()) {
        painter.setPen(Style::muted);
        QFont font = this->font();
        font.setPointSizeF(font.pointSizeF() * 1.3);
        painter.setFont(font);
        painter.drawText(viewport()->rect().adjusted(60, 0, -60, 0), Qt::AlignCenter | Qt::TextWordWrap, m_aviso);
    }
    const QPointF moved = m_gesto == Gesto::Nenhum ? QPointF() : m_agora - m_inicio;
    QColor fill = Style::accent;
    fill.setAlpha(28);
    for (QRectF place : lugares()) {
        if (m_gesto == Gesto::Move) place.translate(moved);
        if (m_gesto == Gesto::Alarga) place.setWidth(std::max(2.0, place.width() + moved.x()));
        if (m_gesto == Gesto::Alonga) place.setHeight(std::max(2.0, place.height() + moved.y()));
        painter.setPen(QPen(Style::accent, 1.2));
        painter.setBrush(fill);
        painter.drawRect(place.adjusted(-1, -1, 1, 1));
    }
}

Folha::Gesto Folha::gestoEm(QPointF point) const
{
    for (const QRectF &place : lugares()) {
        if (!place.adjusted(-edge, -edge, edge, edge).contains(point)) continue;
        if (std::abs(point.x() - place.right()) <= edge) return Gesto::Alarga;
        if (!m_soLargura && std::abs(point.y() - place.bottom()) <= edge && place.height() > 3 * edge)
            return Gesto::Alonga;
        return Gesto::Move;
    }
    return Gesto::Nenhum;
}

void Folha::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton) return;
    m_inicio = m_agora = event->position();
    m_gesto = gestoEm(m_inicio);
    if (m_gesto == Gesto::Alarga || m_gesto == Gesto::Alonga) return;
    const Spot spot = spotAt(m_inicio);
    const ItemLook *item = spot.page < 0 ? nullptr : m_documento.itemAt(spot.page, spot.place);
    if (item && item->line == m_linha && item->column == m_coluna) return;
    emit clicou(item ? item->line : 0, item ? item->column : 0);
    m_gesto = gestoEm(m_inicio) == Gesto::Nenhum ? Gesto::Nenhum : Gesto::Move;
}

void Folha::mouseMoveEvent(QMouseEvent *event)
{
    if (event->buttons() & Qt::LeftButton) {
        m_agora = event->position();
        viewport()->update();
        return;
    }
    const Gesto gesture = gestoEm(event->position());
    viewport()->setCursor(gesture == Gesto::Alarga   ? Qt::SizeHorCursor
                          : gesture == Gesto::Alonga ? Qt::SizeVerCursor
                          : gesture == Gesto::Move   ? Qt::SizeAllCursor
                                                     : Qt::ArrowCursor);
}

void Folha::mouseReleaseEvent(QMouseEvent *event)
{
    const Gesto gesture = std::exchange(m_gesto, Gesto::Nenhum);
    viewport()->update();
    const QPointF moved = event->position() - m_inicio;
    if (gesture == Gesto::Nenhum || std::hypot(moved.x(), moved.y()) < still) return;
    const double x = halves(milimetros(moved.x())), y = halves(milimetros(moved.y()));
    if (gesture == Gesto::Alarga) emit esticou({x, 0});
    else if (gesture == Gesto::Alonga) emit esticou({0, y});
    else if (!m_soLargura) emit arrastou({x, y});
    else if (const Spot spot = spotAt(event->position()); spot.page >= 0)
        if (const ItemLook *item = m_documento.itemAt(spot.page, spot.place))
            emit soltouSobre(item->line, item->column);
}

void Folha::keyPressEvent(QKeyEvent *event)
{
    static const QHash<int, QPointF> steps{
        {Qt::Key_Left, {-0.5, 0}}, {Qt::Key_Right, {0.5, 0}}, {Qt::Key_Up, {0, -0.5}}, {Qt::Key_Down, {0, 0.5}}};
    if (m_linha > 0 && event->key() == Qt::Key_Delete) emit apagou();
    else if (m_linha > 0 && !m_soLargura && steps.contains(event->key())) emit arrastou(steps[event->key()]);
    else PageView::keyPressEvent(event);
}
