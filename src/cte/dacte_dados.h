// The thirty data sets that a DACTE template reads a CT-e from. Their names and fields are known to templates that
// users have: none may be renamed.
#pragma once

#include "report/filledtable.h"
#include "report/report.h"

#include <array>

namespace cte {

struct TCTe;
class TBrCTeDACTEClass;

class DadosDoDACTE
{
public:
    void anexar(Report &relatorio);
    void carregar(const TCTe &cte, const TBrCTeDACTEClass &impressor);
    const FilledTable &operator[](const char *nome) const;

private:
    std::array<FilledTable, 30> m_tabelas;
};

} // namespace cte
