#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/UserControl.h"
#include "app/forms/Formulario.h"
#include "app/principal/IntervaloData.h"
#include "app/principal/Menu.h"
#include "app/usuarios/DireitosExtras.h"
#include "ui/controls.h"

#include <QHash>
#include <QRegularExpression>

#include <stdexcept>

namespace {

template <class Found> Found &require(Found *found, const QString &name)
{
    if (!found) throw std::logic_error("A tela não tem o campo " + name.toStdString());
    return *found;
}

Control &control(QDialog &form, const QString &name)
{
    return require(dynamic_cast<Control *>(form.findChild<QWidget *>(name)), name);
}

// False: the user has no right to it.
bool press(QDialog &form, const QString &name)
{
    QAbstractButton &button = require(form.findChild<QAbstractButton *>(name), name);
    if (!Permitido(button)) return false;
    button.click();
    return true;
}

void choose(QDialog &form, const QString &name, int index)
{
    QWidget *widget = control(form, name).widget();
    if (auto *group = dynamic_cast<RadioGroup *>(widget)) group->setIndex(index);
    else require(qobject_cast<QComboBox *>(widget), name).setCurrentIndex(index);
}

// A tick, or a field of the window that is no control.
void tick(QDialog &form, const QString &name)
{
    if (auto *button = form.findChild<QAbstractButton *>(name)) button->setChecked(true);
    else if (auto *common = dynamic_cast<Formulario *>(&form); common && name == u"OutraTela") common->OutraTela = true;
    else form.setProperty(name.toLatin1(), true);
}

// One step of the menu's text; Menu.cpp tells the notation. False: the user, or an empty field, ends it all.
bool apply(QDialog &form, const QString &step, const QHash<QString, Dias> &periods)
{
    static const QRegularExpression pattern(QStringLiteral("^(\\w+)(?:\\.\\.(\\w+))?(=#|=|!|-|\\?|@|: )(.*)$"));
    const QRegularExpressionMatch match = pattern.match(step);
    const QString name = match.captured(1), last = match.captured(2);
    const QString sign = match.captured(3), value = match.captured(4);
    if (sign == u"!") return press(form, name);
    else if (sign == u"?") return !control(form, name).isEmpty();
    else if (sign == u"-") control(form, name).widget()->setEnabled(false);
    else if (sign == u"=#") choose(form, name, value.toInt());
    else if (sign == u"@") require(form.findChild<Query *>(name), name).locate(value, Dados->qrFilial.value(value));
    else if (sign == u": ") require(form.findChild<Query *>(name), name).where(value);
    else if (last.isEmpty()) tick(form, name);
    else {
        control(form, name).setValue(periods[value].inicio);
        control(form, last).setValue(periods[value].fim);
    }
    return true;
}

} // namespace

void AbreItem(const ItemMenu &item)
{
    QHash<QString, Dias> periods; // asked for before the window exists
    for (const QString &step : item.passos) {
        if (!step.contains(QStringLiteral(".."))) continue;
        const QString name = step.section(u'=', 1);
        const auto period = PeriodoDe(name);
        if (!period) return;
        periods[name] = *period;
    }
    const auto form = FormRegistry::create(item.janela);
    if (!form) return;
    for (const QString &step : item.passos)
        if (!apply(*form, step, periods)) return;
    if (item.acao == ItemMenu::Executa) press(*form, QStringLiteral("BtGravar"));
    else form->exec();
}

bool PodeAbrir(const QString &tela)
{
    const TUserControl &users = *Dados->UserControl1;
    const ItemMenu *closed = nullptr;
    for (const ItemMenu &item : MenuPrincipal()) {
        if (item.janela != tela) continue;
        if (users.CurrentUser().UserID == 0 || users.PodeMenu(item.nome)) return true;
        closed = &item;
    }
    if (closed) Message::warning("Você não tem acesso a \"" + QString(closed->titulo).remove(u'&') + "\" no menu.");
    return !closed;
}
