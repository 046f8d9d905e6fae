#include "app/usuarios/Captcha.h"

#include <QRandomGenerator>

TfrmCaptcha::TfrmCaptcha()
{
    Titulo("Segurança");
    lblTexto.says("Este imposto deve ser recolhido\nem guias separadas");
    lblCaptcha.large();
    lblOutroCodigo.says("Gerar outro código").onClick([this] { GeraCodigo(); });
    edtCapcha.label("Digite os caracteres").capitals().width(10);
    BtCancelar.hide();
    Conteudo.row(lblTexto).row(lblCaptcha, lblOutroCodigo).row(edtCapcha);
    GeraCodigo();
    FormCreate();
}

void TfrmCaptcha::GeraCodigo()
{
    constexpr QStringView letters = u"1234567890ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    QString code;
    for (int i = 0; i < 5; ++i) code += letters[QRandomGenerator::global()->bounded(letters.size())];
    lblCaptcha.says(code);
}

void TfrmCaptcha::BtGravarClick()
{
    if (edtCapcha.text() == lblCaptcha.text()) {
        accept();
        return;
    }
    GeraCodigo();
    edtCapcha.clear();
    edtCapcha.refuse("Os caracteres não conferem", Message::Kind::Information);
}
