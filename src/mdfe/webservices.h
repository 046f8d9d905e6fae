// The tax authority's services for manifests: those of every issued document (dfe/emissao/clientes.h), its status, the
// distribution, the list of those that are still open, and a way to any other service.
#pragma once

#include "dfe/emissao/clientes.h"

namespace mdfe {

using TMDFeStatusServico = TDFeStatusServico;
using TMDFeRecepcao = TDFeRecepcao;
using TMDFeRetRecepcao = TDFeRetRecepcao;
using TMDFeRecibo = TDFeRecibo;
using TMDFeConsulta = TDFeConsulta;
using TMDFeEnvEvento = TDFeEnvEvento;

// ---- Manifests that are authorised and not closed ------------------------------------------------------------------

class TConsMDFeNaoEnc
{
public:
    TGerador Gerador;
    TdfeTipoAmbiente tpAmb = {};
    QString CNPJCPF, Versao;

    bool GerarXML(); // true without alerts
};

struct TRetInfMDFeCollectionItem
{
    QString chMDFe, nProt;
};

class TRetConsMDFeNaoEnc : public RespostaDFe
{
public:
    std::vector<TRetInfMDFeCollectionItem> InfMDFe;
    bool LerXml();
};

// True also when there is none.
class TMDFeConsultaMDFeNaoEnc : public TClienteDFe
{
public:
    explicit TMDFeConsultaMDFeNaoEnc(TBrDFe &componente);

    QString CNPJCPF;
    std::vector<TRetInfMDFeCollectionItem> InfMDFe;

    void Clear() override;

private:
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    QString TextoLogResposta() override;
    QString TextoErroExcecao(const std::exception &) override
    {
        return inoperante(" Consulta de MDF-e não encerrados:");
    }
};

// ---- Any other service ---------------------------------------------------------------------------------------------

// Sends the caller's own message; RetWS is the body of the answer.
class TMDFeEnvioWebService : public TClienteDFe
{
public:
    explicit TMDFeEnvioWebService(TBrDFe &componente)
        : TClienteDFe(componente, TStatusDFe::stEnvioWebService, {}, "", "")
    {
    }

    QString XMLEnvio, URLEnvio, SoapActionEnvio;
    const QString &Versao() const { return FPVersaoServico; } // of the message

private:
    void DefinirURL() override { FPURL = URLEnvio; }
    void DefinirServicoEAction() override { FPServico = FPSoapAction = SoapActionEnvio; }
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    QString TextoErroExcecao(const std::exception &) override { return inoperante(": " + FPServico); }
};

// ---- All of them ---------------------------------------------------------------------------------------------------

class TWebServices : public TServicosDeEmissao
{
public:
    explicit TWebServices(TEmissorDFe &componente);

    TMDFeStatusServico StatusServico;
    TMDFeConsultaMDFeNaoEnc ConsMDFeNaoEnc;
    TDistribuicaoDFe DistribuicaoDFe;
    TMDFeEnvioWebService EnvioWebService;

    bool ConsultaMDFeNaoEnc(const QString &ACNPJCPF); // throws a refusal
};

} // namespace mdfe
