// Every list finds a row by what it shows of it.
#include "demonstracao.h"

#include "app/forms/ModeloPesquisa.h"

#include <QHeaderView>

namespace {

struct ListasDoPrograma : NaDemonstracao
{
    QStringList tried; // many windows choose from the same list

    static QStringList shown(Grid &grid, int column)
    {
        constexpr int few = 20;
        const QAbstractItemModel &rows = grid.model();
        QStringList texts;
        for (int row = 0; row < std::min(rows.rowCount(), few); ++row)
            texts << rows.index(row, column).data().toString().trimmed();
        texts.removeDuplicates();
        texts.removeAll(QString());
        return texts;
    }
    template <class Window> void searchEachColumn(Window &window, const QString &name)
    {
        QStringList orderings;
        for (int column = 0; column < window.grdPesquisa.model().columnCount(); ++column) {
            window.edPesquisa.clear();
            emit window.grdPesquisa.horizontalHeader()->sectionClicked(column);
            if (orderings.contains(window.Indice())) continue; // a column that isn't searched
            orderings << window.Indice();
            for (const QString &text : shown(window.grdPesquisa, column).mid(0, 4))
                for (RadioButton *mode : {&window.rdbPesquisaInicio, &window.rdbPalavra}) {
                    window.edPesquisa.clear();
                    mode->click(); // the first is marked already
                    EXPECT_TRUE(mode->isChecked()) << qPrintable(name);
                    window.edPesquisa.setText(text);
                    EXPECT_TRUE(shown(window.grdPesquisa, column).contains(text))
                        << qPrintable(name + ": " + window.edPesquisa.placeholderText() + " \"" + text + '"');
                }
        }
    }
};

TEST_F(ListasDoPrograma, FindARowByWhatTheyShowOfIt)
{
    for (const QString &name : FormRegistry::names()) {
        const auto form = FormRegistry::create<Formulario>(name);
        if (!form) continue;
        if (auto *cadastro = dynamic_cast<TFrModeloCadastro *>(form.get())) searchEachColumn(*cadastro, name);
        for (Control *control : form->controls()) {
            auto *box = dynamic_cast<LookupBox *>(control);
            auto *list = box ? qobject_cast<Query *>(box->list()) : nullptr;
            if (!list || list->keys().isEmpty() || list->orderings().empty() || tried.contains(list->sql())) continue;
            tried << list->sql();
            TfrmModeloPesquisa search(*list);
            searchEachColumn(search, name + '.' + box->name());
        }
    }
}

} // namespace
