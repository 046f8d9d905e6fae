#include "ui/searchdialog.h"

#include "data/again.h"
#include "data/format.h"

namespace {

LookupBox::SearchDialog dialog;

} // namespace

void LookupBox::setSearchDialog(SearchDialog one) { dialog = std::move(one); }
const LookupBox::SearchDialog &searchDialog() { return dialog; }

bool areSeveral(Query &list, const QString &column, const QString &text)
{
    if (text.isEmpty() || !dialog || list.keys().isEmpty() || list.orderings().empty()) return false;
    if (list.isEmpty()) return false; // asked, it brings itself up to date
    if (list.hasMoreRows()) {
        Query others(list.connection());
        others.describeLike(list);
        others.search(column, text, Query::Search::Equals).open();
        return others.countRows() > 1;
    }
    const auto plain = [](const QString &one) { return Format::folded(one).trimmed(); }; // as the server compares
    const auto isIt = [&plain, wanted = plain(text)](const QString &one) { return plain(one) == wanted; };
    int found = 0;
    for (int row = 0, index = list.columnIndex(column); row < list.fetchedRows() && found < 2; ++row)
        found += isIt(list.displayText(row, index)) || isIt(list.valueAt(row, index).toString());
    return found > 1;
}

bool chooseAmong(Query &list, const QString &column, const QString &text, const QString &title)
{
    Query others(list.connection());
    others.describeLike(list);
    others.open();
    others.search(column, text, Query::Search::Equals); // with which the dialog begins
    if (!dialog(others, title)) return false;
    return locateNow(list, keyOf(others));
}
