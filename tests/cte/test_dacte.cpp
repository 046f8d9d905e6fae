#include "componente.h"
#include "cte/dacte.h"
#include "cte/documento.h"

#include "../report/application.h"
#include "../report/pages.h"
#include "report/preview/dadosrelatorio.h"

#include <gmock/gmock.h>

using namespace cte;
using testing::HasSubstr;

namespace {

class Dacte : public Componente
{
protected:
    Dacte()
    {
        m_impressor.setBrCTE(&m_cte);
        m_impressor.setPathPDF(m_pasta.arquivo("cte/Transmitidos/2023/"));
        m_impressor.MostraPreview = false;
    }

    // An authorised document, as it comes from the file.
    static TCTe autorizado(const char *nome, int numero = 123)
    {
        TCTe cte = exemplo(nome);
        cte.ide.tpAmb = TdfeTipoAmbiente::taProducao;
        cte.infCTe.Id = "CTe" + chaveDeTeste(numero, cte.ide.modelo);
        cte.procCTe.cStat = 100;
        cte.procCTe.nProt = "135230000000001";
        cte.procCTe.dhRecbto = QDateTime(QDate(2023, 2, 9), QTime(10, 16));
        return cte;
    }

    // What the first page says of a document that was stored and read again, as a reprint has it.
    std::string reimpresso(TCTe cte)
    {
        TCTeW escritor(cte);
        escritor.GerarXml();
        TCTe lido;
        TCTeR leitor(lido);
        leitor.Leitor.Arquivo = escritor.Gerador.ArquivoFormatoXML;
        leitor.LerXml();
        return texts(m_impressor.PrepararRelatorio(&lido), 0);
    }

    const DadosDoDACTE &dados(const TCTe &cte)
    {
        m_dados.carregar(cte, m_impressor);
        return m_dados;
    }
    QString campo(const char *conjunto, const char *nome) const
    {
        return m_dados[conjunto].string(QLatin1String(nome));
    }

    // The text of a PDF, as it stands on the paper.
    static QString texto(const QString &pdf)
    {
        return QString::fromStdString(run("pdftotext", {"-layout", pdf, "-"})).simplified();
    }

    TBrCTeDACTEFR m_impressor;
    DadosDoDACTE m_dados;
};

} // namespace

// ---- On paper ------------------------------------------------------------------------------------------------------

TEST_F(Dacte, IsOnePageWhoseCodesCanBeRead)
{
    const TCTe cte = autorizado("rodoviario");
    m_impressor.ImprimirDACTePDF(&cte);
    const QString pdf = m_impressor.ArquivoPDF(), chave = chaveDeTeste(123);
    EXPECT_EQ(pdf, m_pasta.arquivo("cte/Transmitidos/2023/" + chave + "-cte.pdf"));
    EXPECT_THAT(run("pdfinfo", {pdf}), testing::AllOf(HasSubstr("Pages:           1"),
                                                      HasSubstr("Title:           Conhecimento de Transporte Eletr")));
    const QString imagem = m_pasta.arquivo("pagina");
    run("pdftoppm", {"-r", "200", "-png", "-singlefile", pdf, imagem});
    const std::string lidos = run("zbarimg", {"-q", imagem + ".png"});
    EXPECT_THAT(lidos, HasSubstr("CODE-128:" + chave.toStdString()));
    EXPECT_THAT(lidos, HasSubstr("QR-Code:" + cte.infCTeSupl.qrCodCTe.toStdString()));
    for (const char *onde : {"TRANSPORTES EXEMPLO LTDA", "135230000000001 09/02/2023 10:16:00", "AUTOPECAS", "1.500,00",
                             "000.000.123", "12345678", "PRIMEIRA & SEGUNDA", "1/1"})
        EXPECT_THAT(texto(pdf).toStdString(), HasSubstr(onde));
}

TEST_F(Dacte, GoesOnWithManyInvoicesAndLosesNone)
{
    TCTe cte = autorizado("rodoviario");
    cte.infCTeNorm.infDoc.infNFe.clear();
    for (int i = 1; i <= 200; ++i) cte.infCTeNorm.infDoc.infNFe.push_back({chaveDeTeste(i, 55), "", {}, {}, {}});
    const Document paginas = m_impressor.PrepararRelatorio(&cte);
    ASSERT_EQ(paginas.pageCount(), 3);
    std::string tudo;
    for (int pagina = 0; pagina < 3; ++pagina) {
        EXPECT_THAT(texts(paginas, pagina), HasSubstr("|" + std::to_string(pagina + 1) + "/3|"));
        tudo += texts(paginas, pagina);
    }
    for (int i = 1; i <= 200; ++i) ASSERT_THAT(tudo, HasSubstr(chaveDeTeste(i, 55).toStdString()));
    EXPECT_THAT(texts(paginas, 2), HasSubstr("RNTRC"));
}

TEST_F(Dacte, HasEveryKindOfDocument)
{
    const std::pair<const char *, std::vector<const char *>> casos[] = {
        {"aereo", {"AÉREO", "123456789", "01, 99.", "1203"}},
        {"aquaviario", {"AQUAVIÁRIO", "ALVORADA", "CABOTAGEM", "B1,B2", "Outros"}},
        {"ferroviario", {"FERROVIÁRIO", "60 - ICMS COBRADO"}},
        {"dutoviario", {"DUTOVIÁRIO"}},
        {"multimodal", {"MULTIMODAL", "COTM1", "Negociável", "Vinc. a Multimodal"}},
        {"complemento", {"Complemento", "COMPLEMENTADO", "90 - SIMPLES NACIONAL"}},
        {"anulacao", {"Anulação", "ANULADO"}},
        {"substituto", {"Substituto", "ISENTO"}},
        {"pessoas", {"DACTE OS", "ABC1D23", "MG - BA", "123.456.789-09", "SEGURADORA", "Transporte de Pessoas"}},
        {"guia", {"DACTE GTV-e", "DESTINATARIO SA"}}};
    for (const auto &[nome, partes] : casos) {
        const TCTe cte = autorizado(nome);
        EXPECT_EQ(m_impressor.PrepararRelatorio(&cte).pageCount(), 1) << nome;
        for (const char *parte : partes) EXPECT_THAT(reimpresso(cte), HasSubstr(parte)) << nome;
    }
}

TEST_F(Dacte, AReprintSaysWhatTheStoredDocumentSays)
{
    using enum TcteTipoDataPeriodo;
    struct Caso
    {
        const char *exemplo;
        void (*muda)(TCTe &);
        const char *com, *sem = "nada disto";
    };
    const Caso casos[] = {
        {"rodoviario", [](TCTe &c) { c.ide.forPag = TcteFormaPagamento::fpAPagar; }, "RNTRC", "Pago"},
        {"rodoviario", [](TCTe &) {}, "RNTRC", "LOTAÇÃO"},
        {"rodoviario", [](TCTe &c) { c.infCTe.versao = 2, c.ide.forPag = TcteFormaPagamento::fpAPagar; }, "A Pagar"},
        {"rodoviario", [](TCTe &c) { c.compl_.Entrega.TipoData = c.compl_.Entrega.comData.tpPer = tdApartirData; },
         "A PARTIR DE", "NA DATA"},
        {"rodoviario", [](TCTe &c) { c.procCTe.cStat = 301; }, "CT-e Denegado", "AUTORIZAÇÃO DE USO"},
        {"rodoviario", [](TCTe &c) { c.procCTe.cStat = 151; }, "CT-e Cancelado", "AUTORIZAÇÃO DE USO"},
        {"rodoviario", [](TCTe &c) { c.ide.tpEmis = TdfeTipoEmissao::teFSDA, c.procCTe.cStat = 150; },
         "135230000000001"},
        {"rodoviario", [](TCTe &c) { c.infCTeNorm.infDoc.infNF.emplace_back().nDoc = "000000012345"; },
         "/000000012345"},
        {"multimodal", [](TCTe &c) { c.infCTeNorm.multimodal.xSeg = "DO OPERADOR"; }, "DO OPERADOR"},
        {"pessoas", [](TCTe &c) { c.infCTeNorm.seg.push_back({{}, "A SEGUNDA", "2", "", {}}); }, "A SEGUNDA"},
        {"aereo", [](TCTe &c) { c.ide.xDetRetira = "BALCAO 7"; }, "BALCAO 7"},
    };
    for (const Caso &caso : casos) {
        TCTe cte = autorizado(caso.exemplo);
        caso.muda(cte);
        EXPECT_THAT(reimpresso(cte), testing::AllOf(HasSubstr(caso.com), testing::Not(HasSubstr(caso.sem))));
    }
}

TEST_F(Dacte, OfAllDocumentsIsOneFileNamedByTheLast)
{
    m_cte.Conhecimentos.Add().CTe = autorizado("rodoviario", 1);
    m_cte.Conhecimentos.Add().CTe = autorizado("aereo", 2);
    m_cte.Conhecimentos.ImprimirPDF();
    EXPECT_TRUE(m_impressor.ArquivoPDF().endsWith(chaveDeTeste(2) + "-cte.pdf"));
    EXPECT_THAT(run("pdfinfo", {m_impressor.ArquivoPDF()}), HasSubstr("Pages:           2"));

    QString visto;
    TDadosRelatorio::programa().mostra = [&](TfrmVisualizarRelatorio &janela) {
        visto = QString::number(janela.Relatorio.Total_de_paginas());
    };
    m_impressor.MostraPreview = true;
    m_cte.Conhecimentos[0].Imprimir();
    EXPECT_EQ(visto, "1");
    m_cte.Conhecimentos.Clear();
    m_cte.Conhecimentos.Imprimir(); // nothing to show
    TDadosRelatorio::programa().mostra = {};
}

TEST_F(Dacte, TakesTemplatesOfTheCarrier)
{
    const TCTe cte = autorizado("rodoviario");
    const auto erro = [&] { return erroDe([&] { m_impressor.PrepararRelatorio(&cte); }); };
    m_impressor.FastFile = " ";
    EXPECT_EQ(erro(), "Caminho do arquivo de impressão do DACTE não assinalado.");
    m_impressor.FastFile = "cte\\Outro.FR3";
    EXPECT_EQ(erro(), "Caminho do arquivo de impressão do DACTE \"cte\\Outro.FR3\" inválido.");
    QDir().mkpath(m_pasta.arquivo("cte"));
    m_pasta.gravar("cte/Outro.fr3", "<report empty=\"print\"><band><text field=\"Emitente.XFant\"/></band></report>");
    EXPECT_EQ(texts(m_impressor.PrepararRelatorio(&cte), 0), "EXEMPLO");
    m_impressor.setBrCTE(nullptr);
    EXPECT_EQ(erroDe([&] { m_impressor.PrepararRelatorio(); }), "Propriedade BrCTe não assinalada.");

    // The band of full loads belongs to each document by itself.
    m_impressor.setBrCTE(&m_cte);
    m_impressor.FastFile = "<report empty=\"print\"><band name=\"ChildRodoviarioLotacao\"><text>LOTAÇÃO</text></band>"
                           "<band><text>{Identificacao.NCT}</text></band></report>";
    for (const TcteLotacao lotacao : {TcteLotacao::ltNao, TcteLotacao::ltSim}) {
        TCTe &outro = m_cte.Conhecimentos.Add().CTe = autorizado("rodoviario");
        outro.infCTeNorm.rodo.lota = lotacao;
    }
    const Document paginas = m_impressor.PrepararRelatorio();
    EXPECT_EQ(texts(paginas, 0), "000.000.123");
    EXPECT_EQ(texts(paginas, 1), "LOTAÇÃO|000.000.123");
}

// ---- The fields that templates read --------------------------------------------------------------------------------

TEST_F(Dacte, WritesNumbersAndNamesAsPeopleReadThem)
{
    const std::pair<const char *, const char *> telefones[] = {{"", ""},
                                                               {"0", ""},
                                                               {"33334444", "3333-4444"},
                                                               {"1133334444", "(11)3333-4444"},
                                                               {"011999998888", "(11)99999-8888"},
                                                               {"08001234567", "0800-123-4567"},
                                                               {"551133334444", "+55(11)3333-4444"},
                                                               {"55011999998888", "+55(11)99999-8888"},
                                                               {"999998888", "99999-8888"}};
    TCTe cte = autorizado("rodoviario");
    for (const auto &[fone, impresso] : telefones) {
        cte.rem.fone = fone;
        dados(cte);
        EXPECT_EQ(campo("Remetente", "Fone"), impresso) << fone;
    }
    const std::pair<const char *, const char *> municipios[] = {
        {"São José dos Campos", "SAO JOSE DOS CAMPOS"}, {"Sant'Ana", "SANTANA"}, {"Sant’Ana", "SANT ANA"}};
    for (const auto &[nome, impresso] : municipios) {
        cte.rem.enderReme.xMun = nome;
        dados(cte);
        EXPECT_EQ(campo("Remetente", "XMun"), impresso);
    }
    cte.rem.CNPJCPF = "1234567890";
    dados(cte);
    EXPECT_EQ(campo("Remetente", "CNPJ"), "012.345.678-90");
    EXPECT_EQ(campo("Emitente", "CNPJ"), "11.222.333/0001-81");
    EXPECT_EQ(campo("Identificacao", "Chave"), "3523 0211 2223 3300 0181 5700 1000 0001 2311 0203 0406");
    EXPECT_EQ(campo("Emitente", "CEP"), "01310-100");
    cte.rem.CNPJCPF = "12ABC34501DE35";
    EXPECT_EQ(erroDe([&] { dados(cte); }), "CNPJ com letras não é aceito: 12ABC34501DE35");
}

TEST_F(Dacte, MarksWhatThePaperIsWorth)
{
    using enum TdfeTipoEmissao;
    struct Caso
    {
        void (*muda)(TCTe &, TBrCTeDACTEFR &);
        const char *marca, *descricao, *valor;
    };
    const Caso casos[] = {
        {[](TCTe &, TBrCTeDACTEFR &) {}, "", "PROTOCOLO DE AUTORIZAÇÃO DE USO", "135230000000001 09/02/2023 10:16:00"},
        {[](TCTe &c, TBrCTeDACTEFR &) { c.ide.tpAmb = TdfeTipoAmbiente::taHomologacao; },
         "CT-e sem Valor Fiscal\nHOMOLOGAÇÃO", "PROTOCOLO DE AUTORIZAÇÃO DE USO",
         "135230000000001 09/02/2023 10:16:00"},
        {[](TCTe &c, TBrCTeDACTEFR &) { c.procCTe = {}; }, "CT-e sem Autorização\nde Uso da SEFAZ",
         "PROTOCOLO DE AUTORIZAÇÃO DE USO", "CT-e sem Autorização de Uso da SEFAZ"},
        {[](TCTe &c, TBrCTeDACTEFR &p) { c.procCTe = {}, p.Protocolo = "77"; }, "", "PROTOCOLO DE AUTORIZAÇÃO DE USO",
         "77"},
        {[](TCTe &, TBrCTeDACTEFR &p) { p.Cancelada = true; }, "CT-e Cancelado",
         "PROTOCOLO DE HOMOLOGAÇÃO DO CANCELAMENTO", "135230000000001 09/02/2023 10:16:00"},
        {[](TCTe &c, TBrCTeDACTEFR &) { c.procCTe.cStat = 110; }, "CT-e Denegado", "PROTOCOLO DE DENEGAÇÃO DE USO",
         "135230000000001 09/02/2023 10:16:00"},
        {[](TCTe &c, TBrCTeDACTEFR &) { c.ide.tpEmis = teFSDA, c.procCTe = {}; }, "", "DADOS DO CT-E",
         "3551 1444 7770 0016 1000 0000 0150 0001 2092"},
        {[](TCTe &c, TBrCTeDACTEFR &p) { c.ide.tpEmis = teDPEC, c.procCTe = {}, p.Protocolo = "88"; }, "",
         "NÚMERO DE REGISTRO EPEC", "88"},
    };
    for (const Caso &caso : casos) {
        TCTe cte = autorizado("rodoviario");
        m_impressor.Protocolo.clear();
        m_impressor.Cancelada = false;
        caso.muda(cte, m_impressor);
        dados(cte);
        EXPECT_EQ(campo("Parametros", "Mensagem0"), QString(caso.marca));
        EXPECT_EQ(campo("Parametros", "Contingencia_Descricao"), QString(caso.descricao));
        EXPECT_EQ(campo("Parametros", "Contingencia_Valor"), QString(caso.valor));
    }
}

TEST_F(Dacte, ReadsCargoDocumentsAndModes)
{
    TCTe cte = autorizado("rodoviario");
    TInfCTeNorm &norm = cte.infCTeNorm;
    norm.infCarga.infQ = {{TUnidMed::uM3, "CUBAGEM", Money(2)},
                          {TUnidMed::uKG, "PESO", Money(900)},
                          {TUnidMed::uUNIDADE, "CAIXAS", Money(7)}};
    cte.compl_.xObs = "TUBOS 3/4\" E 1\";\"SEGUNDA; INTEIRA\";\"A\" E B";
    norm.rodo.lacRodo = {{"123"}, {"456"}};
    norm.rodo.RNTRC = "11111111";
    norm.rodo.veic.resize(2);
    norm.rodo.veic[1].tpProp = TcteTipoPropriedade::tpTerceiro;
    norm.rodo.veic[1].Prop.RNTRC = "22222222";
    const DadosDoDACTE &d = dados(cte);

    const FilledTable &volumes = d["Volumes"], &notas = d["DadosNotasFiscais"], &anteriores = d["DocAnterior"];
    const auto valor = [](const FilledTable &tabela, int linha, const char *coluna) {
        return tabela.valueAt(linha, tabela.columnIndex(QString(coluna))).toString();
    };
    ASSERT_EQ(volumes.fetchedRows(), 3);
    EXPECT_EQ(std::tuple(volumes.money("MCub"), volumes.money("QVol")), std::tuple(Money(2), Money(7)));
    EXPECT_EQ(valor(volumes, 1, "UnMedida"), "KG");
    ASSERT_EQ(notas.fetchedRows(), 2);
    EXPECT_EQ(valor(notas, 1, "NotaFiscal"), "000000002");
    EXPECT_EQ(valor(notas, 1, "TextoImpressao"), "NF-e 000000002      " + chaveDeTeste(2, 55));
    ASSERT_EQ(anteriores.fetchedRows(), 3);
    EXPECT_EQ(valor(anteriores, 0, "Tipo") + valor(anteriores, 0, "dEmi"), "ATRE01/02/2023");
    EXPECT_EQ(valor(anteriores, 1, "dEmi") + valor(anteriores, 1, "nDoc"), "02/23000000003");
    EXPECT_EQ(valor(anteriores, 2, "Chave"), chaveDeTeste(4)) << "that of a multimodal transport";
    EXPECT_EQ(campo("InformacoesAdicionais", "OBS"), "TUBOS 3/4\" E 1\"\r\nSEGUNDA; INTEIRA\r\n\"A\" E B\r\n");
    EXPECT_EQ(campo("ModalRodoviario", "LACRES"), "123/456");
    EXPECT_EQ(valor(d["Veiculos"], 0, "RNTRC") + valor(d["Veiculos"], 1, "RNTRC"), "1111111122222222");

    cte.compl_.xObs = QString("A;").repeated(995) + "ARTIGO 7";
    EXPECT_EQ(valor(dados(cte)["InformacoesAdicionais"], 0, "OBS").right(10), "ARTIGO 7\r\n")
        << "the last is the law's";

    norm.infDoc = {};
    EXPECT_EQ(dados(cte)["DadosNotasFiscais"].fetchedRows(), 0);
    cte.ide.tpServ = TcteTipoServico::tsIntermediario;
    EXPECT_EQ(dados(cte)["DadosNotasFiscais"].fetchedRows(), 1) << "an empty one, so that its heading prints";
    EXPECT_EQ(dados(autorizado("complemento"))["AnuladoComple"].string("Chave"), chaveDeTeste(7));
    EXPECT_EQ(dados(autorizado("substituto"))["AnuladoComple"].string("Substituido"), chaveDeTeste(9));
    EXPECT_EQ(dados(autorizado("pessoas"))["Veiculos"].string("UF"), "MG") << "that of the owner's registration";
}
