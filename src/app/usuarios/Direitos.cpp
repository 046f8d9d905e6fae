#include "app/usuarios/Direitos.h"

#include "app/principal/Menu.h"
#include "app/usuarios/DireitosExtras.h"

#include <QTreeWidget>
#include <QTreeWidgetItemIterator>

namespace {

constexpr int nameRole = Qt::UserRole, ownRole = Qt::UserRole + 1;

bool canTick(const QTreeWidgetItem *item) { return item->flags() & Qt::ItemIsUserCheckable; }

void tickBelow(QTreeWidgetItem *item, Qt::CheckState state)
{
    for (int i = 0; i < item->childCount(); ++i) {
        if (canTick(item->child(i))) item->child(i)->setCheckState(0, state);
        tickBelow(item->child(i), state);
    }
}

// A submenu takes its entries along; an entry needs the submenus above it.
void followTick(QTreeWidget *tree, QTreeWidgetItem *changed)
{
    const QSignalBlocker blocker(tree);
    tickBelow(changed, changed->checkState(0));
    if (changed->checkState(0) != Qt::Checked) return;
    for (QTreeWidgetItem *above = changed->parent(); above; above = above->parent())
        if (canTick(above)) above->setCheckState(0, Qt::Checked);
}

void greyOut(QTreeWidgetItem *item)
{
    item->setFlags(item->flags() & ~Qt::ItemIsUserCheckable);
    item->setToolTip(0, "Concedido pelo perfil de acesso");
    item->setForeground(0, QApplication::palette().placeholderText());
}

// A heading unticks all below it, but what the profile gives can be taken only there.
void keepInherited(QTreeWidgetItem *changed)
{
    if (!canTick(changed)) changed->setCheckState(0, Qt::Checked);
}

// A submenu is ticked for one of its entries, too: closed, it would look as if he had them all.
void openWhereNotAllIsTicked(QTreeWidget *tree)
{
    using Those = QTreeWidgetItemIterator;
    for (Those item(tree, Those::NotChecked | Those::NotHidden); *item; ++item)
        for (QTreeWidgetItem *above = (*item)->parent(); above; above = above->parent())
            if (above->checkState(0) == Qt::Checked) above->setExpanded(true);
}

QTreeWidget *makeTree(const char *name)
{
    auto *tree = new QTreeWidget;
    tree->setObjectName(QLatin1String(name));
    tree->setHeaderHidden(true);
    return tree;
}

// What a colleague has given or taken since they were shown stays so.
QSet<QString> comOsDoColega(const QSet<QString> &chosen, const QSet<QString> &shown, const QSet<QString> &now)
{
    return (chosen | (now - shown)) - (shown - now);
}

} // namespace

TfrmDireitos::TfrmDireitos(qint64 codigo, const QString &nome, qint64 perfil)
    : arvMenu(makeTree("arvMenu")), arvTelas(makeTree("arvTelas")), m_codigo(codigo),
      m_antes(Dados->UserControl1->DireitosDe(codigo))
{
    TUserControl &users = *Dados->UserControl1;
    const TUserControl::Direitos inherited = perfil > 0 ? users.DireitosDe(perfil) : TUserControl::Direitos();

    QList<QTreeWidgetItem *> path;
    for (const ItemMenu &item : MenuPrincipal()) {
        path = path.first(item.nivel);
        path << acrescenta(arvMenu, path.value(item.nivel - 1), QString(item.titulo).remove(u'&'), item.nome,
                           m_antes.menu, inherited.menu);
        // An entry that does nothing would be ticked in vain: "Recebe Mercadoria" is a button of the first screen.
        const bool works = item.acao != ItemMenu::Grupo && item.temTela();
        if (!works) path.last()->setHidden(true);
        else
            for (QTreeWidgetItem *way : path) way->setHidden(false);
    }
    for (const GrupoDeDireitos &group : DireitosExtras()) {
        auto *heading = new QTreeWidgetItem(arvTelas, {QString::fromUtf8(group.titulo)});
        heading->setFlags(heading->flags() | Qt::ItemIsAutoTristate); // ticks all, and shows whether all are ticked
        bool canChange = false;
        for (const auto &component : group.componentes)
            canChange |= canTick(acrescenta(arvTelas, heading, QString::fromUtf8(component.titulo),
                                            QLatin1String(group.tela) + u'.' + QLatin1String(component.nome),
                                            m_antes.componentes, inherited.componentes));
        if (!canChange) greyOut(heading);
    }

    openWhereNotAllIsTicked(arvMenu);
    connect(arvMenu, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem *item) { followTick(arvMenu, item); });
    connect(arvTelas, &QTreeWidget::itemChanged, this, keepInherited);

    QString note = "O que mudar aqui vale a partir da próxima vez que o usuário entrar no sistema.";
    if (perfil > 0) note += "\nO que está em cinza vem do perfil de acesso. Para tirá-lo, altere o perfil.";
    Titulo("Acessos de " + nome);
    pgAcessos.addTab(arvMenu, "Menu");
    pgAcessos.addTab(arvTelas, "Telas");
    Conteudo.row(pgAcessos.columns(12)).row(lblQuando.says(note));
    resize(640, 620);
    FormCreate();
    arvMenu->setFocus();
}

QTreeWidgetItem *TfrmDireitos::acrescenta(QTreeWidget *tree, QTreeWidgetItem *parent, const QString &titulo,
                                          const QString &nome, const QSet<QString> &proprios,
                                          const QSet<QString> &doPerfil)
{
    auto *item = new QTreeWidgetItem({titulo});
    item->setData(0, nameRole, nome);
    item->setData(0, ownRole, proprios.contains(nome));
    const bool inherited = doPerfil.contains(nome);
    item->setCheckState(0, inherited || proprios.contains(nome) ? Qt::Checked : Qt::Unchecked);
    if (inherited) greyOut(item);
    if (parent) parent->addChild(item);
    else tree->addTopLevelItem(item);
    return item;
}

QSet<QString> TfrmDireitos::marcados(QTreeWidget *tree)
{
    QSet<QString> names;
    for (QTreeWidgetItemIterator item(tree, QTreeWidgetItemIterator::Checked); *item; ++item) {
        if (!canTick(*item) && !(*item)->data(0, ownRole).toBool()) continue;
        // With the submenus that lead there: if only the profile gave them, he would lose them with it.
        for (const QTreeWidgetItem *way = *item; way && way->checkState(0) == Qt::Checked; way = way->parent())
            names << way->data(0, nameRole).toString();
    }
    names.remove({}); // headings
    return names;
}

void TfrmDireitos::BtGravarClick()
{
    TUserControl &users = *Dados->UserControl1;
    const TUserControl::Direitos now = users.DireitosDe(m_codigo);
    const TUserControl::Direitos chosen{comOsDoColega(marcados(arvMenu), m_antes.menu, now.menu),
                                        comOsDoColega(marcados(arvTelas), m_antes.componentes, now.componentes)};
    // Nobody takes the right to give rights from himself: so somebody always has it.
    const QSet<QString> toGive{"Cadastro.Usuarios.Cadastro", "frmCadUsuario.BtEditar", "frmCadUsuario.btnAcesso"};
    const bool own = m_codigo == users.CurrentUser().UserID || m_codigo == users.CurrentUser().Profile;
    if (own && (now.menu | now.componentes).contains(toGive) && !(chosen.menu | chosen.componentes).contains(toGive))
        return Message::warning("Você não pode tirar de si mesmo o direito de conceder acessos");
    users.GravaDireitos(m_codigo, chosen);
    accept();
}
