// The pages of a report that is being designed. A click chooses what stands there, dragging moves it or, by its right
// or lower edge, resizes it; the arrow keys move it by half a millimetre.
#pragma once

#include "report/look.h"
#include "report/preview/pageview.h"

class Folha : public PageView
{
    Q_OBJECT

public:
    explicit Folha(QWidget *parent = nullptr);

    void mostra(Document documento); // and stays where it was scrolled to
    // The chosen element by its place in the text; 0: none. `largura`: it stands in a table and has only a width.
    void marca(int linha, int coluna, bool largura);
    const ItemLook *aparencia() const; // of the chosen element as it stands on the page; null: nowhere
    double foraDaFolha() const;        // millimetres of it beyond the right margin
    void avisa(const QString &texto);  // in the middle of an empty sheet

signals:
    void clicou(int linha, int coluna); // 0: an empty place
    void arrastou(QPointF distancia);   // millimetres
    void esticou(QSizeF crescimento);
    void soltouSobre(int linha, int coluna); // a column on another one
    void apagou();

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    enum class Gesto { Nenhum, Move, Alarga, Alonga };
    Gesto gestoEm(QPointF point) const; // what dragging from here would do
    double milimetros(double pixels) const;
    std::vector<QRectF> lugares() const; // of the chosen element, in the view

    Document m_documento;
    QString m_aviso;
    int m_linha = 0, m_coluna = 0;
    bool m_soLargura = false;
    Gesto m_gesto = Gesto::Nenhum;
    QPointF m_inicio, m_agora;
};
