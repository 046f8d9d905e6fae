#include "../issuing/emissao.h"

#include "app/forms/TelaComum.h"
#include "ui/files.h"

TEST_F(Emissao, TheRepairToolsCancelByKeyAndFromAFile)
{
    novoCtrc(1);
    novoCtrc(2);
    const QString pelaChave = transmite(1), peloArquivo = transmite(2);
    const auto form = dialogo("TfrmRotinasDoProgramador");
    const auto justifica = [](TfrmTelaComum &dados) {
        parte<Memo>(dados, "mmJustificativa").setText("EMITIDO DUAS VEZES POR ENGANO");
        dados.BtGravar.click();
    };
    ModalScript modal;
    modal
        .then<TfrmTelaComum>([&](TfrmTelaComum &dados) {
            parte<Edit>(dados, "edtChave").setText(pelaChave);
            parte<Edit>(dados, "edtProtocolo").setText(sefaz.protocolo(pelaChave));
            justifica(dados);
        })
        .then<TfrmTelaComum>(justifica);
    FileDialog::Script arquivos;
    arquivos.answer(transmitido(peloArquivo));

    for (const auto &[botao, chave] :
         {std::pair{"btnCancelaPelaChave", pelaChave}, {"btnCancelaPeloXML", peloArquivo}}) {
        parte<Button>(*form, botao).click();
        EXPECT_THAT(disse.texts().value(disse.texts().size() - 2).toStdString(), testing::StartsWith("135 - "));
        EXPECT_THAT(disse.last(), Contem("ainda vale neste sistema"));
        EXPECT_TRUE(sefaz.envelope().contains("<CNPJ>90710001000112</CNPJ><chCTe>" + chave));
        EXPECT_TRUE(sefaz.envelope().contains("<nProt>" + sefaz.protocolo(chave)));
    }
}
