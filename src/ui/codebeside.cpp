#include "ui/codebeside.h"

#include "ui/lookup.h"

namespace {
constexpr const char *codeOf = "codeOf", *typed = "typed";
}

void CodeBeside::tie(QLineEdit &code, LookupBox &names)
{
    code.setProperty(codeOf, QVariant::fromValue<QObject *>(&names));
    QObject::connect(&code, &QLineEdit::textEdited, &code, [&code] { code.setProperty(typed, true); });
}

bool CodeBeside::isOf(const QWidget *field, const LookupBox &names)
{
    return field && field->property(codeOf).value<QObject *>() == &names;
}

bool CodeBeside::settles(QLineEdit &code, LookupBox &names)
{
    if (code.property(typed).toBool()) names.setValue(names.value());
    else if (!names.hasFocus() && !names.problem().isEmpty()) return names.refuse(names.problem());
    code.setProperty(typed, false);
    return true;
}
