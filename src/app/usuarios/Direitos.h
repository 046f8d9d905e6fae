// The rights editor: what a user or a profile may open and press. What the user has through his profile stands ticked
// and is changed there.
#pragma once

#include "app/UserControl.h"
#include "app/forms/TelaComum.h"

class QTreeWidget;
class QTreeWidgetItem;

class TfrmDireitos : public TfrmTelaComum
{
public:
    TfrmDireitos(qint64 codigo, const QString &nome, qint64 perfil = 0);
    void BtGravarClick() override;

    CONTROLS(Pages, pgAcessos)
    CONTROLS(Label, lblQuando)
    QTreeWidget *arvMenu, *arvTelas;

private:
    QTreeWidgetItem *acrescenta(QTreeWidget *tree, QTreeWidgetItem *parent, const QString &titulo, const QString &nome,
                                const QSet<QString> &proprios, const QSet<QString> &doPerfil);
    static QSet<QString> marcados(QTreeWidget *tree);

    const qint64 m_codigo;
    const TUserControl::Direitos m_antes; // his own, as they were when the window opened
};
