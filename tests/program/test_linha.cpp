// What a bill costs whose server is far away: a window waits some 30 ms for each question.
#include "demonstracao.h"

#include "../data/testline.h"
#include "base/clock.h"
#include "escritorio/escritorio.h"
#include "escritorio/servidor.h"
#include "sefaz/sefaz.h"

#include <QElapsedTimer>
#include <QKeyEvent>

namespace {

// The limits leave room for a question more, and none for one a column or a row. Whether branches exchange is asked
// anew every three seconds: on a busy machine a step has more of those.
TEST_F(NaDemonstracao, ABillsLifeTakesFewTripsToTheServer)
{
    dados.Desconecta();
    const TestServer servidor;
    const TestLine linha(servidor.address());
    mudaParaServidor(linha.address());
    int antes = 0;
    QElapsedTimer desde;
    const auto comeca = [&] {
        antes = linha.trips();
        desde.start();
    };
    const auto custa = [&](const char *passo, int maximo) {
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // what is shown is read again
        const int viagens = linha.trips() - antes;
        EXPECT_LE(viagens, maximo + desde.elapsed() / 3000) << passo;
        EXPECT_GT(viagens, maximo / 3) << passo << ": the limit is no longer one";
        comeca();
    };
    comeca();
    ASSERT_TRUE(dados.DataModuleCreate());
    custa("start", 48);
    dados.qrUsuario.locate("LOGIN", "MARIA");
    Sefaz sefaz;
    dados.IB_Frelvano.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie",
                              {{"serie", Sefaz::instalarCertificado()}});

    Escritorio eu;
    NotaDeTeste nota;
    nota.emitente = Escritorio::parte("90720002000148");
    nota.destinatario = Escritorio::parte("90730003000173");
    nota.emissao = Clock::now();
    nota.tpAmb = 2;
    for (const bool primeira : {true, false}) {
        nota.numero = primeira ? 7001 : 7002;
        comeca();
        eu.abre("btnCTRC", [&](Tela tela) {
            custa("open", primeira ? 29 : 14);
            tela.novo();
            custa("new", primeira ? 33 : 14);
        });
        const qint64 ctrc = eu.digitaConhecimento({.nota = nota});
        eu.comConhecimento(ctrc, [&](Tela tela) {
            tela.edita().digita({{"PESO_CUBADO", 4000}}).aperta("btnCalcular");
            comeca();
            tela.grava();
            custa("save", primeira ? 38 : 29);
            tela.aperta("btnTransmitirCTe");
            custa("transmit", primeira ? 55 : 46); // one less in production
        });
    }
    comeca();
    const auto duplicatas = int(eu.fatura(Clock::today(), Clock::today()).size());
    EXPECT_GT(duplicatas, 0);
    custa("invoice", 76 + 8 * duplicatas);
}

// It may have been stored, and a second save would store it twice.
TEST_F(NaDemonstracao, ARecordWhoseSaveHadNoAnswerIsLeftToBeLookedUp)
{
    dados.Desconecta();
    const TestServer servidor;
    TestLine linha(servidor.address());
    mudaParaServidor(linha.address());
    ASSERT_TRUE(dados.DataModuleCreate());
    dados.qrUsuario.locate("LOGIN", "MARIA");
    dados.IB_ConexaoAuxiliar.close();
    Connection::Address direta = dados.IB_ConexaoAuxiliar.address();
    direta.port = servidor.address().port;
    dados.IB_ConexaoAuxiliar.setAddress(direta);
    dados.IB_ConexaoAuxiliar.open();

    const auto setor = abre("TfrmCadSetor");
    setor->BtInserir.click();
    setor->TbPrincipal.set("DESCRICAO", "PORTARIA");
    const auto cai = QObject::connect(&dados.transacao, &Transaction::aboutToCommit, [&] { linha.loseAnswer(); });
    setor->BtGravar.click();
    QObject::disconnect(cai);
    EXPECT_THAT(disse.last(), Contem("confira antes de repetir"));
    EXPECT_FALSE(setor->Editando());
    EXPECT_EQ(dados.IB_Frelvano.value("select count(*) from SETOR where DESCRICAO = 'PORTARIA'"), 1);
}

class NoServidor : public NaDemonstracao
{
public:
    void SetUp() override
    {
        dados.Desconecta();
        mudaParaServidor(servidor.address());
        ASSERT_TRUE(dados.DataModuleCreate());
        dados.qrUsuario.locate("LOGIN", "MARIA");
    }
    TestServer servidor;
};

// What was typed can't be saved any more. Whoever works by the keyboard gets out all the same, and is told to.
TEST_F(NoServidor, ABillWhoseServerWasRestartedIsGivenUpWithEscape)
{
    const auto ctrc = abre("TfrmCadCTRC");
    ctrc->BtInserir.click();
    servidor.stop();
    servidor.start();
    for (int vez = 0; vez < 2; ++vez) ctrc->BtGravar.click(); // the first hears that the line is gone
    EXPECT_THAT(disse.last(), Contem("cancele e digite de novo"));
    disse.answer(Message::Answer::Yes);
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, {});
    QCoreApplication::sendEvent(ctrc->focusWidget(), &escape);
    EXPECT_EQ(disse.last(), "Deseja realmente cancelar?");
    ctrc->BtInserir.click();
    EXPECT_TRUE(ctrc->Editando());
    ctrc->BtCancelar.click();
}

// Without them a bill would be priced and a lorry loaded as if nothing had ever been set.
TEST_F(NoServidor, SettingsStayWhenTheServerIsAwayWhileTheyAreReadAgain)
{
    TfrmPrincipal principal;
    const auto ctrc = abre("TfrmCadCTRC"), manifesto = abre("TfrmCadManifesto");
    const std::function<void()> leem[] = {[&] { ctrc->BtInserir.click(); },
                                          [&] { principal.AlertaEventosEventAlert("PARAMETROS"); },
                                          [&] { principal.VerificaBackup(); }, [&] { abre("TfrmConfiguracao"); }};
    for (const auto &le : leem) {
        dados.IB_Frelvano.value("select 1 from RDB$DATABASE"); // the line is whole again
        servidor.stop();
        servidor.start();
        Errors::guard(nullptr, le);
        EXPECT_THAT(disse.last(), Contem("Sem conexão"));
    }
    manifesto->BtInserir.click();
    EXPECT_EQ(manifesto->TbPrincipal.integer("MODELO"), 58);
    EXPECT_EQ(dados.tbParametro_CTRC.integer("MODELO_CTRC"), 57);
    EXPECT_EQ(dados.tbConfig.integer("COD_FILIAL"), 1);
}

} // namespace
