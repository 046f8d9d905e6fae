#include "mdfe/damdfe.h"

#include "../dfe/pasta.h"
#include "../report/application.h"
#include "../report/pages.h"
#include "dfe/chave.h"
#include "exemplos.h"
#include "mdfe/componente.h"

#include <gmock/gmock.h>

#include <QDir>

using namespace mdfe;
using namespace exemplos_mdfe;
using testing::HasSubstr;
using testing::Not;

namespace {

class Damdfe : public testing::Test
{
protected:
    Damdfe()
    {
        m_impressor.setBrMDFe(&m_mdfe);
        m_impressor.setPathPDF(m_pasta.arquivo("pdf/"));
        m_mdfe.Configuracoes.Arquivos.setPathSalvar("mdfe\\");
    }

    // As a reprint has it: from the file.
    TMDFe &carregar(const TMDFe &documento)
    {
        m_mdfe.Manifestos.LoadFromFile(m_pasta.gravar("guardado.xml", texto(documento).toUtf8()));
        return m_mdfe.Manifestos[m_mdfe.Manifestos.Count() - 1].MDFe;
    }
    std::string impresso(const TMDFe &documento) { return texts(m_impressor.PreparedReport(&carregar(documento)), 0); }

    std::string codigosEm(const QString &pdf)
    {
        const QString imagem = m_pasta.arquivo("pagina");
        run("pdftoppm", {"-r", "200", "-png", "-singlefile", pdf, imagem});
        return run("zbarimg", {"-q", imagem + ".png"});
    }
    QStringList pdfs() const { return QDir(m_pasta.arquivo("pdf")).entryList(QDir::Files, QDir::Name); }

    TInfEventoCollectionItem &evento(TdfeTpEvento tipo)
    {
        TInfEventoCollectionItem &item = m_mdfe.EventoMDFe.Evento.emplace_back();
        item.InfEvento.tpEvento = tipo;
        item.InfEvento.chMDFe = chave(1234, 58);
        item.InfEvento.Id = "ID" + item.InfEvento.TipoEvento() + chave(1234, 58) + "01";
        item.InfEvento.nSeqEvento = 1;
        item.InfEvento.dhEvento = QDateTime(QDate(2024, 6, 2), QTime(17, 0));
        item.InfEvento.detEvento.nProt = "935240000012345";
        return item;
    }

    template <class Acao> static QString erroDe(Acao &&acao)
    {
        try {
            acao();
        } catch (const EBrMDFeDAMDFEFR &erro) {
            return erro.message();
        }
        return "nenhum erro";
    }

    PastaDoPrograma m_pasta;
    TBrMDFe m_mdfe;
    TBrMDFeDAMDFEFR m_impressor;
};

} // namespace

TEST_F(Damdfe, IsOnePageWhoseCodesCanBeRead)
{
    const TMDFe &m = carregar(autorizado(exemplo("rodoviario")));
    m_mdfe.Manifestos.ImprimirPDF();
    const QString pdf = m_impressor.ArquivoPDF();
    EXPECT_EQ(pdf, m_pasta.arquivo("pdf/" + chave(1234, 58) + "-mdfe.pdf"));
    EXPECT_THAT(run("pdfinfo", {pdf}), testing::AllOf(HasSubstr("Pages:           1"), HasSubstr("Manifesto de Doc")));
    EXPECT_THAT(codigosEm(pdf), testing::AllOf(HasSubstr("CODE-128:" + chave(1234, 58).toStdString()),
                                               HasSubstr("QR-Code:" + m.infMDFeSupl.qrCodMDFe.toStdString())));
}

TEST_F(Damdfe, ShowsEveryModeOfTransport)
{
    const std::pair<const char *, std::vector<const char *>> casos[] = {
        {"rodoviario",
         {"000.001.234", "935240000012345   31/05/2024 08:31:05", "ABC-1D23 / SP|XYZ-9876 / SC",
          "87654321|11223344|12345678", "JOSE DA SILVA|MARIA DE SOUZA", "11.222.333/0001-81|123.456.789-09",
          "1.234,50|80,00", "123456789012|210987654321", "A1|A2|A3", "1; 2; 3", "GASOLINA", "152.300,50", "(Kg)",
          "PORTAO 2|TUBOS 3/4\" <FRAGIL>|NAO EMPILHAR", "Consulte em http"}},
        {"aereo", {"AÉREO", "AB1234", "01/06/2024"}},
        {"aquaviario", {"RIO NEGRO", "TERMINAL DOIS", "DEF4G56 (2 - Carreta)", "|MDF-e|"}},
        {"ferroviario", {"K12", "ABC 1001", "55,250 t", "529.982.247-25", "(Ton)", "|NF-e|"}},
        {"antigo", {"|12345678|", "123456789012", "4455", "2-4711"}},
        {"antigoComNotas", {"3-815"}}};
    for (const auto &[nome, partes] : casos) {
        const std::string pagina = impresso(autorizado(exemplo(nome)));
        for (const char *parte : partes) EXPECT_THAT(pagina, HasSubstr(parte)) << nome;
    }
}

TEST_F(Damdfe, GoesOnWithManyDocumentsAndLosesNone)
{
    m_impressor.ExibirMunicipioDescarregamento = true;
    const Document paginas = m_impressor.PreparedReport(&carregar(autorizado(simples(120))));
    ASSERT_GT(paginas.pageCount(), 2);
    std::string tudo;
    for (int i = 0; i < paginas.pageCount(); ++i) {
        EXPECT_THAT(texts(paginas, i), HasSubstr(QString("|%1/%2|").arg(i + 1).arg(paginas.pageCount()).toStdString()));
        tudo += texts(paginas, i);
    }
    for (int i = 1; i <= 120; ++i)
        ASSERT_THAT(tudo, HasSubstr(ChaveAcessoEmGrupos(chave(i, 57)).toStdString() + "|SALVADOR|ABC1D23"));
}

TEST_F(Damdfe, FurtherUnitsStandUnderTheirDocument)
{
    DadosDoDAMDFE dados;
    dados.carregar(exemplo("rodoviario"), m_impressor);
    const FilledTable &t = dados["Documentos"];
    QStringList linhas;
    for (int i = 0; i < 4; ++i)
        for (const char *coluna : {"Tipo", "idUnidTransp", "idUnidCarga"})
            linhas << t.valueAt(i, t.columnIndex(QString(coluna))).toString();
    EXPECT_EQ(linhas.join(u'|'), "CT-e|ABC1D23|MSCU1234567|||P7||XYZ9876||CT-e|ABC1D23|2");
}

TEST_F(Damdfe, MarksWhatThePaperIsWorth)
{
    using Impressor = TBrMDFeDAMDFEFR;
    const struct
    {
        void (*muda)(TMDFe &, Impressor &);
        const char *com, *sem = "CANCELADO";
    } casos[] = {
        {[](TMDFe &, Impressor &) {}, "935240000012345", "SEM "},
        {[](TMDFe &m, Impressor &) { m.Ide.tpAmb = TdfeTipoAmbiente::taHomologacao; }, "SEM VALOR FISCAL"},
        {[](TMDFe &m, Impressor &) { m.procMDFe = {}; }, "SEM AUTORIZAÇÃO"},
        {[](TMDFe &m, Impressor &) { m.procMDFe = {}, m.Ide.tpEmis = TdfeTipoEmissao::teContingencia; }, "168 horas"},
        {[](TMDFe &m, Impressor &p) { m.procMDFe = {}, p.Protocolo = "7788"; }, "|7788|", "SEM "},
        {[](TMDFe &m, Impressor &) { m.procMDFe.cStat = 101; }, "CANCELADO", "ENCERRADO"},
        {[](TMDFe &m, Impressor &) { m.procMDFe.cStat = 301; }, "DENEGADO"},
        {[](TMDFe &, Impressor &p) { p.Cancelada = true; }, "CANCELADO", "ENCERRADO"},
        {[](TMDFe &, Impressor &p) { p.Encerrado = true; }, "ENCERRADO"},
    };
    for (const auto &caso : casos) {
        Impressor impressor;
        TMDFe m = autorizado(simples());
        caso.muda(m, impressor);
        EXPECT_THAT(texts(impressor.PreparedReport(&carregar(m)), 0),
                    testing::AllOf(HasSubstr(caso.com), Not(HasSubstr(caso.sem))));
    }
}

TEST_F(Damdfe, OneOfSeveralDocumentsWritesOnlyItsOwnFile)
{
    TMDFe outro = simples();
    outro.Ide.nMDF = 1235;
    outro = autorizado(outro);
    outro.procMDFe.cStat = 101;
    carregar(outro);
    carregar(autorizado(simples()));
    m_mdfe.Manifestos[0].ImprimirPDF();
    EXPECT_EQ(pdfs(), QStringList{chave(1235, 58) + "-mdfe.pdf"});

    m_mdfe.Manifestos.ImprimirPDF();
    EXPECT_EQ(pdfs().size(), 2);
    const Document paginas = m_impressor.PreparedReport();
    ASSERT_EQ(paginas.pageCount(), 2);
    EXPECT_THAT(texts(paginas, 0), testing::AllOf(HasSubstr("CANCELADO"), HasSubstr("|1/1|")));
    EXPECT_THAT(texts(paginas, 1), Not(HasSubstr("CANCELADO")));

    m_impressor.UsaSeparadorPathPDF = true;
    m_mdfe.Configuracoes.Arquivos.EmissaoPathDFe = true;
    m_mdfe.Configuracoes.Arquivos.setSepararPorMes(true);
    EXPECT_EQ(m_impressor.PathPDF(), m_pasta.arquivo("pdf/202405/"));
}

TEST_F(Damdfe, TheEventSheetShowsTheEventAndItsOwnManifest)
{
    TMDFe outro = simples();
    outro.Ide.nMDF = 9;
    outro.emit_.xNome = "OUTRA EMPRESA";
    carregar(autorizado(outro));
    TInfEventoCollectionItem &encerramento = evento(TdfeTpEvento::teEncerramento);
    encerramento.InfEvento.detEvento.dtEnc = QDate(2024, 6, 2);
    encerramento.InfEvento.detEvento.cMun = 2927408;
    EXPECT_THAT(texts(m_impressor.PreparedReportEvento(), 0),
                testing::AllOf(HasSubstr("ENCERRAMENTO"), HasSubstr("|02/06/2024|"), HasSubstr("2927408"),
                               HasSubstr("05/24"), HasSubstr("não registrado"), Not(HasSubstr("OUTRA EMPRESA"))));

    carregar(autorizado(simples()));
    encerramento.RetInfEvento.cStat = 135;
    encerramento.RetInfEvento.nProt = "935240000099999";
    m_mdfe.ImprimirEventoPDF();
    EXPECT_EQ(pdfs(), QStringList{"110112" + chave(1234, 58) + "01-procEventoMDFe.pdf"});
    EXPECT_THAT(codigosEm(m_impressor.ArquivoPDF()), HasSubstr("CODE-128:" + chave(1234, 58).toStdString()));
    EXPECT_THAT(run("pdftotext", {m_impressor.ArquivoPDF(), "-"}),
                testing::AllOf(HasSubstr("TRANSPORTES EXEMPLO"), HasSubstr("935240000099999"), HasSubstr("PRODUÇÃO")));

    m_mdfe.EventoMDFe.Evento.clear();
    TInfEvento &cancelamento = evento(TdfeTpEvento::teCancelamento).InfEvento;
    cancelamento.tpAmb = TdfeTipoAmbiente::taHomologacao;
    cancelamento.detEvento.xJust = "VIAGEM NAO REALIZADA";
    EXPECT_THAT(texts(m_impressor.PreparedReportEvento(), 0),
                testing::AllOf(HasSubstr("VIAGEM NAO REALIZADA"), HasSubstr("SEM VALOR FISCAL|HOMOLOGAÇÃO")));
}

TEST_F(Damdfe, SaysWhatItLacks)
{
    EXPECT_EQ(erroDe([&] { m_impressor.ImprimirEVENTOPDF(); }), "Evento não foi assinalado.");
    m_impressor.ImprimirDAMDFePDF(); // no document, no file
    EXPECT_TRUE(pdfs().isEmpty());

    m_impressor.FastFileEvento = "mdfe\\Evento.FR3";
    EXPECT_EQ(erroDe([&] { m_impressor.ImprimirEVENTO(); }),
              "Caminho do arquivo de impressão do EVENTO \"mdfe\\Evento.FR3\" inválido.");
    {
        TBrMDFe outro;
        outro.setDAMDFE(&m_impressor);
        EXPECT_TRUE(m_impressor.BrMDFe() == &outro && !m_mdfe.DAMDFE());
    }
    EXPECT_EQ(erroDe([&] { m_impressor.ImprimirDAMDFe(); }), "Propriedade BrMDFe não assinalada.");
    m_impressor.FastFile = " ";
    EXPECT_EQ(erroDe([&] { m_impressor.ImprimirDAMDFe(); }),
              "Caminho do arquivo de impressão do DAMDFe não assinalado.");
}
