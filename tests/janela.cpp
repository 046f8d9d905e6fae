// Opens one window of the program by itself, to look at it: FRELVANO_HOME=FOLDER janela TfrmCadRota
// Without a name it lists them. The first administrator of the databases is at work.
#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "ui/application.h"

#include <QLocale>

#include <cstdio>

int main(int argc, char **argv)
{
    QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
    Application application(argc, argv);
    Application::setApplicationName(NomeSistema());
    const QString name = Application::arguments().value(1);
    if (!FormRegistry::has(name)) {
        std::puts(qPrintable(FormRegistry::names().join(u'\n')));
        return 1;
    }
    TDados data;
    if (!data.DataModuleCreate()) return 1;
    if (!data.UserControl1->TemUsuarios()) data.UserControl1->CriaAdministrador("MARIA", "MARIA", "abc", 1);
    data.qrUsuario.reopen();
    data.qrUsuario.locate("UCPRIVILEGED", 1);
    FormRegistry::open(name);
}
