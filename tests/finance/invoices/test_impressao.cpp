#include "../../net/testmail.h"
#include "../bank/cobranca.h"
#include "finance/invoices/impressao/Formularios.h"

using namespace Duplicatas;
using testing::AllOf;
using testing::Contains;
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
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
    EXPECT_EQ(imprime(4, 4), "Dupl: 4 - \n    ** ERRO: Duplicata cancelada");
    ASSERT_EQ(mostrados.size(), 0u);

    Imprime(2, 2, 1);
    EXPECT_THAT(disse.texts(), Contains("Confirma a impressão?"));
    EXPECT_THAT(impresso(0), AllOf(HasSubstr("AVISO DE"), HasSubstr("Cinquenta Reais"), Not(HasSubstr("Ficha de"))));
    EXPECT_THAT(impresso(1), AllOf(HasSubstr("237-2"), HasSubstr("09/00000000002-P"), HasSubstr("31-1"),
                                   HasSubstr("BETA"), Not(HasSubstr("AVISO DE")), Not(HasSubstr("DO SUL"))));
    imprime(3, 4);
    EXPECT_THAT(disse.texts().join(u'\n').toStdString(),
                HasSubstr("Confirma a impressão?\r\n\r\nA duplicata 3 ainda não tem boleto."));
    EXPECT_THAT(impresso(3), AllOf(HasSubstr("AVISO DE"), HasSubstr("777,00"), Not(HasSubstr("Ficha de"))));
    banco.execute("update DUPLICATA set COD_TIPO_COBRANCA_FATURAMENTO = 2 where COD_DUPLICATA = 3");
    Imprime(3, 3, 1);
    EXPECT_THAT(impresso(), Not(HasSubstr("AVISO DE"))) << "who pays the driver waits for no slip";
    // Printed again: nobody shall pay twice, or wait for a slip.
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-02-09', COD_TIPO_COBRANCA_FATURAMENTO = 1");
    for (const int numero : {2, 3}) {
        disse.clear();
        Imprime(numero, numero, 1);
        EXPECT_EQ(disse.texts().value(0), "Confirma a impressão?");
        EXPECT_THAT(impresso(), AllOf(HasSubstr("PAGA em 09/02/2024"), Not(HasSubstr("AVISO DE"))));
    }
    EXPECT_EQ(impressas(), "2; 3");
    EXPECT_EQ(le("select ULTIMA_DUPLICATA_IMPRESSA from PARAMETROS_FATURAMENTO"), "3");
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
    EXPECT_EQ(recusadas, "Dupl: 2 - \n    ** ERRO: Duplicata cancelada\n"
                         "Dupl: 3 - \n    ** ERRO: Duplicata excluída");
    EXPECT_EQ(impressas(), "1");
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

TEST_F(ImpressaoDeDuplicatas, AProtocolHasTheFirstFiveOfALocalCustomer)
{
    Paths::writeWhole(banco.folder() + "Instalacao.conf",
                      "protocolo.cep_inicio = 13000-000\nprotocolo.cep_fim = 13099999");
    Settings::reload();
    for (int numero = 1; numero <= 7; ++numero) duplicata(numero);
    for (const auto &[numero, cliente, cep] : {std::tuple{8, "BETA", "13099999"}, {9, "GAMA", "13100000"}})
        duplicata(
            numero,
            {{"COD_CLIENTE", cliente}, {"NOME_CLIENTE", cliente}, {"CIDADE_COBRANCA", "SALTO"}, {"CEP_COBRANCA", cep}});
    imprime(1, 9, "cbxprotocolo");
    EXPECT_EQ(QString::fromStdString(impresso(0)).count("ACME"), 1);
    EXPECT_THAT(impresso(0),
                AllOf(HasSubstr("000005"), Not(HasSubstr("000006")), HasSubstr("BETA"), Not(HasSubstr("GAMA"))));
    EXPECT_EQ(impressas(), "");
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
    EXPECT_EQ(imprime(1, 3, "chkEnviaPorEmail"), "Dupl: 1 - acme@cliente.example\n"
                                                 "Dupl: 2 - \n    ** ERRO: Sem e-mail\n"
                                                 "Dupl: 3 - gama@cliente.example");
    EXPECT_TRUE(disse.last().startsWith("Duplicatas enviadas por e-mail: 2 de 3"));
    EXPECT_EQ(impressas(), "1; 3");
    ASSERT_EQ(correio.received().size(), 2);
    const QJsonObject ultimo = correio.received().last();
    EXPECT_EQ(ultimo["headers"]["Subject"].toString(), "Duplicata de transporte Nº 3 - VIAÇÃO SERRA LTDA");
    EXPECT_EQ(ultimo["attachments"].toArray().size(), 1);

    // Only the copy for the folder of sent mail failed: the customer has his invoice.
    duplicata(4, {{"DATA_PAGAMENTO", QDate(2026, 12, 10)}, {"VALOR_PAGO", 300}});
    banco.execute("update CONFIGURACAO set EMAIL_IMAP_HOST = :host, EMAIL_IMAP_PORTA = 1, "
                  "EMAIL_IMAP_ITENS_ENVIADO = 'Enviados'",
                  {{"host", correio.host}});
    EXPECT_THAT(imprime(4, 4, "chkEnviaPorEmail").toStdString(), HasSubstr("** AVISO: Erro na conex"));
    EXPECT_TRUE(disse.last().startsWith("Duplicatas enviadas por e-mail: 1 de 1"));
    EXPECT_EQ(impressas(), "1; 3; 4");
    EXPECT_THAT(arquivosEm(PastaTemporaria), testing::IsEmpty());
}

} // namespace
