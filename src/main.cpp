#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "app/principal/Principal.h"
#include "ui/application.h"

#include <QLibraryInfo>
#include <QLocale>
#include <QTranslator>

#include <csignal>

int main(int argc, char **argv)
{
    QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
    Application application(argc, argv);
    Application::setApplicationName(NomeSistema());
    Application::setQuitOnLastWindowClosed(false); // the main window hides while somebody logs in
    QTranslator toolkit; // the file dialogs' texts
    if (toolkit.load(QLocale(), "qtbase", "_", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        Application::installTranslator(&toolkit);

    TDados data;
    if (!data.DataModuleCreate()) return 0;
    // The embedded database takes these signals over and closes only itself: without it the program has to end too.
    for (int signal : {SIGTERM, SIGINT}) std::signal(signal, SIG_DFL);
    TfrmPrincipal window;
    return window.StartLogin() ? Application::exec() : 0;
}
