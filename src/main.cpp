#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "app/principal/Principal.h"
#include "ui/application.h"

#include <QLocale>

int main(int argc, char **argv)
{
    QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
    Application application(argc, argv);
    Application::setApplicationName(NomeSistema());
    Application::setQuitOnLastWindowClosed(false); // the main window hides while somebody logs in

    TDados data;
    if (!data.DataModuleCreate()) return 0;
    TfrmPrincipal window;
    return window.StartLogin() ? Application::exec() : 0;
}
