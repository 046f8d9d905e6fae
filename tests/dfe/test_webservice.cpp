#include "dfe/webservice.h"

#include "base/clock.h"
#include "base/message.h"
#include "dfe/excecao.h"
#include "dfe/mensagens.h"
#include "pasta.h"
#include "servidor.h"

#include <gmock/gmock.h>

#include <QDir>

using testing::HasSubstr;

namespace {

struct Componente : TBrDFe
{
    Componente()
    {
        Configuracoes.Geral.setSSLLib(TSSLLib::libOpenSSL);
        Configuracoes.Certificados.DadosPFX = Autoridade::pfxDaEmpresa();
        Configuracoes.Certificados.Senha = QStringLiteral("1234");
    }
    QString GetNameSpaceURI() const override { return "http://www.portalfiscal.inf.br/cte"; }
    QStringList arquivos() const { return QDir(pasta.arquivo("Docs")).entryList(QDir::Files, QDir::Name); }
    PastaDoPrograma pasta;
};

class Status : public TDFeWebService
{
public:
    Status(TBrDFe &componente, const QString &url) : TDFeWebService(componente), m_url(url)
    {
        FPHeaderElement = "cteCabecMsg";
        FPBodyElement = "cteDadosMsg";
        FPArqEnv = "ped-sta";
        FPArqResp = "sta";
    }
    TRetConsStatServ resposta{"Cte"};
    bool semCabecalho = false, encerrado = false;

private:
    void DefinirURL() override { FPURL = m_url, FPVersaoServico = "3.00"; }
    void DefinirServicoEAction() override
    {
        usarServico("CteStatusServico", "cteStatusServicoCT");
        if (semCabecalho) FPHeaderElement.clear(), FPSoapAction = "*";
    }
    void DefinirDadosMsg() override { FPDadosMsg = "<consStatServCte/>"; }
    bool TratarResposta() override
    {
        extrairResposta("cteStatusServicoCTResult");
        ExigirResposta();
        resposta.Leitor.Arquivo = FPRetWS;
        return resposta.LerXml() && resposta.cStat == 107;
    }
    void EncerrarServico() override { encerrado = true; }
    QString TextoLogResposta() override { return "Status: " + QString::number(resposta.cStat); }

    QString m_url;
};

const QByteArray emOperacao =
    "<soap:Envelope><soap:Body><cteStatusServicoCTResult xmlns=\"x\"><retConsStatServCte versao=\"3.00\">"
    "<cStat>107</cStat></retConsStatServCte></cteStatusServicoCTResult></soap:Body></soap:Envelope>";

} // namespace

TEST(WebService, ExchangesOneMessage)
{
    Componente c;
    c.Configuracoes.WebServices.Salvar = c.Configuracoes.WebServices.Visualizar = true;
    Message::Script mensagens;
    const Clock::Fixed relogio(QDateTime::currentDateTime());
    ServidorFiscal servidor([](const auto &) { return ServidorFiscal::Resposta{200, emOperacao}; });
    Status status(c, servidor.url());
    EXPECT_TRUE(status.Executar());
    EXPECT_EQ(
        servidor.pedidos().at(0).corpo,
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?><soap12:Envelope "
        "xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\" "
        "xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\" xmlns:soap12=\"http://www.w3.org/2003/05/soap-envelope\">"
        "<soap12:Header><cteCabecMsg xmlns=\"http://www.portalfiscal.inf.br/cte/wsdl/CteStatusServico\"><cUF>35</cUF>"
        "<versaoDados>3.00</versaoDados></cteCabecMsg></soap12:Header><soap12:Body><cteDadosMsg "
        "xmlns=\"http://www.portalfiscal.inf.br/cte/wsdl/CteStatusServico\"><consStatServCte/></cteDadosMsg></"
        "soap12:Body>"
        "</soap12:Envelope>");
    EXPECT_THAT(
        servidor.pedidos().at(0).cabecalhos.toStdString(),
        HasSubstr("SOAPAction: \"http://www.portalfiscal.inf.br/cte/wsdl/CteStatusServico/cteStatusServicoCT\""));
    EXPECT_EQ(mensagens.texts(), QStringList("Status: 107"));
    const QString hora = Clock::now().toString("yyyyMMddHHmmss");
    EXPECT_EQ(c.arquivos(), (QStringList{hora + "-ped-sta-soap.xml", hora + "-ped-sta.xml", hora + "-sta-soap.xml",
                                         hora + "-sta.xml"}));
    EXPECT_THAT(c.pasta.ler("Docs/" + hora + "-sta.xml").toStdString(), HasSubstr("?><retConsStatServCte"));

    status.semCabecalho = true;
    EXPECT_TRUE(status.Executar());
    EXPECT_FALSE(status.EnvelopeSoap().contains("soap12:Header"));
    EXPECT_FALSE(servidor.pedidos().at(1).cabecalhos.contains("SOAPAction"));
}

TEST(WebService, TellsWhyItFailed)
{
    Componente c;
    c.OnTransmit = [](const auto &...) { return TBrDFe::Transmissao{"<html/>", 200, 0}; };
    Status status(c, "https://x");
    EXPECT_EQ(erroDe([&] { status.Executar(); }), "Erro ao obter resposta do web service.\r\n<html/>");
    EXPECT_TRUE(status.encerrado);
    EXPECT_EQ(c.arquivos().size(), 2) << "question and answer are kept all the same";

    Status semEndereco(c, "");
    EXPECT_EQ(erroDe([&] { semEndereco.Executar(); }), "URL não definida para: Status");

    c.OnGerarLog = [](const QString &linha, bool &tratado) { tratado = linha.startsWith("ERRO: "); };
    EXPECT_FALSE(status.Executar());
}

TEST(WebService, TriesAgainWhenAsked)
{
    Componente c;
    int vezes = 0;
    c.OnTransmit = [&](const auto &...) {
        return ++vezes == 1 ? TBrDFe::Transmissao{"", 0, 12029}
                            : TBrDFe::Transmissao{QString::fromUtf8(emOperacao), 200, 0};
    };
    Status status(c, "https://x");
    EXPECT_EQ(erroDe([&] { status.Executar(); }), "Erro ao Transmitir");
    vezes = 0;
    c.OnTransmitError = [](int, int interno, const auto &...) {
        return interno == 12029 ? TBrDFe::AposErro::Retentar : TBrDFe::AposErro::Falhar;
    };
    EXPECT_TRUE(status.Executar());
    EXPECT_EQ(vezes, 2);
}

TEST(WebService, SendsNothingWithAnExpiredCertificate)
{
    Componente c;
    bool enviado = false;
    c.OnTransmit = [&](const auto &...) {
        enviado = true;
        return TBrDFe::Transmissao{QString::fromUtf8(emOperacao), 200, 0};
    };
    const QDateTime fim = c.SSL.DadosCertificado().DataVenc;
    const Clock::Fixed relogio(fim.addDays(1));
    Status status(c, "https://x");
    EXPECT_EQ(erroDe([&] { status.Executar(); }),
              "A data de validade do certificado já expirou: " + fim.toString("dd/MM/yyyy").toStdString());
    EXPECT_FALSE(enviado);
    c.Configuracoes.Certificados.VerificarValidade = false;
    EXPECT_TRUE(status.Executar());
}

TEST(WebService, AnswersCountEvenWhenTheirCopyCannotBeWritten)
{
    Componente c;
    c.OnTransmit = [&](const auto &...) {
        QDir(c.pasta.arquivo("Docs")).removeRecursively();
        c.pasta.gravar("Docs", "a file where the folder was");
        return TBrDFe::Transmissao{QString::fromUtf8(emOperacao), 200, 0};
    };
    Status status(c, "https://x");
    EXPECT_TRUE(status.Executar());
}
