#include "../../boleto/cobranca.h"
#include "../../report/pages.h"
#include "base/rotinas.h"
#include "boleto/cooperativa.h"
#include "cobranca.h"
#include "finance/bank/Remessa.h"
#include "finance/invoices/impressao/Formularios.h"

using namespace Duplicatas;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct Remessa : Cobranca
{
    QString enviadas() { return le("select COD_DUPLICATA from DUPLICATA where ENVIADA_PARA_BANCO = 'T' order by 1"); }
    QString contador() { return le("select coalesce(NUM_ULTIMA_REMESSA, 0) from CONVENIO_COBRANCA"); }
    QStringList registros(int remessa) { return linhasDoArquivo(remessas + QString("Remessa %1.rem").arg(remessa)); }
    QString ultimoArquivo() { return disse.last().section("\r\n", 1, 1); }
};

// What a scanner reads on the slips of these invoices, page by page.
QStringList lidosNoPapel(int ultima)
{
    Query duplicatas(Dados->IB_Frelvano);
    AbreIntervalo(duplicatas, 1, ultima, {});
    Formularios formularios(duplicatas);
    for (bool mais = duplicatas.first(); mais; mais = duplicatas.next())
        if (duplicatas.flag("ENVIADA_PARA_BANCO")) formularios.Junta();
    const QString pdf = PastaTemporaria + "boletos.pdf";
    formularios.Boletos().prepare().savePdf(pdf);
    run("pdftoppm", {"-r", "300", "-gray", "-y", "3200", "-W", "1500", "-H", "300", pdf, PastaTemporaria + "pe"});
    QStringList argumentos{"-q", "--raw", "-Sdisable", "-Si25.enable"};
    for (const QFileInfo &pagina : QDir(PastaTemporaria).entryInfoList({"pe-*"})) argumentos << pagina.filePath();
    return QString::fromStdString(run("zbarimg", argumentos)).split(u'\n', Qt::SkipEmptyParts);
}

TEST_F(Remessa, EveryBankAndStandardGoesFromTheInvoiceToTheFileAndTheScanner)
{
    struct Caso
    {
        int banco;
        const char *padrao;
    };
    QList<Caso> casos{{756, "Remessa CNAB 240 DiviCred"},
                      {756, "Remessa CNAB 240 Sicoob"},
                      {756, "Bancoob 240"},
                      {756, "Bancoob 400"},
                      {756, "Sicoob Cnab 240"},
                      {756, "Sicoob Cnab 400"},
                      {341, "Itaú CNAB 240"}};
    for (const int banco : {1,  4,   6,   16,  21,  33,  41,  47,  70,  84,  85,  91,  97,
                            99, 104, 136, 237, 246, 269, 341, 389, 422, 643, 707, 745, 748})
        casos << Caso{banco, "Banco Brasil CNAB 240"} << Caso{banco, "Banco Brasil CNAB 400"};

    int numero = 0, remessa = 0;
    QStringList barras, semLeiaute;
    for (const auto &[banco, padrao] : casos) {
        SCOPED_TRACE(std::to_string(banco) + ' ' + padrao);
        const Boleto::Contrato contrato = Boleto::contratoCom(CobrancaDoConvenio(padrao, banco));
        convenio({{"COD_BANCO", banco},
                  {"PADRAO_ARQUIVO_REMESSA", padrao},
                  {"CARTEIRA", contrato.carteira},
                  {"AGENCIA", contrato.agencia},
                  {"NUMERO_CONVENIO", contrato.convenio},
                  {"COD_CEDENTE", contrato.codigo},
                  {"CODIGO_TRANSMISSAO", "3069012345"},
                  {"OPERACAO", "7654321"}});
        duplicata(++numero, {{"DESCONTO", 50}, {"NOME_CLIENTE", "MÓVEIS–DO°VALE"}});
        disse.clear();
        remete({{numero, 1}});
        const int largura = QString(padrao).contains("240") ? 240 : 400;
        if (disse.last().contains("não implementado")) {
            semLeiaute << QString("%1/%2").arg(banco).arg(largura);
            continue;
        }
        ASSERT_THAT(disse.last().toStdString(), HasSubstr("Remessa gerada com 1 "));
        const QStringList arquivo = linhasDoArquivo(ultimoArquivo());
        ++remessa;
        EXPECT_EQ(arquivo.value(1).size(), largura);
        EXPECT_THAT(arquivo.join(u'\n').toStdString(),
                    testing::AllOf(HasSubstr("MOVEIS DO VALE"), HasSubstr("0095000")));
        const QString especie = arquivo.value(largura == 240 ? 2 : 1).mid(largura == 240 ? 106 : 147, 2);
        EXPECT_NE(especie, "DS") << "the bank has a code of its own";
        barras << le(QString("select COD_BARRA from DUPLICATA where COD_DUPLICATA = %1").arg(numero));
        EXPECT_EQ(barras.last().left(3).toInt(), contrato.numero);
        EXPECT_EQ(barras.last().mid(5, 14), "96220000095000"); // 10 February 2024, 950,00
    }
    EXPECT_EQ(semLeiaute.join(u' '), "4/240 6/240 16/400 70/240 84/240 99/240 269/240 389/240 643/240 707/240 745/400");
    EXPECT_EQ(contador().toInt(), remessa);
    EXPECT_EQ(lidosNoPapel(numero), barras);
}

TEST_F(Remessa, AnAgreementsTermsAreWrittenInEachBanksOwnWay)
{
    const struct
    {
        int banco;
        const char *padrao, *carteira;
        int linha, inicio;
        const char *escrito;
        int valor = 1000;
    } casos[] = {{422, "Banco Brasil CNAB 400", "1", 1, 206, "1102240200000"}, // a fine of 2 % from the next day
                 {269, "Banco Brasil CNAB 400", "CSB", 1, 206, "1102240200   "},
                 {41, "Banco Brasil CNAB 400", "1", 1, 157, "2318"},            // the fine is an instruction there
                 {756, "Bancoob 400", "1", 1, 161, "030000"},                   // 1,00 a day of 1.000,00: 3 % a month
                 {756, "Bancoob 400", "1", 1, 161, "999999", 20},               // of 20,00: all that the file holds
                 {756, "Bancoob 240", "1", 2, 118, "111022024000000000000100"}, // the same as money
                 {756, "Remessa CNAB 240 Sicoob", "1", 2, 142, "110022024000000000001500"},
                 {237, "Banco Brasil CNAB 400", "9", 1, 174, "0000000000000000000"}, // no discount, nor a day for it
                 {97, "Banco Brasil CNAB 240", "18", 2, 107, "05"}};
    int numero = 0;
    for (const auto &caso : casos) {
        SCOPED_TRACE(std::to_string(caso.banco) + ' ' + caso.padrao);
        convenio({{"COD_BANCO", caso.banco},
                  {"PADRAO_ARQUIVO_REMESSA", caso.padrao},
                  {"CARTEIRA", caso.carteira},
                  {"NUMERO_CONVENIO", "12345"},
                  {"DESCONTO_VALOR", 15}});
        duplicata(++numero, {{"VALOR", caso.valor}});
        remete({{numero, 1}});
        const QString linha = linhasDoArquivo(ultimoArquivo()).value(caso.linha);
        EXPECT_EQ(linha.mid(caso.inicio - 1, qsizetype(strlen(caso.escrito))), caso.escrito)
            << disse.last().toStdString();
    }
    EXPECT_THAT(arquivosEm(remessas), testing::Contains("cb200101.rem")) << "as Bradesco asks for";
}

TEST_F(Remessa, ANumberBeyondTheBanksRangeGoesIntoItsNextSeriesOrIsRefusedByName)
{
    convenio({{"COD_BANCO", 748}, {"PADRAO_ARQUIVO_REMESSA", "Sicoob Cnab 400"}, {"COD_CEDENTE", "12345"}});
    for (const auto &[numero, doBanco] : {std::pair{99999, "24299999"}, {100007, "24300007"}, {799999, "24999999"}}) {
        duplicata(numero);
        remete({{numero, 1}});
        EXPECT_EQ(le(QString("select left(NOSSO_NUMERO, 8), substring(COD_BARRA from 22 for 8) from DUPLICATA "
                             "where COD_DUPLICATA = %1")
                         .arg(numero)),
                  QString("%1|%1").arg(doBanco));
    }
    // The bank takes files only under its own names: the payee's code, the month and the day.
    EXPECT_THAT(arquivosEm(remessas), ElementsAre("12345120.crm", "12345120.rm2", "12345120.rm3"));
    EXPECT_EQ(linhasDoArquivo(remessas + "12345120.rm2").value(1).mid(47, 8), "24300007");
    duplicata(800000);
    remete({{800000, 1}});
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("A duplicata 800000 não cabe na numeração"));
}

TEST_F(Remessa, EachBranchIsThePayeeOfItsOwnInvoices)
{
    duplicata(1);
    duplicata(2, {{"COD_FILIAL", 2}});
    remete({{1, 1}, {2, 2}});
    EXPECT_EQ(disse.boxes().size(), 1) << "meanwhile a colleague could send the second one's";
    EXPECT_EQ(disse.last().count("Remessa gerada com 1 "), 2);
    EXPECT_EQ(disse.last().count("duplicata(s) da filial 2"), 1);
    EXPECT_EQ(registros(1).value(0).mid(18, 14), "90710001000112");
    EXPECT_EQ(registros(2).value(0).mid(18, 14), "90710001000201");

    // Who gives up the first one's file wants none of the others.
    Paths::writeWhole(remessas + "Remessa 3.rem", "de outro programa");
    duplicata(3);
    duplicata(4, {{"COD_FILIAL", 2}});
    disse.clear();
    remete({{3, 1}, {4, 2}});
    EXPECT_EQ(disse.boxes().size(), 2);
    EXPECT_EQ(disse.last(), "A remessa não foi gerada: nenhuma duplicata foi enviada ao banco");
}

TEST_F(Remessa, ACooperativeSendsTheSlipThatTheInvoiceFormHasShown)
{
    for (const int numero : {1, 2, 3}) duplicata(numero);
    remete({{1, 1}, {2, 1}, {3, 1}});
    const QStringList arquivo = registros(1);
    ASSERT_EQ(arquivo.size(), 16);
    EXPECT_EQ(arquivo[2].mid(62, 15).trimmed(), "11");
    EXPECT_EQ(arquivo[4].mid(65, 24), "217022024000000000000200"); // the agreement's fine
    const auto esperado =
        Boleto::GeraDadosBancariosDuplicata("Remessa CNAB 240 Sicoob", 1, 1000, {2024, 2, 10}, "3069", "123", "1");
    const QString gravado = "select NOSSO_NUMERO, COD_BARRA, LINHA_DIGITAVEL from DUPLICATA where COD_DUPLICATA = 1";
    const QString boleto =
        esperado.NossoNumero + u'|' + esperado.CodigoBarras + u'|' + SoNumeros(esperado.LinhaDigitavel);
    EXPECT_EQ(le(gravado), boleto);

    convenio({{"GERA_REMESSA", "F"}, {"LOCAL_ARQ_REMESSA", ""}});
    duplicata(4);
    remete({{4, 1}});
    EXPECT_EQ(enviadas(), "1; 2; 3; 4");
    EXPECT_EQ(contador(), "1");
    EXPECT_THAT(arquivosEm(remessas), ElementsAre("Remessa 1.rem"));
}

TEST_F(Remessa, TheRepairToolGivesBackTheSlipsThatSentInvoicesLackAndNoOthers)
{
    for (const int numero : {1, 2, 3, 4, 5, 6, 8}) duplicata(numero);
    remete({{1, 1}, {2, 1}, {3, 1}, {4, 1}, {5, 1}, {6, 1}, {8, 1}});
    const QString refeitos = "select NOSSO_NUMERO, COD_BARRA, LINHA_DIGITAVEL from DUPLICATA "
                             "where COD_FILIAL = 1 and COD_DUPLICATA in (2, 3, 4) order by COD_DUPLICATA";
    const QString doBanco = le(refeitos);
    for (const auto &[numero, estrago] : {std::pair{1, "COD_BARRA = null, COD_CONVENIO_COBRANCA = null"},
                                          {2, "NOSSO_NUMERO = null"},
                                          {3, "COD_BARRA = ''"},
                                          {4, "LINHA_DIGITAVEL = null"},
                                          {5, "COD_BARRA = '1'"},
                                          {6, "COD_BARRA = null, DATA_PAGAMENTO = '2024-01-15'"},
                                          {8, "COD_BARRA = null"}})
        banco.execute(QStringLiteral("update DUPLICATA set %1 where COD_DUPLICATA = %2").arg(estrago).arg(numero));
    duplicata(7, {{"COD_CONVENIO_COBRANCA", 1}});
    duplicata(7, {{"COD_CONVENIO_COBRANCA", 1}, {"COD_FILIAL", 2}, {"ENVIADA_PARA_BANCO", "T"}});

    const auto tela = dialogo("TfrmAjustaBoletos");
    parte<NumberEdit>(*tela, "edtInicio").setValue(1);
    parte<NumberEdit>(*tela, "edtFim").setValue(7);
    tela->BtGravarClick();
    EXPECT_EQ(disse.last(), "Boletos gerados: 3 de 4\r\nA duplicata 1 não tem convênio");
    EXPECT_EQ(le(refeitos), doBanco);
    EXPECT_EQ(le("select COD_DUPLICATA, COD_BARRA from DUPLICATA where COD_DUPLICATA not in (2, 3, 4) order by 1"),
              "1|; 5|1; 6|; 7|; 7|; 8|");
}

TEST_F(Remessa, WhatIsRefusedLeavesNoMarkNoNumberAndNoFile)
{
    duplicata(1);
    duplicata(2, {{"DATA_PAGAMENTO", QDate(2024, 1, 15)}});
    duplicata(3, {{"DESCONTO", 1000}});
    duplicata(1, {{"COD_FILIAL", 2}});
    duplicata(4, {{"DATA_VENCIMENTO", QVariant()}});
    duplicata(5, {{"CNPJ", QVariant()}, {"COD_CLIENTE", QVariant()}});
    duplicata(6, {{"CEP_COBRANCA", ""}, {"COD_CLIENTE", "BETA"}});
    banco.execute("update CLIENTE set ENDERECO_COBRANCA_CEP = '' where COD_CLIENTE = 'BETA'");
    duplicata(7, {{"DATA_VENCIMENTO", QDate(2024, 1, 9)}});
    duplicata(123456789);
    Paths::writeWhole(banco.folder() + "ocupado", "");
    const struct
    {
        Chave segunda;
        QVariantMap convenio;
        const char *motivo;
    } casos[] = {{{2, 1}, {}, "2 não está mais em aberto"},
                 {{3, 1}, {}, "3 não tem valor a pagar"},
                 {{4, 1}, {}, "4 não tem vencimento"},
                 {{7, 1}, {}, "7 vence antes de ser emitida"},
                 {{5, 1}, {}, "5 tem um pagador sem CNPJ/CPF"},
                 {{6, 1}, {}, "6 tem um pagador sem endereço"},
                 {{9, 1}, {}, "9 não foi localizada"},
                 {{123456789, 1}, {}, "não cabe"},
                 {{}, {{"LOCAL_ARQ_REMESSA", "ocupado/pasta"}}, "Diretório inválido"},
                 {{}, {{"LOCAL_ARQ_REMESSA", ""}}, "Diretório da remessa não cadastrado"},
                 {{},
                  {{"LOCAL_ARQ_REMESSA", "Remessas"},
                   {"COD_BANCO", 33},
                   {"CARTEIRA", "101"},
                   {"PADRAO_ARQUIVO_REMESSA", "Banco Brasil CNAB 400"}},
                  "Código de transmissão não informado"},
                 {{}, {{"COD_BANCO", 999}}, "não emite boletos do banco 999"}};
    remete({{3, 1}, {1, 1}, {4, 1}});
    EXPECT_EQ(disse.last(), "A duplicata 3 não tem valor a pagar\r\nA duplicata 4 não tem vencimento\r\n"
                            "Impossível gerar o arquivo de remessa");
    for (const auto &caso : casos) {
        convenio(caso.convenio);
        remete(caso.segunda.numero ? QList<Chave>{{1, 1}, caso.segunda} : QList<Chave>{{1, 1}});
        EXPECT_THAT(disse.last().toStdString(), HasSubstr(caso.motivo));
        EXPECT_EQ(enviadas() + contador(), "0") << caso.motivo;
        EXPECT_THAT(arquivosEm(remessas), IsEmpty());
    }
    remete({{1, 1}}, 7);
    EXPECT_EQ(disse.last(), "O código do convênio não foi localizado\r\nImpossível gerar o arquivo de remessa");
}

TEST_F(Remessa, NeitherAColleagueNorAStopNorAnOldFileCostsANumber)
{
    duplicata(1);
    duplicata(2);
    {
        TransactionGuard colega(banco.connection);
        banco.execute("update CONVENIO_COBRANCA set NUM_ULTIMA_REMESSA = 1");
        remete({{1, 1}});
        EXPECT_THAT(disse.last().toStdString(), HasSubstr("em uso por outro usuário"));
    }
    int passos = 0;
    EXPECT_FALSE(GeraRemessa({1, {{1, 1}, {2, 1}}, [&passos] { return ++passos < 2; }}));
    QDir().mkpath(remessas);
    Paths::writeWhole(remessas + "Remessa 1.rem", "de outro convênio");
    remete({{1, 1}});
    EXPECT_EQ(contentOf(remessas + "Remessa 1.rem"), "de outro convênio");
    EXPECT_EQ(enviadas() + contador(), "0");

    sim();
    remete({{1, 1}});
    remete({{2, 1}});
    EXPECT_EQ(registros(1).size(), 8);
    EXPECT_THAT(arquivosEm(remessas), ElementsAre("Remessa 1.rem", "Remessa 2.rem"));
}

TEST_F(Remessa, TheFilesOfAPayeesWalletsAreCountedTogether)
{
    for (const int numero : {1, 2, 3}) duplicata(numero);
    QVariantMap outro = LeConvenio(1);
    outro.removeIf([](const auto &coluna) { return coluna.value().isNull(); });
    insere("CONVENIO_COBRANCA", outro, {{"COD_CONVENIO", 2}, {"TIPO_CARTEIRA", "D"}});
    insere("CONVENIO_COBRANCA", outro, {{"COD_CONVENIO", 3}, {"COD_CEDENTE", "124"}});
    remete({{1, 1}});
    remete({{2, 1}}, 2);
    const QByteArray primeira = contentOf(remessas + "Remessa 1.rem");
    remete({{3, 1}}, 3); // another payee's file stays, unless the user says otherwise
    EXPECT_EQ(contentOf(remessas + "Remessa 1.rem"), primeira);
    EXPECT_THAT(arquivosEm(remessas), ElementsAre("Remessa 1.rem", "Remessa 2.rem"));
    EXPECT_EQ(le("select COD_CONVENIO, NUM_ULTIMA_REMESSA from CONVENIO_COBRANCA order by 1"), "1|2; 2|2; 3|");
}

TEST_F(Remessa, AnAgreementAsksForWhatItsBankNeeds)
{
    insere("BANCO", {{"COD_BANCO", 33}, {"DESCRICAO", "OUTRO"}});
    auto form = abre("TfrmConvenio");
    form->BtInserirClick();
    digita(*form, {{"DESCRICAO", "nova"},
                   {"PADRAO_ARQUIVO_REMESSA", "Banco Brasil CNAB 400"},
                   {"LOCAL_ARQ_REMESSA", "/mnt/Banco/"},
                   {"LOCAL_ARQ_RETORNO", "Retornos/"}});
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o banco");
    EXPECT_TRUE(campo(*form, "CODIGO_TRANSMISSAO").widget()->isHidden());
    digita(*form, {{"COD_BANCO", 33}});
    EXPECT_FALSE(campo(*form, "CODIGO_TRANSMISSAO").widget()->isHidden());
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(disse.last(), "O número da conta não foi informado.\r\nDeseja informar agora?");
    for (int pergunta = 0; pergunta < 3; ++pergunta) disse.answer(Message::Answer::No);
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_EQ(le("select DESCRICAO, STATUS, PADRAO_ARQUIVO_REMESSA, LOCAL_ARQ_REMESSA, LOCAL_ARQ_RETORNO "
                 "from CONVENIO_COBRANCA where COD_CONVENIO = 2"),
              "NOVA|T|Banco Brasil CNAB 400|/mnt/Banco/|Retornos/");

    form->btnEditar2Click();
    digita(*form, {{"COD_BANCO", 756},
                   {"NUMERO_CONVENIO", "1234567"},
                   {"AGENCIA", "1"},
                   {"CONTA", "2"},
                   {"CARTEIRA", "1"},
                   {"CARTEIRA_MODALIDADE", "01"}});
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(disse.last(), "O número do convênio informado já está cadastrado.");
    digita(*form, {{"CARTEIRA", "3"}});
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_TRUE(auditou("ALTEROU O CONVÊNIO DE COBRANÇA Nº 2 BANCO NOVA"));
}

TEST_F(Remessa, TheDigitOfAnAccountGoesIntoItsOwnField)
{
    const auto form = abre("TfrmConvenio");
    form->btnEditar2Click();
    digita(*form, {{"CONTA", "98765-X"}});
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("O dígito vai no campo DV"));
    digita(*form, {{"CONTA", "98765"}, {"CONTA_DV", "X"}});
    EXPECT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
}

} // namespace
