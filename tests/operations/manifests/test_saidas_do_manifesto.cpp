// What is made of manifests: reports, and the insurer's files.
#include "../carga.h"

#include "app/forms/TelaComum.h"
#include "issuing/Arquivos.h"
#include "ui/files.h"

using testing::HasSubstr;

namespace {

// Bills 1 and 2 travel on the 5th of March, and 3 on a paper manifest of the same number.
struct Manifestos : Carregamento
{
    std::unique_ptr<TfrmTelaComum> tela;

    Manifestos()
    {
        novoManifesto(1, {1, 2}, {{"DATA_VIAGEM", QDate(2026, 3, 5)}});
        novoManifesto(1, {3}, {{"MODELO", 0}, {"DATA_VIAGEM", QDate(2026, 3, 6)}, {"CPF_MOTORISTA", joaquim}});
        insere("NOTAS_FISCAIS_CTRC", {{"CODIGO", 2},
                                      {"COD_CTRC", 1},
                                      {"COD_FILIAL_CTRC", 1},
                                      {"PESO", 10},
                                      {"VALOR", QVariant::fromValue(Money::fromCents(123450))}});
        banco.execute("delete from NOTAS_FISCAIS_CTRC where COD_CTRC = 2");
        banco.execute("update CTRC set DATA_EMISSAO = '2026-03-04'");
        configura("PARAMETROS_CTRC set CNPJ_SEGURADORA_PADRAO = '90760006000150'");
    }
    void configura(const QString &mudanca)
    {
        banco.execute("update " + mudanca);
        for (Query *settings : {&dados.tbConfig, &dados.tbParametro_CTRC, &dados.tbParametro_Manifesto})
            settings->reopen();
    }
    void abreDialogo(const char *nome, const QList<std::pair<const char *, const char *>> &campos = {})
    {
        tela = dialogo(nome);
        for (const auto &[field, text] : campos) parte<Edit>(*tela, field).setText(text);
    }
    QString exporta(const QString &modelo)
    {
        configura("CONFIGURACAO set MODELO_ARQUIVO_SEGURADORA = '" + modelo + u'\'');
        abreDialogo("TfrmExportaParaSeguradora", {{"edtDataIni", "01/03/2026"}, {"edtDataFim", "31/03/2026"}});
        tela->BtGravarClick();
        return parte<Label>(*tela, "lblInf").text();
    }
    static constexpr auto texto = "Tokio Marine (LAYOUT CITNET TXT)";
};

TEST_F(Manifestos, ReportsCountEachFreightOnceAndNoBillWithoutInvoices)
{
    abreDialogo("TfrmRelatManifesto", {{"edtDataInicio", "05/03/2026"}, {"edtDataFim", "06/03/2026"}});
    const char *rows[] = {"05/03/2026 CAMPINAS - CURITIBA 130,00 250,00 6.234,50",
                          "900.400.500-50 CÉLIA ANDRADE CTRCs 1", "06/03/2026 Manifestos: 1 Peso Total: 120,00"};
    for (int kind : {0, 1, 2}) {
        parte<RadioGroup>(*tela, "rdgTipo").setIndex(kind);
        tela->BtGravarClick();
        EXPECT_THAT(impresso(), AllOf(HasSubstr(rows[kind]), HasSubstr("Quantidade: 2 Peso Total: 250,00")));
    }
    insere("NOTAS_FISCAIS_CTRC", {{"CODIGO", 1}, {"COD_CTRC", 2}, {"COD_FILIAL_CTRC", 1}, {"PESO", 5}});
    tela->BtGravarClick();
    EXPECT_THAT(impresso(), HasSubstr("05/03/2026 Manifestos: 1 Peso Total: 135,00")) << "in one row";
    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = '135' where CODIGO = 2"); // and still invoiced
    tela->BtGravarClick();
    EXPECT_THAT(impresso(), HasSubstr("05/03/2026 Manifestos: 1 Peso Total: 130,00"));
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '135' where MODELO = 58");
    tela->BtGravarClick();
    EXPECT_THAT(impresso(), HasSubstr("Quantidade: 1 Peso Total: 120,00"));
    parte<LookupBox>(*tela, "edtRota").setValue(3);
    tela->BtGravarClick();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
}

// Who asks it who drove that day, for a fine, gets no name of a cancelled trip.
TEST_F(Manifestos, AVehiclesDriversAreThoseWhoTravelled)
{
    novoManifesto(2, {4}, {{"PROTOCOLO_CANCELAMENTO", "135"}, {"CPF_MOTORISTA", joaquim}});
    auto veiculo = abre("TfrmCadVeiculo");
    ASSERT_TRUE(veiculo->Localiza("PLACA", "SRC1A01"));
    EXPECT_EQ(veiculo->findChild<Query *>("qrMotorista")->countRows(), 2);
}

TEST_F(Manifestos, TheOldProgramIsAFileOfTheProgramsFolderAndNoCommandLine)
{
    const QString program = banco.folder() + "antigo.sh", runs = banco.folder() + "runs";
    Paths::writeWhole(program, "#!/bin/sh\nprintf '%s\\r\\n' \"$*\" >> runs\n");
    QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
    abreDialogo("TfrmImprimirManifesto", {{"edtQte", "2"}});
    parte<Pages>(*tela, "Paginas").setCurrentIndex(1);

    configura("PARAMETROS_MANIFESTO set ORIGEM_MANIFESTO_ANTIGO = '../../../../../../bin/true'");
    tela->BtGravarClick();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não foi encontrado"));
    configura("PARAMETROS_MANIFESTO set ORIGEM_MANIFESTO_ANTIGO = 'ANTIGO.SH a; b', REDE = 'T'");
    configura("CONFIGURACAO set CAMINHO_SERVIDOR_UNIX = '\\\\servidor\\dados'");
    tela->BtGravarClick();
    EXPECT_EQ(disse.last(), "Caminho da rede não encontrado.");

    QDir().mkpath(Paths::real("\\\\servidor\\dados"));
    tela->BtGravarClick();
    for (int wait = 0; wait < 300 && linhasDoArquivo(runs).size() < 2; ++wait) Clock::sleep(100);
    EXPECT_EQ(linhasDoArquivo(runs), QStringList({"a; b", "a; b"}));
}

TEST_F(Manifestos, TheDeclarationHasTheBillsOfOneModelAndIsWholeOrTheOldOne)
{
    novoManifesto(2, {4}, {{"PROTOCOLO_CANCELAMENTO", "135"}, {"DATA_CANCELAMENTO", QDate(2026, 3, 5)}});
    novoCtrc(5,
             {{"CTRC_NAO_SEGURADO", "T"}, {"COD_MANIFESTO", 1}, {"COD_FILIAL_MANIFESTO", 1}, {"MODELO_MANIFESTO", 58}});
    abreDialogo("TfrmAverbacao");
    novoManifesto(5, {}, {{"CPF_MOTORISTA", {}}}); // given up after its first bill
    for (const char *typed : {"x", "9", "5", "2", "1", "1"})
        inclui(parte<Edit>(*tela, "edtCodManifesto"), parte<Button>(*tela, "BitBtn5"), typed);
    EXPECT_EQ(disse.texts(), QStringList({"Número do manifesto inválido", "Manifesto não encontrado",
                                          "Manifesto não encontrado", "Este manifesto foi cancelado em 05/03/2026"}));
    tela->BtGravarClick();
    const auto line = [](const char *bill, const char *value) {
        return QString("32%1              1   SPPR    S20260305          %2%3SRC1A0190040050050%3NN 055   ")
            .arg(bill, value, QString(30, u' '));
    };
    const QString first = line("1", "    623450"), second = line("2", "          ");
    const QStringList declared{first, second, first, second}; // it was listed twice
    ASSERT_EQ(first.size(), 145);
    EXPECT_EQ(linhasDoArquivo(Paths::real("c:\\averbacao.txt")), declared);

    banco.execute("update MANIFESTO set DATA_VIAGEM = null");
    tela->BtGravarClick();
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '135', DATA_CANCELAMENTO = '2026-03-06'");
    tela->BtGravarClick();
    EXPECT_EQ(disse.last(), "Manifesto 1\r\n\r\nEste manifesto foi cancelado em 06/03/2026");
    EXPECT_EQ(linhasDoArquivo(Paths::real("c:\\averbacao.txt")), declared);
}

TEST_F(Manifestos, TheInsurersTextHasTheGoodsValueAndTheUninsuredLast)
{
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO in (2, 3)");
    banco.execute("update CTRC set CTRC_NAO_SEGURADO = 'T', CTRC_NAO_SEGURADO_MOTIVO = 'Seguro próprio' "
                  "where CODIGO = 3");
    banco.execute("update CTRC set CANCELADO = 'F', PROTOCOLO_CANCELAMENTO = '135' where CODIGO = 2"); // invoiced
    novoCtrc(5, {{"TIPO_CTRC", "COMPLEMENTO"}, {"DATA_EMISSAO", QDate(2026, 3, 4)}}); // of bill 4, and of its goods
    banco.execute("update VEICULO set PLACA = 'SRC-1A01' where PLACA = 'SRC1A01'");   // as it was typed long ago
    FileDialog::Script files;
    EXPECT_EQ(exporta(texto), "") << "the dialog was given up";
    files.answer(banco.folder() + "s.txt");
    EXPECT_EQ(exporta(texto), "Finalizado com sucesso");
    const auto line = [](int bill, const char *trip, const char *value, const char *remark) {
        return QString("54  0540012345  001  00001  000000000%1  SP      PR  T  %2  %3  %3  %4  %5   ")
            .arg(bill)
            .arg(trip)
            .arg(value, 18)
            .arg("0", 18)
            .arg(remark, 10);
    };
    const QStringList lines = linhasDoArquivo(banco.folder() + "s.txt");
    EXPECT_EQ(lines,
              QStringList({line(1, "SRC1A01  05032026", "6234,50", ""), line(4, "AAVISAR  04032026", "5000,00", ""),
                           line(2, "AAVISAR  04032026", "0,01", "CANCELADO"),
                           line(3, "AAVISAR  04032026", "0,01", "RO PROPRIO"),
                           line(5, "AAVISAR  04032026", "0,01", "COMPLEMENT")}));
    EXPECT_EQ(lines.value(0).size(), 147);

    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '135'"); // its lorry never left
    files.answer(banco.folder() + "t.txt");
    EXPECT_EQ(exporta(texto), "Finalizado com sucesso");
    EXPECT_EQ(linhasDoArquivo(banco.folder() + "t.txt").value(0), line(1, "AAVISAR  04032026", "6234,50", ""));
}

TEST_F(Manifestos, TheInsurerIsToldFromWhereToWhereTheGoodsWent) // which may be another state than the branches'
{
    banco.execute("update CTRC set UF_COLETA = 'RJ', UF_ENTREGA = 'SC' where CODIGO = 1");
    FileDialog::Script files;
    files.answer(banco.folder() + "s.txt");
    EXPECT_EQ(exporta(texto), "Finalizado com sucesso");
    EXPECT_THAT(linhasDoArquivo(banco.folder() + "s.txt").value(0), Contem("  RJ      SC  "));
}

TEST_F(Manifestos, TheInsurerIsToldOfReplacedGoodsOnceWithTheBillThatCarriesThem)
{
    const auto substitui = [this](int novo, int anterior, const QVariantMap &outras = {}) {
        QVariantMap colunas{{"TIPO_CTRC", "SUBSTITUIÇÃO"},
                            {"ANULAR_COD", anterior},
                            {"PROTOCOLO_TRANSMISSAO", "135"},
                            {"DATA_EMISSAO", QDate(2026, 3, 9)}};
        colunas.insert(outras);
        novoCtrc(novo, colunas);
    };
    substitui(5, 4); // before the lorry left
    novoManifesto(2, {5}, {{"DATA_VIAGEM", QDate(2026, 3, 10)}});
    substitui(6, 1); // after it
    novoCtrc(7, {{"DATA_EMISSAO", QDate(2026, 3, 9)}});
    substitui(8, 7, {{"TIPO_CTRC", "ANULAÇÃO"}}); // and nothing instead

    FileDialog::Script files;
    files.answer(banco.folder() + "s.txt");
    EXPECT_EQ(exporta(texto), "Finalizado com sucesso") << qPrintable(disse.last());
    QStringList told;
    for (const QString &line : linhasDoArquivo(banco.folder() + "s.txt"))
        told << QString("%1 %2 %3 %4")
                    .arg(line.mid(28, 10).toInt())
                    .arg(line.mid(55, 7), line.mid(74, 18).trimmed(), line.mid(134, 10).trimmed())
                    .trimmed();
    EXPECT_EQ(told, QStringList({"1 SRC1A01 6234,50", "2 SRC1A01 0,00", "3 SRC1A01 5000,00", "5 SRC1A01 5000,00",
                                 "4 AAVISAR 0,01 ANULADO", "6 AAVISAR 0,01 SUBSTITUIC", "7 AAVISAR 0,01 ANULADO",
                                 "8 AAVISAR 0,01 ANULACAO"}));
}

TEST_F(Manifestos, NothingIsExportedOverAGapOrWithoutAnInsurer)
{
    novoCtrc(6, {{"DATA_EMISSAO", QDate(2026, 3, 9)}});
    EXPECT_EQ(exporta(texto), "");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Existe um pulo"));
    configura("PARAMETROS_CTRC set CNPJ_SEGURADORA_PADRAO = null");
    EXPECT_EQ(exporta(texto), "");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("seguradora padrão."));
    abreDialogo("TfrmExportaParaSeguradora", {{"edtDataIni", "31/03/2026"}, {"edtDataFim", "01/03/2026"}});
    tela->BtGravarClick();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("A data final não pode ser menor"));
}

TEST_F(Manifestos, ANumberOfAnotherBranchIsNoGap)
{
    novoCtrc(5, {{"COD_FILIAL", 2}, {"DATA_EMISSAO", QDate(2026, 3, 9)}});
    insere("CTE_INUTILIZADOS", {{"CODIGO", 1},
                                {"COD_FILIAL", 2},
                                {"COD_FILIAL_CTRC", 2},
                                {"CTRC_INICIAL", 6},
                                {"CTRC_FINAL", 6},
                                {"PROTOCOLO", "135"}});
    novoCtrc(7, {{"DATA_EMISSAO", QDate(2026, 3, 9)}});
    EXPECT_EQ(exporta("Planilha do Excel"), "Finalizado com sucesso") << qPrintable(disse.last());
}

TEST_F(Manifestos, TheWorkbookGivesEachBranchItsOwnBills)
{
    novoCtrc(9, {{"COD_FILIAL", 2}, {"DATA_EMISSAO", QDate(2026, 3, 9)}});
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO = 3");
    EXPECT_EQ(exporta("Planilha do Excel"), "Finalizado com sucesso");
    const QStringList sheets = QDir(PastaTemporaria).entryList({"*.xlsx"});
    ASSERT_EQ(sheets.size(), 1);
    const auto part = [&sheets](const char *name) {
        QProcess unzip;
        unzip.start("unzip", {"-p", PastaTemporaria + sheets[0], name});
        unzip.waitForFinished();
        return unzip.readAll().toStdString();
    };
    EXPECT_THAT(part("xl/workbook.xml"), HasSubstr("name=\"CURITIBA\""));
    EXPECT_THAT(part("xl/sharedStrings.xml"),
                AllOf(HasSubstr(">11.234,50<"), HasSubstr(">5.000,00<"), HasSubstr("CANCELADO")));
    EXPECT_THAT(part("xl/worksheets/sheet1.xml"), HasSubstr("<v>6234.5</v>"))
        << "a point, whatever the computer's language";
    EXPECT_THAT(part("xl/worksheets/sheet2.xml"), HasSubstr("<c r=\"C7\"><v>9</v>"));
}

TEST_F(Manifestos, TheXmlCopiesNameWhatIsMissing)
{
    const QString filed = "352603" + QString(38, u'1'), lost = "352603" + QString(38, u'2');
    EXPECT_EQ(exporta("Exporta Xml"), "");
    EXPECT_THAT(disse.last().toStdString(), testing::EndsWith("MDF-e 1 (não transmitido)")); // tomorrow's lack it, too
    banco.execute("update CTRC set CHAVE_ACESSO = decode(CODIGO, 1, '" + filed + "', 2, '" + lost + "')");
    banco.execute("update MANIFESTO set CHAVE_ACESSO = :chave where MODELO = 58", {{"chave", filed}});
    const auto file = [](const QString &path) {
        QDir().mkpath(QFileInfo(path).path());
        Paths::writeWhole(path, "<xml/>");
    };
    file(transmitido(filed));
    file(Paths::real("mdfe/Transmitidos/" + filed + "-mdfe.xml"));
    EXPECT_EQ(exporta("Exporta Xml"), "");
    EXPECT_THAT(disse.last().toStdString(),
                AllOf(HasSubstr("2 de 4"), testing::EndsWith("\r\nCT-e 2, CT-e 4 (não transmitido)")));
    EXPECT_EQ(QDir(Paths::real("mdfe/exportados")).entryList(QDir::Files),
              QStringList({filed + "-cte.xml", filed + "-mdfe.xml"}));
    file(transmitido(lost));
    banco.execute("update CTRC set PROTOCOLO_TRANSMISSAO = '135' where CODIGO = 4");
    EXPECT_EQ(exporta("Exporta Xml"), "Finalizado com sucesso");

    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = '1' where CODIGO = 1"); // he must not insure it
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '1'");
    EXPECT_EQ(exporta("Exporta Xml"), "");
    EXPECT_THAT(disse.last().toStdString(), testing::EndsWith("\r\nEvento do CT-e 1, Evento do MDF-e 1"));
    const QString event = "110111" + filed + "01-procEvento";
    file(Arquivos::PastaEventos() + event + "CTe.xml");
    file(Arquivos::PastaMDFeGerados() + event + "MDFe.xml");
    EXPECT_EQ(exporta("Exporta Xml"), "Finalizado com sucesso");
    for (const char *family : {"CTe.xml", "MDFe.xml"})
        EXPECT_TRUE(QFile::exists(Paths::real("mdfe/exportados/" + event + family)));
}

} // namespace
