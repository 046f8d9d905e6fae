// Writes an e-mail, with up to three files and an address book.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"

class TfrmEnviaEmail : public TfrmTelaComum
{
public:
    TfrmEnviaEmail();
    void BtGravarClick() override;
    void BtCancelarClick() override;

    CONTROLS(Pages, pgPaginas)

    // ---- The message ----
    Page tabEmail{this, "tabEmail"};
    CONTROLS(Label, lblPara)
    CONTROLS(Memo, edtDestinatario, edtCorpoEmail)
    CONTROLS(Edit, edtRemetente, edtAssunto, Anexo1, Anexo2, Anexo3)
    CONTROLS(Button, btnPara, btnAnexo1, btnAnexo2, btnAnexo3)

    // ---- The address book ----
    Page tabAgenda{this, "tabAgenda"};
    CONTROLS(RadioGroup, rdgLista)
    CONTROLS(Edit, edtPesquisa)
    CONTROLS(Grid, grdLista, grdSelecionados)
    CONTROLS(Button, btnAdicionar, btnAdicionarTodos, btnRemover, btnRemoverTodos)
    QUERIES(qrLista)
    MemoryTable cdsSelecionados{{.name = "EMAIL", .size = 500}};

    void MostraAgenda();

protected:
    void FormKeyPress(QChar &key) override;

private:
    void Envia();
    void AjustaDestinatario();
    void AbreLista();
    void Pesquisa();
    bool Adiciona(const QString &email);
    void AdicionaAtual();
    void AdicionaTodos();
    void Remove();
    void UsaSelecionados();
};
