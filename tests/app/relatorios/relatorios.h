// The program with reports that its users have stored.
#pragma once

#include "../programa.h"

class Relatorios : public Programa
{
protected:
    void modelo(const char *nome, const QString &texto)
    {
        banco.execute("insert into RB_ITEM (ITEM_ID, FOLDER_ID, NAME, TEMPLATE) "
                      "values (next value for GEN_RB_ITEM, 0, :nome, :texto)",
                      {{"nome", nome}, {"texto", texto.toUtf8()}});
    }
};
