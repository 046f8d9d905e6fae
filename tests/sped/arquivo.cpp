#include "arquivo.h"

#include "base/ansi.h"
#include "base/paths.h"
#include "folders.h"

#include <QMap>
#include <QTemporaryDir>

#include <gtest/gtest.h>

QStringList gravado(Sped::TBrSPEDFiscal &sped)
{
    const QTemporaryDir pasta;
    Paths::setProgramFolder(pasta.path());
    if (sped.Arquivo.isEmpty()) sped.Arquivo = pasta.filePath("sped.txt");
    sped.SaveFileTXT();
    QStringList linhas = Ansi::decode(contentOf(sped.Arquivo)).split("\r\n");
    EXPECT_EQ(linhas.takeLast(), "") << "the last line ends like the others";
    for (const QString &linha : linhas)
        EXPECT_TRUE(linha.startsWith(u'|') && linha.endsWith(u'|') && !linha.contains(u'\n')) << linha.toStdString();
    return linhas;
}

QStringList linhas(const QStringList &arquivo, const QString &codigo)
{
    QStringList achadas;
    for (const QString &linha : arquivo)
        if (linha.startsWith(u'|' + codigo + u'|')) achadas << linha.mid(5);
    return achadas;
}

namespace {

// Parent and children, for the registers that the tests fill.
const QStringList arvore = {"0001 0002 0005 0015 0100 0150 0190 0200 0300 0400 0450",
                            "0150 0175",
                            "0200 0205 0206 0220 0221",
                            "0300 0305",
                            "C001 C100 C400",
                            "C100 C110 C170 C190 C195",
                            "C110 C111 C113",
                            "C170 C173",
                            "C400 C405",
                            "C405 C460",
                            "C460 C465 C470",
                            "C195 C197",
                            "D001 D100 D500",
                            "D100 D110 D130 D190",
                            "D110 D120",
                            "D500 D510",
                            "E001 E100 E200",
                            "E100 E110",
                            "E110 E111 E116",
                            "E111 E112 E113",
                            "E200 E210",
                            "G001 G110",
                            "G110 G125",
                            "G125 G126 G130",
                            "G130 G140",
                            "H001 H005",
                            "H005 H010",
                            "H010 H020",
                            "K001 K010 K100",
                            "K100 K200 K230",
                            "K230 K235",
                            "1001 1010 1400 1900",
                            "1900 1910",
                            "1910 1920",
                            "1920 1921",
                            "1921 1923"};

QMap<QString, QString> pais()
{
    QMap<QString, QString> pais;
    for (const QString &familia : arvore) {
        const QStringList nomes = familia.split(u' ');
        for (const QString &filho : nomes.mid(1)) pais[filho] = nomes[0];
    }
    return pais;
}

} // namespace

void confereArquivo(const QStringList &arquivo)
{
    static const QMap<QString, QString> paiDe = pais();
    QMap<QString, int> registros, blocos;
    QStringList caminho, blocosVistos;

    for (const QString &linha : arquivo) {
        const QString codigo = linha.mid(1, 4), bloco = codigo.left(1), valor = linha.section(u'|', 2, 2);
        ++registros[codigo];
        ++blocos[bloco];
        if (blocosVistos.isEmpty() || blocosVistos.last() != bloco) blocosVistos << bloco;

        if (codigo.endsWith("001")) {
            EXPECT_EQ(blocos[bloco], bloco == "0" ? 2 : 1) << "opens its block: " << linha.toStdString();
            caminho = {codigo};
        } else if (codigo.endsWith("990") || codigo == "9999") {
            if (codigo != "9999") EXPECT_EQ(valor.toInt(), blocos[bloco] + (bloco == "9")) << linha.toStdString();
            const bool vazio = linhas(arquivo, bloco + "001").value(0) == "|1|";
            if (bloco != "0" && bloco != "9") EXPECT_EQ(vazio, blocos[bloco] == 2) << linha.toStdString();
        } else if (codigo != "0000" && codigo != "9900") {
            const auto pai = caminho.indexOf(paiDe.value(codigo));
            ASSERT_GE(pai, 0) << "has no parent above: " << linha.toStdString();
            if (pai + 1 < caminho.size()) EXPECT_LE(caminho[pai + 1], codigo) << "stands behind a later register";
            caminho = caminho.mid(0, pai + 1) << codigo;
        }
    }

    QStringList totais;
    for (const QString &bloco : blocosVistos)
        for (auto r = registros.lowerBound(bloco); r != registros.end() && r.key().startsWith(bloco); ++r)
            totais << QStringLiteral("|%1|%2|").arg(r.key()).arg(r.value());
    EXPECT_EQ(linhas(arquivo, "9900"), totais);

    for (const char *novo : {"B", "G", "K"}) blocosVistos.removeOne(novo); // old files lack them
    EXPECT_EQ(blocosVistos.join(""), "0CDEH19");
    EXPECT_EQ(arquivo.last(), QStringLiteral("|9999|%1|").arg(arquivo.size()));
}
