#include "../../net/testmail.h"
#include "../bank/cobranca.h"
#include "finance/invoices/impressao/Formularios.h"

using namespace Duplicatas;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

struct ImpressaoDeDuplicatas : Cobranca
{
    void contaDeEmail(const QString &senha)
    {
        const TestMail &correio = TestMail::server();
        banco.execute("update CONFIGURACAO set EMAIL_HOST = :host, EMAIL_PORTA = :porta, EMAIL_LOGIN = 'josé', "
                      "EMAIL_SENHA = :senha, EMAIL_REMENTENTE_EMAIL = 'cobranca@serra.example'",
                      {{"host", correio.host}, {"porta", correio.smtps}, {"senha", Secret::encrypt(senha)}});
        dados.tbConfig.reopen();
    }
    // Gives the dialog's list.
    QString imprime(int de, int ate, const char *marcada = nullptr)
    {
        const auto form = dialogo("TfrmImpressaoDuplicatas");
        parte<Edit>(*form, "edtInicio").setValue(de);
        parte<Edit>(*form, "edtFim").setValue(ate);
        if (marcada) parte<CheckBox>(*form, marcada).setChecked(true);
        form->BtGravar.click();
        return parte<Memo>(*form, "mmoListaEmails").text();
    }
    QString impressas()
    {
        return le("select COD_DUPLICATA from DUPLICATA where DATA_IMPRESSAO is not null order by 1");
    }
};

TEST_F(ImpressaoDeDuplicatas, ASlipForWhatTheBankHasANoticeForTheRestNothingForTheCancelled)
{
    convenio({{"COD_BANCO", 237}, {"CARTEIRA", "09"}, {"PADRAO_ARQUIVO_REMESSA", "Banco Brasil CNAB 400"}});
    duplicata(2, {{"DESCONTO", 50}});
    duplicata(2, {{"COD_FILIAL", 2}, {"NOME_CLIENTE", "DO SUL"}});
    duplicata(3, {{"VALOR", 777}});
    duplicata(4, {{"CANCELADO", "T"}});
    faturado(31, 1000, 2);
    remete({{2, 1}});

    imprime(3, 2);
    EXPECT_EQ(disse.last(), "A numeração inicial não pode ser maior que a final");
    imprime(5, 9);
    EXPECT_EQ(disse.last(), "Nenhum Resultado atendeu a consulta");
    EXPECT_EQ(imprime(4, 4), "Dupl: 4  -  \n    ** ERRO: Duplicata cancelada");
    ASSERT_EQ(mostrados.size(), 0u);

    Imprime(2, 2, 1);
    EXPECT_THAT(impresso(0), AllOf(HasSubstr("AVISO DE"), HasSubstr("Cinquenta Reais"), Not(HasSubstr("Ficha de"))));
    EXPECT_THAT(impresso(1), AllOf(HasSubstr("237-2"), HasSubstr("09/00000000002-P"), HasSubstr("31-1"),
                                 HasSubstr("BETA"), Not(HasSubstr("AVISO DE")), Not(HasSubstr("DO SUL"))));
    imprime(3, 4);
    EXPECT_THAT(impresso(3), AllOf(HasSubstr("AVISO DE"), HasSubstr("777,00"), Not(HasSubstr("Ficha de"))));
    banco.execute("update DUPLICATA set COD_TIPO_COBRANCA_FATURAMENTO = 2 where COD_DUPLICATA = 3");
    Imprime(3, 3, 1);
    EXPECT_THAT(impresso(), Not(HasSubstr("AVISO DE"))) << "who pays the driver waits for no slip";
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-02-09'"); // printed again: nobody shall pay twice
    for (const int numero : {2, 3}) {
        Imprime(numero, numero, 1);
        EXPECT_THAT(impresso(), AllOf(HasSubstr("PAGA em 09/02/2024"), Not(HasSubstr("AVISO DE"))));
    }
    banco.execute("update DUPLICATA set VALOR_PAGO = 300");
    Imprime(3, 3, 1);
    EXPECT_THAT(impresso(), AllOf(HasSubstr("Recebido 300,00 em 09/02/2024"), Not(HasSubstr("PAGA"))));
    EXPECT_EQ(impressas(), "2; 3");
    EXPECT_EQ(le("select ULTIMA_DUPLICATA_IMPRESSA from PARAMETROS_FATURAMENTO"), "3");
}

TEST_F(ImpressaoDeDuplicatas, ACorrectedCustomerStandsOnWhatTheBankDoesNotHaveYet)
{
    for (const int numero : {1, 2}) duplicata(numero);
    duplicata(3, {{"DATA_PAGAMENTO", QDate(2024, 1, 9)}});
    remete({{2, 1}});
    banco.execute("update CLIENTE set RAZAOSOCIAL = 'ACME SA', ENDERECO_COBRANCA_NUMERO = '7'");
    Imprime(1, 3, 1);
    EXPECT_THAT(impresso(0), HasSubstr("ACME SA"));
    EXPECT_EQ(le("select NOME_CLIENTE, trim(ENDERECO_COBRANCA) from DUPLICATA order by COD_DUPLICATA"),
              "ACME SA|RUA A 7; ACME|RUA A 5; ACME|RUA A 5");
}

TEST_F(ImpressaoDeDuplicatas, HasWhatAColleagueCorrectedSinceTheRangeWasRead)
{
    for (const int numero : {1, 2, 3}) duplicata(numero);
    const Message::Shower antes = Message::setShower([this](const Message::Box &) {
        banco.execute("update DUPLICATA set VALOR = 777 where COD_DUPLICATA = 1");
        banco.execute("update DUPLICATA set CANCELADO = 'T' where COD_DUPLICATA = 2");
        banco.execute("delete from DUPLICATA where COD_DUPLICATA = 3");
        return Message::Answer::Yes;
    });
    const QString recusadas = imprime(1, 3);
    Message::setShower(antes);
    EXPECT_THAT(impresso(), HasSubstr("777,00"));
    EXPECT_EQ(recusadas, "Dupl: 2  -  \n    ** ERRO: Duplicata cancelada\n"
                         "Dupl: 3  -  \n    ** ERRO: Duplicata excluída");
    EXPECT_EQ(impressas(), "1");
}

TEST_F(ImpressaoDeDuplicatas, GoesOnPastOneThatAColleagueIsChanging)
{
    for (const int numero : {1, 2}) duplicata(numero);
    banco.execute("update CLIENTE set RAZAOSOCIAL = 'ACME SA'");
    const TransactionGuard colega(banco.connection);
    banco.execute("update DUPLICATA set VALOR = 777 where COD_DUPLICATA = 1");
    EXPECT_THAT(imprime(1, 2).toStdString(), HasSubstr("Dupl: 1  -  \n    ** ERRO: Outro usuário"));
    EXPECT_EQ(impressas(), "2");
}

TEST_F(ImpressaoDeDuplicatas, DoesNotWaitForAColleagueWhoIsInvoicing)
{
    duplicata(1);
    const TransactionGuard colega(banco.connection);
    banco.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = NUM_DUPLICATA");
    Imprime(1, 1, 1);
    ASSERT_FALSE(mostrados.empty()) << disse.last().toStdString();
    EXPECT_EQ(mostrados.back().title, "Duplicata 1") << "as its PDF will be called";
    EXPECT_EQ(mostrados.front().title, "Duplicata 1 (via para arquivo)") << "it has no slip";
    EXPECT_EQ(impressas(), "1");
}

TEST_F(ImpressaoDeDuplicatas, AnInvoiceOfFreightThatNoLongerCountsGoesOutOnlyOnPurpose)
{
    for (const int numero : {1, 2, 3}) {
        duplicata(numero, {{"DATA_PAGAMENTO", numero == 3 ? QDate(2024, 1, 9) : QDate()}});
        faturado(numero, 100, numero);
    }
    ctrc(5, 100, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}}); // and replaced itself
    ctrc(10, 80, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 5}});
    ctrc(6, 100, {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 3}});
    ctrc(7, 100, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 2}}); // for the same amount
    imprime(1, 3);
    EXPECT_THAT(disse.last().toStdString(),
                HasSubstr("Duplicata 1: o CTRC 1 (100,00) foi substituído pelo CTRC 10 (80,00)\r\n\r\n"));
    EXPECT_EQ(impressas(), "");
    sim(2);
    imprime(1, 3);
    EXPECT_EQ(impressas(), "1; 2; 3");

    // The authority denied the one, and has a cancellation of the other that wasn't made here.
    duplicata(4);
    for (const int numero : {8, 9}) faturado(numero, 100, 4);
    banco.execute("update CTRC set RECUSA_SEFAZ = 'D' where CODIGO = 8");
    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = '135' where CODIGO = 9");
    imprime(4, 4);
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Duplicata 4: o CTRC 8 (100,00) foi negado pela SEFAZ\r\n"
                                                      "Duplicata 4: o CTRC 9 (100,00) foi cancelado na SEFAZ\r\n"));
    EXPECT_EQ(impressas(), "1; 2; 3");
    EXPECT_EQ(le("select CODIGO from CTRC where COD_DUPLICATA = 4 and CTRC_COBRAVEL(CODIGO, COD_FILIAL)"), "")
        << "nor on their next invoice";
}

TEST_F(ImpressaoDeDuplicatas, EachCopyNamesTheBranchAsItWasWhenTheInvoiceWasMade)
{
    duplicata(1, {{"DATA_EMISSAO", QDate(2024, 1, 31)}});
    duplicata(2, {{"DATA_EMISSAO", QDate(2024, 2, 1)}});
    banco.execute("update FILIAL set RAZAO_SOCIAL = 'SERRA NOVA', VALE_DESDE = '2024-02-01' where COD_FILIAL = 1");
    imprime(1, 2);
    EXPECT_THAT(impresso(0), AllOf(HasSubstr("VIAÇÃO SERRA LTDA"), HasSubstr("SERRA NOVA")));
}

TEST_F(ImpressaoDeDuplicatas, AProtocolHasTheFirstFiveOfALocalCustomer)
{
    Paths::writeWhole(banco.folder() + "Instalacao.conf",
                      "protocolo.cep_inicio = 13000-000\nprotocolo.cep_fim = 13099999");
    Settings::reload();
    banco.execute("update CLIENTE set ENDERECO_COBRANCA_CIDADE = 'SALTO', "
                  "ENDERECO_COBRANCA_CEP = iif(COD_CLIENTE = 'BETA', '13099999', '13100000') "
                  "where COD_CLIENTE <> 'ACME'");
    for (int numero = 1; numero <= 7; ++numero) duplicata(numero);
    duplicata(8, {{"COD_CLIENTE", "BETA"}});
    duplicata(9, {{"COD_CLIENTE", "GAMA"}});
    imprime(1, 9, "cbxprotocolo");
    EXPECT_EQ(QString::fromStdString(impresso(0)).count("ACME"), 1);
    EXPECT_THAT(impresso(0),
                AllOf(HasSubstr("000005"), Not(HasSubstr("000006")), HasSubstr("BETA"), Not(HasSubstr("GAMA"))));
    EXPECT_EQ(impressas(), "");
}

TEST_F(ImpressaoDeDuplicatas, WhoHasMovedGetsOneProtocolAtHisNewAddress)
{
    for (const int numero : {1, 2}) duplicata(numero);
    remete({{1, 1}});
    banco.execute("update CLIENTE set ENDERECO_COBRANCA_LOGRADOURO = 'RUA NOVA' where COD_CLIENTE = 'ACME'");
    imprime(2, 2);
    imprime(1, 2, "cbxprotocolo");
    EXPECT_EQ(QString::fromStdString(impresso()).count("ACME"), 1);
    EXPECT_THAT(impresso(), AllOf(HasSubstr("RUA NOVA 5"), HasSubstr("000001"), HasSubstr("000002")));
}

TEST_F(ImpressaoDeDuplicatas, OnlyWhatTheServerTookIsSaidToBeSent)
{
    TestMail &correio = TestMail::server();
    correio.trust();
    correio.forget();
    banco.execute("update CLIENTE set EMAIL = lower(COD_CLIENTE) || '@cliente.example' where COD_CLIENTE <> 'BETA'");
    duplicata(1);
    duplicata(2, {{"COD_CLIENTE", "BETA"}});
    duplicata(3, {{"COD_CLIENTE", "GAMA"}, {"DATA_PAGAMENTO", QDate(2026, 12, 10)}});

    contaDeEmail("errada");
    Imprime(1, 1, 1, true);
    EXPECT_THAT(disse.last().toStdString(), AllOf(HasSubstr("0 de 1"), HasSubstr("** ERRO: Erro na conex")));
    EXPECT_EQ(impressas(), "");

    contaDeEmail(correio.password);
    EXPECT_EQ(imprime(1, 3, "chkEnviaPorEmail"), "Dupl: 1  -  acme@cliente.example\n"
                                                 "Dupl: 2  -  \n    ** ERRO: Sem Email\n"
                                                 "Dupl: 3  -  gama@cliente.example");
    EXPECT_TRUE(disse.last().startsWith("Duplicatas enviadas por e-mail: 2 de 3"));
    EXPECT_EQ(impressas(), "1; 3");
    ASSERT_EQ(correio.received().size(), 2);
    const QJsonObject ultimo = correio.received().last();
    EXPECT_EQ(ultimo["headers"]["Subject"].toString(), "Duplicata de transporte nº: 3  -  VIAÇÃO SERRA LTDA");
    EXPECT_EQ(ultimo["attachments"].toArray().size(), 1);
    const auto corpo = [&](int qual) { return QJsonDocument(correio.received().at(qual)).toJson().toStdString(); };
    EXPECT_THAT(corpo(1), HasSubstr("paga, em 10/12/2026"));
    EXPECT_THAT(corpo(0), Not(HasSubstr("paga, em")));

    // Only the copy for the folder of sent mail failed: the customer has his invoice.
    duplicata(4, {{"DATA_PAGAMENTO", QDate(2026, 12, 10)}, {"VALOR_PAGO", 300}});
    banco.execute("update CONFIGURACAO set EMAIL_IMAP_HOST = :host, EMAIL_IMAP_PORTA = 1, "
                  "EMAIL_IMAP_ITENS_ENVIADO = 'Enviados'", {{"host", correio.host}});
    EXPECT_THAT(imprime(4, 4, "chkEnviaPorEmail").toStdString(), HasSubstr("** AVISO: Erro na conex"));
    EXPECT_TRUE(disse.last().startsWith("Duplicatas enviadas por e-mail: 1 de 1"));
    EXPECT_EQ(impressas(), "1; 3; 4");
    EXPECT_THAT(corpo(2), AllOf(HasSubstr("Recebido 300,00 em 10/12/2026"), Not(HasSubstr("de novo"))));
    EXPECT_THAT(arquivosEm(PastaTemporaria), testing::IsEmpty());
}

TEST_F(ImpressaoDeDuplicatas, WhoStopsTheMailsGoesOnWithTheCustomersWhoHaveNone)
{
    TestMail &correio = TestMail::server();
    correio.trust();
    correio.forget();
    contaDeEmail(correio.password);
    banco.execute("update CLIENTE set EMAIL = 'acme@cliente.example' where COD_CLIENTE = 'ACME'");
    duplicata(1, {{"COD_CLIENTE", "BETA"}});
    for (const int numero : {2, 3, 4, 5}) duplicata(numero);
    const auto form = dialogo("TfrmImpressaoDuplicatas");
    parte<Edit>(*form, "edtInicio").setValue(1);
    parte<Edit>(*form, "edtFim").setValue(5);
    parte<CheckBox>(*form, "chkEnviaPorEmail").setChecked(true);
    {
        QTimer impaciente;
        QObject::connect(&impaciente, &QTimer::timeout, [&] {
            if (!correio.received().isEmpty()) parte<Button>(*form, "btnParar").click();
        });
        impaciente.start(5);
        form->BtGravar.click();
    }
    ASSERT_LT(correio.received().size(), 4);
    parte<Edit>(*form, "edtFim").setValue(0);
    form->BtGravar.click(); // refused
    parte<Edit>(*form, "edtFim").setValue(5);
    form->BtGravar.click();
    EXPECT_EQ(correio.received().size(), 4);
    EXPECT_EQ(impressas(), "2; 3; 4; 5");
    EXPECT_THAT(parte<Memo>(*form, "mmoListaEmails").text(), Contem("ERRO: Sem Email")) << "that one still waits";
}

TEST_F(ImpressaoDeDuplicatas, WhoSendsAgainAfterSomeFailedMeansThose)
{
    TestMail &correio = TestMail::server();
    correio.trust();
    correio.forget();
    contaDeEmail(correio.password);
    banco.execute("update CLIENTE set EMAIL = lower(COD_CLIENTE) || '@cliente.example'");
    banco.execute("update CLIENTE set EMAIL = 'beta@cliente..example' where COD_CLIENTE = 'BETA'");
    for (const auto &[numero, cliente] : {std::pair{1, "ACME"}, {2, "BETA"}, {3, "GAMA"}})
        duplicata(numero, {{"COD_CLIENTE", cliente}});
    const auto form = dialogo("TfrmImpressaoDuplicatas");
    const auto envia = [&](int de, int ate) {
        parte<Edit>(*form, "edtInicio").setValue(de);
        parte<Edit>(*form, "edtFim").setValue(ate);
        form->BtGravar.click();
        QString quem;
        for (const QJsonObject &email : correio.received()) quem += email["headers"]["To"].toString().left(1);
        return quem;
    };
    parte<CheckBox>(*form, "chkEnviaPorEmail").setChecked(true);
    EXPECT_EQ(envia(1, 3), "ag");
    EXPECT_EQ(envia(3, 3), "agg") << "asked for alone";
    banco.execute("update CLIENTE set EMAIL = 'beta@cliente.example' where COD_CLIENTE = 'BETA'");
    EXPECT_EQ(envia(1, 3), "aggb");
    EXPECT_EQ(disse.last(), "Duplicatas enviadas por e-mail: 3 de 3");
    EXPECT_EQ(parte<Memo>(*form, "mmoListaEmails").text().count("Dupl: "), 3);

    banco.execute("update CLIENTE set EMAIL = 'NÃO TEM' where COD_CLIENTE = 'ACME'");
    EXPECT_EQ(envia(1, 3), "aggbbg");
    EXPECT_EQ(envia(1, 3), "aggbbg") << "nobody twice because one has no address";
    EXPECT_EQ(envia(2, 3), "aggbbgbg") << "asked for, though they have theirs";
}

} // namespace
