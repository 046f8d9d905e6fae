// Nothing that the main window offers is missing, and every report runs with rows and without.
#include "demonstracao.h"

#include "app/forms/ModeloRelatorio.h"
#include "app/principal/Menu.h"
#include "base/clock.h"
#include "escritorio/escritorio.h"
#include "ui/files.h"

#include <QDirIterator>

namespace {

const QStringList doSistemaAntigo = {"TfrmImportaUnix", "TfrmExportaUnix"};

TEST_F(NaDemonstracao, EveryEntryOfTheMenuOpensItsWindow)
{
    Escritorio eu;
    const FileDialog::Script desiste;
    for (const ItemMenu &item : MenuPrincipal()) {
        if (item.janela.isEmpty() || doSistemaAntigo.contains(item.janela)) continue;
        const Tela::Passos olha(item.acao == ItemMenu::Executa ? 0 : 1, [](Tela) {});
        EXPECT_TRUE(item.temTela()) << qPrintable(item.janela);
        EXPECT_NO_THROW(eu.aciona(item.nome, olha));
    }
}

// A floor opens the windows of a higher one by their names, which no compiler checks.
TEST(Fontes, NameOnlyWindowsThatExist)
{
    const QRegularExpression nome("\"(T[Ff]r[A-Za-z_]+)\"");
    for (QDirIterator fonte(inSource("src"), QDir::Files, QDirIterator::Subdirectories); fonte.hasNext();) {
        const QString texto = QString::fromUtf8(contentOf(fonte.next()));
        for (const QRegularExpressionMatch &achado : nome.globalMatch(texto))
            EXPECT_TRUE(FormRegistry::has(achado.captured(1))) << qPrintable(achado.captured(1));
    }
}

// Two types of one name and namespace share their inline functions: the linker keeps those of either, without a word,
// and the other's objects are copied and destroyed as what they are not.
TEST(Fontes, GiveNoTypeTheNameOfAnother)
{
    const QRegularExpression semNome(R"((?ms)^namespace \{$.*?^\} // namespace$)");
    const QRegularExpression tipo(R"((?m)^(?:struct|class) (\w+)\b(?!::)[^;{(]*\{)");
    const QRegularExpression espaco(R"((?m)^namespace (\S+) \{$)");
    QMap<QString, QString> onde;
    for (const char *pasta : {"src", "tests", "bench"}) {
        QDirIterator fonte(inSource(pasta), {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories);
        while (fonte.hasNext()) {
            const QString nome = fonte.next(), texto = QString::fromUtf8(contentOf(nome)).remove(semNome);
            const QString dentroDe = espaco.match(texto).captured(1);
            for (const QRegularExpressionMatch &achado : tipo.globalMatch(texto)) {
                QString &outro = onde[dentroDe + "::" + achado.captured(1)];
                EXPECT_EQ(outro, "") << qPrintable(achado.captured(1) + " in " + nome);
                outro = nome;
            }
        }
    }
}

// Each report dialog over the whole of this year and the last, in each of its layouts and orders.
QStringList relatoriosSemLinhas()
{
    Escritorio eu;
    const FileDialog::Script desiste;
    const QHash<QString, Tela::Valores> necessarios = {{"TfrmRelatComissaoVendedor", {{"edtVendedor", "90010020055"}}},
                                                       {"TfrmRelatMovimentoConta", {{"edtConta", 1}}}};
    QStringList vazios;
    for (const QString &nome : FormRegistry::names()) {
        const auto janela = FormRegistry::create<TfrmModeloRelatorio>(nome);
        if (!janela) continue;
        QList<DateEdit *> datas;
        QList<RadioGroup *> escolhas;
        for (Control *campo : janela->controls()) {
            if (auto *data = dynamic_cast<DateEdit *>(campo); data && data->isEnabled()) datas << data;
            if (auto *escolha = dynamic_cast<RadioGroup *>(campo)) escolhas << escolha;
        }
        Tela(*janela).digita(necessarios.value(nome));
        if (datas.size() >= 2) {
            datas[0]->setDate(Clock::today().addYears(-1));
            datas[1]->setDate(Clock::today());
        }
        const auto imprime = [&] {
            eu.conversa.ouvido = {nome};
            EXPECT_NO_THROW(Tela(*janela).grava());
        };
        eu.impressos.clear();
        imprime();
        if (eu.impressos.empty()) vazios << eu.conversa.ouvido.join(": ");
        for (RadioGroup *escolha : escolhas) {
            const int padrao = escolha->index();
            for (int opcao = 0; opcao < escolha->findChildren<QRadioButton *>().size(); ++opcao) {
                escolha->setIndex(opcao);
                imprime();
            }
            escolha->setIndex(padrao);
        }
    }
    return vazios;
}

TEST_F(NaDemonstracao, EveryReportHasSomethingToShow) { EXPECT_EQ(relatoriosSemLinhas(), QStringList()); }

TEST_F(Programa, NoReportFailsInAnEmptyCompany) { EXPECT_NE(relatoriosSemLinhas(), QStringList()); }

} // namespace
