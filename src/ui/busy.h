// Circling dots: something is going on.
#pragma once

#include "ui/control.h"

#include <QTimer>

class Busy : public QWidget, public Fluent<Busy>
{
public:
    explicit Busy(QWidget *parent = nullptr, const QString &name = {});
    bool isEmpty() const override { return false; }
    QSize sizeHint() const override { return {48, 48}; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QTimer m_timer;
    int m_step = 0;
};
