#include "componente.h"

#include "base/clock.h"

using namespace cte;

namespace {

class Impressora : public TBrCTeDACTEClass
{
public:
    QStringList impressos;
    void ImprimirDACTe(const TCTe *documento) override { impressos << (documento ? documento->infCTe.Id : "todos"); }
    void ImprimirDACTePDF(const TCTe *documento) override
    {
        ImprimirDACTe(documento);
        QDir().mkpath(PathPDF());
        m_arquivo = PathPDF() + "dacte.pdf";
        Paths::writeWhole(m_arquivo, "%PDF");
    }
};

} // namespace

TEST_F(Componente, GivesANewDocumentWhatTheSettingsSay)
{
    m_cte.Configuracoes.Geral.FormaEmissao = TdfeTipoEmissao::teSVCSP;
    const TCTe &cte = m_cte.Conhecimentos.Add().CTe;
    EXPECT_EQ(std::tuple(cte.ide.modelo, cte.infCTe.versao, cte.ide.tpAmb, cte.ide.tpEmis),
              std::tuple(57, 3.0, TdfeTipoAmbiente::taHomologacao, TdfeTipoEmissao::teSVCSP));
}

TEST_F(Componente, SignsWithAQrCodeThatLeavesTheSignatureValid)
{
    for (const char *nome : {"rodoviario", "pessoas", "guia"}) {
        Conhecimento &conhecimento = novo(nome);
        conhecimento.Assinar();
        const QString xml = conhecimento.XMLOriginal();
        EXPECT_EQ(xml, conhecimento.XMLAssinado());
        EXPECT_LT(xml.indexOf("</infCte>"), xml.indexOf("<infCTeSupl>"));
        EXPECT_LT(xml.indexOf("<infCTeSupl>"), xml.indexOf("<Signature"));
        EXPECT_EQ(conhecimento.GerarXML(), xml) << "written again it has the same bytes";
        QString erro;
        EXPECT_TRUE(m_cte.SSL.VerificarAssinatura(xml, erro, "infCte")) << qPrintable(erro);
        EXPECT_TRUE(QFile::exists(m_pasta.arquivo("cte/GERADOS/" + conhecimento.NumID() + "-cte.xml")));
        if (QFileInfo(pastaDosEsquemas()).isDir()) EXPECT_NO_THROW(conhecimento.Validar());
    }
    m_cte.Configuracoes.Arquivos.SalvarApenasDFeProcessados = true;
    Conhecimento &outro = novo("complemento");
    outro.CTe.ide.nCT = 9;
    outro.Assinar();
    EXPECT_FALSE(QFile::exists(m_pasta.arquivo("cte/GERADOS/" + outro.NumID() + "-cte.xml")));
    outro.CTe.emit_.CNPJ = "11444777000161";
    EXPECT_THROW(outro.Assinar(), EBrDFeException) << "another company's document";
}

TEST_F(Componente, TellsWhatASchemaRefuses)
{
    EXIGE_ESQUEMAS();
    const std::pair<void (*)(TCTe &), const char *> casos[] = {
        {[](TCTe &c) { c.ide.natOp = ""; }, "Falha na validação dos dados do Conhecimento: 123\r\nTAG:<ide> ID:#008"},
        {[](TCTe &c) { c.infCTeNorm.rodo.RNTRC = "1"; }, "Falha na validação do Modal do Conhecimento: 123"}};
    for (const auto &[muda, mensagem] : casos) {
        Conhecimento &conhecimento = novo("rodoviario");
        muda(conhecimento.CTe);
        conhecimento.Assinar();
        try {
            conhecimento.Validar();
            ADD_FAILURE() << mensagem;
        } catch (const EBrCTeException &erro) {
            EXPECT_TRUE(erro.message().startsWith(mensagem)) << erro.what();
            EXPECT_EQ(erro.message(), conhecimento.ErroValidacaoCompleto());
        }
    }
}

TEST_F(Componente, NamesFilesByKeyAndSettings)
{
    const Clock::Fixed hoje(QDate(2023, 3, 1));
    Conhecimento &conhecimento = novo("rodoviario");
    EXPECT_THROW(conhecimento.CalcularNomeArquivoCompleto(), EBrCTeException) << "no key yet";
    conhecimento.GravarXML();
    EXPECT_EQ(conhecimento.NomeArq, m_pasta.arquivo("cte/GERADOS/" + conhecimento.NumID() + "-cte.xml"));
    EXPECT_EQ(conhecimento.CalcularNomeArquivoCompleto("/x/a.xml", "/y"), "/x/a.xml");
    EXPECT_EQ(conhecimento.CalcularNomeArquivoCompleto("a.xml", "/y"), "/y/a.xml");

    conhecimento.CTe.ide.nCT = 124;
    conhecimento.GerarXML();
    EXPECT_TRUE(conhecimento.NomeArq.endsWith("cte/GERADOS/" + conhecimento.NumID() + "-cte.xml")) << "follows the key";

    m_cte.Configuracoes.Arquivos.OrdenacaoPath.clear();
    m_cte.Configuracoes.Arquivos.SepararPorModelo = true;
    m_cte.Configuracoes.Arquivos.setSepararPorMes(true);
    EXPECT_TRUE(m_cte.GetPathCTe({}, "", "", 64).endsWith("GERADOS/GTVe/202303"));
    m_cte.Configuracoes.Arquivos.EmissaoPathDFe = true;
    EXPECT_TRUE(conhecimento.CalcularNomeArquivoCompleto("a.xml").endsWith("GERADOS/CTe/202302/a.xml"));
}

TEST_F(Componente, LoadsEveryDocumentOfAText)
{
    const auto texto = [this](const char *nome) {
        Conhecimento &conhecimento = novo(nome);
        conhecimento.Assinar();
        return conhecimento.XMLAssinado();
    };
    const QString um = texto("rodoviario"), os = texto("pessoas"), guia = texto("guia");
    const QString processado = "<cteProc versao=\"3.00\">" + um.mid(um.indexOf("<CTe"))
                               + "<protCTe><infProt><nProt>135</nProt><cStat>100</cStat></infProt></protCTe></cteProc>";
    TConhecimentos &todos = m_cte.Conhecimentos;
    const auto carregar = [&](const QString &xml) {
        todos.Clear();
        todos.LoadFromString(xml, false);
        return todos.Count();
    };
    EXPECT_EQ(carregar(um + um), 2u);
    ASSERT_EQ(carregar(um + "\r\n " + processado + processado), 3u);
    EXPECT_EQ(todos[0].XMLOriginal(), um);
    EXPECT_TRUE(todos[1].XMLOriginal().endsWith("</cteProc>"));
    EXPECT_EQ(std::tuple(todos[0].Confirmado(), todos[2].Confirmado()), std::tuple(false, true));
    EXPECT_EQ(carregar(guia + guia), 2u);
    EXPECT_EQ(carregar(um + os), 1u);
    EXPECT_EQ(carregar("<html/>"), 0u);

    const QString arquivo = m_pasta.arquivo("c.xml");
    Paths::writeWhole(arquivo, QString(processado).replace("MARIA", "JO&Atilde;O &amp; MARIA").toUtf8());
    EXPECT_TRUE(todos.LoadFromFile(arquivo, false));
    EXPECT_EQ(todos[0].NomeArq, arquivo);
    EXPECT_EQ(todos[0].CTe.compl_.xEmi, "JOÃO & MARIA");
    EXPECT_THROW(todos.LoadFromFile("nenhum.xml"), EBrDFeException);
}

TEST_F(Componente, MailsAndPrints)
{
    TEmailDFe enviado;
    m_cte.MAIL = [&](const TEmailDFe &email) { enviado = email; };
    Conhecimento &conhecimento = novo("rodoviario");
    EXPECT_THROW(m_cte.Conhecimentos.Imprimir(), EBrCTeException);
    conhecimento.EnviarEmail({}, true);
    EXPECT_EQ(enviado.anexos.size(), 1u) << "without a printer the text goes alone";

    Impressora impressora;
    impressora.setBrCTE(&m_cte);
    m_cte.Conhecimentos.Imprimir();
    conhecimento.EnviarEmail({}, true);
    EXPECT_EQ(impressora.impressos, QStringList({"todos", conhecimento.CTe.infCTe.Id}));
    ASSERT_EQ(enviado.anexos.size(), 2u);
    EXPECT_EQ(enviado.anexos[0].nome, conhecimento.NumID() + "-cte.pdf");
    EXPECT_EQ(enviado.anexos[0].conteudo, "%PDF");
}

TEST_F(Componente, AndItsPrinterKnowEachOther)
{
    Impressora impressora;
    {
        TBrCTe outro;
        outro.setDACTE(&impressora);
        m_cte.setDACTE(&impressora);
        EXPECT_EQ(std::pair(outro.DACTE(), impressora.BrCTE()), std::pair((TBrCTeDACTEClass *)nullptr, &m_cte));
        impressora.setBrCTE(&outro);
        EXPECT_EQ(m_cte.DACTE(), nullptr);
    }
    EXPECT_EQ(impressora.BrCTE(), nullptr) << "its component is gone";
}

TEST_F(Componente, KnowsTheAddressesOnTheDocument)
{
    using enum TdfeTipoAmbiente;
    const QString chave = chaveDeTeste(1);
    EXPECT_EQ(m_cte.GetURLQRCode(35, taHomologacao, TdfeTipoEmissao::teNormal, "CTe" + chave),
              "https://homologacao.nfe.fazenda.sp.gov.br/CTeConsulta/qrCode?chCTe=" + chave + "&tpAmb=2");
    EXPECT_TRUE(m_cte.GetURLQRCode(35, taProducao, TdfeTipoEmissao::teFSDA, chave).contains("&tpAmb=1&sign="));
    EXPECT_FALSE(m_cte.GetURLConsulta(35, taProducao).isEmpty());
}

TEST_F(Componente, MakesAKeyForWhatIsNotAuthorisedYet)
{
    TCTe cte = exemplo("rodoviario"); // the sender takes the service
    cte.ide.tpEmis = TdfeTipoEmissao::teFSDA;
    EXPECT_EQ(m_cte.GerarChaveContingencia(cte), "355114447770001610000000015000012092");
    cte.ide.toma4.xNome = "NO EXTERIOR";
    cte.ide.toma4.enderToma.UF = "EX";
    cte.ide.tpEmis = TdfeTipoEmissao::teDPEC;
    cte.imp.ICMS.ICMS00 = {};
    cte.imp.ICMS.ICMSOutraUF.vICMSOutraUF = Money(1);
    EXPECT_EQ(m_cte.GerarChaveContingencia(cte), "992000000000000000000000015000021099");
    cte = exemplo("rodoviario");
    cte.rem.CNPJCPF = "12345678909";
    EXPECT_TRUE(m_cte.GerarChaveContingencia(cte).startsWith("35000012345678909"));
}
