// The program with its previews handed to the test instead of a person.
#pragma once

#include "../programa.h"
#include "report/preview/dadosrelatorio.h"

class Relatorios : public Programa
{
protected:
    Relatorios()
    {
        TDadosRelatorio::programa().mostra = [this](TfrmVisualizarRelatorio &janela) {
            visto << QString::fromLatin1(janela.Relatorio.document().toLines(20)); // narrow letters: nothing is cut
        };
    }
    ~Relatorios() override { TDadosRelatorio::programa().mostra = nullptr; }

    void modelo(const char *nome, const QString &texto)
    {
        banco.execute("insert into RB_ITEM (ITEM_ID, FOLDER_ID, NAME, TEMPLATE) "
                      "values (next value for GEN_RB_ITEM, 0, :nome, :texto)",
                      {{"nome", nome}, {"texto", texto.toUtf8()}});
    }

    QStringList visto; // the texts of the reports shown
};
