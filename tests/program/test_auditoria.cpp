// After varied work in the made-up carrier everything that names a bill must agree. To try many days that nobody saw:
// AUDITORIA=250 build/tests/program/test_program --gtest_filter='*Auditoria*'
// It also prints what the program refused: would a clerk know what to do? With TAREFAS=500 each office works for
// months. AUDITORIA=3499211612, does that seed's work again, on the same day: the carrier's months end with today. In
// the offices of even seeds nothing coincides (escritorio/desigual.cpp).
#include "demonstracao.h"

#include "base/clock.h"
#include "escritorio/auditor.h"
#include "escritorio/variado.h"
#include "report/lines.h"
#include "sefaz/lembranca.h"
#include "ui/files.h"

namespace {

struct Auditoria : NaDemonstracao, testing::WithParamInterface<quint32>
{
    static std::vector<quint32> sementes()
    {
        const QString pedidas = qEnvironmentVariable("AUDITORIA", "1,2,3");
        std::vector<quint32> todas(pedidas.toInt()); // none, if these are seeds
        std::ranges::generate(todas, [] { return QRandomGenerator::global()->generate(); });
        if (todas.empty())
            for (const QString &uma : pedidas.split(u',', Qt::SkipEmptyParts)) todas.push_back(uma.toUInt());
        return todas;
    }
    static QString imprime(Escritorio &escritorio, const char *entrada, const Tela::Valores &valores)
    {
        escritorio.abre(entrada, [&](Tela tela) { tela.digita(valores).grava(); });
        return escritorio.impressos.empty() ? QString() // an account without movements
                                            : linesOf(escritorio.impressos[0], 30).simplified();
    }
    // What the working branch declares of the month that ends on this day.
    static DeclaracaoDoMes declara(Escritorio &escritorio, QDate fim)
    {
        const QDate inicio(fim.year(), fim.month(), 1);
        const auto arquivo = [&](const char *entrada) {
            const QString nome = Paths::real("declarado.txt");
            QFile::remove(nome);
            FileDialog::Script escolhe;
            escolhe.answer(nome);
            escritorio.abre(entrada, [fim](Tela tela) {
                const QString mes = QLocale(QLocale::Portuguese).standaloneMonthName(fim.month()).toUpper();
                tela.digita({{"cbxMesReferencia", mes}, {"cbxAnoReferencia", QString::number(fim.year())}}).grava();
            });
            return Ansi::decode(contentOf(nome));
        };
        const auto livro = [&](const char *entrada) {
            return imprime(escritorio, entrada, {{"edtDataInicio", inicio}, {"edtDataFim", fim}});
        };
        escritorio.abre("Faturamento.ExportarParaContabilidade", [&](Tela tela) {
            const QString pasta = Paths::programFolder();
            tela.digita({{"edtDataInicio", inicio}, {"edtDataFim", fim}, {"edtPasta", pasta}}).grava();
        });
        return {Dados->qrFilial.integer("COD_FILIAL"),
                inicio,
                fim,
                arquivo("Faturamento.SpedFiscal"),
                arquivo("Faturamento.GeraSintegra"),
                livro("Faturamento.LivrosDeRegistros.DeSaida"),
                livro("Faturamento.LivrosDeRegistros.Apuracao"),
                livro("Faturamento.LivrosDeRegistros.DeEntrada"),
                Ansi::decode(contentOf(Paths::real("1.txt")))};
    }
    // What the working branch tells the insurer, once the numbers that no bill has are voided.
    static QString averba(Escritorio &escritorio, QDate desde)
    {
        const QString nome = Paths::real("averbados.txt");
        QFile::remove(nome);
        FileDialog::Script escolhe;
        escolhe.answer(nome);
        for (int vezes = 20; vezes > 0 && !QFile::exists(nome); --vezes) { // it names ten at a time
            escritorio.abre("Transporte.ExportarCTRCs.ParaSeguradora", [desde](Tela tela) {
                tela.digita({{"edtDataIni", desde}, {"edtDataFim", Clock::today()}}).grava();
            });
            const QString faltam = escritorio.conversa.ouvido.join(u'\n').section("Faltam: ", 1).section(u'\r', 0, 0);
            for (const QString &numero : faltam.split(", ", Qt::SkipEmptyParts))
                escritorio.inutiliza(numero.toLongLong());
        }
        return Ansi::decode(contentOf(nome));
    }
    // What the working branch hands its accountant.
    static QList<Achado> arquiva(Escritorio &escritorio, Connection &banco)
    {
        const QString nome = Paths::real("contador");
        for (const char *tipo : {".zip", ".csv"}) QFile::remove(nome + tipo);
        FileDialog::Script escolhe;
        escolhe.answer(nome + ".zip");
        const qint64 filial = Dados->qrFilial.integer("COD_FILIAL");
        escritorio.abre("Transporte.ExportarCTRCs.ParaArquivoCompactado", [filial](Tela tela) {
            tela.digita({{"edtFilial", filial},
                         {"edtDataIni", Clock::today().addYears(-1)},
                         {"edtDataFim", Clock::today().addDays(1)},
                         {"chkPDF", "F"}})
                .grava();
        });
        return AuditaArquivo(banco, filial, contentOf(nome + ".zip"), QString::fromUtf8(contentOf(nome + ".csv")));
    }
    static ContasDoPeriodo contas(Escritorio &escritorio, QDate inicio, QDate fim)
    {
        const auto relatorio = [&](const char *entrada, Tela::Valores valores, const char *grupo, const char *tipo) {
            return imprime(escritorio, entrada, valores << std::pair<QString, QVariant>{grupo, tipo});
        };
        const auto duplicatas = [&](const Tela::Valores &valores, const char *tipo) {
            return relatorio("Relatorios.Faturamento.FiltroDuplicatas", valores, "rdgTipo", tipo);
        };
        const auto comissao = [&](const char *tipo) {
            return relatorio("Relatorios.Vendas.Comissao",
                             {{"edtVendedor", "90010020055"}, {"edtDataInicio", inicio}, {"edtDataFim", fim}},
                             "rdgTipo", tipo);
        };
        const auto caixa = [&](const char *tipo) {
            return relatorio("Relatorios.Financeiro.MovimentoDeContas",
                             {{"edtDataInicio", inicio}, {"edtDataFim", fim}, {"edtConta", escritorio.movimento}},
                             "rdgRelatorio", tipo);
        };
        const auto contas = [&](const char *tipo) {
            return relatorio("Relatorios.Financeiro.ContasAPagarReceber.FiltroAvancado", {}, "rdgRelatorio", tipo);
        };
        const Tela::Valores abertas{{"cbxPagas", "Não Pagas"}},
            recebidas{{"edtPagamentoInicio", inicio}, {"edtPagamentoFim", fim}};
        return {inicio,
                fim,
                escritorio.movimento,
                duplicatas(abertas, "Simples"),
                duplicatas(abertas, "Cliente com Duplicatas"),
                duplicatas(recebidas, "Simples"),
                duplicatas(recebidas, "Cliente com Duplicatas"),
                comissao("Simples"),
                comissao("Detalhado"),
                caixa("Fluxo de Caixa"),
                caixa("Listagem"),
                contas("Listagem"),
                contas("Por Fornecedor"),
                imprime(escritorio, "Relatorios.RPA", {{"edtReferenciaInicio", inicio}, {"edtReferenciaFim", fim}}),
                imprime(escritorio, "Relatorios.Minutas.Filtro", {{"edtDataInicio", inicio}, {"edtDataFim", fim}})};
    }
};
INSTANTIATE_TEST_SUITE_P(Sementes, Auditoria, testing::ValuesIn(Auditoria::sementes()));

TEST_P(Auditoria, AfterWorkOfEveryKindAllTellTheSame)
{
    Sefaz sefaz;
    banco.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
    lembraInstalacao(sefaz, banco.connection);
    if (GetParam() % 3 == 0) // one of twenty answers doesn't arrive
        sefaz.aoResponder = [&sefaz, sorte = QRandomGenerator(GetParam())](const QString &, QString &) mutable {
            sefaz.falha["*"] = sorte.bounded(20) ? Sefaz::Nenhuma : Sefaz::Perdida;
        };
    const QDate inicio(Clock::today().year(), Clock::today().month(), 1);
    Variado escritorio(GetParam(), GetParam() % 2 == 0);
    const QStringList recusas = escritorio.trabalha(qEnvironmentVariable("TAREFAS", "60").toInt());
    sefaz.normalizar();
    escritorio.pergunta();
    QList<Achado> achados = Audita(banco.connection, sefaz) + AuditaListas(banco.connection, sefaz);
    for (const qint64 filial : {1, 2}) {
        escritorio.trabalhaNa(filial);
        achados << AuditaImposto(banco.connection, sefaz, filial, inicio.addMonths(-3), Clock::today())
                << AuditaSeguro(banco.connection, sefaz, filial, averba(escritorio, inicio.addMonths(-3)))
                << arquiva(escritorio, banco.connection);
        for (QDate fim = Clock::today(); fim >= inicio; fim = fim.addDays(-fim.day())) // each month's last day
            achados << AuditaMes(banco.connection, declara(escritorio, fim));
    }
    for (const int meses : {1, 6}) {
        const QDate desde = Clock::today().addMonths(-meses), fim = Clock::today();
        achados << AuditaContas(banco.connection, contas(escritorio, desde, fim))
                << AuditaResumos([&](const char *entrada, const Tela::Valores &escolha) {
                       return imprime(escritorio, entrada,
                                      Tela::Valores{{"edtDataInicio", desde}, {"edtDataFim", fim}} + escolha);
                   });
    }
    for (const auto &[regra, casos] : achados)
        EXPECT_TRUE(casos.isEmpty()) << qPrintable(regra) << ": " << qPrintable(casos.join(", "));
    for (const QString &recusa : recusas)
        for (const char *deles : {"SQL error", "TAG:", "http://", "element"}) // which tell no clerk what to do
            EXPECT_FALSE(recusa.contains(deles)) << qPrintable(recusa);
    if (HasFailure() || qEnvironmentVariableIsSet("AUDITORIA")) std::cout << qPrintable(recusas.join(u'\n')) << '\n';
}

} // namespace
