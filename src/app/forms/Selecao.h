// Some rows of a register, chosen one by one: the branches or cities that a report is about.
// Stands on a page as one field.
//
//     selFiliais.de(Listas::Filiais(qrFilial), "APELIDO", "Pesquisa Filiais").title("Filiais");
//     filtros.umDe(selFiliais.escolhidos, "COD_FILIAL", "CTRC.COD_FILIAL", "Filiais: %1", "APELIDO");
#pragma once

#include "data/memorytable.h"
#include "ui/grid.h"
#include "ui/lookup.h"
#include "ui/page.h"

class Selecao : public Page
{
public:
    explicit Selecao(QWidget *parent = nullptr, const QString &name = {}) : Page(parent, name) {}

    // Shows the column `texto` of the open list; `pesquisa` is the title of its lookup dialog.
    Selecao &de(Query &lista, const QString &texto, const QString &pesquisa);
    void Inclui(); // the list's current row, unless it is chosen already

    MemoryTable escolhidos; // with the list's columns
    CONTROLS(LookupBox, edtEscolha)
    CONTROLS(Grid, grdEscolhidos)
    CONTROLS(Button, btnInclui, btnRetira)

private:
    bool Junta(); // false when none is chosen

    QString m_chave;
};

// Takes the current row out of a list. The cursor passes the button by: in the list, the key for deleting does it.
Button &BotaoRetira(Button &botao, Grid &lista, MemoryTable &escolhidos, const QString &dica);
