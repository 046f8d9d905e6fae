// The XML text of a CT-e, CT-e OS or GTV-e, and back.
#pragma once

#include "cte/modelo.h"
#include "dfe/moldura.h"

namespace cte {

class TCTeW final : public EscritorDFe
{
public:
    explicit TCTeW(TCTe &cte);

    TCTe &CTe;

private:
    Moldura moldura() override;
    void identificar() override;
    void conteudo() override;
    QString versao() const override;
    QString protocolo() const override;
};

// Reads Leitor.Arquivo into a new document. Takes what it finds; throws when the text names no document or a field
// holds what it cannot, and then leaves what was read so far.
class TCTeR
{
public:
    explicit TCTeR(TCTe &cte) : CTe(cte) {}

    TLeitor Leitor;
    TCTe &CTe;

    bool LerXml();
};

} // namespace cte
