// What clerks in processes of their own have done. Each job is a line on their standard output: its name, a tab, and
// what the program said against it.
#pragma once

#include <QMap>
#include <QStringList>

class Placar
{
public:
    static void conta(const char *tarefa, const QString &recusa); // by the clerk; empty: it was done

    void ouve(const QString &linha);
    void mostra(bool comRecusas) const;
    QStringList nuncaFeitas() const;

private:
    QMap<QString, QMap<QString, int>> m_tarefas; // how often what was said, and nothing
};
