#include "mdfe/webservices.h"

#include "base/rotinas.h"
#include "dfe/documentoxml.h"
#include "dfe/emissao/emissor.h"
#include "mdfe/conversao.h"

namespace mdfe {

using enum TLayOutMDFe;

// ---- Manifests that are authorised and not closed ------------------------------------------------------------------

bool TConsMDFeNaoEnc::GerarXML()
{
    const QString raiz = u"consMDFeNaoEnc xmlns=\"" + espacoDeNomes.toString() + u"\" versao=\"" + Versao + u'"';
    Gerador.limpar();
    Gerador.Opcoes.RetirarAcentos = false; // the schema wants the name of the service to the letter
    TGerador::Grupo consulta(Gerador, raiz);
    Gerador.wCampo(tcStr, "CP03", "tpAmb", 1, 1, 1, tpAmb, "Identificação do Ambiente");
    Gerador.wCampo(tcStr, "CP04", "xServ", 24, 24, 1, "CONSULTAR NÃO ENCERRADOS", "Descrição do serviço");
    Gerador.wCampoCNPJCPF("CP05", "CP05a", SoNumeros(CNPJCPF));
    return Gerador.ListaDeAlertas.isEmpty();
}

bool TRetConsMDFeNaoEnc::LerXml()
{
    return tentar([this] {
        if (!lerCabecalho(QStringLiteral("retConsMDFeNaoEnc"))) return false;
        InfMDFe.clear();
        for (int item = 1; !Leitor.rExtrai(2, "infMDFe", {}, item).isEmpty(); ++item) {
            Leitor.ler("chMDFe", InfMDFe.emplace_back().chMDFe);
            Leitor.ler("nProt", InfMDFe.back().nProt);
        }
        return true;
    });
}

TMDFeConsultaMDFeNaoEnc::TMDFeConsultaMDFeNaoEnc(TBrDFe &componente)
    : TClienteDFe(componente, TStatusDFe::stConsulta,
                  {LayOutToServico(LayMDFeConsNaoEnc), "MDFeConsNaoEnc", "mdfeConsNaoEnc"}, "ped-cons", "cons")
{
}

void TMDFeConsultaMDFeNaoEnc::Clear()
{
    TClienteDFe::Clear();
    InfMDFe.clear();
}

void TMDFeConsultaMDFeNaoEnc::DefinirDadosMsg()
{
    TConsMDFeNaoEnc consulta;
    consulta.tpAmb = TpAmb;
    consulta.CNPJCPF = CNPJCPF;
    consulta.Versao = FPVersaoServico;
    escrever(consulta);
}

bool TMDFeConsultaMDFeNaoEnc::TratarResposta()
{
    TRetConsMDFeNaoEnc retorno;
    retorno.Leitor.Arquivo = extrairResposta();
    ler(retorno, retorno.LerXml());
    InfMDFe = retorno.InfMDFe;
    return cStat == 111 || cStat == 112;
}

QString TMDFeConsultaMDFeNaoEnc::TextoLogResposta()
{
    return LinhasDoLog({layout(), ambiente(), aplicativo(), status(), motivo(), uf()});
}

// ---- Any other service ---------------------------------------------------------------------------------------------

void TMDFeEnvioWebService::DefinirDadosMsg()
{
    FPDadosMsg = XMLEnvio;
    const QStringView mensagem = SemDeclaracao(XMLEnvio);
    TLeitor raiz;
    raiz.Grupo = mensagem.left(mensagem.indexOf(u'>') + 1).toString();
    FPVersaoServico = raiz.rAtributo("versao");
}

bool TMDFeEnvioWebService::TratarResposta()
{
    extrairResposta("Body");
    return true;
}

// ---- All of them ---------------------------------------------------------------------------------------------------

TWebServices::TWebServices(TEmissorDFe &componente)
    : TServicosDeEmissao(componente),
      StatusServico(componente, {LayOutToServico(LayMDFeStatusServico), "MDFeStatusServico", "mdfeStatusServicoMDF"}),
      ConsMDFeNaoEnc(componente),
      DistribuicaoDFe(componente,
                      {.servico = {LayOutToServico(LayMDFeDistDFeInt), "MDFeDistribuicaoDFe", "mdfeDistDFeInteresse"},
                       .pedido = {{}, "consChMDFe", "chMDFe", false}}),
      EnvioWebService(componente)
{
}

bool TWebServices::ConsultaMDFeNaoEnc(const QString &ACNPJCPF)
{
    ConsMDFeNaoEnc.CNPJCPF = ACNPJCPF;
    return ConsMDFeNaoEnc.Exigir();
}

} // namespace mdfe
