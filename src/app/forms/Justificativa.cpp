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
    const QString texto = mmJustificativa.text();
    const QString errado = texto.trimmed().isEmpty() ? "É necessário informar uma justificativa"
                           : recusa                  ? recusa(texto)
                                                     : QString();
    if (errado.isEmpty()) accept();
    else mmJustificativa.refuse(errado);
}

std::optional<QString> PedeJustificativa(const std::function<QString(const QString &texto)> &recusa)
{
    TfrmJustificativa dialog;
    dialog.recusa = recusa;
    if (dialog.exec() != QDialog::Accepted) return {};
    return dialog.mmJustificativa.text();
}
