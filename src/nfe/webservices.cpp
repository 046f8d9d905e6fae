#include "nfe/webservices.h"

#include "base/rotinas.h"

namespace nfe {

TNFeConsultaCadastro::TNFeConsultaCadastro(TBrDFe &componente)
    : TClienteDFe(componente, TStatusDFe::stCadastro,
                  {"NfeConsultaCadastro", "CadConsultaCadastro4", "consultaCadastro"}, "ped-cad", "cad")
{
    FPHeaderElement.clear();
}

bool TNFeConsultaCadastro::Executar()
{
    if (TClienteDFe::Executar()) return true;
    if (cStat != 0) LevantarErro(FPMsg);
    return false;
}

void TNFeConsultaCadastro::Clear()
{
    TClienteDFe::Clear();
    RetConsCad = {};
}

void TNFeConsultaCadastro::DefinirURL() { localizar(m_familia.nome, UF.trimmed().toUpper(), 4); }

void TNFeConsultaCadastro::DefinirDadosMsg()
{
    TConsCad pedido;
    pedido.Versao = QStringLiteral("2.00"); // the service of layout 4.00 takes the message as it was
    pedido.UF = UF.trimmed().toUpper();
    pedido.CNPJ = SoNumeros(CNPJ);
    escrever(pedido);
}

bool TNFeConsultaCadastro::TratarResposta()
{
    TLeitor envelope; // each state has its own name for the element around the answer
    envelope.Arquivo = FPRetornoWS;
    RetConsCad.Leitor.Arquivo = FPRetWS = envelope.rExtrai(1, "retConsCad");
    ler(RetConsCad, RetConsCad.LerXML());
    return cStat == 111 || cStat == 112; // one record, several
}

TWebServices::TWebServices(TBrDFe &componente)
    : DistribuicaoDFe(componente, {.servico = {"NFeDistribuicaoDFe", "NFeDistribuicaoDFe", "nfeDistDFeInteresse"},
                                   .pedido = {"nfeDadosMsg", "consChNFe", "chNFe", true},
                                   .uf = "AN",
                                   .versao = 1.01,
                                   .comResumos = true}),
      ConsultaCadastro(componente)
{
}

} // namespace nfe
