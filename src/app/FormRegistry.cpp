#include "app/FormRegistry.h"

#include <QMap>

namespace {

QMap<QString, FormRegistry::Factory> &factories()
{
    static QMap<QString, FormRegistry::Factory> all; // filled before main()
    return all;
}

} // namespace

bool FormRegistry::add(const QString &className, Factory factory)
{
    factories().insert(className, std::move(factory));
    return true;
}

bool FormRegistry::has(const QString &className) { return factories().contains(className); }
QStringList FormRegistry::names() { return factories().keys(); }

std::unique_ptr<QDialog> FormRegistry::create(const QString &className)
{
    const Factory factory = factories().value(className);
    return std::unique_ptr<QDialog>(factory ? factory() : nullptr);
}

int FormRegistry::open(const QString &className)
{
    const auto form = create(className);
    return form ? form->exec() : int(QDialog::Rejected);
}
