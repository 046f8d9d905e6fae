#include "app/forms/Justificativa.h"

#include "app/FormRegistry.h"

TfrmJustificativa::TfrmJustificativa()
{
    Titulo("Justificativa");
    Conteudo.row(mmJustificativa.lines(5));
    FormCreate();
}
REGISTER_FORM(TfrmJustificativa);

void TfrmJustificativa::BtGravarClick()
{
    const QString text = mmJustificativa.text();
    const QString wrong = text.trimmed().isEmpty() ? "É necessário informar uma justificativa"
                          : recusa                 ? recusa(text)
                                                   : QString();
    if (wrong.isEmpty()) accept();
    else mmJustificativa.refuse(wrong);
}

std::optional<QString> PedeJustificativa(const std::function<QString(const QString &texto)> &recusa)
{
    TfrmJustificativa dialog;
    dialog.recusa = recusa;
    if (dialog.exec() != QDialog::Accepted) return {};
    return dialog.mmJustificativa.text();
}
