#include "ui/errors.h"

#include "base/message.h"

#include <QList>
#include <QObject>
#include <QPointer>

namespace {
QList<Errors::Handler *> handlers;
}

void Errors::guard(QObject *sender, const std::function<void()> &action)
{
    if (!action) return;
    const auto kept = action; // it may close the window that holds it
    const QPointer<QObject> alive = sender;
    try {
        kept();
    } catch (const std::exception &error) {
        unhandled(alive, QString::fromUtf8(error.what()));
    }
}

void Errors::unhandled(QObject *sender, const QString &message)
{
    handlers.isEmpty() ? Message::plain(message) : handlers.last()->handle(sender, message);
}

Errors::Handler::Handler(std::function<void(QObject *, const QString &)> handle) : handle(std::move(handle))
{
    handlers << this;
}

Errors::Handler::~Handler() { handlers.removeOne(this); }
