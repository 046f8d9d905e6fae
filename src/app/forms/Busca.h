// Searching a list while one types: the rows whose current ordering column begins with, contains or is the text. Record
// forms and the lookup dialog show the same box above their grid; the server does the work.
#pragma once

#include "ui/controls.h"

#include <QTimer>

class Busca
{
public:
    struct Controles
    {
        Edit &edPesquisa;
        RadioButton &rdbPesquisaInicio, &rdbPesquisaQualquerParte, &rdbPalavra;
        CheckBox &cbxOrdenacao;
        Grid &grdPesquisa;
    };

    Busca(Query &tabela, Controles controles, QWidget &pagina);

    QString Indice; // the filter column: the ascending expression of the current ordering

    void Prepara();                     // takes the orderings and the settings over; before the list is opened
    void PegaIndice(int coluna);        // orders and filters by this ordering, counted from 1; negative: descending
    void Titulo(const QString &coluna); // a click on a column's title; a second one turns the order round
    void Muda();                        // the text has changed: filters at once or when the typing pauses
    std::function<void()> aoMudar = [this] { Filtra(); };
    void Filtra();
    void Ordena(); // on or off, as the box says
    void Foco();

    bool TemFoco() const;                              // the cursor is in the text or in the list
    void Tecla(int &key, Qt::KeyboardModifiers shift); // the search page's own keys
    void Digita(QChar &key);                           // who has clicked a row and types means the search

private:
    void MudaOrdenacao(int &key);

    Query &m_tabela;
    Controles m_c;
    std::vector<Ordering> m_ordenacoes; // all, also while the list is not ordered
    int m_item = 1;
    QTimer m_digitando;
};
