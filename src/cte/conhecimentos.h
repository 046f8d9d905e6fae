// The CT-es that a component works on: each one's model, with all that an issued document has
// (dfe/emissao/documento.h).
#pragma once

#include "cte/modelo.h"
#include "dfe/emissao/documento.h"

namespace cte {

class TBrCTe;

class Conhecimento : public TDocumentoEmitido
{
public:
    explicit Conhecimento(TBrCTe &componente); // a normal CT-e as the settings have it

    TCTe CTe;

    Identificacao identificacao() const override;

private:
    TProtDFe &protocoloDoModelo() override { return CTe.procCTe; }
    TSignature &assinatura() override { return CTe.signature; }
    void ler(const QString &xml) override;
    QString escrever() override;
    QString suplemento(const QString &qrCode) override;
};

class TConhecimentos : public TColecaoEmitida<Conhecimento, TBrCTe>
{
public:
    using TColecaoEmitida::TColecaoEmitida;
    void GerarCTe() { gerar(); }
};

} // namespace cte
