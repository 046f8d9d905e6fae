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
    if (mmJustificativa.text().isEmpty()) mmJustificativa.refuse("É necessário informar uma justificativa");
    else accept();
}

std::optional<QString> PedeJustificativa()
{
    TfrmJustificativa dialog;
    if (dialog.exec() != QDialog::Accepted) return {};
    return dialog.mmJustificativa.text();
}
