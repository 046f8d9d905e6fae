#include "cte/evento.h"

#include "cte/proc.h"
#include "esquemas.h"
#include "exemplos.h"

using namespace cte;

namespace {

using enum TdfeTpEvento;

const QDateTime momento(QDate(2023, 2, 10), QTime(8, 30));
const QString protocolo(15, u'1');
const QString resumo = "AAECAwQFBgcICQoLDA0ODxAREhM=";

TInfEvento evento(TdfeTpEvento tipo)
{
    TInfEvento e;
    e.CNPJ = "11222333000181";
    e.chCTe = chaveDeTeste(123);
    e.dhEvento = momento;
    e.tpEvento = tipo;
    e.nSeqEvento = 1;
    return e;
}

struct Caso
{
    const char *grupo; // of its detail, and that one's schema
    TInfEvento evento;
    friend void PrintTo(const Caso &caso, std::ostream *saida) { *saida << caso.grupo; }
};

std::vector<Caso> casos()
{
    std::vector<Caso> todos = {{"evCancCTe", evento(teCancelamento)},
                               {"evCCeCTe", evento(teCCe)},
                               {"evEPECCTe", evento(teEPEC)},
                               {"evRegMultimodal", evento(teMultiModal)},
                               {"evPrestDesacordo", evento(tePrestDesacordo)},
                               {"evGTV", evento(teGTV)},
                               {"evCECTe", evento(teComprEntrega)},
                               {"evCancCECTe", evento(teCancComprEntrega)}};
    for (Caso &caso : todos) {
        TDetEvento &det = caso.evento.detEvento;
        switch (caso.evento.tpEvento) {
        case teCancelamento:
            det.nProt = protocolo;
            det.xJust = "EMITIDO POR ENGANO";
            break;
        case teCCe:
            det.infCorrecao = {{"compl", "xObs", "NOVA OBSERVACAO", 0}, {"infQ", "qCarga", "10.0000", 3}};
            break;
        case teEPEC:
            det.xJust = "SEM ACESSO AO SERVICO";
            det.vICMS = Money(180);
            det.vTPrest = Money(1500);
            det.vCarga = Money(10000);
            det.toma = TcteTomador::tmDestinatario;
            det.UF = det.UFIni = "SP";
            det.UFFim = "MG";
            det.CNPJCPF = "11444777000161";
            det.IE = "ISENTO";
            det.dhEmi = momento;
            break;
        case teMultiModal:
            det.xRegistro = "REGISTRO DO SERVICO";
            det.nDoc = "123";
            break;
        case tePrestDesacordo: det.xOBS = "VALOR DIFERENTE DO COMBINADO"; break;
        case teGTV:
            det.infGTV = {{QString(20, u'1'),
                           QString(20, u'2'),
                           "001",
                           "",
                           QDate(2023, 2, 9),
                           5,
                           Money(3),
                           {{TEspecie::teCheque, Money(100)}, {TEspecie::teMoeda, Money(7)}},
                           {"11444777000161", "123456789", "SP", "REMETENTE"},
                           {"12345678909", "", "MG", "DESTINATARIO"},
                           "ABC1D23",
                           "SP",
                           "12345678"}};
            break;
        case teComprEntrega:
            det.nProt = protocolo;
            det.dhEntrega = det.dhHashEntrega = momento;
            det.nDoc = "12345";
            det.xNome = "JOSE";
            det.latitude = -23.55052;
            det.longitude = -46.633308;
            det.hashEntrega = resumo;
            det.infEntrega = {{chaveDeTeste(1, 55)}, {chaveDeTeste(2, 55)}};
            break;
        default: det.nProt = det.nProtCE = protocolo;
        }
    }
    return todos;
}

class Evento : public testing::TestWithParam<Caso>
{
};

INSTANTIATE_TEST_SUITE_P(Cada, Evento, testing::ValuesIn(casos()), [](const auto &info) { return info.param.grupo; });

} // namespace

TEST_P(Evento, ValidatesAgainstTheOfficialSchemasAndReadsBackEqual)
{
    TEventoCTe pedido;
    pedido.Versao = "3.00";
    pedido.Evento.push_back({GetParam().evento, {}, {}});
    TSignature &assinatura = pedido.Evento[0].signature;
    assinatura.URI = "#ID";
    assinatura.DigestValue = resumo;
    assinatura.SignatureValue = assinatura.X509Certificate = "AQIDBA==";
    EXPECT_TRUE(pedido.GerarXML()) << qPrintable(pedido.Gerador.ListaDeAlertas.join(u'\n'));
    const QString xml = pedido.Gerador.ArquivoFormatoXML;

    TEventoCTe volta;
    EXPECT_TRUE(volta.LerXMLFromString(xml));
    TInfEvento esperado = pedido.Evento[0].InfEvento;
    esperado.cOrgao = esperado.orgaoRecebedor();
    esperado.versaoEvento = "3.00";
    esperado.detEvento.descEvento = esperado.DescEvento();
    if (esperado.tpEvento == teComprEntrega) esperado.detEvento.UF.clear();
    EXPECT_TRUE(volta.Evento.at(0).InfEvento == esperado);
    EXPECT_TRUE(volta.Evento.at(0).signature == assinatura);
    volta.Versao = "3.00";
    volta.GerarXML();
    EXPECT_EQ(xml, volta.Gerador.ArquivoFormatoXML);

    EXIGE_ESQUEMAS();
    EXPECT_TRUE(valeNoEsquema(xml, "eventoCTe"));
    EXPECT_TRUE(
        valeNoEsquema(DocumentoComNamespace(xml, GetParam().grupo, espacoDeNomes.toString()), GetParam().grupo));
}

TEST(EventoCTe, KnowsItsAuthority)
{
    const std::tuple<TdfeTpEvento, int, const char *, int> casos[] = {
        {teEPEC, 91, "26", 43}, {teEPEC, 0, "35", 43},         {teEPEC, 0, "31", 35},
        {teEPEC, 0, "99", 0},   {teCancelamento, 0, "31", 31}, {teCancelamento, 91, "31", 91}};
    for (const auto &[tipo, orgao, uf, esperado] : casos) {
        TInfEvento e;
        e.tpEvento = tipo;
        e.cOrgao = orgao;
        e.chCTe = uf;
        EXPECT_EQ(e.orgaoRecebedor(), esperado) << uf;
    }
}

TEST(EventoCTe, WritesWhatIsWrongWithAnAlert)
{
    const auto gerado = [](void (*muda)(TInfEvento &), const char *versao = "3.00") {
        TEventoCTe pedido;
        pedido.Versao = versao;
        pedido.Evento.push_back({evento(teEPEC), {}, {}});
        muda(pedido.Evento[0].InfEvento);
        pedido.GerarXML();
        return pedido.Gerador.ArquivoFormatoXML + pedido.Gerador.ListaDeAlertas.join(u'\n');
    };
    const QString semDigito = gerado([](TInfEvento &e) { e.chCTe[5] = u'X'; });
    EXPECT_TRUE(semDigito.contains("ID de Evento inválido") && semDigito.contains("Chave de CT-e inválida"));
    EXPECT_FALSE(gerado([](TInfEvento &e) { e.CNPJ.chop(1); }).contains("<CNPJ>1122"));
    EXPECT_TRUE(gerado([](TInfEvento &e) {
                    e.tpEvento = teEncerramento;
                }).contains("<detEvento versaoEvento=\"3.00\"></detEvento>"));
    const QString antigo = gerado([](TInfEvento &) {}, "2.00");
    EXPECT_TRUE(antigo.contains("<toma04>") && antigo.contains("<dhEvento>2023-02-10T08:30:00</dhEvento>"));
    EXPECT_FALSE(antigo.contains("<tpCTe>"));
}

TEST(EventoCTe, NamesItsFile)
{
    TEventoCTe pedido;
    pedido.idLote = 12;
    pedido.Evento.push_back({evento(teCancelamento), {}, {}});
    EXPECT_EQ(pedido.ObterNomeArquivo(teCCe), "12-cce.xml");
    EXPECT_EQ(pedido.ObterNomeArquivo(teCancelamento), chaveDeTeste(123) + "-can-eve.xml");
    EXPECT_THROW(pedido.ObterNomeArquivo(teComprEntrega), EventoCTeException);
}

TEST(EventoCTe, ReadsIniTexts)
{
    TEventoCTe pedido;
    pedido.LerFromIni(
        "[EVENTO]\nidLote=7\n"
        "[EVENTO001]\nchCTe=1\ntpEvento=110110\ndhEvento=10/02/2023 08:30:00\n"
        "[DETEVENTO001]\ngrupoAlterado=compl\ncampoAlterado=xObs\nvalorAlterado=A\n"
        "[DETEVENTO002]\ngrupoAlterado=ide\n[DETEVENTO003]\ngrupoAlterado=FIM\n"
        "[EVENTO002]\nchCTe=2\ntpEvento=110113\nvCarga=1.234,567\nnSeqEvento=3\n[TOMADOR]\nIE=55\n"
        "[EVENTO003]\nchCTe=3\ntpEvento=110170\n"
        "[infGTV001]\nnDoc=9\nqCarga=1.5\n[infEspecie001001]\ntpEspecie=2\nvEspecie=10\n[infEspecie001002]\ntpEspecie="
        "3\n"
        "[rem001]\nCNPJCPF=11\n[dest001]\nCNPJCPF=22\n[infGTV002]\nnDoc=10\n[infGTV003]\nnDoc=11\n"
        "[EVENTO004]\nchCTe=4\ntpEvento=110180\nlatitude=-23,5\n[infEntrega0001]\nchNFe=5\n[infEntrega002]\nchNFe=6\n"
        "[EVENTO006]\nchCTe=6\n");
    ASSERT_EQ(pedido.Evento.size(), 4u);
    const auto detalhe = [&](int i) -> const TDetEvento & { return pedido.Evento[i].InfEvento.detEvento; };
    EXPECT_EQ(pedido.idLote, 7);
    EXPECT_EQ(pedido.Evento[0].InfEvento.dhEvento, momento);
    EXPECT_EQ(pedido.Evento[0].InfEvento.nSeqEvento, 1);
    EXPECT_EQ(detalhe(0).infCorrecao.size(), 2u);
    EXPECT_EQ(detalhe(1).vCarga, Money::fromParts(12345670));
    EXPECT_EQ(std::tuple(detalhe(1).toma, detalhe(1).modal, detalhe(1).IE),
              std::tuple(TcteTomador::tmExpedidor, TcteModal::mdRodoviario, QString("55")));
    ASSERT_EQ(detalhe(2).infGTV.size(), 2u) << "the entry without its sender is the last one";
    EXPECT_EQ(detalhe(2).infGTV[0].infEspecie.size(), 2u);
    EXPECT_EQ(detalhe(2).infGTV[0].dest.CNPJCPF, "22");
    EXPECT_EQ(detalhe(3).latitude, -23.5);
    EXPECT_EQ(detalhe(3).infEntrega.size(), 1u);
}
