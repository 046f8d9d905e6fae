// The program as Qt sees it: its look, its keys, its message boxes, and no error that ends it.
#pragma once

#include <QApplication>

class Application : public QApplication
{
public:
    Application(int &argc, char **argv);
    bool notify(QObject *receiver, QEvent *event) override;
};
