#include "placar.h"

#include <QRegularExpression>

#include <iostream>
#include <numeric>

void Placar::conta(const char *tarefa, const QString &recusa)
{
    std::cout << tarefa << '\t' << qUtf8Printable(recusa.simplified()) << std::endl;
}

void Placar::ouve(const QString &linha)
{
    static const QRegularExpression numero("\\d+"); // another bill, the same refusal
    ++m_tarefas[linha.section(u'\t', 0, 0)][linha.section(u'\t', 1).trimmed().replace(numero, "9")];
}

void Placar::mostra(bool comRecusas) const
{
    for (const auto &[tarefa, ditos] : m_tarefas.asKeyValueRange()) {
        const int feitas = ditos.value(""), todas = std::accumulate(ditos.begin(), ditos.end(), 0);
        std::cout << qUtf8Printable(tarefa) << ": " << feitas << " done, " << todas - feitas << " refused\n";
        for (const auto &[dito, vezes] : ditos.asKeyValueRange())
            if (comRecusas && !dito.isEmpty()) std::cout << "    " << vezes << " x " << qUtf8Printable(dito) << '\n';
    }
}

QStringList Placar::nuncaFeitas() const
{
    if (m_tarefas.isEmpty()) return {"none has started"};
    QStringList nunca;
    for (const auto &[tarefa, ditos] : m_tarefas.asKeyValueRange()) {
        const auto vezes = ditos.values();
        if (!ditos.contains("") && std::accumulate(vezes.begin(), vezes.end(), 0) >= 10) nunca << tarefa;
    }
    return nunca;
}
