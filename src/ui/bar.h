// A band of buttons, some at its left and some at its right end; hidden ones leave no gap. The frame of every window is
// here too: a title above, the content, such a band below.
#pragma once

#include <QWidget>

class QHBoxLayout;
class QLabel;

class Bar : public QWidget
{
public:
    explicit Bar(QWidget *parent = nullptr);
    Bar &left(QWidget &widget);
    Bar &right(QWidget &widget);

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void take(QWidget &widget, int place);
    void fit(); // without a button there is no band
    QHBoxLayout *m_layout;
    int m_left = 0; // widgets at the left end
};

// `action` stands at the right end of the title.
void layOutWindow(QWidget &window, QLabel &title, QWidget &content, QWidget &buttons, QWidget *action = nullptr);
