// The two services of the NF-e that a carrier uses.
#pragma once

#include "dfe/clientes.h"

namespace nfe {

// Asks a state's register of taxpayers for a company or a person. Not every state has the service.
class TNFeConsultaCadastro : public TClienteDFe
{
public:
    explicit TNFeConsultaCadastro(TBrDFe &componente);

    QString UF, CNPJ; // a CPF too
    TRetConsCad RetConsCad;

    bool Executar() override; // throws unless the register has the number
    void Clear() override;

private:
    void DefinirURL() override;
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    QString TextoErroExcecao(const std::exception &) override { return inoperante(" Consulta de cadastro:"); }
};

struct TWebServices
{
    explicit TWebServices(TBrDFe &componente);

    TDistribuicaoDFe DistribuicaoDFe;
    TNFeConsultaCadastro ConsultaCadastro;
};

} // namespace nfe
