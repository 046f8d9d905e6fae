#include "ui/application.h"

#include "ui/errors.h"
#include "ui/keyboard.h"
#include "ui/messagebox.h"
#include "ui/style.h"

#include <QImageReader>

#include <clocale>

Application::Application(int &argc, char **argv) : QApplication(argc, argv)
{
    setlocale(LC_NUMERIC, "C"); // Qt takes over the computer's: in Portuguese a spreadsheet would hold "233,98"
    QImageReader::setAllocationLimit(1024); // MB: Qt's own 128 leave out a letterhead of a whole sheet at 600 dpi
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
