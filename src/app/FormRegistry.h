// The windows of the program by the name of their class. A window registers itself in its .cpp file; the menu and lower
// floors open it by that name. A menu entry whose window is not linked in is greyed out.
//
//     REGISTER_FORM(TfrmCadSetor);
#pragma once

#include <QDialog>
#include <QStringList>

#include <functional>
#include <memory>

namespace FormRegistry {

using Factory = std::function<QDialog *()>;

bool add(const QString &className, Factory factory);
bool has(const QString &className);
QStringList names();

std::unique_ptr<QDialog> create(const QString &className); // null when nobody registered it
int open(const QString &className);                        // creates, shows modally, frees; the dialog's result

// The same for callers that know the class only as one of its bases: create<TFrModeloCadastro>("TfrmCadSetor").
template <class Form> std::unique_ptr<Form> create(const QString &className)
{
    auto dialog = create(className);
    if (auto *form = dynamic_cast<Form *>(dialog.get())) {
        dialog.release();
        return std::unique_ptr<Form>(form);
    }
    return nullptr;
}

} // namespace FormRegistry

#define REGISTER_FORM(Form)                                                                                            \
    static const bool registered##Form =                                                                               \
        FormRegistry::add(QStringLiteral(#Form), []() -> QDialog * { return new Form; })
