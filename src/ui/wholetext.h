// A text that is cut in its field, its cell or its line stands there whole when the mouse rests on it.
#pragma once

#include <QObject>

class WholeText : public QObject
{
public:
    static void install(); // the first window does

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    using QObject::QObject;
};
