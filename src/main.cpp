#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "app/principal/Principal.h"
#include "db/statistics.h"
#include "ui/application.h"

#include <QLibraryInfo>
#include <QLocale>
#include <QTranslator>

#include <thread>

namespace {

// Nobody waits for it, and what fails is tried again at the next start.
void measureIndexes(std::stop_token stop, const QList<Connection::Address> &databases)
{
    try {
        for (const Connection::Address &database : databases) refreshStatistics(database, stop);
    } catch (const std::exception &error) {
        qWarning("Index statistics: %s", error.what());
    }
}

int work()
{
    TDados data;
    if (!data.DataModuleCreate()) return 0;
    const std::jthread statistics(measureIndexes, QList{data.IB_Frelvano.address(), data.IB_ConexaoAuxiliar.address()});
    TfrmPrincipal window;
    return window.StartLogin() ? Application::exec() : 0;
}

} // namespace

int main(int argc, char **argv)
{
    QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
    Application application(argc, argv);
    Application::setApplicationName(NomeSistema());
    Application::setQuitOnLastWindowClosed(false); // the main window hides while somebody logs in
    QTranslator toolkit;                           // the file dialogs' texts
    if (toolkit.load(QLocale(), "qtbase", "_", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        Application::installTranslator(&toolkit);

    try {
        return work();
    } catch (const std::exception &error) {
        Message::error("Não foi possível iniciar o sistema.\n\n" + QString::fromUtf8(error.what()));
        return 1;
    }
}
