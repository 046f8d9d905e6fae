#include "nfe/danfe.h"

#include "../dfe/pasta.h"
#include "../report/pages.h"
#include "nfe/componente.h"
#include "nota.h"

#include <gmock/gmock.h>

#include <QApplication>

using namespace nfe;
using testing::HasSubstr;
using testing::Not;

namespace {

class Aplicacao : public testing::Environment // pages are laid out and shown by Qt
{
    int m_quantos = 1;
    char m_nome[9] = "test_nfe";
    char *m_argumentos[2] = {m_nome, nullptr};
    std::unique_ptr<QApplication> m_aplicacao;
    void SetUp() override { m_aplicacao = std::make_unique<QApplication>(m_quantos, m_argumentos); }
    void TearDown() override { m_aplicacao.reset(); }
};
const auto *const aplicacao = testing::AddGlobalTestEnvironment(new Aplicacao);

class Danfe : public testing::Test
{
protected:
    Danfe() { m_nfe.setDANFE(&m_impressor); }

    Document paginas(const QString &xml)
    {
        m_nfe.NotasFiscais.Clear();
        m_nfe.NotasFiscais.LoadFromString(xml);
        return m_impressor.PrepararRelatorio();
    }
    static std::string tudo(const Document &documento)
    {
        std::string texto;
        for (int pagina = 0; pagina < documento.pageCount(); ++pagina) texto += texts(documento, pagina) + '|';
        return texto;
    }

    PastaDoPrograma m_pasta;
    TBrNFe m_nfe;
    TBrNFeDANFEFR m_impressor;
};

} // namespace

TEST_F(Danfe, PrintsAStoredFileWithAKeyThatScans)
{
    const NotaDeTeste nota;
    nota.gravar("NFe\\IMPORTADAS\\");
    ASSERT_TRUE(m_nfe.NotasFiscais.LoadFromFile("nfe\\IMPORTADAS\\" + nota.chave() + "-nfe.XML"));
    const Document documento = m_impressor.PrepararRelatorio();
    ASSERT_EQ(documento.pageCount(), 1);
    const std::string texto = texts(documento, 0);
    for (const char *parte :
         {"Nº 000.004.711", "FOLHA 1/1", "45.997.418/0001-53", "135230000471100 - 09/02/2023 10:16:00",
          "|RUA DOS TUPINAMBÁS, 460 - LOJA 2|", "|12:15:20|", "|002|10/04/2023|R$ 395,33|", "|790,65|",
          "|0 - Remetente (CIF)|", "|340,000|", "|312,500|", "|PEDIDO 88123|ENTREGAR NO PORTÃO 2",
          "|LOTE 2302-B|73181500|000|6101|CX|2,00|125,50|251,00|251,00|30,12|12,55|12,00|5,00|"})
        EXPECT_THAT(texto, HasSubstr(parte));
    EXPECT_THAT(texto, Not(testing::ContainsRegex("NF-e sem|ISSQN|LOCAL DE|CONTINUA")));

    const QString pdf = m_pasta.arquivo("danfe.pdf"), imagem = m_pasta.arquivo("danfe");
    documento.savePdf(pdf);
    run("pdftoppm", {"-r", "200", "-H", "600", "-png", "-singlefile", pdf, imagem});
    EXPECT_EQ(run("zbarimg", {"-q", imagem + ".png"}), "CODE-128:" + nota.chave().toStdString() + '\n');
}

TEST_F(Danfe, LosesNothingOfALongInvoice)
{
    NotaDeTeste nota;
    nota.itens = 70;
    nota.duplicatas = 9;
    for (int n = 1; n <= 150; ++n) nota.infCpl += QString(" OBSERVAÇÃO NÚMERO N%1.").arg(n);
    const QString entrega =
        "<entrega><CNPJ>19131243000197</CNPJ><xLgr>ANEL RODOVIÁRIO</xLgr><nro>9</nro><xBairro>OLHOS D'ÁGUA"
        "</xBairro><cMun>3106200</cMun><xMun>Belo Horizonte</xMun><UF>MG</UF></entrega>";
    const Document documento = paginas(nota.xml()
                                           .replace("</dest>", "</dest>" + entrega)
                                           .replace("<vUnCom>125.5000000000", "<vUnCom>1125.4999871000"));
    ASSERT_GT(documento.pageCount(), 1);
    const std::string texto = tudo(documento);
    for (int n = 1; n <= 70; ++n) EXPECT_THAT(texto, HasSubstr('|' + std::to_string(7000 + n) + '|'));
    for (int n = 1; n <= 150; ++n) EXPECT_THAT(texto, HasSubstr("N" + std::to_string(n) + '.'));
    for (const char *parte : {"|009|", "LOCAL DE ENTREGA", "ANEL RODOVIÁRIO, 9", "|1.125,4999871|"})
        EXPECT_THAT(texto, HasSubstr(parte));
    const std::string segunda = texts(documento, 1);
    EXPECT_THAT(segunda, HasSubstr("FOLHA 2/" + std::to_string(documento.pageCount())));
    EXPECT_THAT(segunda, HasSubstr("DADOS DOS PRODUTOS"));
    EXPECT_THAT(segunda, Not(HasSubstr("RECEBEMOS")));
}

TEST_F(Danfe, SaysWhatThePaperIsWorth)
{
    const struct
    {
        int cStat, tpAmb;
        const char *marca;
    } casos[] = {{0, 1, "NF-e sem Protocolo"},
                 {101, 1, "NF-e Cancelada"},
                 {302, 1, "NF-e Denegada"},
                 {204, 1, "NF-e sem Protocolo"},
                 {100, 2, "NF-e sem Valor Fiscal"}};
    for (const auto &caso : casos) {
        NotaDeTeste nota;
        nota.cStat = caso.cStat;
        nota.tpAmb = caso.tpAmb;
        EXPECT_THAT(tudo(paginas(nota.xml())), HasSubstr(caso.marca)) << caso.cStat;
    }
}

TEST_F(Danfe, GivesEachInvoiceItsOwnPages)
{
    NotaDeTeste uma, outra;
    outra.numero = 5000;
    outra.duplicatas = outra.volumes = 0;
    const Document documento = paginas(uma.xml() + outra.xml());
    ASSERT_EQ(documento.pageCount(), 2);
    EXPECT_THAT(texts(documento, 1),
                testing::AllOf(HasSubstr("000.005.000"), HasSubstr("FOLHA 1/1"), HasSubstr("PESO BRUTO"),
                               Not(HasSubstr("FATURA")), Not(HasSubstr("340,000"))));
}
