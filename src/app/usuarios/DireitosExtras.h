// The components of windows that a user needs a right for, by window and name. All others are free.
#pragma once

#include <QString>

#include <vector>

class QAbstractButton;

struct ComponenteControlado
{
    const char *nome, *titulo;
    bool existe = true; // a window that lacks one of its components does not open, unless this says so
};

struct GrupoDeDireitos
{
    const char *titulo, *tela; // the window's class without its T
    std::vector<ComponenteControlado> componentes;
};

const std::vector<GrupoDeDireitos> &DireitosExtras();
QString SemAcesso(const GrupoDeDireitos &grupo, const ComponenteControlado &componente); // in the editor's words
bool Permitido(const QAbstractButton &botao); // else he is told which right he lacks
QString TelaDosDireitos(const QString &tela); // the name under which a window's rights are stored
