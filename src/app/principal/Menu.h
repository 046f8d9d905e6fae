// The main menu as one text: an entry a line, indented below its parent, with the window it opens. This is the only
// place that names the windows of the menu; each of them registers itself (FormRegistry.h).
#pragma once

#include <QString>
#include <QStringList>

#include <vector>

struct ItemMenu
{
    int nivel = 0;  // 0: in the menu bar
    QString titulo; // "&" marks the access key
    QString nome;   // by which the rights know it: "Cadastro.Transporte.Rotas"

    enum Acao { Grupo, Nenhuma, Mostra, Executa, Comando };
    Acao acao = Grupo;
    QString janela;  // the class of the window
    QString comando; // of the main window
    QStringList passos;

    bool temTela() const; // false: nobody has registered its window, or it does nothing
};

const std::vector<ItemMenu> &MenuPrincipal();
std::vector<ItemMenu> LeMenu(const QString &texto);

// Opens the window of an entry, prepared by its steps.
void AbreItem(const ItemMenu &item);

// Whether the user may open this window of the menu. Asked before another window does so; says itself why not.
bool PodeAbrir(const QString &tela);
