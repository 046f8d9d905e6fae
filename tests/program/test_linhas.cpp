// Which row is meant in the lists on a record's page.
#include "demonstracao.h"

namespace {

struct LinhasDoRegistro : NaDemonstracao
{
    ModalScript modal;

    static QVariantList marcada(const Grid &grade)
    {
        const DataSet &lista = *const_cast<Grid &>(grade).model().dataset();
        QVariantList valores;
        for (size_t i = 0; i < lista.columns().size(); ++i)
            if (!lista.columns()[i].isBlob()) valores << lista.valueAt(lista.row(), int(i));
        return valores;
    }
};

// Whoever sees the wrong bill on an invoice clicks it, then "Editar", and then "Remover".
TEST_F(LinhasDoRegistro, StayMarkedWhenTheRecordIsEditedAndGivenUp)
{
    int tried = 0;
    for (const QString &name : FormRegistry::names()) {
        const auto form = FormRegistry::create<TFrModeloCadastro>(name);
        if (!form) continue;
        form->show();
        QSet<QString> done;
        for (int record = 0; record < 25 && form->TbPrincipal.moveTo(record); ++record) {
            form->BtEditar.click();
            for (Control *control : form->controls()) {
                auto *grid = dynamic_cast<Grid *>(control);
                if (!grid || grid == &form->grdPesquisa || done.contains(grid->name())) continue;
                DataSet *rows = grid->model().dataset();
                if (!rows || !rows->isActive() || rows->countRows() < 3) continue;
                rows->moveTo(1);
                const QVariantList before = marcada(*grid);
                form->btnEditar2.click();
                if (!form->Editando()) continue; // this one may not be changed
                done << grid->name();
                ++tried;
                EXPECT_EQ(marcada(*grid), before) << qPrintable(name + '.' + grid->name());
                form->BtCancelar.click();
                EXPECT_EQ(marcada(*grid), before) << qPrintable(name + '.' + grid->name());
            }
            form->btnVoltar.click();
        }
    }
    EXPECT_GE(tried, 10);
}

TEST_F(LinhasDoRegistro, ANewRecordGivenUpLeadsBackToTheOneThatWasSearched)
{
    int tried = 0;
    for (const QString &name : FormRegistry::names()) {
        const auto form = FormRegistry::create<TFrModeloCadastro>(name);
        if (!form || form->TbPrincipal.countRows() < 4) continue;
        Query &records = form->TbPrincipal;
        const QString column = records.orderings()[size_t(std::abs(records.orderingItem())) - 1].name;
        form->rdbPesquisaQualquerParte.setChecked(true);
        form->edPesquisa.setText(records.displayText(2, records.columnIndex(column)));
        records.last();
        const auto key = [&records] {
            QStringList parts;
            for (const QString &part : records.keys()) parts << records.string(part);
            return parts.join(u' ').toStdString();
        };
        const std::string before = key();
        form->BtInserir.click();
        if (!form->Editando() || before.empty()) continue;
        ++tried;
        disse.clear();
        disse.answer(Message::Answer::Yes);
        form->BtCancelar.click();
        EXPECT_EQ(key(), before) << qPrintable(name);
    }
    EXPECT_GE(tried, 20);
}

} // namespace
