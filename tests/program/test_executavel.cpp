// The built program on a screen of its own, with nothing but the keyboard.
#include "demonstracao.h"

namespace {

TEST_F(NaDemonstracao, TheProgramStartsIsLoggedIntoAndStoresWhatIsTyped)
{
    instalaEm(banco); // anew: nobody has worked in it yet
    QProcess tela;
    tela.setProcessChannelMode(QProcess::MergedChannels);
    tela.start("timeout", {"120", inSource("tests/program/teclado.sh"), inBuild("frelvano"), banco.folder()});
    tela.waitForFinished(-1);
    EXPECT_EQ(tela.exitCode(), 0) << tela.readAll().toStdString();
    EXPECT_EQ(banco.value("select COD_SETOR from SETOR where DESCRICAO = 'VENDAS'"), 1);
    EXPECT_EQ(banco.value("select COD_SETOR from SETOR where DESCRICAO = 'BALCÃO'"), 4);
}

} // namespace
