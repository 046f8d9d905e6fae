// How the components are set up.
#include "issuing/DMCTE.h"

#include "app/RotinasSistema.h"
#include "app/forms/TelaEspera.h"
#include "issuing/Arquivos.h"
#include "issuing/Comum.h"
#include "issuing/Linha.h"

#include <QDir>

namespace {

// The member of an enumeration that a setting names. One that is unknown, or that this program hasn't, changes nothing.
template <class Enum, class Define> void Escolhe(const QString &nome, const QStringList &nomes, Define define)
{
    const qsizetype posicao = nome.isEmpty() ? -1 : nomes.indexOf(nome);
    try {
        if (posicao >= 0) define(Enum(posicao));
    } catch (const EBrDFeException &) {
    }
}

void EscolheBibliotecas(TConfiguracoes &conf, const Linha &parametros)
{
    TGeralConf &geral = conf.Geral;
    Escolhe<TSSLLib>(parametros.texto("BR_SSLLIB"),
                     {"libNone", "libOpenSSL", "libCapicom", "libCapicomSoap", "libWinCrypt", "libCustom"},
                     [&](auto lib) { geral.setSSLLib(lib); });
    Escolhe<TSSLCryptLib>(parametros.texto("BR_CRYPTLIB"), {"cryNone", "cryOpenSSL", "cryCapicom", "cryWinCrypt"},
                          [&](auto lib) { geral.setSSLCryptLib(lib); });
    Escolhe<TSSLHttpLib>(parametros.texto("BR_HTTPLIB"),
                         {"httpNone", "httpWinINet", "httpWinHttp", "httpOpenSSL", "httpIndy"},
                         [&](auto lib) { geral.setSSLHttpLib(lib); });
    Escolhe<TSSLXmlSignLib>(parametros.texto("BR_XMLSIGNLIB"),
                            {"xsNone", "xsXmlSec", "xsMsXml", "xsMsXmlCapicom", "xsLibXml2"},
                            [&](auto lib) { geral.setSSLXmlSignLib(lib); });
    Escolhe<TSSLType>(parametros.texto("BR_SSLTYPE"),
                      {"LT_all", "LT_SSLv2", "LT_SSLv3", "LT_TLSv1", "LT_TLSv1_1", "LT_TLSv1_2", "", "LT_SSHv2"},
                      [&](auto tipo) { conf.WebServices.SSLType = tipo; });
}

void Configura(TBrDFe &componente, const Linha &parametros, const QString &schemas, const QString &pasta)
{
    TConfiguracoes &conf = componente.Configuracoes;
    conf.Geral.setSSLLib(TSSLLib::libWinCrypt);
    conf.Geral.setFormatoAlerta("TAG:%TAGNIVEL% ID:%ID%/%TAG%(%DESCRICAO%) - %MSG%.");
    conf.Geral.ValidarDigest = false;
    conf.WebServices.setUF(parametros.texto("UF"));
    conf.WebServices.TimeOut = 30000; // on busy days an authority takes its time; the user can cancel
    UsaCertificado(componente, parametros);
    conf.Arquivos.setPathSchemas(schemas);
    conf.Arquivos.setPathSalvar(pasta);
    componente.OnEspera = Espera;
}

// An installation's own template goes before the one that the program brings along. A folder that was taken over from
// another program may hold that one's, of which no page could be made.
void UsaModelo(QString &FastFile, const QString &arquivo)
{
    QFile modelo(Paths::real(arquivo));
    if (modelo.open(QIODevice::ReadOnly) && modelo.readAll().contains("<report")) FastFile = arquivo;
}

} // namespace

TDMCTE::TDMCTE()
{
    Cte.setDACTE(&ImpressaoCte);
    MDFe.setDAMDFE(&ImpressaoMDFe);
    NFe.setDANFE(&ImpressaoNFe);
    ConfigurarComponentes();
}

void TDMCTE::ConfigurarComponentes()
{
    for (const char *pasta : {"cte/Schemas", "cte/GERADOS", "cte/Transmitidos", "cte/CCe", "mdfe/GERADOS",
                              "mdfe/Transmitidos", "mdfe/Schemas"})
        QDir().mkpath(Paths::real(pasta));
    const Linha parametros = LeParametrosCTRC();
    const QString rodape = NomeSistema() + " - " + VersaoExecutavel() + "  " + SiteSistema();

    Configura(Cte, parametros, "cte/Schemas/", Arquivos::PastaGerados());
    Cte.Configuracoes.Arquivos.PathEvento = Arquivos::PastaEventos();
    DefineAmbiente(Cte, parametros.texto("HAMBIENTE_CTE"));
    Cte.Configuracoes.Geral.FormaEmissao = FormaDeEmissao(parametros.texto("TIPO_EMISSAO"), parametros.texto("UF"));
    EscolheBibliotecas(Cte.Configuracoes, parametros);
    UsaModelo(ImpressaoCte.FastFile, "cte/DACTE.fr3");
    if (ArquivoExiste("cte/Logo.bmp")) ImpressaoCte.Logo = "cte/Logo.bmp";
    ImpressaoCte.setPathPDF("cte/Transmitidos/");
    ImpressaoCte.Sistema = rodape;

    Configura(MDFe, parametros, "mdfe/Schemas/", Arquivos::PastaMDFeGerados());
    DefineAmbiente(MDFe, parametros.texto("HAMBIENTE_MDFE"));
    UsaModelo(ImpressaoMDFe.FastFile, "mdfe/DAMDFe.fr3");
    ImpressaoMDFe.setPathPDF(Arquivos::PastaMDFeTransmitidos());
    ImpressaoMDFe.Sistema = rodape;
    Cte.Configuracoes.WebServices.Visualizar = MDFe.Configuracoes.WebServices.Visualizar =
        parametros.texto("WS_MENSAGEM") == u"T";

    Configura(NFe, parametros, "NFe/Schemas/", Arquivos::PastaNFe());
    NFe.Configuracoes.WebServices.Ambiente = TdfeTipoAmbiente::taProducao; // the notas are always real
    UsaModelo(ImpressaoNFe.FastFile, "NFe/DANFE.fr3");
}

void TDMCTE::CTe_Consultar_Status_WebService()
{
    AbrirArquivo("https://www.cte.fazenda.gov.br/portal/disponibilidade.aspx?versao=1.00&tipoConteudo=XbSeqxE8pl8=");
}
