// The program's application where there is no screen, for tools and benchmarks.
#pragma once

#include "ui/application.h"

#include <QLocale>

class OffscreenApplication : public Application
{
public:
    OffscreenApplication(int &argc, char **argv) : Application(prepare(argc), argv) {}

private:
    static int &prepare(int &argc)
    {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        qputenv("QT_LOGGING_RULES", "default.warning=false"); // all that such a platform can't do
        QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
        return argc;
    }
};
