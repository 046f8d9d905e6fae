// The lookup dialog, which a higher floor has, and what it is asked when several rows have one text, as drivers share a
// name and customers a document.
#pragma once

#include "ui/lookup.h"

const LookupBox::SearchDialog &searchDialog();

// False also where the dialog couldn't tell them apart: it shows the columns that a list can be ordered by.
bool areSeveral(Query &list, const QString &column, const QString &text);
// The user says which of them is meant. False, and the list stays, when he gives up.
bool chooseAmong(Query &list, const QString &column, const QString &text, const QString &title);
