// Whoever opens a record and saves it as it is has changed nothing, neither in it nor elsewhere.
#include "demonstracao.h"

#include "base/clock.h"
#include "data/catalog.h"

namespace {

constexpr int shares = 6; // of the windows, to be tried side by side

struct SemMudanca : NaDemonstracao, testing::WithParamInterface<int>
{
    ModalScript modal;
    // The carrier's last day: its installation may have been made yesterday.
    Clock::Fixed hoje{banco.value("select max(DATA_EMISSAO) from CTRC").toDate()};

    // Each value of the main database in a line; null, zero and an empty text are none. So are who saved and when. The
    // lines of a stock document are always written anew, and a route belongs to whoever saved it last.
    QStringList retrato()
    {
        static const QRegularExpression naoConta("^(ITEM_ESTOQUE_.*|.*[.](COD_USUARIO.*|DATA_ALTERACAO|HORA_CAD)|"
                                                 "ROTA[.]COD_FILIAL)$");
        QStringList valores;
        for (const QString &tabela : Catalog::tables(banco.connection)) {
            const QStringList chave = Catalog::primaryKey(banco.connection, tabela);
            for (const DataRow &linha : banco.connection.rows("select * from \"" + tabela + '"')) {
                QString qual;
                for (const QString &coluna : chave) qual += u' ' + linha[coluna].toString();
                for (auto valor = linha.begin(); valor != linha.end(); ++valor) {
                    const QString coluna = tabela + u'.' + valor.key(), texto = valor->toString().trimmed();
                    if (!texto.isEmpty() && texto != u"0" && !naoConta.match(coluna).hasMatch())
                        valores << coluna + qual + " = " + texto;
                }
            }
        }
        valores.sort();
        return valores;
    }
};
INSTANTIATE_TEST_SUITE_P(Janelas, SemMudanca, testing::Range(0, shares));

TEST_P(SemMudanca, ASaveChangesNothing)
{
    QStringList antes = retrato();
    const QStringList names = FormRegistry::names();
    for (qsizetype i = GetParam(); i < names.size(); i += shares)
        for (const bool ultimo : {false, true}) {
            SCOPED_TRACE(names[i].toStdString());
            const auto form = FormRegistry::create<TFrModeloCadastro>(names[i]);
            if (!form || form->TbPrincipal.isEmpty()) break;
            if (ultimo) form->TbPrincipal.last();
            form->BtEditar.click();
            form->btnEditar2.click();
            if (!form->Editando()) continue; // it was issued, paid or cancelled
            disse.clear();
            disse.answer(Message::Answer::Yes);
            form->BtGravar.click();
            if (form->Editando()) form->BtCancelar.click(); // today something is asked that it lacks
            QStringList depois = retrato(), mudancas;
            std::ranges::set_symmetric_difference(antes, depois, std::back_inserter(mudancas));
            EXPECT_EQ(mudancas, QStringList());
            antes = depois;
        }
}

} // namespace
