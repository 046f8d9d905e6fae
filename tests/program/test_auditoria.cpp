// After varied work in the made-up carrier everything that names a bill must agree. To try many days that nobody has seen:
// AUDITORIA=250 build/tests/program/test_program --gtest_filter='*Auditoria*'
#include "demonstracao.h"

#include "base/clock.h"
#include "escritorio/auditor.h"
#include "escritorio/variado.h"
#include "sefaz/lembranca.h"
#include "ui/files.h"

namespace {

struct Auditoria : NaDemonstracao, testing::WithParamInterface<quint32>
{
    static std::vector<quint32> sementes()
    {
        std::vector<quint32> novas(qEnvironmentVariableIntValue("AUDITORIA"));
        std::ranges::generate(novas, [] { return QRandomGenerator::global()->generate(); });
        return novas.empty() ? std::vector<quint32>{1, 2, 3} : novas;
    }
    // The first branch's tax file of this month.
    static QString sped(Escritorio &escritorio, QDate hoje)
    {
        escritorio.trabalhaNa(1);
        FileDialog::Script escolhe;
        escolhe.answer(Paths::real("sped.txt"));
        escritorio.abre("Faturamento.SpedFiscal", [hoje](Tela tela) {
            const QString mes = QLocale(QLocale::Portuguese).standaloneMonthName(hoje.month()).toUpper();
            tela.digita({{"cbxMesReferencia", mes}, {"cbxAnoReferencia", QString::number(hoje.year())}}).grava();
        });
        QFile arquivo(Paths::real("sped.txt"));
        return arquivo.open(QIODevice::ReadOnly) ? QString::fromLatin1(arquivo.readAll()) : QString();
    }
};
INSTANTIATE_TEST_SUITE_P(Sementes, Auditoria, testing::ValuesIn(Auditoria::sementes()));

TEST_P(Auditoria, AfterWorkOfEveryKindAllTellTheSame)
{
    Sefaz sefaz;
    banco.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
    lembraInstalacao(sefaz, banco.connection);
    Variado escritorio(GetParam());
    const QStringList recusas = escritorio.trabalha(40);
    const QDate hoje = Clock::today(), inicio(hoje.year(), hoje.month(), 1);
    for (const auto &[regra, casos] : Audita(banco.connection, sefaz)
                                          + AuditaSped(banco.connection, sped(escritorio, hoje), inicio, hoje))
        EXPECT_TRUE(casos.isEmpty()) << qPrintable(regra) << ": " << qPrintable(casos.join(", "));
    // What the authority would refuse, the clerk has heard at the window, in words that tell him what to do.
    for (const QString &recusa : recusas)
        for (const char *deles : {"Rejeicao", "TAG:", "http://", "element"})
            EXPECT_FALSE(recusa.contains(deles)) << qPrintable(recusa);
    if (HasFailure()) std::cout << qPrintable(recusas.join(u'\n')) << '\n';
}

} // namespace
