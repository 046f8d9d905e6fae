// What the changes of a form leave behind: audit entries, statements for the other branches, the error log.
#include "registro.h"

#include "app/Registros.h"
#include "app/forms/TelaComum.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Registros_ : Cadastro
{
    Registros_()
    {
        compartilha("SETOR");
        exporta("T");
    }
    void compartilha(const char *tabela)
    {
        dados.IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR values (:t)", {{"t", tabela}});
        dados.qrTabelasExportacao.reopen();
    }
    void exporta(const char *flag, const QStringList &mudancas = {"EXPORTA_INSERT", "EXPORTA_UPDATE", "EXPORTA_DELETE"})
    {
        Query &settings = dados.qrImportaExpotaDados;
        settings.edit();
        for (const QString &mudanca : mudancas) settings.set(mudanca, flag);
        settings.post();
    }
    void altera(const char *descricao)
    {
        form->BtEditar.click();
        form->btnEditar2.click();
        form->edtDescricao.setText(descricao);
        form->BtGravar.click();
    }
    QStringList detalhes()
    {
        QStringList lines;
        for (const DataRow &row : dados.IB_ConexaoAuxiliar.rows("select * from AUDITORIA_DETALHE order by 1"))
            lines << row["CAMPO"].toString() + ": " + row["ORIGINAL"].toString() + " > " + row["ATUAL"].toString();
        return lines;
    }
};

TEST_F(Registros_, FollowEachChange)
{
    form->BtInserir.click();
    form->edtDescricao.setText("NOVO");
    form->BtGravar.click();
    altera("O'NEIL");
    altera("O'NEIL"); // retyped
    disse.answer(Message::Answer::Yes);
    form->BtExcluir.click();
    EXPECT_THAT(
        scripts(),
        ElementsAre(" INSERT INTO SETOR ( COD_SETOR,DESCRICAO,COD_FILIAL,EXPORTADO ) values ( 4,'NOVO',Null,Null ); ",
                    " UPDATE SETOR SET DESCRICAO = 'O''NEIL' WHERE COD_SETOR = 4",
                    " DELETE FROM SETOR WHERE COD_SETOR = 4"));
    EXPECT_THAT(auditoria(),
                ElementsAre("UPDATE SETOR 4 ALTEROU O SETOR 4 NOVO", "DELETE SETOR 4 EXCLUIU O SETOR 4 O'NEIL"));
    EXPECT_EQ(detalhes().first(), "Descrição: NOVO > O'NEIL");
    EXPECT_EQ(detalhes().size(), 5) << "a deletion keeps every column";
}

TEST_F(Registros_, AnAmountThatWasEmptyBecomesZeroUnlessAColleagueHasFilledItIn)
{
    struct TfrmCadRegra : TFrModeloCadastro
    {
        TfrmCadRegra()
        {
            TbPrincipal.select("SELECT * FROM TABELA_COMPOSICAO WHERE COD_TABELA_COMPOSICAO = 900")
                .key("COD_TABELA_COMPOSICAO")
                .editable()
                .orderedBy("DESCRICAO", "Descrição");
            FormCreate();
        }
    };
    compartilha("TABELA_COMPOSICAO");
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ITEM_CTRC) "
                  "values (900, 0, 4)");
    const char *amounts = "select VALOR || ' ' || MARGEM_SEGURANCA from TABELA_COMPOSICAO "
                          "where COD_TABELA_COMPOSICAO = 900";
    TfrmCadRegra regra;
    regra.btnEditar2Click();
    banco.execute("update TABELA_COMPOSICAO set VALOR = 15 where COD_TABELA_COMPOSICAO = 900");
    ASSERT_TRUE(regra.BtGravarClick());
    EXPECT_EQ(banco.value(amounts).toString(), "15.0000 0.0000");
    banco.execute(scripts().last()); // as another branch would
    EXPECT_EQ(banco.value(amounts).toString(), "15.0000 0.0000");
}

TEST_F(Registros_, AChangedKeyIsFoundByItsOldValue)
{
    form->TbPrincipal.locate("COD_SETOR", 1);
    form->TbPrincipal.edit();
    form->TbPrincipal.set("COD_SETOR", 9);
    form->TbPrincipal.post();
    EXPECT_THAT(scripts(), ElementsAre(" UPDATE SETOR SET COD_SETOR = 9 WHERE COD_SETOR = 1"));
}

TEST_F(Registros_, KeepTheOrderOfTheChangesHoweverLong)
{
    QList<Registros::Detalhe> changes;
    QStringList expected;
    for (int i = 0; i < 12; ++i) {
        changes << Registros::Detalhe{QString(i == 7 ? 300 : 5, u'C'), i == 3 ? QString(3000, QChar(0xE7)) : QString(),
                                      QString::number(i)};
        expected << changes.last().campo.left(250) + ": " + changes.last().original + " > " + changes.last().atual;
    }
    Registros::GravaAuditoria({"UPDATE", "SETOR"}, changes);
    EXPECT_EQ(detalhes(), expected);
}

TEST_F(Registros_, OnlyWhatTheSettingsShareAndRecordFormsObeyThem)
{
    exporta("F");
    altera("OUTRO");
    EXPECT_THAT(scripts(), IsEmpty());

    struct TfrmTeste : TfrmTelaComum{TfrmTeste(){FormCreate();
}
QUERIES(qrSetor, qrFrases)
} // namespace
dialog;
dialog.qrSetor.select("select * from SETOR").editable().open();
dialog.qrSetor.edit();
dialog.qrSetor.set("DESCRICAO", "PELO DIALOGO");
dialog.GravaAuditoria(false, dialog.qrSetor);
dialog.qrSetor.post();
EXPECT_EQ(scripts().size(), 1);
EXPECT_TRUE(auditoria().last().startsWith("EDIT SETOR")) << auditoria().last().toStdString();
dialog.qrFrases.select("select * from FRASES").editable().open();
dialog.qrFrases.insert();
dialog.qrFrases.set("COD_FRASE", 900);
dialog.qrFrases.post();
EXPECT_EQ(scripts().size(), 1) << "a table that is not shared";
}

// The others keep the record under its code, and would take the next one for it. A document's lines go with its save.
TEST_F(Registros_, ADeletionThatIsNotSharedKeepsItsCodeAndLetsLinesGo)
{
    compartilha("FRASES");
    exporta("F", {"EXPORTA_DELETE"});
    form->TbPrincipal.locate("COD_SETOR", 3);
    form->TbPrincipal.beforeWrite.push_back([&](DataSet &) { form->qrDetalhe.remove(); });
    form->qrDetalhe.setReadOnly(false);
    disse.answer(Message::Answer::Yes);
    form->BtExcluir.click();
    EXPECT_EQ(banco.value("select count(*) from SETOR where COD_SETOR = 3"), 0);
    EXPECT_THAT(scripts(), IsEmpty()) << "nor of its lines";
    EXPECT_EQ(ProximoCodigo("SETOR", "COD_SETOR"), 4);
    form->qrDetalhe.setReadOnly(false);
    form->qrDetalhe.remove();
    EXPECT_THAT(scripts(), ElementsAre(" DELETE FROM FRASES WHERE COD_FRASE = 1"));
}

// Else the others would have the old lines of a corrected document beside the new ones.
TEST_F(Registros_, TheLinesOfADocumentGoAsItDoes)
{
    compartilha("FRASES");
    auto trocaAsLinhas = [this, frase = 900]() mutable {
        form->qrDetalhe.first();
        form->qrDetalhe.remove();
        form->qrDetalhe.insert();
        form->qrDetalhe.set("COD_FRASE", ++frase);
        form->qrDetalhe.post();
    };
    for (const char *vale : {"EXPORTA_INSERT", "EXPORTA_UPDATE"}) {
        exporta("F");
        exporta("T", {vale});
        const qsizetype antes = scripts().size();
        form->BtInserir.click();
        form->edtDescricao.setText(vale);
        form->TbPrincipal.post(); // as with the first bill of a manifest
        form->TbPrincipal.edit();
        trocaAsLinhas();
        form->BtGravar.click();
        const qsizetype depois = scripts().size();
        EXPECT_EQ(depois - antes, vale == QLatin1String("EXPORTA_INSERT") ? 3 : 0);
        form->btnEditar2.click();
        trocaAsLinhas();
        form->BtGravar.click();
        EXPECT_EQ(scripts().size() - depois, vale == QLatin1String("EXPORTA_UPDATE") ? 2 : 0);
    }
}

TEST_F(Registros_, GoAwayWithAChangeThatWasRefused)
{
    banco.execute("update USUARIO set COD_SETOR = 1 where LOGIN = 'MARIA'");
    form->TbPrincipal.locate("COD_SETOR", 1);
    form->BtEditar.click();
    disse.answer(Message::Answer::Yes);
    form->BtExcluir.click();
    EXPECT_THAT(scripts(), IsEmpty());
    EXPECT_THAT(auditoria(), IsEmpty());
}

TEST_F(Registros_, OfASingleRowComeWithIt)
{
    Query &setor = form->TbPrincipal;
    setor.beforeWrite.push_back([this](DataSet &) { EXPECT_THAT(scripts(), IsEmpty()) << "the line may go down now"; });
    setor.setReadOnly(false);
    setor.edit();
    setor.set("DESCRICAO", "NOVO");
    setor.post();
    EXPECT_EQ(scripts().size(), 1);
}

TEST_F(Registros_, GoAwayWithTheTransaction)
{
    altera("ANTES");
    dados.transacao.start();
    altera("DURANTE");
    EXPECT_EQ(scripts().size(), 1) << "nothing can be shipped before the commit";
    dados.transacao.rollback();
    EXPECT_THAT(scripts(), ElementsAre(" UPDATE SETOR SET DESCRICAO = 'ANTES' WHERE COD_SETOR = 2"));
    EXPECT_EQ(auditoria().size(), 1);
}

TEST_F(Registros_, OfAHeldTransactionComeWithItsCommitInTheOrderOfTheChanges)
{
    Query &setor = form->TbPrincipal;
    dados.transacao.start();
    setor.insert();
    setor.set("DESCRICAO", "?");
    setor.postRetaining();
    dados.script.execute("update SETOR set COD_FILIAL = :filial where COD_SETOR = 4", {{"filial", 1}});
    setor.set("DESCRICAO", QString(500, 'X'));
    EXPECT_THROW(setor.post(), DatabaseError);
    setor.set("DESCRICAO", "NOVO");
    setor.post();
    altera("DE NOVO");
    EXPECT_THAT(auditoria(), IsEmpty());
    dados.transacao.commit();
    EXPECT_THAT(
        scripts(),
        ElementsAre(" INSERT INTO SETOR ( COD_SETOR,DESCRICAO,COD_FILIAL,EXPORTADO ) values ( 4,'?',Null,Null ); ",
                    "update SETOR set COD_FILIAL = 1 where COD_SETOR = 4",
                    " UPDATE SETOR SET DESCRICAO = 'NOVO' WHERE COD_SETOR = 4",
                    " UPDATE SETOR SET DESCRICAO = 'DE NOVO' WHERE COD_SETOR = 4"));
    EXPECT_THAT(detalhes(), ElementsAre("Descrição: NOVO > DE NOVO"));
}

TEST_F(Registros_, ComeEachWithItsOwnTransaction)
{
    const auto audita = [](const char *chave, const QList<Registros::Detalhe> &valores = {}) {
        return Registros::GravaAuditoria({"UPDATE", "SETOR", {}, chave}, valores);
    };
    const auto chaves = [this] {
        return dados.IB_ConexaoAuxiliar
            .value("select list(CHAVE_TABELA || coalesce((select '=' || CAMPO from AUDITORIA_DETALHE D "
                   "where D.COD_AUDITORIA = A.COD_AUDITORIA), ''), ' ') "
                   "from (select * from AUDITORIA order by COD_AUDITORIA) A")
            .toString();
    };
    dados.transacao.start();
    audita("1", {{"UM", "", "1"}});
    const qint64 retirada = audita("2");
    {
        const TransactionAside aberta(dados.IB_Frelvano);
        TransactionGuard outra(dados.IB_Frelvano);
        audita("3");
        outra.commit();
    }
    EXPECT_EQ(chaves(), "3");
    audita("4", {{"QUATRO", "", "4"}});
    Registros::ApagaAuditoria(retirada);
    dados.transacao.commit();
    EXPECT_EQ(chaves(), "3 1=UM 4=QUATRO");
}

TEST_F(Registros_, GoAwayWhateverStopsTheSave)
{
    struct TfrmComItens : TfrmCadTeste
    {
        TfrmComItens()
        {
            GravaJunto([] {
                Dados->script.execute("delete from SETOR where COD_SETOR = 3");
                throw std::runtime_error("sem divisor");
            });
        }
    } comItens;
    comItens.BtEditar.click();
    comItens.btnEditar2.click();
    comItens.edtDescricao.setText("OUTRO");
    comItens.BtGravar.click();
    EXPECT_EQ(disse.last(), "sem divisor");
    EXPECT_THAT(scripts(), IsEmpty());
    EXPECT_THAT(auditoria(), IsEmpty());
}

TEST_F(Registros_, NeverShowASecret)
{
    compartilha("USUARIO");
    struct TfrmTeste : TfrmTelaComum{TfrmTeste(){FormCreate();
}
QUERIES(qrUsuario)
}
dialog;
dialog.qrUsuario.select("select * from USUARIO where LOGIN = 'MARIA'").editable().open();
dialog.qrUsuario.edit();
dialog.qrUsuario.set("SENHA", "nova senha");
dialog.GravaAuditoria(false, dialog.qrUsuario);
EXPECT_THAT(detalhes(), ElementsAre("Senha: ******** > ********"));
dialog.qrUsuario.set("NOME", "MARIA NOVA");
dialog.qrUsuario.post();
EXPECT_THAT(scripts(),
            ElementsAre(testing::Truly([](const QString &sql) { return sql.contains("NOME = 'MARIA NOVA'"); })));
}

TEST_F(Registros_, KnowEverySecretColumnOfTheDatabase)
{
    Query secrets(dados.IB_Frelvano);
    secrets
        .select("select rdb$relation_name T, rdb$field_name C "
                "from rdb$relation_fields where rdb$field_source = 'SECRET'")
        .open();
    ASSERT_TRUE(secrets.first());
    do
        EXPECT_TRUE(Registros::ColunaSecreta(secrets.string("T"), secrets.string("C")))
            << secrets.string("C").toStdString();
    while (secrets.next());
}

TEST_F(Registros_, KeepErrorsThatNobodyHandledAndTellThemOnce)
{
    const TfrmCadTeste outraAberta;
    form->edtDescricao.onChange([] { throw std::runtime_error("disco cheio"); });
    form->edtDescricao.setText("X");
    EXPECT_EQ(disse.texts(), QStringList("disco cheio"));
    Query log(dados.IB_ConexaoAuxiliar);
    log.select("select * from LOG_ERROS");
    log.open();
    ASSERT_TRUE(log.first());
    EXPECT_EQ(log.string("COMPONENTE_EM_FOCO") + ' ' + log.string("FORMULARIO") + ' ' + log.string("MENSAGEM_ERRO")
                  + ' ' + log.string("STATUS_TABELA_PRINCIPAL"),
              "edtDescricao Cadastro de Teste disco cheio dssBrowse");
}

} // namespace
