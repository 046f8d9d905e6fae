#include "ui/keyedit.h"

#include "base/anothercopy.h"
#include "base/rotinas.h"
#include "data/again.h"
#include "ui/searchdialog.h"

KeyEdit::KeyEdit(QWidget *parent, const QString &name) : Edit(parent, name) { capitals(); }

KeyEdit &KeyEdit::of(LookupBox &lookup, const QString &column, const QString &unknown)
{
    m_lookup = &lookup;
    m_listColumn = column;
    m_unknown = unknown;
    onSearch([&lookup] { lookup.openSearch(); });
    connect(lookup.list(), &DataSet::rowChanged, this, &KeyEdit::showKey);
    lookup.installEventFilter(this);
    followLookup();
    showKey();
    return *this;
}

KeyEdit &KeyEdit::onUnknown(std::function<QVariant(const QString &)> registers)
{
    m_registers = std::move(registers);
    return *this;
}

KeyEdit &KeyEdit::shared(const QString &title)
{
    m_sharedTitle = title;
    return *this;
}

// One may type here for as long as one may choose there.
void KeyEdit::followLookup() { readOnly(m_lookup->isReadOnly() || !m_lookup->isEnabled()); }

bool KeyEdit::eventFilter(QObject *object, QEvent *event)
{
    const bool told = event->type() == QEvent::ReadOnlyChange || event->type() == QEvent::EnabledChange;
    if (object == m_lookup && told) followLookup();
    if (object == m_lookup && event->type() == QEvent::ReadOnlyChange && m_lookup->isReadOnly())
        showKey(); // what was typed when the edit was given up chose nothing
    return Edit::eventFilter(object, event);
}

void KeyEdit::showKey()
{
    const DataSet *list = m_lookup->list();
    setValue(list && list->hasRow() ? list->value(m_listColumn) : QVariant());
}

bool KeyEdit::isChosen() const
{
    const DataSet *list = m_lookup ? m_lookup->list() : nullptr;
    if (!list || !list->hasRow()) return false;
    const QString stored = list->string(m_listColumn);
    return stored == text() || (!stored.isEmpty() && stored == key());
}

bool KeyEdit::take()
{
    DataSet *list = m_lookup ? m_lookup->list() : nullptr;
    m_several = false;
    if (!list || isReadOnly()) return true;
    const QString typed = text(), wanted = key().remove(u'-'); // a plate is stored without its hyphen
    if (isChosen()) { // several rows may share a key, and the chosen one may have none
        showKey();    // with its punctuation again
        return true;
    }
    if (!wanted.isEmpty()) { // a wrong one, too: customers abroad have no document of ours
        auto *query = m_sharedTitle.isEmpty() ? nullptr : qobject_cast<Query *>(list);
        m_several = query && areSeveral(*query, m_listColumn, wanted);
        if (m_several) {    // the list stays until the user has said which
            setText(typed); // it may have been read again, though
            return false;
        }
        if (locateNow(*list, {{m_listColumn, wanted}})) {
            showKey(); // where the list was there already, it hasn't moved
            return true;
        }
    }
    list->moveBeforeFirst();
    setText(typed);
    return isEmpty();
}

bool KeyEdit::isKnown()
{
    if (take()) return true;
    if (m_several) {
        const bool said = chooseAmong(static_cast<Query &>(*m_lookup->list()), m_listColumn, key(), m_sharedTitle);
        showKey(); // given up: it is who it was
        if (!said) focus();
        return said;
    }
    if (const QString wrong = problem(); !wrong.isEmpty()) return refuse(wrong);
    if (!m_registers)
        return m_unknown.isEmpty() || refuse(m_unknown + ifMissing(m_lookup->list()->property("menu").toString()));
    if (const QVariant registered = m_registers(key()); !registered.isNull()) {
        m_lookup->list()->reopen();
        m_lookup->setValue(registered);
        if (!m_lookup->isEmpty()) return true;
    }
    focus();
    return false;
}

void KeyEdit::leave()
{
    // Half a number is given up for the search; a whole one that nobody has can be registered.
    const bool seeks = m_lookup && Button::isFinding(*m_lookup);
    if (seeks && !take() && (!m_registers || !problem().isEmpty())) return;
    if (isKnown()) Edit::leave();
}

DocumentEdit::DocumentEdit(QWidget *parent, const QString &name) : KeyEdit(parent, name)
{
    mask(QStringLiteral("999\\.999\\.999\\-99;0|99\\.999\\.999\\/9999\\-99;0"));
    width(18);
}

QString DocumentEdit::key() const { return TemLetras(text()) ? text() : SoNumeros(text()); }

QString DocumentEdit::problem() const
{
    if (isEmpty() || isChosen()) return {};
    if (SoNumeros(text()).isEmpty() && searchHandler())
        return QStringLiteral("Informe o CPF ou CNPJ. Pelo nome, procure com o botão ao lado.");
    if (!TemLetras(text()) && key().size() != 11 && key().size() != 14)
        return QStringLiteral("Número de dígitos inválido");
    QChar kind;
    QString wrong;
    ValidaDocumento(text(), kind, wrong);
    return wrong;
}
