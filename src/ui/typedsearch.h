// Who types in a field that only its search fills is taken there with his word. So is who types a name for a code.
#pragma once

class Edit;
class QLineEdit;
class QString;
class QWidget;

namespace TypedSearch {

void type(Edit &field, const QString &typed);
bool hasBegun(const QLineEdit &field);
bool goOn(Edit &field);               // the field is left: what was typed is searched for now. False: nothing was
void forget(QLineEdit &field);        // or the search would still come
bool isOpening(const QWidget &field); // what is typed from now on isn't for the search

} // namespace TypedSearch
