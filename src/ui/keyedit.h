// What a row is known by, typed beside its lookup box: a plate, a CPF or CNPJ. The field shows the key of the box's
// row, and finds the row for a typed one. (CodeEdit is the same for a number.)
//
//     edtCliente.lists(Listas::Clientes(qrCliente), "RAZAOSOCIAL").bind("COD_CLIENTE").search("Pesquisa Clientes");
//     edtCnpj.of(edtCliente, "CNPJ", "Cliente não encontrado").onUnknown([this](const QString &cnpj) { ... });
#pragma once

#include "ui/lookup.h"

class KeyEdit : public Edit
{
public:
    explicit KeyEdit(QWidget *parent = nullptr, const QString &name = {});

    // `unknown` is what it says of a key that the list does not have. Without that text such a key may stand, with
    // nothing chosen: a filter then finds what carries it.
    KeyEdit &of(LookupBox &lookup, const QString &column, const QString &unknown = {});
    // In place of that text: may register the key, and says itself why not. Gives what the lookup shall have then, for
    // the key may have been corrected there; null: nothing was registered.
    KeyEdit &onUnknown(std::function<QVariant(const QString &key)> registers);

    // Several rows may have one key, as customers may share a document: the user says which is meant.
    KeyEdit &shared(const QString &title);

    virtual QString key() const { return text().trimmed(); }
    QVariant value() const override { return isEmpty() ? QVariant() : key(); }
    void finish() override { take(); }
    bool accepts() override { return isKnown() && Edit::accepts(); }

protected:
    void leave() override;
    bool isChosen() const; // it says what the box's row has

private:
    bool take();    // false: nothing is chosen, and what was typed stays to be corrected
    bool isKnown(); // the same, and says so or asks
    void showKey();
    void followLookup();
    bool eventFilter(QObject *object, QEvent *event) override;

    LookupBox *m_lookup = nullptr;
    QString m_listColumn, m_unknown, m_sharedTitle; // without a title nobody is asked
    bool m_several = false;                         // rows have what was typed
    std::function<QVariant(const QString &)> m_registers;
};

// A CPF or CNPJ, typed with or without its points. One with wrong digits is refused, unless the list has it.
// Also stands by itself, without a lookup box.
class DocumentEdit : public KeyEdit
{
public:
    explicit DocumentEdit(QWidget *parent = nullptr, const QString &name = {});
    QString key() const override; // the digits
    QString problem() const override;
};
