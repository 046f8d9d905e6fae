#include "clientes.h"

#include "customers/ObservacaoCliente.h"
#include "customers/RegrasNegocio.h"
#include "customers/ResumoColeta.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr auto repetida =
    "Já existe uma coleta para este cliente nesta mesma data.\r\nConfirme os dados para evitar duplicidades.";

struct Regras : Clientes
{
    const QString codigo = cadastra();
    void coleta(int numero, int filial, const char *data, const char *destinatario = "")
    {
        banco.execute(
            "insert into COLETAS (COD_COLETA, COD_FILIAL, COD_CLIENTE, DATA, DESTINATARIO, COD_TIPO_MERCADORIA) "
            "values (:numero, :filial, :cliente, :data, :destinatario, 1)",
            {{"numero", numero},
             {"filial", filial},
             {"cliente", codigo},
             {"data", data},
             {"destinatario", destinatario}});
    }
};

TEST_F(Regras, OnlyAStatusThatSaysSoAllowsCollections)
{
    const struct
    {
        const char *permite;
        bool passa;
    } casos[] = {{"'T'", true}, {"'F'", false}, {"null", false}};
    for (const auto &[permite, passa] : casos) {
        banco.execute(QStringLiteral("update STATUS_CLIENTE set PERMITE_COLETA = ") + permite);
        EXPECT_EQ(TfrmRegrasNegocio::VerificaStatusCliente(codigo), passa) << permite;
    }
    EXPECT_FALSE(TfrmRegrasNegocio::VerificaStatusCliente("1144477700016101")) << "nobody is this";
    EXPECT_EQ(disse.texts().size(), 3);
    EXPECT_EQ(disse.last(), "O status atual deste cliente não permite\r\nlançamentos de coletas de mercadoria");
}

TEST_F(Regras, NoCollectionBeforeTheLatest)
{
    EXPECT_TRUE(TfrmRegrasNegocio::VerificaColeta("DATA", codigo));
    coleta(1, 1, "2026-03-05");
    EXPECT_TRUE(TfrmRegrasNegocio::VerificaColeta("DATA", codigo));
    coleta(2, 1, "2026-03-06");
    EXPECT_FALSE(TfrmRegrasNegocio::VerificaColeta("DATA", codigo));
    EXPECT_THAT(disse.texts(), ElementsAre("A data da coleta não pode ser menor que a data da última gerada.\r\n"
                                           "06/03/2026\r\nVerifique a data da coleta."));
}

TEST_F(Regras, AsksBeforeASecondCollectionOfTheDay)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO) values (2, '2', 'SUL')");
    coleta(1, 2, "2026-03-05");
    coleta(2, 1, "2026-03-04");
    EXPECT_TRUE(TfrmRegrasNegocio::VerificaColeta("CLIENTE", codigo));
    coleta(3, 1, "2026-03-05");
    coleta(4, 1, "2026-03-05", "CONFECÇÕES");
    EXPECT_TRUE(TfrmRegrasNegocio::VerificaColeta("cliente", codigo));
    EXPECT_THAT(disse.texts(), IsEmpty());
    telas.then<TfrmResumoColeta>([](auto &janela) {
        EXPECT_EQ(janela.edtDestinatario.text() + janela.edtTipoMercadoria.text() + janela.edtData.text(),
                  "CONFECÇÕESDIVERSOS05/03/2026");
        janela.BtGravar.click();
    });
    EXPECT_TRUE(TfrmRegrasNegocio::VerificaColeta("CLIENTE", codigo));
    coleta(5, 1, "2026-03-05"); // as they are entered now: the cargo stands with the recipients
    banco.execute("insert into COLETAS_DESTINOS (COD_COLETAS_DESTINO, COD_COLETA, COD_FILIAL, COD_CLIENTE_DESTINO, "
                  "NOTA_PESO) values (1, 5, 1, :cliente, 80)",
                  {{"cliente", codigo}});
    telas.then<TfrmResumoColeta>([this](auto &janela) {
        EXPECT_EQ(janela.edtPeso.text(), "80,00");
        EXPECT_EQ(janela.edtDestinatario.text(), valor("select RAZAOSOCIAL from CLIENTE"));
    });
    EXPECT_FALSE(TfrmRegrasNegocio::VerificaColeta("CLIENTE", codigo)) << "answered with Não";
    EXPECT_THAT(disse.texts(), ElementsAre(repetida, repetida));
}

TEST_F(Regras, WhoWasAwayForLongIsReviewed)
{
    const QDate dia(2026, 3, 5);
    EXPECT_FALSE(TfrmRegrasNegocio::VerificarCadastro(dia.addYears(-9))) << "no rule";
    banco.execute("update PARAMETROS_COLETA set DIAS_REVER_CADASTRO = 30");
    dados.tbParametro_Coleta.reopen();
    EXPECT_FALSE(TfrmRegrasNegocio::VerificarCadastro({}));
    EXPECT_FALSE(TfrmRegrasNegocio::VerificarCadastro(dia.addDays(-29)));
    EXPECT_TRUE(TfrmRegrasNegocio::VerificarCadastro(dia.addDays(-30)));
    EXPECT_THAT(
        disse.texts(),
        ElementsAre("Este cliente já está há mais de 30 dias sem movimentação.\r\nReveja seus dados cadastrais."));
}

TEST_F(Regras, AReviewCountsOnceItIsSaved)
{
    hoje.moveTo(QDateTime(QDate(2026, 4, 1), QTime(9, 0)));
    const auto revisao = [this] {
        return guardado("ULTIMA_VERIFICACAO_CADASTRO || ' ' || coalesce(COD_USUARIO_VERIF_CAD, '-')");
    };
    telas.then<TfrmCadCliente>([&](auto &form) {
        EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), codigo);
        form.BtCancelar.click();
    });
    TfrmRegrasNegocio::ReverCadastro(codigo);
    EXPECT_EQ(revisao(), "2026-03-05 -");
    telas.then<TfrmCadCliente>([](auto &form) { form.BtGravar.click(); });
    TfrmRegrasNegocio::ReverCadastro(codigo);
    EXPECT_EQ(revisao(), "2026-04-01 201");
    TfrmRegrasNegocio::ReverCadastro("nobody");
    EXPECT_EQ(telas.opened().size(), 2);
}

TEST_F(Regras, RemarksStandUnderTheCustomersName)
{
    telas.then<TfrmObservacaoCliente>([](auto &janela) {
        EXPECT_EQ(janela.lblTitulo.text(), "AURORA");
        EXPECT_EQ(janela.mmObs.text(), "DOCA 2\nLIGAR ANTES");
    });
    MostraObsCliente("AURORA", "DOCA 2\r\nLIGAR ANTES");
}

} // namespace
