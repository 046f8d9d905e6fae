#include "../app/programa.h"

#include "admin/Configuracao.h"
#include "app/principal/Principal.h"
#include "base/clock.h"
#include "base/secret.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"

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
    void emitiuNoSimples()
    {
        banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = 1");
        banco.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO, DATA_EMISSAO, PROTOCOLO_TRANSMISSAO) "
                      "values (1, 1, 'F', '2026-12-20', '135')");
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

TEST_F(Configuracao, AnotherTaxRegimeLeavesTheMonthsBeforeAsTheyWere)
{
    const auto regimes = [this] {
        return valor("select REGIME_EM(date '2026-12-31') || REGIME_EM(date '2027-01-01') "
                     "|| REGIME_EM(date '2028-01-01') from RDB$DATABASE");
    };
    banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = null"); // as in a new installation
    dados.qrRegistro.reopen();
    for (int vez = 0; vez < 2; ++vez) {
        const Clock::Fixed relogio({2027, 1, 4});
        TfrmConfiguracao form;
        for (const int regime : {1, 2}) form.edtRegime.setValue(regime); // thought better of it
        form.BtGravar.click();
        EXPECT_EQ(regimes(), "222") << "the first one always held";
    }
    const struct
    {
        QDate hoje;
        int regime;
        QVariant desde; // typed after it, unless null
        const char *valem;
        bool outrasAliquotas; // the tax rules want them
    } mudancas[] = {{{2027, 1, 12}, 1, {}, "211", true},
                    {{2027, 1, 13}, 3, {}, "233", true}, // the wrong one was chosen
                    {{2027, 2, 3}, 2, {}, "222", false}, // and that, too
                    {{2027, 2, 3}, 3, QDate(2027, 1, 1), "233", false},
                    {{2027, 12, 20}, 2, QDate(2028, 1, 1), "232", false},
                    {{2028, 1, 5}, 2, QVariant(QMetaType::fromType<QDate>()), "222", false},
                    {{2028, 1, 6}, 2, QDate(2028, 1, 1), "222", false}, // the same, with a day
                    {{2028, 2, 3}, 3, {}, "222", false}};
    for (const auto &[hoje, regime, desde, valem, outrasAliquotas] : mudancas) {
        const Clock::Fixed relogio(hoje);
        TfrmConfiguracao form;
        form.edtRegime.setValue(regime);
        if (desde.isValid()) form.edtRegimeDesde.setValue(desde);
        disse.clear();
        form.BtGravar.click();
        EXPECT_EQ(regimes(), valem);
        EXPECT_EQ(disse.texts().join(u' ').contains("Altere agora as alíquotas"), outrasAliquotas);
    }
}

TEST_F(Configuracao, ARegimeThatWouldCountForIssuedCTesIsAskedAbout)
{
    Clock::Fixed relogio({2026, 12, 29});
    emitiuNoSimples();
    TfrmConfiguracao form;
    form.edtRegime.setValue(2);
    form.BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(),
                AllOf(HasSubstr("CT-e emitidos com o regime anterior desde o dia em \"Vale desde\": 1."),
                      HasSubstr("Os que saíram sem ICMS")));
    disse.clear();
    form.edtRegimeDesde.setDate({2027, 1, 1});
    form.BtGravar.click();
    EXPECT_THAT(disse.texts(), testing::ElementsAre(Contem("no dia em que ele começar")));
    disse.clear();
    relogio.moveTo(QDate(2027, 1, 4).startOfDay());
    disse.answer(Message::Answer::Yes); // the company began in December
    form.BtGravar.click();
    EXPECT_THAT(disse.last(), Contem("Altere agora as alíquotas"));
    EXPECT_EQ(valor("select REGIME_EM(date '2026-12-31') || REGIME_EM(date '2027-01-01') from RDB$DATABASE"), "12");
}

TEST_F(Configuracao, ARegimeThatWasToBeginInJanuaryIsTakenBack)
{
    const Clock::Fixed relogio({2026, 12, 31});
    banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = 1, REGIME_DESDE = '2027-01-01'");
    dados.qrRegistro.reopen();
    TfrmConfiguracao form;
    form.edtRegime.setValue(2);
    form.BtGravar.click();
    EXPECT_EQ(disse.texts(), QStringList()) << "the tax rules are still its own";
    EXPECT_EQ(valor("select REGIME_EM(date '2027-01-01') from RDB$DATABASE"), "2");
}

TEST_F(Configuracao, ANewCompanyMayHaveChosenTheWrongRegimeFromItsFirstDay)
{
    const Clock::Fixed relogio({2027, 1, 5}); // its first month's files are made
    emitiuNoSimples();
    TfrmConfiguracao form;
    form.edtRegime.setValue(2);
    form.BtGravar.click();
    EXPECT_THAT(disse.texts(), testing::ElementsAre(Contem("deixe \"Vale desde\" vazio")));
    disse.clear();
    disse.answer(Message::Answer::Yes);
    form.edtRegimeDesde.setValue({});
    form.BtGravar.click();
    EXPECT_THAT(disse.texts(), testing::ElementsAre(Contem("desde o dia em \"Vale desde\": 1."), Contem("alíquotas")));
    EXPECT_EQ(valor("select REGIME_EM(date '2026-12-31') from RDB$DATABASE"), "2");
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

TEST_F(Configuracao, ProductionBeginsAfterAWordAboutTheTests)
{
    const auto produz = [this] { return muda("HAMBIENTE_CTE", "Produção"); };
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, PROTOCOLO_TRANSMISSAO) values (1, 1, '135')");
    EXPECT_EQ(produz(), "Homologação");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("CT-e já autorizados: 1."));
    banco.execute("delete from CTRC");
    EXPECT_EQ(produz(), "Homologação");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("o do MDF-e é Homologação"));
    banco.execute("update PARAMETROS_MANIFESTO set HAMBIENTE = 'Produção'");
    EXPECT_EQ(produz(), "Produção");
    EXPECT_EQ(disse.texts(), QStringList());
}

TEST_F(Configuracao, WhoLeftProductionByMistakeHearsWhichBillsWereTests)
{
    const auto autoriza = [this](int numero, const char *ambiente) {
        const QString chave = ComporChaveAcesso(35, "90710001000112", 1, Clock::today(), numero, 1, 4711, 57);
        banco.execute("insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO, CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO) "
                      "values (:numero, 1, :hoje, :chave, '135')",
                      {{"numero", numero}, {"hoje", Clock::today()}, {"chave", chave}});
        QDir().mkpath(Arquivos::PastaTransmitidos(chave));
        Paths::writeWhole(Arquivos::CTe(Arquivos::PastaTransmitidos(chave), chave), ambiente);
    };
    banco.execute("update PARAMETROS_CTRC set HAMBIENTE_CTE = 'Produção'");
    banco.execute("update PARAMETROS_MANIFESTO set HAMBIENTE = 'Homologação'"); // as the CT-es are to be
    autoriza(1, "<tpAmb>1</tpAmb>");
    EXPECT_EQ(muda("HAMBIENTE_CTE", "Homologação"), "Produção");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não têm valor fiscal"));

    banco.execute("update PARAMETROS_CTRC set HAMBIENTE_CTE = 'Homologação'");
    banco.execute("update PARAMETROS_MANIFESTO set HAMBIENTE = 'Produção'");
    autoriza(2, "<tpAmb>2</tpAmb>");
    EXPECT_EQ(muda("HAMBIENTE_CTE", "Produção"), "Produção");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não têm valor fiscal:\r\n2\r\n"));
}

TEST_F(Configuracao, AKeyTooManyDoesNotEndTheElectronicBills)
{
    EXPECT_EQ(muda("MODELO_CTRC", "7"), "57");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Os novos CTRC seriam do modelo 7, em papel"));
    banco.execute("update PARAMETROS_CTRC set MODELO_CTRC = 8"); // who prints his bills isn't asked
    EXPECT_EQ(muda("MODELO_CTRC", "7"), "7");
    EXPECT_EQ(muda("MODELO_CTRC", "57"), "57");
    EXPECT_EQ(disse.texts(), QStringList());
}

TEST_F(Configuracao, TheTaxIsEmbeddedOnceWhereATableDoesSoItself)
{
    const auto embute = [this] { return muda("IMBUTIR_ICMS", "T"); };
    banco.execute("insert into ROTA (COD_ROTA, DESCRICAO) values (1, 'A')");
    banco.execute("insert into TABELA_COMPOSICAO "
                  "(COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, VALOR, FLAG) "
                  "values (900, 0, 1, 4, 12, 'E')");
    EXPECT_EQ(embute(), "F");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("já embutem o ICMS"));
    banco.execute("insert into NAO_IMBUTE_ICMS_TEMP (TABELA) values (0)");
    EXPECT_EQ(embute(), "T");
    EXPECT_EQ(disse.texts(), QStringList());
}

TEST_F(Configuracao, RatesThatGoByTheRegimeAreNotGivenUpUnasked)
{
    const auto desliga = [this] {
        parametros("ICMS_POR_REGIME_TRIBUTACAO = 'T'");
        return muda("ICMS_POR_REGIME_TRIBUTACAO", "F");
    };
    banco.execute("insert into ROTA (COD_ROTA, DESCRICAO) values (1, 'A')");
    for (const int regime : {1, 2})
        banco.execute("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, "
                      "CIF_FOB, TIPO_PESSOA, CODIGO_REGIME_TRIBUTACAO, ALIQUOTA) "
                      "values (:regime, 1, 1, 'T', 'C', 'J', :regime, 12)",
                      {{"regime", regime}});
    EXPECT_EQ(desliga(), "F");
    EXPECT_EQ(disse.texts(), QStringList());
    for (const QString diferem : {"CIF_FOB = null", "CIF_FOB = 'C', ALIQUOTA = CODIGO_REGIME_TRIBUTACAO"}) {
        banco.execute("update IMPOSTOS_REGRAS set " + diferem);
        EXPECT_EQ(desliga(), "T") << qPrintable(diferem);
        EXPECT_THAT(disse.last().toStdString(), HasSubstr("tomador: 1."));
    }
    // Nor taken up where no rule says for whom it is.
    banco.execute("update IMPOSTOS_REGRAS set CODIGO_REGIME_TRIBUTACAO = null");
    parametros("ICMS_POR_REGIME_TRIBUTACAO = 'F'");
    EXPECT_EQ(muda("ICMS_POR_REGIME_TRIBUTACAO", "T"), "F");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("tomador: 1."));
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

// Such a list is read when it comes into sight.
DataSet &lista(TfrmConfiguracao &form, const char *nome)
{
    form.show();
    auto &grid = *form.findChild<Grid *>(nome);
    grid.focus();
    return *grid.model().dataset();
}

TEST_F(Configuracao, WhatIsTickedMayBeChanged)
{
    const auto tick = [](TfrmConfiguracao &form, const char *grid, const char *key) {
        DataSet &rows = lista(form, grid);
        ASSERT_TRUE(rows.locate("CHAVE", key));
        rows.edit();
        rows.setFlag("MARCADO", !rows.flag("MARCADO"));
        rows.post();
    };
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
    const auto tick = [](const char *table, const char *is = "T") {
        TfrmConfiguracao form;
        DataSet &rows = lista(form, "grdTabelas");
        ASSERT_TRUE(rows.locate("CHAVE", table));
        rows.edit();
        rows.set("MARCADO", is);
        rows.post();
        form.BtGravar.click();
    };
    const auto isTicked = [this](const char *table) { return dados.qrTabelasExportacao.locate("NOME_TABELA", table); };
    tick("ATENDIMENTO_CLIENTE");
    for (const char *table : {"CLIENTE", "GRUPO_FATURAMENTO", "USUARIO", "FILIAL", "CLIENTE_COMISSAO"})
        EXPECT_TRUE(isTicked(table)) << table;
    for (const char *table : {"DUPLICATA", "UCTABRIGHTS"}) EXPECT_FALSE(isTicked(table)) << table;
    tick("CLIENTE", "F");
    EXPECT_TRUE(isTicked("CLIENTE"));
    EXPECT_TRUE(disse.last().contains("- Clientes, por: Atendimentos ao cliente")) << disse.last().toStdString();
    tick("DUPLICATA");
    for (const char *table : {"DUPLICATA_ITENS", "CTRC", "CTRC_COMPOSICAO", "NOTAS_FISCAIS_CTRC", "TABELA_COMPOSICAO",
                              "MANIFESTO_CTE", "ENTREGAS_ENTREGUES_ITENS"})
        EXPECT_TRUE(isTicked(table)) << table;
}

// It has a database of its own, which nobody gives away by opening the system in another one.
TEST_F(Configuracao, ABranchThatExchangesBeginsWithACopyAndNumbersInItsRangeAtOnce)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, STATUS) values (2, '2', 'SUL', 'T')");
    banco.execute("insert into INTEGRACAO_SITUACAO (COD_FILIAL, MARCA) values (1, 'T')");
    dados.IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR (NOME_TABELA) values ('ROTA')");
    dados.qrTabelasExportacao.reopen();
    insere("CTRC", {{"CODIGO", 4711}, {"COD_FILIAL", 1}});
    parametros("NUMERO = 4711, ULTIMO_RECEBIDO = 4700");
    for (const auto &[resposta, filial, ultimos] : {std::tuple(Message::Answer::No, 1, "4711 4700"),
                                                    std::tuple(Message::Answer::Yes, 2, "0 0")}) {
        TfrmConfiguracao form;
        digita(form, {{"COD_FILIAL", 2}});
        disse.answer(resposta);
        form.BtGravar.click();
        EXPECT_EQ(guardado("COD_FILIAL").toInt(), filial);
        EXPECT_EQ(valor("select NUMERO || ' ' || ULTIMO_RECEBIDO from PARAMETROS_CTRC"), ultimos);
    }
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
            for (Control *field : form.findChild<Page *>(pagina)->fields())
                if (field->column() == u"NUMERO") field->setValue(numero);
            form.BtGravar.click();
            EXPECT_EQ(form.result() == QDialog::Accepted, numero == 5) << pagina;
        }
    }
}

// Each is typed in the window; what it holds from before may stay.
TEST_F(Configuracao, WhatNobodyCouldWorkWithIsRefused)
{
    const struct { const char *campo; QVariant valor; bool passa; } casos[] = {
        {"edtSERIE_CTRC", "001", false}, {"edtSERIE_CTRC", "12", true}, {"edtSERIE_CTRC", "U", true},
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
