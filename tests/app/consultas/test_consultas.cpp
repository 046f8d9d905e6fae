#include "../programa.h"

#include "app/forms/TelaComum.h"
#include "app/usuarios/Captcha.h"
#include "base/clock.h"

namespace {

using testing::ElementsAre;

struct Dialogs : Programa
{
    ModalScript user;
};

TEST_F(Dialogs, AStreetIsFoundByAPartOfItsName)
{
    user.then<TfrmTelaComum>([](TfrmTelaComum &form) {
        EXPECT_EQ(parte<LookupBox>(form, "edtUF").text(), Dados->qrFilial.string("UF"));
        parte<Edit>(form, "edtLogradouro").setText("avenida francisco glic");
        parte<Button>(form, "btnBusca").click();
        form.BtGravar.click();
    });
    const EnderecoCep found = AbrePesquisaCep();
    EXPECT_THAT((QStringList{found.cidade, found.rua, found.bairro, found.cep, found.uf, found.codigoIbge}),
                ElementsAre("Campinas", "Avenida Francisco Glicério", "Centro", "13010111", "SP", "3509502"));
    EXPECT_EQ(AbrePesquisaCep().cep, "") << "cancelled";
}

TEST_F(Dialogs, AccountsOfOneKindAreToPickFrom)
{
    banco.execute("delete from PLANO_DE_CONTAS");
    banco.execute("insert into PLANO_DE_CONTAS (COD_PLANO_CONTA, COD_PAI, DESCRICAO, ENTRADA_SAIDA) "
                  "values (1, -1, 'RECEITAS', 'E')");
    banco.execute("insert into PLANO_DE_CONTAS (COD_PLANO_CONTA, COD_PAI, DESCRICAO, ENTRADA_SAIDA) "
                  "values (2, -1, 'DESPESAS', 'S')");
    user.then<TfrmTelaComum>([](TfrmTelaComum &form) {
        auto &tree = parte<Tree>(form, "treePlanoConta");
        EXPECT_EQ(tree.model()->rowCount(), 1);
        EXPECT_FALSE(tree.currentIndex().isValid()) << "an Enter too many would take the first";
        tree.setCurrentIndex(tree.model()->index(0, 0));
        form.BtGravar.click();
    });
    EXPECT_EQ(EscolhePlanoConta(u'S'), 2);
    banco.execute("insert into PLANO_DE_CONTAS (COD_PLANO_CONTA, COD_PAI, DESCRICAO, ENTRADA_SAIDA) "
                  "values (3, 2, 'COMBUSTÍVEL', 'S')");
    user.then<TfrmTelaComum>([](TfrmTelaComum &form) { form.BtGravar.click(); });
    EXPECT_EQ(EscolhePlanoConta(u'S', 3), 3) << "who only looks keeps what he has";
    EXPECT_EQ(EscolhePlanoConta(u'S'), -1) << "cancelled";
}

struct Notices : Dialogs
{
    Notices()
    {
        banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) "
                      "values ('1', '90720002000148', 'ALVORADA')");
        banco.execute("insert into ATENDIMENTO_CLIENTE (COD_ATEND_CLIENTE, COD_CLIENTE, DESCRICAO, AVISAR, CAPTCHA) "
                      "values (7, '1', 'PAGA EM CHEQUE', 'T', 'T')");
    }
    bool aindaAvisa() { return banco.value("select AVISAR from ATENDIMENTO_CLIENTE").toString() == "T"; }
};

TEST_F(Notices, AreReadBeforeTheyGo)
{
    // Who does not type the code stays with the notice.
    user.then<TfrmTelaComum>([](TfrmTelaComum &form) {
        form.BtCancelar.click();
        EXPECT_EQ(form.result(), QDialog::Rejected);
    });
    MostraAvisosAtendimento("1");
    EXPECT_THAT(user.opened(), ElementsAre("TfrmAvisoAtendimento", "TfrmCaptcha"));
    EXPECT_TRUE(aindaAvisa());
    banco.execute("update ATENDIMENTO_CLIENTE set CAPTCHA = 'F'");
    user.then<TfrmTelaComum>([](TfrmTelaComum &form) { form.BtCancelar.click(); });
    MostraAvisosAtendimento("1");
    EXPECT_EQ(user.opened().size(), 3) << "not every one wants the code";
}

TEST_F(Notices, CanBeSwitchedOff)
{
    const auto confirms = [](TfrmCaptcha &captcha) {
        captcha.edtCapcha.setText(captcha.lblCaptcha.text());
        captcha.BtGravar.click();
    };
    const auto ticks = [](TfrmTelaComum &form) {
        parte<CheckBox>(form, "cbxNaoExibir").setChecked(true);
        form.BtCancelar.click();
    };
    disse.answer(Message::Answer::No);
    user.then<TfrmTelaComum>(ticks).then<TfrmCaptcha>(confirms);
    MostraAvisosAtendimento("1");
    EXPECT_EQ(disse.last(),
              QString("Tem certeza de que deseja marcar a opção\r\n\"Não exibir este atendimento novamente\"?"));
    EXPECT_TRUE(aindaAvisa());

    disse.answer(Message::Answer::Yes);
    user.then<TfrmTelaComum>(ticks).then<TfrmCaptcha>(confirms);
    MostraAvisosAtendimento("1");
    EXPECT_FALSE(aindaAvisa());
    EXPECT_THAT(auditoria(),
                ElementsAre("EDIT ATENDIMENTO_CLIENTE 7 MARCOU PARA NÃO EXIBIR O AVISO DO CLIENTE 90720002000148 "
                            "ALVORADA, TIPO , NÚMERO 7, NA FILIAL "));
    MostraAvisosAtendimento("1");
    EXPECT_EQ(user.opened().size(), 4) << "there is none left";
}

TEST_F(Dialogs, ACertificateWarnsTenDaysBefore)
{
    const Clock::Fixed today(QDate(2026, 3, 5));
    const struct
    {
        QDate expiry;
        const char *days;
    } cases[] = {
        {{}, nullptr}, {{2026, 3, 15}, nullptr}, {{2026, 3, 14}, "9"}, {{2026, 3, 5}, "0"}, {{2026, 3, 4}, "-1"}};
    for (const auto &[expiry, days] : cases) {
        banco.execute("update FILIAL set CTE_VENCIMENTO_CERTIFICADO = :dia", {{"dia", expiry}});
        dados.qrFilial.reopen();
        QString said;
        if (days) user.then<TfrmTelaComum>([&](TfrmTelaComum &form) { said = parte<Label>(form, "lblDias").text(); });
        EXPECT_EQ(VerificaVencimentoCertificado(), days != nullptr);
        if (days) EXPECT_EQ(said, QString("Faltam apenas %1 dias para o vencimento").arg(days));
    }
}

} // namespace
