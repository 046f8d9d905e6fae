#pragma once

class LookupBox;
class QLineEdit;
class QWidget;

// The field for the code of what a list of names beside it shows. Whoever doesn't know the one types the other.
namespace CodeBeside {

void tie(QLineEdit &code, LookupBox &names);
bool isOf(const QWidget *field, const LookupBox &names);
// When a known code is left: one that was typed gives its name, also where another was begun. False: there was none, and
// the name is unknown.
bool settles(QLineEdit &code, LookupBox &names);

} // namespace CodeBeside
