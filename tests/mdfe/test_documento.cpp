#include "mdfe/documento.h"

#include "../dfe/oficiais.h"
#include "dfe/chave.h"
#include "dfe/excecao.h"
#include "exemplos.h"

#include <functional>

using namespace mdfe;
using namespace exemplos_mdfe;

namespace {

class Documento : public testing::TestWithParam<Exemplo>
{
};

INSTANTIATE_TEST_SUITE_P(Cada, Documento, testing::ValuesIn(todos()), [](const auto &info) { return info.param.nome; });

using Mudanca = std::function<void(TMDFe &)>;

} // namespace

TEST_P(Documento, ValidatesAgainstTheOfficialSchemas)
{
    EXIGE_ESQUEMAS();
    if (!GetParam().esquemaModal) return;
    const QString xml = texto(autorizado(GetParam().documento));
    EXPECT_TRUE(valeNoOficial(xml, "mdfe", "procMDFe"));
    EXPECT_TRUE(valeNoOficial(DocumentoComNamespace(xml, GetParam().modal, espacoDeNomes.toString()), "mdfe",
                              GetParam().esquemaModal));
}

TEST_P(Documento, ReadsBackEqualAndWritesTheSameBytesAgain)
{
    TMDFe original = autorizado(GetParam().documento);
    TMDFeW escritor(original);
    EXPECT_TRUE(escritor.GerarXml()) << qPrintable(escritor.Gerador.ListaDeAlertas.join(u'\n'));
    const QString xml = escritor.Gerador.ArquivoFormatoXML;
    TMDFe devolta = lido(xml);
    EXPECT_EQ(texto(devolta).toStdString(), xml.toStdString());
    EXPECT_EQ(devolta.procMDFe.xMotivo, original.procMDFe.xMotivo);
    devolta.procMDFe = original.procMDFe;
    EXPECT_TRUE(devolta == original);

    escritor.Gerador.Opcoes.IdentarXML = true;
    escritor.GerarXml();
    EXPECT_EQ(texto(lido(escritor.Gerador.ArquivoFormatoXML)).toStdString(), xml.toStdString());
}

TEST(Escritor, WritesWhatTheLayoutAsks)
{
    const auto municipio = [](TMDFe &m) -> auto & { return m.infDoc.infMunDescarga[0]; };
    const struct
    {
        const char *exemplo;
        Mudanca mudar;
        const char *com, *sem = "<nada";
    } casos[] = {
        {"rodoviario", {}, "<dhEmi>2024-05-31T08:30:00-03:00</dhEmi>", "<mdfeProc"},
        {"rodoviario", {}, "<CPFPg>12345678909</CPFPg><nCompra>4456</nCompra><vValePed>80.00</vValePed></disp>"},
        {"rodoviario", {}, "<nParcela>007</nParcela>"},
        {"rodoviario", {}, "<CEP>01310100</CEP></infLocalCarrega><infLocalDescarrega><latitude>-23.500000</latitude>"},
        {"rodoviario", [](TMDFe &m) { m.rodo.infANTT.infPag[0].indPag = TIndPag::ipVista; }, "<indPag>0", "<infPrazo>"},
        {"rodoviario", [](TMDFe &m) { m.rodo.infANTT.infPag[0].infBanc.codBanco = "341"; }, "<PIX>", ">341<"},
        {"rodoviario", [](TMDFe &m) { m.rodo.infANTT = {}; }, "<rodo><veicTracao>"},
        {"rodoviario", [](TMDFe &m) { m.rodo.infANTT.RNTRC = "12.345.678"; }, "<infANTT><RNTRC>12345678<"},
        {"rodoviario", [](TMDFe &m) { m.infAdic.infCpl = "UM\r\nDOIS"; }, "<infCpl>UM;DOIS<"},
        {"rodoviario", [](TMDFe &m) { m.infMDFe.versao = 1; }, "<dhEmi>2024-05-31T08:30:00</dhEmi>", "<seg>"},
        {"rodoviario", [](TMDFe &m) { m.infMDFe.versao = 3.1; }, "<indCanalVerde>1", "<infANTT>"},
        {"rodoviario", [](TMDFe &m) { m.infMDFe.versao = 0; }, "<infMDFe versao=\"1.00\" Id=\"MDFe352405", "<peri>"},
        {"rodoviario", [&](TMDFe &m) { municipio(m).infNFe.New(), municipio(m).infMDFeTransp.New(); }, "<infCTe>",
         "NFe>"},
        {"aereo", {}, "<qtdTotal>10.0000</qtdTotal><qtdParcial>0.0000</qtdParcial>"},
        {"aereo", [](TMDFe &m) { m.Ide.modal = {}; }, "<rodo>", "<infEntregaParcial>"},
        {"aquaviario", [](TMDFe &m) { m.Ide.modal = {}; }, "<rodo>", "<infMDFeTransp>"},
        {"aquaviario", [](TMDFe &m) { m.infMDFe.versao = 1; }, "<aquav><CNPJAgeNav/><tpEmb>", "<xBalsa>"},
        {"ferroviario", {}, "<vag><pesoBC>12.500</pesoBC>", "<infSeg>"},
    };
    for (const auto &caso : casos) {
        TMDFe m = exemplo(caso.exemplo);
        if (caso.mudar) caso.mudar(m);
        const QString xml = texto(m);
        EXPECT_TRUE(xml.contains(caso.com) && !xml.contains(caso.sem)) << caso.com << "\n" << qPrintable(xml);
    }
}

TEST(Escritor, ATollVoucherInItsOldPlaceReachesTheDocument)
{
    TMDFe m = simples();
    m.rodo.valePed.disp = {{"33000167000101", "11222333000181", "4455", Money(80), {}}};
    const TMDFe devolta = lido(texto(m));
    EXPECT_TRUE(devolta.rodo.infANTT.valePed == m.rodo.valePed);
    EXPECT_TRUE(devolta.rodo.valePed.disp.empty());
}

TEST(Escritor, WrongContentIsWrittenAndLeavesAnAlert)
{
    const std::pair<Mudanca, const char *> casos[] = {
        {[](TMDFe &m) { m.emit_.IE = "ISENTO"; },
         "TAG:<emit> ID:#027/IE(Inscrição Estadual) - Nenhum valor informado."},
        {[](TMDFe &m) { m.emit_.CNPJCPF.clear(); }, "TAG:<emit> ID:#026/CNPJ(CNPJ) - Conteúdo inválido."},
        {[](TMDFe &m) { m.Ide.infMunCarrega.resize(51, {3550308, "SAO PAULO"}); },
         "TAG:<ide> ID:#020/infMunCarrega() - Número de ocorrências maior que o máximo permitido - Máximo 50."},
        {[](TMDFe &m) { m.rodo.veicReboque.resize(4, {"", "XYZ9877", "", 1, 1, 0, {}, {}, ""}); },
         "ID:#15/veicReboque() - Número de ocorrências maior que o máximo permitido - Máximo 3."},
        {[](TMDFe &m) { m.rodo.veicTracao.UF = "XX"; }, "<veicTracao> ID:#23/UF(Sigla da UF) - Conteúdo inválido."},
        {[](TMDFe &m) { m.infDoc.infMunDescarga[0].infCTe[0].chCTe[30] = u'9'; },
         "ID:#049/chCTe(Chave de acesso do CT-e referenciado) - Conteúdo inválido."},
        {[](TMDFe &m) { m.infMDFeSupl.qrCodMDFe = QString(37, u'x'); }, "Tamanho menor que o mínimo permitido"},
    };
    for (const auto &[mudar, alerta] : casos) {
        TMDFe m = simples();
        mudar(m);
        TMDFeW escritor(m);
        EXPECT_FALSE(escritor.GerarXml());
        const QStringList &alertas = escritor.Gerador.ListaDeAlertas;
        EXPECT_TRUE(alertas.size() == 1 && alertas[0].contains(alerta)) << alerta << "\n"
                                                                        << qPrintable(alertas.join(u'\n'));
        EXPECT_TRUE(escritor.Gerador.ArquivoFormatoXML.endsWith("</MDFe>"));
    }
}

TEST(Escritor, ADrawnCodeStaysWithTheDocument)
{
    TMDFe m = simples();
    m.Ide.cMDF = 0;
    TMDFeW escritor(m);
    escritor.GerarXml();
    const QString primeiro = escritor.Gerador.ArquivoFormatoXML;
    EXPECT_TRUE(ChaveAcessoValida(m.infMDFe.Id));
    EXPECT_EQ(m.infMDFe.Id.right(9), QString("%1%2").arg(m.Ide.cMDF, 8, 10, QChar(u'0')).arg(m.Ide.cDV));
    escritor.GerarXml();
    EXPECT_EQ(escritor.Gerador.ArquivoFormatoXML, primeiro);

    m.Ide.modelo = "MDF";
    EXPECT_THROW(escritor.GerarXml(), EBrMDFeException);
    EXPECT_TRUE(escritor.Gerador.ArquivoFormatoXML.isEmpty());
}

TEST(Escritor, OnlyItsOwnSecurityCodeIsHashed)
{
    TMDFe m = exemplo("aereo");
    TMDFeW escritor(m);
    escritor.IdCSRT = 1;
    escritor.CSRT = "SEGREDO";
    escritor.GerarXml();
    const QString xml = escritor.Gerador.ArquivoFormatoXML;
    EXPECT_TRUE(xml.contains("<idCSRT>001</idCSRT><hashCSRT>" + HashCSRT("SEGREDO", m.infMDFe.Id.mid(4))));
    EXPECT_FALSE(xml.contains("SEGREDO"));
    EXPECT_FALSE(texto(lido(xml)).contains("CSRT"));
}

TEST(Leitor, TakesOlderNamesAndRefusesWhatIsNoManifest)
{
    const TMDFe m = exemplo("rodoviario");
    const QString xml = texto(m);
    EXPECT_TRUE(lido(QString(xml).replace("veicTracao", "veicPrincipal")).rodo == m.rodo);

    const TMDFe antigo = lido(QString(xml).replace("versao=\"3.00\"", "versao=\"1.00\""));
    EXPECT_TRUE(antigo.seg.empty() && antigo.rodo.infANTT == TinfANTT() && antigo.rodo.veicTracao == m.rodo.veicTracao);

    const std::pair<QString, const char *> errados[] = {
        {"<CTe><infCte Id=\"CTe1\" versao=\"3.00\"/></CTe>", "Não encontrei o atributo: Id"},
        {"<MDFe><infMDFe Id=\"MDFe1\"></infMDFe></MDFe>", "Não encontrei o atributo: versao"}};
    for (const auto &[errado, mensagem] : errados) {
        try {
            lido(errado);
            ADD_FAILURE() << mensagem;
        } catch (const std::exception &erro) {
            EXPECT_STREQ(erro.what(), mensagem);
        }
    }
}

TEST(Codigos, UnknownOnesGiveTheFirstMember)
{
    bool ok;
    EXPECT_TRUE(StrToTcategCombVeic(ok, u"03") == TcategCombVeic::tcNenhum && !ok);
    EXPECT_TRUE(StrToTcategCombVeic(ok, u"") == TcategCombVeic::tcNenhum && ok);
    EXPECT_TRUE(ServicoToLayOut(ok, u"recepcaoevento") == TLayOutMDFe::LayMDFeEvento && ok);
    EXPECT_EQ(SchemaMDFeToStr(LayOutToSchema(TLayOutMDFe::LayMDFeConsNaoEnc)), "consMDFeNaoEnc");
    EXPECT_TRUE(CodigoParaTpEventoDFe(ok, u"110112", "mdfe") == TdfeTpEvento::teEncerramento && ok);
    EXPECT_TRUE(CodigoParaTpEventoDFe(ok, u"110110", "mdfe") == TdfeTpEvento::teNaoMapeado && !ok);
}
