// The pages of a prepared document one below the other, drawn when they come into sight.
#pragma once

#include "report/document.h"

#include <QAbstractScrollArea>
#include <QPixmap>

#include <deque>

class PageView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    enum class Fit { None, Page, Width };
    explicit PageView(QWidget *parent = nullptr);

    void setDocument(const Document *document); // stays the caller's; null: none
    int page() const { return m_page; }         // the one that is mostly seen, from 0
    void goTo(int page);

    double zoom() const { return m_zoom; } // 1: as large as on paper
    void setZoom(double zoom);
    void fit(Fit fit);

    // Marks these places and shows the current one.
    void setFound(std::vector<Document::Found> found, int current = 0);
    void showFound(int current);

    // Which place on which page lies under a point of the view, in millimetres; page -1: none. And the way back.
    struct Spot
    {
        int page;
        QPointF place;
    };
    Spot spotAt(QPointF point) const;
    QRectF inView(int page, const QRectF &place) const;

signals:
    void pageChanged(int page);
    void zoomChanged(double zoom);

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    double scale() const;          // pixels in a millimetre
    void arrange();                // places the pages and keeps the place that is seen
    QRectF rectOf(int page) const; // in the view
    int pageAt(double y) const;    // in the whole strip
    void applyFit();
    const QPixmap &pixmap(int page);

    const Document *m_document = nullptr;
    std::vector<double> m_tops; // of each page, in the strip, and the end
    double m_widest = 0;
    int m_page = 0;
    double m_zoom = 1;
    Fit m_fit = Fit::Width;
    std::vector<Document::Found> m_found;
    int m_current = 0;
    QPoint m_dragged;
    struct Drawn
    {
        int page;
        QPixmap pixmap;
    };
    std::deque<Drawn> m_drawn; // the last ones seen, at this zoom
};
