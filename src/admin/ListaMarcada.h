// A list of what could be, ticked where it is: all columns of a bill, with a tick at those that may be corrected. It is
// read when it first comes into sight; one that never did has nothing to store.
#pragma once

#include "data/memorytable.h"
#include "ui/grid.h"

class Script;
class Window;

class ListaMarcada : public QObject
{
public:
    struct Fatos
    {
        QString todos;          // a SELECT of CHAVE and DESCRICAO, from the main database
        QString tabela, coluna; // where the ticked ones stand, by their CHAVE
        QString inclui;         // the INSERT of one more, with :chave, :descricao and the next :codigo
        bool auxiliar = false;  // the table is in the auxiliary database
        std::function<QStringList(const QString &chave)> exige{}; // what has to be ticked with it, and will be
    };
    ListaMarcada(Window &janela, const QString &nome, const Fatos &fatos);

    Grid grid;
    void marcaJunto(); // before it is stored: what the ticked ones ask for
    void grava();      // throws DatabaseError

protected:
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    void le();

    Fatos m_fatos;
    MemoryTable m_linhas;
    bool m_lida = false;
};

// The columns of a table as such a list, by their names: all, or only these.
QString ColunasDe(const QString &tabela, const QStringList &estas = {});
