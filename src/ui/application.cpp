#include "ui/application.h"

#include "ui/errors.h"
#include "ui/keyboard.h"
#include "ui/messagebox.h"
#include "ui/style.h"

Application::Application(int &argc, char **argv) : QApplication(argc, argv)
{
    Style::install();
    Keyboard::install();
    MessageBox::install();
}

bool Application::notify(QObject *receiver, QEvent *event)
{
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception &error) {
        Errors::unhandled(receiver, QString::fromUtf8(error.what()));
        return true;
    }
}
