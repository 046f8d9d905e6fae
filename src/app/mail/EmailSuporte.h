// Asks the support desk for help, with the errors of the last days.
#pragma once

#include "app/forms/TelaComum.h"

struct MailMessage;

class TfrmEmailSuporte : public TfrmTelaComum
{
public:
    TfrmEmailSuporte();
    void BtGravarClick() override;

    CONTROLS(RadioGroup, rdgTipo)
    CONTROLS(Memo, mmoComentario)
    CONTROLS(CheckBox, chkLogErro)
    CONTROLS(NumberEdit, edtDias)
    CONTROLS(Label, lblDias)

protected:
    void FormKeyPress(QChar &key) override;

private:
    bool Confere();
    bool Envia(); // false: nobody was reached, and it can be tried again
    MailMessage Mensagem();
    void AnexaLogErro(MailMessage &mensagem) const;
};
