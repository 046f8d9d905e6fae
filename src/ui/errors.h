// Errors that no code handles. What a click, a key or a choice starts runs here, so that an exception ends where it can
// be told, not inside the toolkit.
#pragma once

#include <QString>

#include <functional>

class QObject;

namespace Errors {

// Runs an action of the given control. Its exceptions go to the handler.
void guard(QObject *sender, const std::function<void()> &action);
void unhandled(QObject *sender, const QString &message);

// The latest handler that lives tells of the error; without any the message is shown.
class Handler
{
public:
    explicit Handler(std::function<void(QObject *sender, const QString &message)> handle);
    ~Handler();
    Handler(const Handler &) = delete;
    Handler &operator=(const Handler &) = delete;
    const std::function<void(QObject *, const QString &)> handle;
};

} // namespace Errors
