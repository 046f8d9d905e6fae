// The pages of a report that is being designed, with the first rows of its data. The data are read once, however often
// the report changes around them.
#pragma once

#include "data/dataset.h"
#include "report/document.h"
#include "report/report.h"

#include <chrono>
#include <map>

class Amostra
{
public:
    static constexpr int linhas = 200;                                            // of each query
    static inline std::chrono::milliseconds paciencia = std::chrono::seconds(10); // with it

    // Both throw ReportError: what is wrong, and where in the text.
    Report le(const QString &texto); // with its data, so that their columns are known before it shows any
    Document prepara(const QString &texto);
    bool vazia() const { return m_vazia; } // no query found anything
    // The names of the fields stand for what is only known when it is printed.
    bool semDados() const { return m_semDados; }
    bool demorada() const { return m_demorada; } // and for rows that take too long
    bool parcial() const { return m_parcial; }   // some have more rows than are shown

    // The columns of a query of the report, once it was read; null while it can't be read.
    const DataSet *dados(const QString &sql) const;

private:
    std::map<QString, std::unique_ptr<DataSet>> m_consultas; // by their SQL
    bool m_vazia = false, m_parcial = false, m_semDados = false, m_demorada = false;
};
