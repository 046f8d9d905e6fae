// Events that the database posts to every running copy of the program. They arrive on the window thread, within modal
// dialogs too.
#pragma once

#include "data/connection.h"

#include <QStringList>

class Events : public QObject
{
    Q_OBJECT

public:
    explicit Events(Connection &connection, QObject *parent = nullptr);
    ~Events() override;

    void listen(const QStringList &names); // once more changes nothing
    void stop();
    bool isListening() const; // what is posted from now on is heard

signals:
    void posted(const QString &name);

private:
    struct Private;
    std::unique_ptr<Private> d;
};
