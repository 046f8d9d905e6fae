#include "registro.h"

#include "app/forms/ModeloPesquisa.h"
#include "app/forms/OutraTela.h"

#include <QTest>

namespace {

using testing::ElementsAre;
using Desfecho = TFrModeloCadastro::Desfecho;

struct OutrasTelas : Cadastro
{
    ModalScript user;
    QVariant setores() { return banco.value("select list(DESCRICAO) from (select * from SETOR order by COD_SETOR)"); }
    static void compras(TfrmCadTeste &tela) { tela.edtDescricao.setText("COMPRAS"); }
    void mostra(Window &window)
    {
        window.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }
};

TEST_F(OutrasTelas, GiveARecordOnlyWhenItWasSaved)
{
    user.then<TfrmCadTeste>([](auto &tela) {
        tela.BtCancelar.click();
        EXPECT_EQ(tela.result(), QDialog::Rejected);
        EXPECT_FALSE(tela.TbPrincipal.hasRow()) << "no neighbour to be taken for it";
    });
    const Registro cancelado = NovoRegistro<TfrmCadTeste>(compras);
    EXPECT_FALSE(cancelado);
    EXPECT_TRUE(cancelado["COD_SETOR"].isNull());

    user.then<TfrmCadTeste>([](auto &tela) { tela.BtGravar.click(); });
    const Registro novo = NovoRegistro<TfrmCadTeste>(compras);
    EXPECT_EQ(novo.desfecho, Desfecho::Gravado);
    EXPECT_EQ(novo["cod_setor"], 4);

    user.then<TfrmCadTeste>([](auto &tela) {
        tela.BtGravar.click();
        tela.BtCancelar.click();
    });
    EXPECT_FALSE(NovoRegistro<TfrmCadTeste>(compras));
    EXPECT_THAT(disse.texts(), ElementsAre("Item já cadastrado"));
    EXPECT_EQ(setores(), "VENDAS,ANSILVA,SILO,COMPRAS");
}

TEST_F(OutrasTelas, ShowTheRecordAskedForOrNone)
{
    user.then<TfrmCadTeste>([](auto &tela) { tela.BtGravar.click(); });
    EXPECT_EQ(AlteraRegistro<TfrmCadTeste>({{"COD_SETOR", 3}}, compras)["DESCRICAO"], "COMPRAS");
    EXPECT_FALSE(AlteraRegistro<TfrmCadTeste>({{"COD_SETOR", 99}}, compras));
    EXPECT_EQ(disse.last(), "Registro não encontrado em \"Cadastro de Teste\".");

    form->TbPrincipal.where("COD_SETOR <> 2").reopen();
    disse.answer(Message::Answer::Yes);
    user.then<TfrmCadTeste>([](auto &tela) { tela.BtExcluir.click(); });
    const Registro excluido = UsaTela(*form, UsoDaTela::Mostra, {{"COD_SETOR", 2}}, {});
    EXPECT_EQ(excluido.desfecho, Desfecho::Excluido);
    EXPECT_FALSE(excluido);
    EXPECT_EQ(setores(), "VENDAS,COMPRAS");
}

TEST_F(OutrasTelas, WithoutTheRightNothingIsWritten)
{
    form->BtInserir.hint("Você não tem acesso").setEnabled(false);
    EXPECT_FALSE(UsaTela(*form, UsoDaTela::Novo, {}, [](auto &) { ADD_FAILURE(); }));
    EXPECT_THAT(disse.texts(), ElementsAre("Você não tem acesso"));
    EXPECT_FALSE(UsaTela(*form, UsoDaTela::Desconhecido, {}, [](auto &) { ADD_FAILURE(); }));
    EXPECT_EQ(disse.last(), "Este CPF ou CNPJ não está cadastrado.\r\nVocê não tem acesso");

    form->BtInserirClick(); // by hand, without looking at what it did
    compras(*form);
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(setores(), "VENDAS,ANSILVA,SILO");
}

TEST_F(OutrasTelas, SavingFirstLeavesTheFieldWithTheCursor)
{
    configura("ATALHO_SALVAR", "F5");
    form->edtDescricao.onExit([&] {
        if (form->edtDescricao.text() == u"X") form->edtDescricao.refuse("Curto");
        else form->edtFilial.setValue(1);
    });
    mostra(*form);
    form->BtInserir.click();
    QTest::keyClicks(form->focusWidget(), "x");
    QTest::keyClick(form->focusWidget(), Qt::Key_F5);
    EXPECT_TRUE(form->Editando());
    QTest::qWait(1);
    EXPECT_THAT(disse.texts(), ElementsAre("Curto"));

    QTest::keyClicks(form->focusWidget(), "compras");
    QTest::keyClick(form->focusWidget(), Qt::Key_F5);
    EXPECT_EQ(banco.value("select COD_FILIAL from SETOR where DESCRICAO = 'COMPRAS'"), 1);
}

TEST_F(OutrasTelas, TheCloseBoxAndTheKeyCancelADialog)
{
    struct Dialogo : TfrmTelaComum
    {
        Dialogo() { BtCancelar.hide(); }
        void BtCancelarClick() override
        {
            if (++cancelados > 1) TfrmTelaComum::BtCancelarClick();
        }
        int cancelados = 0;
    } dialogo;
    configura("ATALHO_CANCELAR", "F6");
    mostra(dialogo);
    EXPECT_FALSE(dialogo.close()) << "its own handler decides";
    QTest::keyClick(dialogo.focusWidget(), Qt::Key_F6);
    EXPECT_FALSE(dialogo.isVisible());
    mostra(dialogo);
    EXPECT_TRUE(dialogo.close());
    EXPECT_EQ(dialogo.cancelados, 3);
}

TEST_F(OutrasTelas, ANewRecordStaysInSightWhateverWasSearched)
{
    form->edPesquisa.setText("VEN");
    form->BtInserir.click();
    compras(*form);
    TransactionGuard whole(dados.IB_Frelvano);
    form->BtGravar.click();
    whole.commit();
    EXPECT_EQ(form->edtDescricao.text(), "COMPRAS");
    EXPECT_TRUE(form->TbPrincipal.locate("DESCRICAO", "COMPRAS"));
}

TEST_F(OutrasTelas, ALookupNeedsAKey)
{
    Query lista(dados.IB_Frelvano);
    lista.select("select * from SETOR").open();
    EXPECT_THROW(Pesquisa(lista, "Pesquisa Setores"), std::logic_error);
}

// A document with lines that are written as one goes, and with the save.
struct TfrmDocumento : TfrmCadTeste
{
    TfrmDocumento()
    {
        SeguraTransacao();
        TravaAoEditar();
        GravaJunto([this] {
            if (linhaAoGravar) linha(linhaAoGravar);
        });
    }
    void linha(int codigo)
    {
        qrDetalhe.insert();
        qrDetalhe.set("COD_FRASE", codigo);
        qrDetalhe.set("DESCRICAO", "LINHA");
        qrDetalhe.post();
    }
    bool PodeEditar() override { return TbPrincipal.string("DESCRICAO") != u"FECHADO"; }
    int linhaAoGravar = 0;
};

struct Documentos : OutrasTelas
{
    TfrmDocumento documento;
    QVariant linhas() { return banco.value("select count(*) from FRASES where DESCRICAO = 'LINHA'"); }
};

TEST_F(Documentos, AreWrittenWholeOrNotAtAll)
{
    documento.BtInserir.click();
    documento.linha(900);
    documento.BtCancelar.click();
    EXPECT_FALSE(dados.transacao.inTransaction());
    EXPECT_EQ(linhas(), 0);

    documento.BtInserir.click();
    compras(documento);
    documento.linha(documento.linhaAoGravar = 900);
    EXPECT_FALSE(documento.BtGravarClick());
    EXPECT_FALSE(documento.qrDetalhe.isEditing()) << "the refused line is not left to be posted alone";
    EXPECT_EQ(linhas(), 0);
    documento.linhaAoGravar = 901;
    EXPECT_TRUE(documento.BtGravarClick()) << disse.last().toStdString();
    EXPECT_FALSE(dados.transacao.inTransaction());
    EXPECT_EQ(linhas(), 2);
    EXPECT_EQ(setores(), "VENDAS,ANSILVA,SILO,COMPRAS");
}

TEST_F(Documentos, LeaveTheRecordsThatWereRegisteredFromThem)
{
    documento.TbPrincipal.locate("COD_SETOR", 1);
    documento.btnEditar2.click();
    documento.linha(900);
    user.then<TfrmCadTeste>([](auto &tela) { tela.BtGravar.click(); });
    EXPECT_TRUE(NovoRegistro<TfrmCadTeste>(compras));
    user.then<TfrmCadTeste>([](auto &tela) {
        tela.TbPrincipal.locate("COD_SETOR", 2);
        tela.btnEditar2.click();
        tela.edtDescricao.setText("ALTERADO");
        tela.BtGravar.click();
    });
    form->exec();
    struct Parte : TfrmCadTeste
    {
        Parte() { ParteDeQuemAbre(); }
    };
    user.then<Parte>([](Parte &tela) { tela.BtGravar.click(); });
    EXPECT_TRUE(NovoRegistro<Parte>([](Parte &tela) { tela.edtDescricao.setText("PARTE"); }));
    documento.BtCancelar.click();
    EXPECT_EQ(setores(), "VENDAS,ALTERADO,SILO,COMPRAS");
    EXPECT_EQ(linhas(), 0);
    EXPECT_THAT(auditoria(), ElementsAre("UPDATE SETOR 2 ALTEROU O SETOR 2 ANSILVA"));
}

TEST_F(Documentos, AreEditedByOneAtATimeAndAsTheyNowAre)
{
    const auto colega = [&] { banco.execute("update SETOR set DESCRICAO = 'FECHADO' where COD_SETOR = 1"); };
    documento.TbPrincipal.locate("COD_SETOR", 1);
    documento.btnEditar2.click();
    EXPECT_THROW(colega(), DatabaseError);
    documento.BtCancelar.click();

    banco.connection.transaction().start();
    colega();
    documento.btnEditar2.click();
    EXPECT_FALSE(documento.Editando());
    EXPECT_EQ(disse.texts().size(), 1);
    banco.connection.transaction().commit();

    documento.btnEditar2.click();
    EXPECT_FALSE(documento.Editando()) << "its own rule sees what the colleague made of it";
    EXPECT_FALSE(dados.transacao.inTransaction());
}

} // namespace
