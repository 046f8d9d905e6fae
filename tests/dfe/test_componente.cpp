#include "dfe/componente.h"

#include "base/clock.h"
#include "dfe/excecao.h"
#include "dfe/gerador.h"
#include "dfe/impressao.h"
#include "pasta.h"

#include <gmock/gmock.h>

#include <QDir>

using testing::HasSubstr;

namespace {

struct ComponenteCTe : TBrDFe
{
    ComponenteCTe() { Configuracoes.WebServices.ResourceName = "BrCTeServicos"; }
    QString GetNomeModeloDFe() const override { return "CTe"; }
    QString NomeSchemaDoServico(const QString &servico) const override { return servico == "CTeTeste" ? "cte" : ""; }
    PastaDoPrograma pasta;
};

constexpr auto producao = TdfeTipoAmbiente::taProducao;

} // namespace

// ---- Services -----------------------------------------------------------------------------------------------------

TEST(Servicos, LeadFromTheStateToItsAuthority)
{
    ComponenteCTe c;
    TServicoDFe servico = c.LerServicoDeParams("CTe", "AC", producao, "CTeStatusServico", 3);
    EXPECT_EQ(servico.URL, "https://cte.svrs.rs.gov.br/ws/ctestatusservico/CteStatusServico.asmx");
    EXPECT_EQ(servico.Versao, 3);
    EXPECT_EQ(c.LerVersaoDeParams("CTe", "SP", producao, "CTeStatusServico", 4), 3) << "the highest that there is";
    EXPECT_EQ(c.LerURLDeParams("GTVe", "MG", TdfeTipoAmbiente::taHomologacao, "URL-QRCode"),
              "https://portalcte.fazenda.mg.gov.br/portalcte/sistema/qrcode.xhtml");
    EXPECT_EQ(
        erroDe([&] { c.LerServicoDeParams("CTe", "SP", producao, "CTeRecepcaoSinc", 3); }),
        "URL para o serviço \"CTeRecepcaoSinc\" não encontrada na seção \"CTe_SP_P\" no arquivo \"BrCTeServicos\"");
    EXPECT_EQ(erroDe([&] { c.LerServicoDeParams("CTe", "XX", producao, "CTeRecepcao", 3); }),
              "Seção \"CTe_XX_P\" não encontrada no arquivo \"BrCTeServicos\"");
    EXPECT_EQ(erroDe([&] { c.LerServicoDeParams("", "SP", producao, "CTeRecepcao", 3); }),
              "ModeloDFe não pode ser vazio");
}

TEST(Servicos, EveryFamilyAnswersInEveryState)
{
    struct
    {
        const char *tabela, *modelo, *servico;
        double versao;
        QStringList sem = {};
    } casos[] = {{"BrCTeServicos", "CTe", "CTeRecepcao", 3},
                 {"BrCTeServicos", "CTeOS", "CTeRecepcaoOS", 3},
                 {"BrMDFeServicos", "MDFe", "MDFeRecepcao", 3},
                 {"BrNFeServicos", "NFe", "NfeConsultaCadastro", 4, {"AM", "MA"}},
                 {"BrNFeServicos", "NFe", "NFeDistribuicaoDFe", 1.01}};
    for (const auto &caso : casos) {
        ComponenteCTe c;
        c.Configuracoes.WebServices.ResourceName = caso.tabela;
        for (int codigo = 11; codigo <= 53; ++codigo)
            for (auto ambiente : {producao, TdfeTipoAmbiente::taHomologacao})
                if (const QString uf = SiglaUFDeCodigo(codigo); !uf.isEmpty() && !caso.sem.contains(uf))
                    EXPECT_TRUE(
                        c.LerURLDeParams(caso.modelo, uf, ambiente, caso.servico, caso.versao).startsWith("https://"))
                        << caso.servico << uf.toStdString();
    }
}

TEST(Servicos, CanBeReplacedByAFile)
{
    ComponenteCTe c;
    c.pasta.gravar("BrCTeServicos.ini", "; comentario\r\n[CTe_SP_P]\r\nCTEA_2.00=https://a2\r\nCTeA_1.00=https://a1\r\n"
                                        "CTeB=https://b\r\nWSDL=W\r\n[W]\r\nCTeB=urn:b\r\n"
                                        "[CTe_RJ_P]\r\nUsar=CTe_ES_P\r\n[CTe_ES_P]\r\nUsar=CTe_RJ_P\r\n");
    const auto servico = [&](const char *uf, const char *nome) {
        return c.LerServicoDeParams("CTe", uf, producao, nome, 3);
    };
    EXPECT_EQ(servico("SP", "CTeA").URL, "https://a2");
    EXPECT_EQ(servico("SP", "CTeB").URL, "https://b");
    EXPECT_EQ(servico("SP", "CTeB").Servico, "urn:b");
    EXPECT_EQ(erroDe([&] { servico("RJ", "CTeA"); }),
              "Redirecionamento circular detectado: Seção \"CTe_RJ_P\" no arquivo \"BrCTeServicos\"");
}

TEST(Schemas, AreFoundInTheHighestVersionUpToTheOneAskedFor)
{
    ComponenteCTe c;
    double versao = 3.5;
    EXPECT_THAT(erroDe([&] { c.LocalizarSchema("cte", versao); }),
                HasSubstr("Nenhum arquivo de schema encontrado na pasta:"));
    QDir(c.pasta.arquivo("")).mkdir("Schemas");
    for (const char *nome : {"cte_v2.00.xsd", "cte_v3.00.xsd", "cte_v4.00.xsd", "cteOS_v3.50.xsd"})
        c.pasta.gravar(QString("Schemas/") + nome, "x");
    EXPECT_EQ(c.LocalizarSchema("cte", versao), c.pasta.arquivo("Schemas/cte_v3.00.xsd"));
    EXPECT_EQ(versao, 3);
    versao = 1;
    EXPECT_EQ(c.LocalizarSchema("cte", versao), "");
    EXPECT_EQ(versao, 0);
}

// ---- Settings -----------------------------------------------------------------------------------------------------

TEST(Configuracoes, KeepTheirRules)
{
    PastaDoPrograma pasta;
    TConfiguracoes conf;
    conf.WebServices.setUF("sp");
    EXPECT_EQ(conf.WebServices.UFCodigo(), 35);
    conf.WebServices.setTentativas(0);
    EXPECT_EQ(conf.WebServices.Tentativas(), 5);
    conf.Geral.setSSLLib(TSSLLib::libOpenSSL);
    EXPECT_EQ(conf.Geral.SSLHttpLib(), TSSLHttpLib::httpOpenSSL);
    conf.Geral.setSSLHttpLib(TSSLHttpLib::httpWinINet);
    EXPECT_EQ(conf.Geral.SSLLib(), TSSLLib::libCustom);
    EXPECT_THAT(erroDe([&] { conf.Geral.setSSLLib(TSSLLib::libCapicom); }),
                HasSubstr("Suporte a libCapicom foi desativado"));
    EXPECT_THAT(erroDe([&] { conf.Geral.setSSLXmlSignLib(TSSLXmlSignLib::xsXmlSec); }), HasSubstr("\"xsXmlSec\""));
    EXPECT_EQ(conf.Geral.SSLCryptLib(), TSSLCryptLib::cryOpenSSL);
    conf.Arquivos.setSepararPorDia(true);
    EXPECT_TRUE(conf.Arquivos.SepararPorMes());
    conf.Arquivos.setSepararPorMes(false);
    EXPECT_FALSE(conf.Arquivos.SepararPorDia());
    conf.Geral.setFormatoAlerta("nada");
    EXPECT_EQ(conf.Geral.FormatoAlerta(), TGeradorOpcoes().FormatoAlerta);
}

TEST(Configuracoes, SurviveAsText)
{
    PastaDoPrograma pasta;
    TConfiguracoes conf;
    conf.SessaoIni = "CTe";
    conf.WebServices.setUF("MG");
    conf.WebServices.Ambiente = producao;
    conf.WebServices.TimeZoneConf.setModoDeteccao(TTimeZoneModoDeteccao::tzManual);
    conf.WebServices.TimeZoneConf.setTimeZoneStr("-04:00");
    conf.Certificados.Senha = QStringLiteral("segredo");
    conf.Certificados.DadosPFX = QByteArray("\0\1", 2);
    conf.Arquivos.setPathSalvar("cte\\GERADOS\\");
    Ini ini;
    conf.GravarIni(ini);
    const QString texto = ini.texto();
    EXPECT_FALSE(texto.contains("segredo"));

    TConfiguracoes lida;
    lida.SessaoIni = "CTe";
    lida.LerIni(Ini(texto));
    EXPECT_EQ(lida.WebServices.UF(), "MG");
    EXPECT_EQ(lida.WebServices.Ambiente, producao);
    EXPECT_EQ(lida.WebServices.TimeZoneConf.TimeZoneStr(), "-04:00");
    EXPECT_EQ(lida.Certificados, conf.Certificados);
    EXPECT_EQ(lida.Arquivos.PathSalvar(), pasta.arquivo("cte/GERADOS/"));
}

// ---- Folders and files --------------------------------------------------------------------------------------------

TEST(Pastas, FollowTheSettings)
{
    ComponenteCTe c;
    const QDate dia(2023, 3, 5);
    EXPECT_EQ(c.GetPath("", "Down", "11.222.333/0001-81", "", dia), c.pasta.arquivo("Docs/"));

    ComponenteCTe outro;
    TArquivosConf &conf = outro.Configuracoes.Arquivos;
    conf.SepararPorCNPJ = conf.SepararPorModelo = true;
    conf.setSepararPorMes(true);
    const QString pasta = outro.GetPath("", "", "11.222.333/0001-81", "", dia);
    EXPECT_EQ(pasta, outro.pasta.arquivo("Docs/11222333000181/CTe/202303"));
    EXPECT_TRUE(QDir(pasta).exists());

    ComponenteCTe terceiro;
    terceiro.Configuracoes.Arquivos.AdicionarLiteral = true;
    EXPECT_EQ(terceiro.GetPath("x\\Down", "Down"), terceiro.pasta.arquivo("x/Down"));
    EXPECT_EQ(terceiro.GetPathEvento(TdfeTpEvento::teCancelamento, "", ""),
              terceiro.pasta.arquivo("Docs/Evento/Cancelamento"));
}

TEST(Arquivos, AreWrittenWholeInUtf8)
{
    ComponenteCTe c;
    EXPECT_TRUE(c.Gravar("a.xml", "<a>é<-><-></a>"));
    EXPECT_EQ(c.pasta.ler("Docs/a.xml"), "<?xml version=\"1.0\" encoding=\"UTF-8\"?><a>é</a>");
    EXPECT_TRUE(c.Gravar("CTE\\b.xml", "<?xml version='1.0' encoding='iso-8859-1'?><b/>"));
    EXPECT_EQ(c.pasta.ler("CTE/b.xml"), "<?xml version=\"1.0\" encoding=\"UTF-8\"?><b/>");

    QStringList log;
    c.OnGerarLog = [&](const QString &linha, bool &) { log << linha; };
    EXPECT_EQ(erroDe([&] { c.Gravar("pasta/", "<a/>"); }), "Erro ao salvar.\r\nNome de arquivo não informado.");
    EXPECT_EQ(log, QStringList("ERRO: Erro ao salvar.\r\nNome de arquivo não informado."));
    c.OnGerarLog = [&](const QString &, bool &tratado) { tratado = true; };
    EXPECT_FALSE(c.Gravar("", "<a/>"));
}

TEST(Componente, KnowsTheTimeOfItsState)
{
    ComponenteCTe c;
    const Clock::Fixed relogio(QDateTime(QDate(2023, 2, 15), QTime(10, 0), Qt::UTC).toLocalTime());
    c.Configuracoes.WebServices.TimeZoneConf.setModoDeteccao(TTimeZoneModoDeteccao::tzDFe);
    c.Configuracoes.WebServices.setUF("AC");
    EXPECT_EQ(c.DataHoraAtual().time(), QTime(5, 0));
}

TEST(Componente, HandsItsMailOver)
{
    ComponenteCTe c;
    TEmailDFe email, enviado;
    email.corpo = "<b>Segue</b> o CT-e";
    EXPECT_EQ(erroDe([&] { c.EnviarEmail(email); }), "Componente BrMail não associado.");
    c.MAIL = [&](const TEmailDFe &e) { enviado = e; };
    c.EnviarEmail(email);
    EXPECT_EQ(enviado.corpoSemFormato, "Segue o CT-e");
}

// ---- Printing -----------------------------------------------------------------------------------------------------

TEST(Impressao, SortsNamesAndFoldersAndNumbers)
{
    PastaDoPrograma pasta;
    TBrDFeReport r;
    EXPECT_EQ(r.PathPDF(), pasta.arquivo("pdf/"));
    r.setPathPDF("CTE\\Transmitidos\\123.pdf");
    EXPECT_EQ(r.PathPDF() + r.NomeDocumento(), pasta.arquivo("CTE/Transmitidos/123.pdf"));
    r.setNomeDocumento("outra\\124");
    EXPECT_EQ(r.PathPDF() + r.NomeDocumento(), pasta.arquivo("outra/124.pdf"));

    EXPECT_EQ(r.FormatarQuantidade(1234.5), "1.234,50");
    EXPECT_EQ(r.FormatarQuantidade(-1234567.891), "-1.234.567,89");
    EXPECT_EQ(r.FormatarQuantidade(15, false), "15");
    EXPECT_EQ(r.FormatarValorUnitario(0.5), "0,50");
    r.CasasDecimais.setqCom(7);
    EXPECT_EQ(r.FormatarQuantidade(1), "1,0000");
    r.CasasDecimais.setqCom(0);
    EXPECT_EQ(r.FormatarQuantidade(1234), "1234");
    r.CasasDecimais.Formato = TDetFormato::tdetMascara;
    r.CasasDecimais.MaskqCom.clear();
    EXPECT_EQ(r.FormatarQuantidade(1234), "1.234,00");
}
