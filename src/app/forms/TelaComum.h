// The base of every dialog that is no record form: a title, the fields, "Ok" and "Cancelar".
//
//     TfrmRelatVeiculos::TfrmRelatVeiculos()
//     {
//         Titulo("Relatório de Veículos");
//         Conteudo.row(edtInicio.label("De"), edtFim.label("Até"));
//         FormCreate();
//     }
//     void TfrmRelatVeiculos::BtGravarClick() { ... }
#pragma once

#include "app/forms/Formulario.h"
#include "ui/bar.h"

class TfrmTelaComum : public Formulario
{
public:
    CONTROLS(Label, lblTitulo)
    Page Conteudo{this, "Conteudo"}; // derived dialogs put their fields on it, row by row
    CONTROLS(Button, BtGravar, BtCancelar)

    virtual void BtGravarClick();   // closes with Ok unless a dialog does its own work
    virtual void BtCancelarClick(); // closes with Cancel; the frame's close box comes here too

protected:
    TfrmTelaComum();

    void Titulo(const QString &titulo);
    void Botao(Button &botao); // at the left of the button bar

    // The end of every constructor, or where its work is wanted: prepares the dialog and its queries.
    void FormCreate();

    void FormShow() override;
    void closeEvent(QCloseEvent *event) override;
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;
    QString AcaoDeAlteracao() const override { return QStringLiteral("EDIT"); }

private:
    Bar *m_barra = new Bar(this);
};
