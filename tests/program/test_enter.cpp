// Clerks type with Enter: from a record's first field it leads to the save, through each field once, and presses
// nothing that they haven't asked for.
#include "demonstracao.h"

#include "base/clock.h"

#include <QTest>

namespace {

// Where Enter is to stand on a button of a new record first.
const QStringList meant{
    "TfrmCadMinuta.btnTiposMercadoria", // goods have a window of their own,
    "TfrmCadCotacao.btnCalcular",       // a new price is calculated before it is saved,
    "TfrmCadRPA.btnCalcular",
    "TfrmCadTabelaAvancado.btnSelecionaRota", // and a price table begins with its routes
};

struct Enter : NaDemonstracao
{
    ModalScript modal;
    Clock::Fixed hoje{banco.value("select max(DATA_EMISSAO) from CTRC").toDate()}; // the carrier's last day

    // Until it stands on a button.
    void walk(const QString &name, TFrModeloCadastro &form, bool isNew)
    {
        SCOPED_TRACE((name + (isNew ? ", a new record" : ", a stored one")).toStdString());
        QList<const QWidget *> visited;
        while (!qobject_cast<QPushButton *>(form.focusWidget())) {
            ASSERT_FALSE(visited.contains(form.focusWidget())) << form.focusWidget()->objectName().toStdString();
            visited << form.focusWidget();
            QTest::keyClick(form.focusWidget(), Qt::Key_Return);
            QCoreApplication::processEvents(); // the field is left
        }
        const QWidget &button = *form.focusWidget();
        const bool begins = button.property("adds").toBool() // the first line of a list
                            || meant.contains(name + u'.' + button.objectName());
        EXPECT_TRUE(&button == &form.BtGravar || (isNew && begins))
            << "Enter would press " << button.objectName().toStdString();
        EXPECT_EQ(disse.texts(), QStringList());
        if (&button == &form.BtGravar) EXPECT_EQ(leftOut(visited, form.Manutencao), QStringList());
    }
    // As on the keyboard: ⏎ Enter, ↓ the arrow, ⌫ Delete.
    static void type(Window &window, QStringView keys)
    {
        static const QHash<QChar, Qt::Key> named{{u'⏎', Qt::Key_Return}, {u'↓', Qt::Key_Down}, {u'⌫', Qt::Key_Delete}};
        for (const QChar key : keys) {
            if (named.contains(key)) QTest::keyClick(window.focusWidget(), named[key]);
            else QTest::keyClicks(window.focusWidget(), key);
            QCoreApplication::processEvents(); // the field is left
        }
    }
    // Important fields behind the first visited one that weren't.
    static QStringList leftOut(const QList<const QWidget *> &visited, const Page &page)
    {
        QStringList names;
        bool begun = false;
        for (const Control *field : page.fields()) {
            const QWidget &widget = *field->widget();
            const bool wasThere = std::ranges::any_of(visited, [&widget](const QWidget *one) {
                return one == &widget || widget.isAncestorOf(one); // one of several choices
            });
            begun |= wasThere;
            const bool isAsked = widget.isVisible() && field->isWritable() && widget.property("important").toBool();
            if (begun && !wasThere && isAsked) names << field->name();
        }
        return names;
    }
};

TEST_F(Enter, LeadsThroughEveryRecordToItsSave)
{
    for (const QString &name : FormRegistry::names()) {
        const auto form = FormRegistry::create<TFrModeloCadastro>(name);
        if (!form) continue;
        form->show();
        for (const bool isNew : {false, true}) {
            if (isNew) {
                form->BtInserir.click();
            } else {
                form->BtEditar.click();
                form->btnEditar2.click();
            }
            disse.clear();
            if (form->Editando()) walk(name, *form, isNew); // it may have been sent, paid or cancelled
            disse.answer(Message::Answer::Yes);
            if (form->Editando()) form->BtCancelar.click();
            form->btnVoltar.click();
        }
    }
}

// Typed and added. Behind a bill the next number is proposed; deleted, it leads to the save.
TEST_F(Enter, StoresTheLineThatIsTypedIntoAStoredDocument)
{
    for (const char *open : {"MANIFESTO set PROTOCOLO_TRANSMISSAO = null, CHAVE_ACESSO = null, CIOT = null",
                             "DUPLICATA set CANCELADO = 'F', DATA_PAGAMENTO = null"})
        banco.execute(QStringLiteral("update ") + open);
    const QString ctrc = valor("select max(CODIGO) from CTRC where COD_MANIFESTO is null and TIPO_CTRC = 'NORMAL'"),
                  daCtrc = " where CODIGO = " + ctrc;
    const struct
    {
        const char *window, *field;
        QString keys, there, inDialog = {};
    } lines[] = {
        {"TfrmCadManifesto", "edtPlaca2", "⏎123456789012⏎" + ctrc + "⏎⏎⌫⏎⏎",
         "select CIOT from CTRC join MANIFESTO M on M.COD_MANIFESTO = CTRC.COD_MANIFESTO" + daCtrc},
        {"TfrmCadManifesto", "edtUF", "GO⏎⏎⏎⏎", "select 1 from MANIFESTO_PERCURSO where UF = 'GO'"},
        {"TfrmCadSaidaEntrega", "edtCodCTRC", ctrc + "⏎⏎⌫⏎⏎",
         "select COD_ENTREGAS_SAIDA from ENTREGA_SAIDA_ITENS where COD_CTRC = " + ctrc},
        {"TfrmCadEntregaMercadoria", "edtFilial", "↓⏎" + ctrc + "⏎⏎⌫⏎⏎", "select DATA_ENTREGA from CTRC" + daCtrc},
        {"TfrmCadDuplicata", "edtFilial", "↓⏎" + ctrc + "⏎⏎⌫⏎⏎", "select COD_DUPLICATA from CTRC" + daCtrc},
        {"TfrmCadTipoItensFiscais", "edtCfopEmissao", "5353⏎1353⏎⏎⏎⏎⏎",
         "select 1 from ITEM_TIPO_FISCAL_REGRAS "
         "where COD_CFOP_EMISSAO = 5353"},
        {"TfrmCadEstoqueEntrada", "btnAdd", "⏎", "select 1 from ITEM_ESTOQUE_ENTRADA where UNIDADE = 'BD'",
         "2⏎⏎BD⏎7⏎10⏎⏎⏎⏎"},
        {"TfrmLancamentoNotasEntrada", "btnAdd", "⏎", "select 1 from ITENS_NF_ENTRADA where UNIDADE = 'BD'",
         "X1⏎FILTRO⏎BD⏎7⏎10⏎⏎⏎⏎⏎⏎⏎⏎⏎"},
    };
    for (const auto &[window, field, keys, there, inDialog] : lines) {
        SCOPED_TRACE(std::string(window) + '.' + field);
        const auto form = abre(window);
        form->show();
        if (QString(window) == u"TfrmCadDuplicata")
            form->Localiza("COD_CLIENTE", valor("select COD_PAGADOR from CTRC" + daCtrc));
        form->BtEditar.click();
        form->btnEditar2.click();
        ASSERT_TRUE(form->Editando()) << disse.last().toStdString();
        disse.clear();
        if (!inDialog.isEmpty())
            modal.then<Window>([&inDialog](Window &dialog) {
                dialog.show();
                type(dialog, inDialog);
            });
        parte<Control>(*form, field).focus();
        type(*form, keys);
        for (int enters = 0; !inDialog.isEmpty() && form->Editando() && enters < 20; ++enters) type(*form, u"⏎");
        EXPECT_FALSE(form->Editando()) << disse.texts().join(u'\n').toStdString();
        EXPECT_NE(valor(there), "") << disse.texts().join(u'\n').toStdString();
        if (form->Editando()) form->BtCancelar.click();
    }
}

TEST_F(Enter, PricesARouteInANewRateTableAndInAStoredOne)
{
    banco.execute("delete from TABELA_COMPOSICAO where COD_ROTA = 2");
    for (const bool isNew : {true, false}) {
        const auto form = abre("TfrmCadTabela");
        form->show();
        if (isNew) form->BtInserir.click(), type(*form, u"NOVA⏎");
        else form->BtEditar.click(), parte<Button>(*form, "btnInsereRota").click();
        type(*form, u"↓↓↓↓↓↓⏎12⏎⏎⏎"); // the margin beside the price stays empty
        parte<Control>(*form, "grdRotasDisponiveis").focus();
        type(*form, u"⏎⏎");
        form->BtGravar.click();
        EXPECT_FALSE(form->Editando()) << disse.texts().join(u'\n').toStdString();
        EXPECT_EQ(valor("select count(*) from TABELA_COMPOSICAO where VALOR = 12"), QString::number(isNew ? 1 : 2));
        if (form->Editando()) form->BtCancelar.click();
    }
}

} // namespace
