#include "base/ansi.h"
#include "fiscal/Apuracao.h"
#include "mes.h"

#include <QDir>

#include <numeric>
#include <random>

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::IsEmpty;

namespace {

MATCHER_P(Mede, largura, "") { return arg.size() == largura; }

} // namespace

class Arquivos : public Fiscal
{
public:
    QString pendencias;

    QStringList le(const QString &nome)
    {
        QStringList linhas = Ansi::decode(contentOf(banco.folder() + nome)).split("\r\n");
        EXPECT_EQ(linhas.takeLast(), "");
        return linhas;
    }
    QStringList gera(TfrmTelaComum &tela)
    {
        FileDialog::Script escolhe;
        escolhe.answer(banco.folder() + "mes.txt");
        disse.clear();
        if (QFile::exists(banco.folder() + "mes.txt")) disse.answer(Message::Answer::Yes); // replace it
        tela.BtGravar.click();
        pendencias = parte<Memo>(tela, "memoError").text();
        return le("mes.txt");
    }
    QStringList gera(const char *tela) { return gera(*dialogo(tela)); }
    static QStringList de(QStringList linhas, const QString &inicio)
    {
        linhas.removeIf([&](const QString &linha) { return !linha.startsWith(inicio); });
        return linhas;
    }
};

TEST_F(Arquivos, SpedDeclaresEachKindOfDocument)
{
    novembro();
    banco.execute("update ITENS_NF_ENTRADA set DESCONTO = 3"); // it is off their totals already
    banco.execute("update NF_ENTRADA set VALOR_DESCONTO = 5, VALOR_TOTAL_NF = 45 where NUMERO_NOTA = '78'");
    const QStringList sped = gera("TfrmSPEDFiscal");
    EXPECT_THAT(disse.texts(), ElementsAre("Arquivo gerado com sucesso")) << pendencias.toStdString();
    const auto cte = [](int numero) { return chave("90710001000112", 57, numero); };
    for (const QString &linha : QStringList{
             "|0000|020|0|01112026|30112026|AÇÃO & CIA TRANSPORTES RODOVIARIOS DE "
             "CARGAS|90710001000112||SP|244001013116|3509502|||B|1|",
             "|0005|MATRIZ|13054000|RUA DOS IPÊS|1200||CENTRO|1933330100|||",
             "|0150|5299822472501|JOSÉ Ø|1058||52998224725||3550308||RUA B||||",
             "|0150|999991|POSTO BOA VIAGEM|1058|11444777000161|||3550308||RUA A||||",
             "|0200|SPDIPAM23|FRETE|||UN|00|||30||12,00||",
             "|C100|0|1|999991|55|00|001|77|" + chave(posto, 55, 77)
                 + "|12112026|12112026|310,00|0|0,00|0,00|310,00|9|0,00|0,00|0,00|0,00|0,00|0,00|0,00|0,00|||||",
             "|C190|040|1556|0,00|310,00|0,00|0,00|0,00|0,00|0,00|0,00||",
             "|D100|0|1|999992|08|00|||900||12112026|12112026|||200,00|0,00|9|200,00|0,00|0,00|0,00|||||",
             "|D100|1|0|4599741800015301|57|00|001||100|" + cte(100)
                 + "|05112026|05112026|0||500,00|0,00|0|500,00|500,00|60,00|0,00||111|3509502|3106200|",
             "|D100|1|0||57|02|001||101|" + cte(101) + "||||||||||||||||",
             "|D100|1|0|4599741800015301|57|00|001||102|" + cte(102)
                 + "|05112026|05112026|1||110,11|0,00|9|110,11|110,11|13,21|0,00||111|3509502|3106200|",
             "|D100|1|0|5299822472501|08|00|U||103||05112026|05112026|1||500,00|0,00|1|500,00|500,00|60,00|0,00||111|"
             "3106200|3106200|",
             "|E110|277,21|0,00|0,00|0,00|0,00|0,00|170,64|0,00|0,00|106,57|0,00|106,57|0,00|0,00|",
             "|E111|SP020709|OUTROS CRÉDITOS|26,64|",
             "|E116|000|106,57|10122026|046-2|10|0|IMPOSTO A RECOLHER||112026|"})
        EXPECT_THAT(de(sped, linha.left(6)), Contains(linha));
    EXPECT_THAT(de(sped, "|0150|701|"), ElementsAre(Contem("639||||9999999|")));
    EXPECT_THAT(de(sped, "|C100|"), Contains(Contem("|01|00||78|"))) << "without a key it is no NF-e";
    EXPECT_THAT(de(sped, "|C170|"), ElementsAre(Contem("|2,50000|LT|103,33|0,00|"), Contem("|50,00000|LT|206,67|0,00|"),
                                                Contem("|LT|50,00|5,00|")));
    EXPECT_THAT(de(sped, "|D130|"), ElementsAre(Contem("|ABC1234|500,00|")));
    EXPECT_THAT(de(sped, "|1400|"), ElementsAre("|1400|SPDIPAM23|3509502|217,21|", "|1400|SPDIPAM23|3550308|1,10|"));

    banco.execute("update FILIAL set COD_UF = 31"); // Minas has a code of its own for what is to be paid
    dados.qrFilial.reopen();
    EXPECT_THAT(de(gera("TfrmSPEDFiscal"), "|E116|"), ElementsAre(Contem("|1206|")));
}

TEST_F(Arquivos, SpedDeclaresWhatWasBoughtFromAPrivatePersonAsTheCarriersOwnNfe)
{
    novembro();
    banco.execute("update NF_ENTRADA set CHAVE_FISCAL = :chave where NUMERO_NOTA = '77'",
                  {{"chave", chave("90710001000112", 55, 77)}});
    const QStringList sped = gera("TfrmSPEDFiscal");
    EXPECT_THAT(de(sped, "|C100|"), ElementsAre(Contem("|C100|0|0|999991|55|00|001|77|"), Contem("|C100|0|1|")));
    EXPECT_THAT(de(sped, "|C170|"), ElementsAre(Contem("|LT|50,00|"))) << "of the other one";
}

TEST_F(Arquivos, SpedSaysWhatIsMissingAndKeepsNothingOfTheRunBefore)
{
    novembro();
    auto tela = dialogo("TfrmSPEDFiscal");
    {
        FileDialog::Script desiste;
        tela->BtGravar.click();
        EXPECT_THAT(desiste.starts, ElementsAre("SPED_FISCAL_MATRIZ_NOVEMBRO_2026.TXT"));
        EXPECT_THAT(disse.texts(), IsEmpty());
    }
    banco.execute("update CONTABILIDADE set DATA_FIM = '2026-01-31'");
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE_IBGE = null, ENDERECO_ENTREGA_LOGRADOURO = null "
                  "where TIPO_CADASTRO = 'J'");
    banco.execute("update NF_ENTRADA set MODELO = '06' where NUMERO_NOTA = '900'");
    banco.execute("update REGIME_TRIBUTACAO set PORCENTAGEM_DESCONTO = 2");
    QStringList sped = gera(*tela);
    for (const char *falta : {"(0-0100) CONTADOR", "(0-0150) O endereço do participante", "45997418000153",
                              "Ficaram fora do arquivo as notas de entrada: 900"})
        EXPECT_THAT(pendencias, Contem(falta));
    EXPECT_THAT(de(sped, "|0150|999992"), IsEmpty());
    EXPECT_THAT(de(sped, "|E110|"), ElementsAre(Contem("|410,42|0,00|0,00|0,00|0,00|0,00|133,21|0,00|")))
        << "no negative balance";

    parte<CheckBox>(*tela, "cbxRetificadora").setChecked(true);
    parte<ComboBox>(*tela, "cbxAnoReferencia").setText("2024");
    sped = gera(*tela);
    EXPECT_EQ(sped.size(), 59);
    EXPECT_THAT(sped[0], Contem("|0000|018|0|")) << "another month's first file";
    EXPECT_THAT(pendencias, Not(Contem("TECELAGEM")));

    banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = null");
    parte<ComboBox>(*tela, "cbxAnoReferencia").setText("2026");
    EXPECT_EQ(gera(*tela), sped);
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("O regime de tributação não foi definido")));
}

TEST_F(Arquivos, AnAccountantWithoutAFirmIsNamedByHisCpf)
{
    ctrc(100);
    banco.execute("update CONTABILIDADE set CNPJ = CPF, CPF = null");
    EXPECT_THAT(de(gera("TfrmSPEDFiscal"), "|0100|"), ElementsAre(Contem("|ANA|52998224725|1SP123456||13054000|")));
    EXPECT_EQ(pendencias, "");
}

TEST_F(Arquivos, SpedNamesWhatTheAuthorityWillRefuseOrHasOtherwise)
{
    novembro();
    const struct
    {
        const char *mudanca, *diz;
    } casos[] = {{"NF_ENTRADA set CHAVE_FISCAL = null where NUMERO_NOTA = '77'", "(C-C100) Nota: 77"},
                 {"FILIAL set ENDERECO_CIDADE_IBGE = null", "(0-0000)"},
                 {"CTRC set PROTOCOLO_CANCELAMENTO = '1' where CODIGO in (100, 101)", "ou cancelado só nela: 100"}};
    for (const auto &caso : casos) {
        banco.execute(QString("update ") + caso.mudanca);
        gera("TfrmSPEDFiscal");
        EXPECT_THAT(pendencias, Contem(caso.diz));
    }
    EXPECT_THAT(pendencias, Not(Contem("101")));
}

TEST_F(Arquivos, APartyIsAsTheBillHasHim)
{
    ctrc(100);
    banco.execute("insert into CTRC_DADOS_IMPRESSOS (COD_CTRC, COD_FILIAL_CTRC, COD_REMETENTE, REMETENTE_CNPJ, "
                  "REMETENTE_NOME, REMETENTE_INSCR_ESTADUAL, REMETENTE_UF, REMETENTE_COD_MUNICIPIO) "
                  "values (100, 1, '4599741800015301', '45997418000153', 'TECELAGEM', '9050020239', 'PR', '4106902')");
    banco.execute("update CLIENTE set RAZAOSOCIAL = 'TECELAGEM SUL', INSCRICAO = '251040852', "
                  "ENDERECO_ENTREGA_COD_UF = 42, ENDERECO_ENTREGA_CIDADE_IBGE = '4209102' where TIPO_CADASTRO = 'J'");
    EXPECT_THAT(de(gera("TfrmGeraSintegra"), "7"), Each(Contem("459974180001539050020239    20261105PR57")));
    EXPECT_THAT(de(gera("TfrmSPEDFiscal"), "|0150|"),
                ElementsAre(Contem("|TECELAGEM|1058|45997418000153||9050020239|4106902|")));

    banco.execute("update CTRC set COD_PAGADOR = '701'"); // the receiver
    const QStringList sped = gera("TfrmSPEDFiscal");
    EXPECT_THAT(de(sped, "|0150|"), ElementsAre(Contem("|HILADOS SA|")));
    EXPECT_THAT(de(sped, "|D100|"), ElementsAre(AllOf(Contem("|701|57|"), Contem("|0,00|2|500,00|"))));
}

TEST_F(Arquivos, AnAnnulledBillOwesNoTaxInWhateverMonth)
{
    // 500,00 with 60,00 of tax, of which the regime leaves 48,00: annulled, and issued again.
    const struct
    {
        const char *anulacao, *doInicio;
        QStringList devido; // by month
    } casos[] = {{"COD_CFOP = 6206", "2026-11-05", {"48,00", "0,00"}},
                 {"COD_CFOP = 2206", "2026-11-05", {"48,00", "0,00"}},
                 {"COD_CFOP = 6206", "2026-10-05", {"48,00", "0,00", "0,00"}}};
    for (const auto &[anulacao, doInicio, devido] : casos) {
        banco.execute("delete from CTRC");
        ctrc(100, QStringLiteral("DATA_EMISSAO = '%1'").arg(doInicio));
        ctrc(101, QStringLiteral("TIPO_CTRC = 'ANULAÇÃO', ANULAR_COD = 100, %1").arg(anulacao));
        if (devido.size() == 2) ctrc(102, "TIPO_CTRC = 'SUBSTITUIÇÃO', ANULAR_COD = 100");
        QStringList recolher;
        for (QDate mes = QDate::fromString(doInicio, Qt::ISODate); mes < QDate(2027, 1, 1); mes = mes.addMonths(1)) {
            const Apuracao apuracao = RealizaCalculos(Periodo::Mes(mes.year(), mes.month())).value();
            recolher << apuracao.Recolher().toText();
        }
        EXPECT_EQ(recolher, devido) << anulacao;
        gera("TfrmSPEDFiscal");
        EXPECT_EQ(pendencias, "");
    }
}

TEST_F(Arquivos, TheTaxOfAReplacedBillIsTakenFromTheTownThatHadIt)
{
    ctrc(100);
    ctrc(101, "TIPO_CTRC = 'SUBSTITUIÇÃO', ANULAR_COD = 100, COD_IBGE_CIDADE_COLETA = '3550308'");
    EXPECT_THAT(de(gera("TfrmSPEDFiscal"), "|1400|"), ElementsAre("|1400|SPDIPAM23|3550308|60,00|"));
}

TEST_F(Arquivos, AClosedMonthMadeAgainIsAsItWas)
{
    ctrc(100);
    ctrc(101, "COD_IBGE_CIDADE_COLETA = '3550308'");
    const auto figuras = [this] {
        QStringList sped = gera("TfrmSPEDFiscal");
        sped.removeIf([](const QString &linha) { return linha.startsWith("|E116|"); }); // has the day it was made
        return sped;
    };
    const QStringList antes = figuras();
    ctrc(102, "DATA_EMISSAO = '2026-12-03', TIPO_CTRC = 'ANULAÇÃO', ANULAR_COD = 100");
    ctrc(103, "DATA_EMISSAO = '2026-12-03', TIPO_CTRC = 'SUBSTITUIÇÃO', ANULAR_COD = 100, VALOR_ICMS = 70");
    banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = 1, REGIME_DESDE = '2026-12-01'"); // SIMPLES NACIONAL
    EXPECT_EQ(figuras(), antes);

    const Clock::Fixed janeiro({2027, 1, 9});
    const QStringList dezembro = gera("TfrmSPEDFiscal");
    EXPECT_THAT(de(dezembro, "|1400|"), ElementsAre("|1400|SPDIPAM23|3509502|10,00|"))
        << "what was replaced is deducted";
    EXPECT_THAT(de(dezembro, "|D190|"), Each(Contem("|D190|090|")));
}

// Whatever is annulled and replaced in whatever month.
TEST_F(Arquivos, AYearOwesTheTaxOfTheBillsThatStand)
{
    std::mt19937 sorteio(7);
    const auto um = [&](std::initializer_list<int> destes) { return destes.begin()[sorteio() % destes.size()]; };
    QMap<int, int> valem; // their tax
    for (int numero = 1; numero <= 120; ++numero) {
        const int antes = numero - um({1, 2, 9}), anulado = valem.contains(antes) && um({0, 1}) ? antes : 0;
        const bool substitui = um({0, 1}), cobra = !anulado || substitui, peloSubstituto = cobra && um({0, 0, 0, 1});
        const bool deOutroEstado = cobra && !peloSubstituto && um({0, 0, 0, 1});
        const int icms = cobra ? um({0, 30, 60, 500})
                               : valor("select cast(VALOR_ICMS as integer) from CTRC "
                                       "where CODIGO = "
                                       + QString::number(anulado))
                                     .toInt();
        ctrc(numero,
             QStringLiteral("DATA_EMISSAO = '%1', VALOR_ICMS = %2, COD_CFOP = %3, TIPO_CTRC = '%4', ANULAR_COD = %5")
                 .arg(QDate(2026, 1, 1).addDays(3 * numero).toString(Qt::ISODate))
                 .arg(icms)
                 .arg(!cobra           ? 6206
                      : peloSubstituto ? um({5360, 6360})
                      : deOutroEstado  ? 6932
                                       : 6353)
                 .arg(!anulado    ? "NORMAL"
                      : substitui ? "SUBSTITUIÇÃO"
                                  : "ANULAÇÃO")
                 .arg(anulado));
        valem.remove(anulado);
        if (cobra) valem[numero] = peloSubstituto || deOutroEstado ? 0 : icms;
    }
    Money devido;
    for (int mes = 1; mes <= 12; ++mes) devido += RealizaCalculos(Periodo::Mes(2026, mes))->SaldoDevedor();
    const int imposto = std::accumulate(valem.begin(), valem.end(), 0);
    EXPECT_EQ(devido, Money(imposto) - Money::proportion(imposto, 1, 5, 2)) << "less the presumed credit of 20 %";
}

TEST_F(Arquivos, TheTaxOfALoadFromAnotherStateIsOwedThere)
{
    ctrc(100);
    ctrc(101, "COD_CFOP = 6932, COD_IBGE_CIDADE_COLETA = '4106902'");
    const QStringList sped = gera("TfrmSPEDFiscal");
    EXPECT_THAT(de(sped, "|D190|"), ElementsAre(Contem("|000|6353|12,00|"), Contem("|090|6932|12,00|")));
    EXPECT_THAT(de(sped, "|E110|"), ElementsAre(Contem("|120,00|0,00|0,00|0,00|0,00|0,00|72,00|0,00|0,00|48,00|")));
    ctrc(102, "COD_CFOP = 6932, TIPO_CTRC = 'ANULAÇÃO', ANULAR_COD = 101");
    EXPECT_EQ(RealizaCalculos(Periodo::Mes(2026, 11))->Recolher(), 48);
}

TEST_F(Arquivos, AFreightOfNothingDeclaresNoRate)
{
    ctrc(100, "VALOR_TOTAL = 0, BASE_CALCULO = 0, VALOR_ICMS = 0");
    EXPECT_THAT(de(gera("TfrmSPEDFiscal"), "|D190|"), ElementsAre(Contem("|040|6353|0,00|0,00|0,00|0,00|")));
}

TEST_F(Arquivos, ADocumentIsDeclaredAsWhatItIs)
{
    novembro();
    const struct
    {
        const char *modelo;
        int tipo;
        const char *registro, *diz;
    } casos[] = {{"57", 2, "|D100|0|1|999992|57|00|", ""},
                 {"7", 1, "|D100|0|1|999992|07|00|", ""},
                 {"21", 1, "", "Ficaram fora do arquivo as notas de entrada: 900"},
                 {"65", 2, "", ""},
                 {"99", 1, "", ""},
                 {"NFSE", 1, "", ""},
                 {"NF", 3, "|C100|0|1|999992|1B|00|", ""}};
    for (const auto &[modelo, tipo, registro, diz] : casos) {
        banco.execute("update NF_ENTRADA set MODELO = :modelo, COD_TIPO_DOCUMENTO = :tipo where NUMERO_NOTA = '900'",
                      {{"modelo", modelo}, {"tipo", tipo}});
        const QStringList sped = gera("TfrmSPEDFiscal");
        const QStringList escritos = de(sped, "|C100|0|1|999992") + de(sped, "|D100|0|1|999992");
        EXPECT_EQ(escritos.join(u' ').left(int(strlen(registro))), registro) << modelo;
        EXPECT_THAT(pendencias, Contem(diz));
        EXPECT_EQ(de(gera("TfrmGeraSintegra"), "7011222333000181").size(), QString(registro).startsWith("|D100"))
            << "whatever type was chosen for " << modelo;
    }
}

TEST_F(Arquivos, ABillIsDeclaredAsTheKindThatItsCteSays)
{
    ctrc(100, "TIPO_CTRC = 'NORMAL', CHAVE_ACESSO_CTE_COMPLEMENTADO = '35'"); // begun as a complement
    ctrc(101, "TIPO_CTRC = 'COMPLEMENTO', CHAVE_ACESSO_CTE_COMPLEMENTADO = '35'");
    EXPECT_THAT(de(gera("TfrmSPEDFiscal"), "|D100|1|"),
                ElementsAre(Contem("|05112026|0||500,00"), Contem("|05112026|1||500,00")));
}

TEST_F(Arquivos, ADeniedNumberIsNotDeclared)
{
    novembro();
    ctrc(109, "RECUSA_SEFAZ = 'D', PROTOCOLO_TRANSMISSAO = null"); // on an invoice, and so not marked yet
    const QStringList ctes = de(gera("TfrmSPEDFiscal"), "|D100|1|");
    EXPECT_FALSE(ctes.isEmpty());
    EXPECT_THAT(ctes, Each(Not(Contem("|109|"))));
    EXPECT_THAT(pendencias, Contem("ou cancelado só nela: 109"));
}

TEST_F(Arquivos, WhatComesLateIsInTheMonthThatTookItIn)
{
    novembro();
    banco.execute("update NF_ENTRADA set DATA_EMISSAO = '2026-10-30'");
    const QStringList recebido = de(gera("TfrmGeraSintegra"), "7011222333000181");
    EXPECT_THAT(recebido, ElementsAre(Contem("20261112MG08")));

    banco.execute("update NF_ENTRADA set DATA_LANCAMENTO = '2026-11-03' where NUMERO_NOTA = '77'");
    auto contabil = dialogo("TfrmExportaContabilidade"); // which goes by the date of issue
    parte<PathEdit>(*contabil, "edtPasta").setValue(banco.folder());
    contabil->BtGravar.click();
    EXPECT_EQ(parte<Memo>(*contabil, "memoError").text(),
              "Notas de entrada de meses anteriores; confira se o contador já as tem: 77 de 30/10/2026");
}

TEST_F(Arquivos, SintegraAddsUpToTheTables)
{
    novembro();
    banco.execute("update NF_ENTRADA set SERIE = '002' where NUMERO_NOTA = '900'");
    banco.execute("update CTRC set SERIE_CTRC = 'U'"); // as on paper; a CT-e has the series 1
    const QStringList arquivo = gera("TfrmGeraSintegra");
    EXPECT_EQ(disse.last(), "Arquivo gerado com sucesso");
    EXPECT_THAT(arquivo, Each(Mede(126)));
    QStringList tipos;
    for (const QString &linha : arquivo) tipos << linha.left(2);
    ASSERT_EQ(tipos.join(u' '),
              "10 11 50 50 50 54 54 54 70 70 70 70 70 70 70 71 71 71 71 71 71 71 75 75 90 90 90 90 90 90");
    for (const QString &total : de(arquivo, "90")) {
        EXPECT_EQ(total.mid(32, 8).toInt(), total.mid(30, 2) == u"99" ? tipos.size() : tipos.count(total.mid(30, 2)));
        EXPECT_EQ(total.right(1), "6");
    }
    const auto soma = [&](const char *tipo, int inicio, int largura) {
        qint64 centavos = 0;
        for (const QString &linha : de(arquivo, tipo)) centavos += linha.mid(inicio - 1, largura).toLongLong();
        return centavos;
    };
    EXPECT_EQ(soma("50", 57, 13) + soma("70", 56, 13), 56000 + 241011);
    EXPECT_EQ(soma("50", 83, 13), 5250) << "an invoice of two CFOPs has its tax once";
    EXPECT_EQ(soma("70", 83, 14), 27721);

    EXPECT_EQ(arquivo[0],
              "1090710001000112244001013116  ACAO & CIA TRANSPORTES RODOVIARIOS CAMPINAS                      "
              "SP19333301002026110120261130331");
    EXPECT_EQ(arquivo[5].left(74), "5411444777000161551  00007715560000011144477761-7  00000002500000000010000");
    EXPECT_EQ(arquivo[9].mid(45), "0001016353" + QString(69, u'0') + "1S") << "a cancelled bill has no amounts";
    EXPECT_EQ(arquivo[11].mid(40, 3) + arquivo[12].left(43), "08U7000000000000000ISENTO        20261105EX571");
    EXPECT_EQ(arquivo[14].mid(40, 11), "082  000900");
    EXPECT_EQ(arquivo[15].mid(45).trimmed(), "000100SP00052998224725ISENTO        20261105012  45678100000000123450");
    EXPECT_EQ(arquivo[22].mid(93, 17), "LT    00000175000");

    banco.execute("update ITENS_NF_ENTRADA set NCM = '2710.19.21'");
    EXPECT_THAT(de(gera("TfrmGeraSintegra"), "75"), Each(Contem("27101921")));

    banco.execute("update ITENS_NF_ENTRADA set VALOR_BASE = 0 where COD_CFOP = 1653");
    EXPECT_THAT(de(gera("TfrmGeraSintegra"), "50"), Contains(Contem("0000771653T0000000020667" + QString(26, u'0'))))
        << "diesel has no part in the tax of a filter";
    banco.execute("update FORNECEDOR set INSCRICAO = 'N CONTRIBUINTE'");
    EXPECT_THAT(de(gera("TfrmGeraSintegra"), "50"), Each(Contem("ISENTO        2026")));
}

// Filling stations sell one diesel under its official code; garages call different things 1001.
TEST_F(Arquivos, SintegraHasEachCodeOnce)
{
    for (int nota = 1; nota <= 4; ++nota) {
        const QVariantMap dela{{"NUMERO_NOTA", nota}, {"FORNECEDOR", nota % 2 ? posto : transportador}};
        insere("NF_ENTRADA",
               {{"SERIE", " "}, {"COD_FILIAL", 1}, {"MODELO", "01"}, {"DATA_ENTRADA", QDate(2026, 11, nota)}}, dela);
        for (const auto &[codigo, produto] :
             {std::pair("1001", nota % 2 ? "CORREIA" : "FILTRO"), {"820101034", "DIESEL"}})
            insere("ITENS_NF_ENTRADA",
                   {{"CODIGO", 2 * nota + (*produto == 'D')},
                    {"SERIE_NOTA", " "},
                    {"CODIGO_PRODUTO", codigo},
                    {"DESCRICAO_PRODUTO", produto}},
                   dela);
    }
    EXPECT_THAT(de(gera("TfrmGeraSintegra"), "75"), Mede(2));
}

TEST_F(Arquivos, ASintegraFileThatFailsLeavesTheOldOne)
{
    auto tela = dialogo("TfrmGeraSintegra");
    parte<CheckBox>(*tela, "cbxRetificadora").setChecked(true);
    const QStringList vazio = gera(*tela);
    ASSERT_EQ(vazio.size(), 3);
    EXPECT_EQ(vazio[0].right(1) + vazio[2].mid(30, 10) + vazio[2].right(1), "299000000031");

    novembro();
    banco.execute("update ITENS_NF_ENTRADA set QUANTIDADE = 100000000 where NUMERO_NOTA = '78'");
    EXPECT_EQ(gera(*tela), vazio);
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("já existe"), Contem("(QUANTIDADE) do documento Nº 78 não cabe")));
    EXPECT_EQ(parte<Label>(*tela, "lblInf").text(), "Erro na geração");
    EXPECT_TRUE(tela->BtGravar.isEnabled() && parte<ComboBox>(*tela, "cbxMesReferencia").isEnabled());

    banco.execute("delete from ITENS_NF_ENTRADA where NUMERO_NOTA = '78'");
    EXPECT_THAT(de(gera(*tela), "50"), Mede(2));
    EXPECT_EQ(pendencias, "Ficaram fora do arquivo as notas de entrada: 78");
}

TEST_F(Arquivos, TheAccountantGetsWhoPaysWithoutSendingOrReceiving)
{
    ctrc(100);
    ctrc(101, "CIF_FOB = 'F'");
    banco.execute("update CTRC set COD_PAGADOR = '701'");
    auto tela = dialogo("TfrmExportaContabilidade");
    parte<PathEdit>(*tela, "edtPasta").setValue(banco.folder());
    tela->BtGravar.click();
    EXPECT_THAT(le("2.txt"), AllOf(Mede(2), Each(Contem("HILADOS"))));
    EXPECT_EQ(le("1.txt").filter("HILADOS").size(), 2);
    // A dispatcher stands at the sender's end, a receiver at the recipient's.
    EXPECT_THAT(le("4.txt"), ElementsAre(Contem("00000100R52998224"), Contem("00000101F45997418")));

    ctrc(1250007); // has six places for its end
    tela->BtGravar.click();
    EXPECT_EQ(le("4.txt").value(2).mid(29, 10), "1   250007");
}

TEST_F(Arquivos, TheAccountantGetsFourFiles)
{
    novembro();
    banco.execute("update CTRC set COD_CLIENTE_DESTINO = null, OBS = 'entregar de manhã' where CODIGO = 105");
    {
        auto tela = dialogo("TfrmExportaContabilidade");
        parte<PathEdit>(*tela, "edtPasta").setValue(QString(banco.folder() + "saida"));
        tela->BtGravar.click();
        EXPECT_THAT(disse.last(), Contem("Não foi possível criar"));
        QDir(banco.folder()).mkdir("saida");
        disse.clear();
        tela->BtGravar.click();
    }
    EXPECT_THAT(parte<PathEdit>(*dialogo("TfrmExportaContabilidade"), "edtPasta").text(), Contem("saida"));

    const QStringList src = le("saida/1.txt"), movimentos = le("saida/2.txt"), impostos = le("saida/3.txt"),
                      cargas = le("saida/4.txt");
    ASSERT_THAT(src, AllOf(Mede(3 + 11), Each(Mede(552))));
    ASSERT_THAT(movimentos, AllOf(Mede(3 + 6), Each(Mede(317))));
    ASSERT_THAT(impostos, AllOf(Mede(3 + 6), Each(Mede(89))));
    ASSERT_THAT(cargas, AllOf(Mede(6), Each(Mede(210))));
    EXPECT_EQ(src[0].simplified(),
              "NF 1 100.0000002210.001 100,0000001144477701POSTO BOA VIAGEM NSRUA A SP11.444.777/0001-61 "
              "12026/11/12 1.5561.55603 RUA A 014930203 0.00 0.00");
    EXPECT_EQ(src[4].mid(161, 16) + src[4].mid(273, 24), "2998224725JOSE  01310100SP529.982.247-25");
    EXPECT_EQ(movimentos[3].simplified(),
              "S00000100 00000001000020261105202611056.353459974180108 1 500.00 500.00 0.00SP1 20261105 "
              "500.00001PAGAMENTO DE CF. CTRC.: 100DE TECELAGEM 0.00 0.00 0.00 0.00 0.00CI 08 0.00 0.00 0.00");
    EXPECT_EQ(impostos[1].simplified(), "E000000771 300.0017.50 0.00 52.501653 1");
    EXPECT_THAT(impostos.last(), Contem("1ENTREGAR DE MANHA"));
    EXPECT_EQ(
        cargas[0].simplified(),
        "00000100R529982241 202611058 1 100 0000000500.000000000500.000000001234.50DIVERSOS 2,52,5 0 20.00 20.00");
}
