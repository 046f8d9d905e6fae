#include "../app/programa.h"
#include "marcas.h"

#include "app/principal/Principal.h"
#include "base/clock.h"
#include "base/secret.h"

#include <QTest>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct Configuracao : Programa
{
    QString guardado(const char *coluna)
    {
        return banco.value(QString("select %1 from CONFIGURACAO").arg(coluna)).toString();
    }
    // How a setting of the bills stands after somebody has chosen that value and saved.
    QString muda(const QString &coluna, const char *valor)
    {
        disse.clear();
        TfrmConfiguracao form;
        digita(form, {{coluna, valor}});
        form.BtGravar.click();
        return banco.value(QString("select %1 from PARAMETROS_CTRC").arg(coluna)).toString();
    }
};

TEST_F(Configuracao, PasswordsAreNeitherShownNorStoredNorAuditedInClear)
{
    {
        TfrmConfiguracao form;
        digita(form, {{"EMAIL_HOST", "smtp.serraclara.example"}, {"EMAIL_SENHA", "segredo!"}});
        form.BtGravar.click();
        EXPECT_EQ(form.result(), QDialog::Accepted);
    }
    const QString stored = guardado("EMAIL_SENHA");
    EXPECT_TRUE(Secret::isEncrypted(stored));
    EXPECT_EQ(Secret::decrypt(stored), "segredo!");

    TfrmConfiguracao form;
    auto &edit = dynamic_cast<Edit &>(campo(form, "EMAIL_SENHA"));
    EXPECT_EQ(edit.text(), QString(8, QChar(0x2022)));
    digita(form, {{"EMAIL_LOGIN", "maria"}});
    form.BtGravar.click();
    EXPECT_EQ(guardado("EMAIL_SENHA"), stored) << "untouched";

    Query trail(dados.IB_ConexaoAuxiliar);
    trail.select("select list(CAMPO || '=' || coalesce(ATUAL, ''), ';') as TUDO from AUDITORIA_DETALHE").open();
    EXPECT_THAT(trail.string("TUDO").toStdString(), HasSubstr("smtp.serraclara.example"));
    EXPECT_THAT(trail.string("TUDO").toStdString(), testing::Not(HasSubstr("segredo")));
}

// In January December's files are still to be made.
TEST_F(Configuracao, AnotherTaxRegimeLeavesTheMonthsBeforeAsTheyWere)
{
    const struct
    {
        int dia, regime;
        QDate desde;       // typed after it, when valid
        const char *valem; // on the last day of December and the first of January
    } mudancas[] = {{12, 1, {}, "21"},
                    {13, 3, {}, "23"}, // the wrong one was chosen
                    {14, 3, {2026, 12, 1}, "33"}};
    for (const auto &[dia, regime, desde, valem] : mudancas) {
        const Clock::Fixed relogio({2027, 1, dia});
        TfrmConfiguracao form;
        form.edtRegime.setValue(regime);
        if (desde.isValid()) form.edtRegimeDesde.setDate(desde);
        form.BtGravar.click();
        EXPECT_EQ(valor("select REGIME_EM(date '2026-12-31') || REGIME_EM(date '2027-01-01') from RDB$DATABASE"),
                  valem);
    }
    EXPECT_EQ(disse.texts(), QStringList());
}

TEST_F(Configuracao, CancelChangesNothing)
{
    TfrmConfiguracao form;
    digita(form, {{"EMAIL_HOST", "errado"}, {"SERIE_CTRC", "9"}});
    form.BtCancelar.click();
    EXPECT_EQ(guardado("EMAIL_HOST"), "");
    EXPECT_EQ(dados.tbConfig.string("EMAIL_HOST"), "");
    EXPECT_EQ(dados.tbParametro_CTRC.string("SERIE_CTRC"), "1");
}

TEST_F(Configuracao, ASecondOkStoresWhatTheFirstCouldNot)
{
    TfrmConfiguracao form;
    digita(form, {{"EMAIL_HOST", "novo"}, {"SERIE_CTRC", "9"}});
    {
        const TransactionGuard bill(banco.connection);
        banco.execute("update PARAMETROS_CTRC set NUMERO = 57");
        form.BtGravar.click();
    }
    EXPECT_EQ(disse.texts().size(), 1);
    EXPECT_EQ(guardado("EMAIL_HOST"), "");
    form.BtGravar.click();
    EXPECT_EQ(guardado("EMAIL_HOST"), "novo");
    EXPECT_EQ(banco.value("select SERIE_CTRC from PARAMETROS_CTRC"), "9");
    EXPECT_EQ(auditoria().size(), 2);
}

TEST_F(Configuracao, TheExchangeOfDataShowsItsPageAlone)
{
    const auto form = FormRegistry::create<TfrmConfiguracao>("TfrmConfigExportacao");
    form->show();
    EXPECT_TRUE(form->pgPrincipal.isActive(form->tabFiliais));
}

TEST_F(Configuracao, ProductionBeginsWithAWordAboutTheTests)
{
    EXPECT_EQ(muda("HAMBIENTE_CTE", "Produção"), "Produção");
    EXPECT_EQ(disse.texts(), QStringList());
    EXPECT_EQ(muda("HAMBIENTE_CTE", "Homologação"), "Homologação");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, PROTOCOLO_TRANSMISSAO) values (1, 1, '135')");
    EXPECT_EQ(muda("HAMBIENTE_CTE", "Produção"), "Produção");
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("CT-e já autorizados: 1.")));
}

TEST_F(Configuracao, AChoiceShowsWhenItsPageDoesAndIsNoChangeByThat)
{
    insere("STATUS_CLIENTE", {{"COD_STATUS", 900}, {"DESCRICAO", "EM ANÁLISE"}});
    banco.execute("update PARAMENTROS_CLIENTE set COD_STATUS_INICIAL = 900");
    TfrmConfiguracao form;
    form.show();
    campo(form, "COD_STATUS_INICIAL").focus();
    EXPECT_EQ(dynamic_cast<LookupBox &>(campo(form, "COD_STATUS_INICIAL")).text(), "EM ANÁLISE");
    form.BtGravar.click();
    EXPECT_EQ(banco.value("select COD_STATUS_INICIAL from PARAMENTROS_CLIENTE"), 900);
    EXPECT_EQ(auditoria(), QStringList());
}

// While somebody looks through the settings, others go on issuing bills.
TEST_F(Configuracao, NumbersGivenOutMeanwhileStay)
{
    TfrmConfiguracao form;
    banco.execute("update PARAMETROS_CTRC set NUMERO = 57");
    digita(form, {{"SERIE_CTRC", "2"}});
    form.BtGravar.click();
    EXPECT_EQ(banco.value("select NUMERO || '/' || SERIE_CTRC from PARAMETROS_CTRC").toString(), "57/2");
}

TEST_F(Configuracao, WhatAColleagueSavesWhileTheyAreLookedAtHoldsHereToo)
{
    {
        TfrmConfiguracao form;
        banco.execute("update PARAMETROS_CTRC set SERIE_CTRC = '8'");
        form.BtCancelar.click();
    }
    EXPECT_EQ(dados.tbParametro_CTRC.string("SERIE_CTRC"), "8");
}

TEST_F(Configuracao, EveryStationWorksByThemFromThenOn)
{
    TfrmPrincipal station;
    station.show();
    station.AlertaEventos.listen({"PARAMETROS"});
    for (int i = 0; i < 50 && dados.tbParametro_Manifesto.string("SERIE") != u"7"; ++i) { // it may not hear at once
        TfrmConfiguracao().BtGravar.click();
        banco.execute("update PARAMETROS_MANIFESTO set SERIE = '7'"); // what the windows here have not read
        QTest::qWait(20);
    }
    EXPECT_EQ(dados.tbParametro_Manifesto.string("SERIE"), "7");
}

// One can't work there, and the first one would be taken for it at the next start.
TEST_F(Configuracao, TheSystemIsNotOpenedInAnInactiveBranch)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, STATUS) values (2, '2', 'SUL', 'F')");
    TfrmConfiguracao form;
    digita(form, {{"COD_FILIAL", 2}});
    form.BtGravar.click();
    EXPECT_EQ(guardado("COD_FILIAL"), "1");
}

TEST_F(Configuracao, WhatIsTickedMayBeChanged)
{
    const auto listed = [&](const char *what) { return banco.value(QString("select count(*) from ") + what).toInt(); };
    TfrmConfiguracao form;
    tick(form, "grdCamposCtrc", "OBS");
    tick(form, "grdUsuariosCtrc", "201");
    tick(form, "grdTabelas", "ROTA");
    EXPECT_EQ(listed("CTRC_CAMPOS_APTOS_CORRECAO where NOME_CAMPO = 'OBS'"), 1);
    form.BtGravar.click();
    EXPECT_EQ(listed("CTRC_CAMPOS_APTOS_CORRECAO where NOME_CAMPO = 'OBS'"), 0);
    EXPECT_EQ(listed("CTRC_USUARIO_APTO_ALTERACAO where COD_USUARIO = 201"), 1);
    EXPECT_TRUE(dados.qrTabelasExportacao.locate("NOME_TABELA", "ROTA"));
}

// Elsewhere a row can't arrive without those that it names, and an invoice without its bills is none.
TEST_F(Configuracao, ATickedRegisterTakesAlongWhatItRefersToAndItsParts)
{
    const auto share = [](const char *table) {
        TfrmConfiguracao form;
        tick(form, "grdTabelas", table);
        form.BtGravar.click();
    };
    const auto isTicked = [this](const char *table) { return dados.qrTabelasExportacao.locate("NOME_TABELA", table); };
    share("ATENDIMENTO_CLIENTE");
    for (const char *table : {"CLIENTE", "GRUPO_FATURAMENTO", "USUARIO", "FILIAL"})
        EXPECT_TRUE(isTicked(table)) << table;
    for (const char *table : {"DUPLICATA", "UCTABRIGHTS"}) EXPECT_FALSE(isTicked(table)) << table;
    share("CLIENTE"); // no more: its calls need it
    EXPECT_TRUE(isTicked("CLIENTE"));
    share("DUPLICATA");
    for (const char *table : {"DUPLICATA_ITENS", "CTRC", "CTRC_COMPOSICAO", "NOTAS_FISCAIS_CTRC", "TABELA_COMPOSICAO",
                              "ENTREGAS_ENTREGUES_ITENS"})
        EXPECT_TRUE(isTicked(table)) << table;
}

TEST_F(Configuracao, ABranchThatBeginsWithACopyNumbersInItsRangeAtOnce)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, STATUS) values (2, '2', 'SUL', 'T')");
    dados.IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR (NOME_TABELA) values ('ROTA')");
    dados.qrTabelasExportacao.reopen();
    TfrmConfiguracao form;
    digita(form, {{"COD_FILIAL", 2}});
    form.BtGravar.click();
    EXPECT_EQ(ValorGenerator("GEN_TABELA_COMPOSICAO") / 10'000'000, 2);
}

TEST_F(Configuracao, TheCounterOfBillsAndOfCollectionsCannotGoBackBehindAnIssuedOne)
{
    for (const int codigo : {4, 5}) {
        insere("CTRC", {{"CODIGO", codigo}, {"COD_FILIAL", 1}});
        insere("COLETAS", {{"COD_COLETA", codigo}, {"COD_FILIAL", 1}});
    }
    parametros("NUMERO = 5");
    banco.execute("update PARAMETROS_COLETA set NUMERO = 5");
    for (const char *pagina : {"Emissão", "tabColetas"}) {
        TfrmConfiguracao form;
        for (const int numero : {3, 5}) {
            for (Control *field : parte<Page>(form, pagina).fields())
                if (field->column() == u"NUMERO") field->setValue(numero);
            form.BtGravar.click();
            EXPECT_EQ(form.result() == QDialog::Accepted, numero == 5) << pagina;
        }
    }
}

// Each is typed in the window; what it holds from before may stay.
TEST_F(Configuracao, WhatNobodyCouldWorkWithIsRefused)
{
    const struct
    {
        const char *campo;
        QVariant valor;
        bool passa;
    } casos[] = {{"edtSERIE_CTRC", "001", false}, {"edtSERIE_CTRC", "12", true}, {"edtSERIE_CTRC", "U", true},
                 {"edtSERIE", "01", false},       {"edtSERIE", "A1", false},     {"edtSERIE", {}, false},
                 {"edtSERIE", "0", true},         {"edtMODELO", {}, false},      {"edtCOD_FILIAL", {}, false},
                 {"edtNUM_DUPLICATA", 7, false},  {"edtNUM_DUPLICATA", 9, true}};
    insere("DUPLICATA", {{"COD_DUPLICATA", 7}, {"COD_FILIAL", 1}});
    for (const auto &[campo, valor, passa] : casos) {
        SCOPED_TRACE(campo + (' ' + valor.toString().toStdString()));
        banco.execute("update PARAMETROS_CTRC set SERIE_CTRC = '005'");
        TfrmConfiguracao form;
        dynamic_cast<Control &>(*form.findChild<QWidget *>(campo)).setValue(valor);
        form.BtGravar.click();
        EXPECT_EQ(form.result() == QDialog::Accepted, passa) << disse.last().toStdString();
    }
}

} // namespace
