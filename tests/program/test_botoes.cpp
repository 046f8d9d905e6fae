// Every button of every window is pressed once, on the made-up carrier: whatever it answers, it may not be an error.
#include "demonstracao.h"

#include "sefaz/sefaz.h"

#include <QApplication>
#include <QTimer>

namespace {

struct Botoes : NaDemonstracao, testing::WithParamInterface<int>
{
    ModalScript modal; // the windows that they open are cancelled
    QTimer closer;     // and so are the toolkit's own
    Sefaz sefaz;

    Botoes()
    {
        banco.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
        trabalhaEm(banco);
        QObject::connect(&closer, &QTimer::timeout, [] {
            QWidget *dialog = QApplication::activeModalWidget();
            if (dialog && dialog->metaObject() != &QDialog::staticMetaObject) dialog->close(); // a wait ends by itself
        });
        closer.start(20);
    }

    // `modo`: the buttons that lead to where the others are tried.
    void pressAll(const QString &name, const QList<const char *> &modo)
    {
        const auto open = [&] {
            auto form = FormRegistry::create<Formulario>(name);
            form->show();
            for (const char *button : modo) parte<Button>(*form, button).click();
            return form;
        };
        QStringList buttons;
        for (const auto form = open(); Control * control : form->controls())
            if (dynamic_cast<Button *>(control) && control->widget()->isVisible()) buttons << control->name();
        for (const QString &button : buttons)
            for (const Message::Answer answer : {Message::Answer::No, Message::Answer::Yes}) {
                if (answer == Message::Answer::Yes && (button == u"BtExcluir" || !asked())) continue;
                const auto form = open();
                disse.clear();
                disse.answer(answer).answer(answer);
                parte<Button>(*form, qPrintable(button)).click();
                for (const Message::Box &box : disse.boxes()) {
                    if (box.text == u"Nenhuma impressora está instalada.") continue;
                    EXPECT_TRUE(box.kind != Message::Kind::Error && box.kind != Message::Kind::Plain)
                        << qPrintable(name + u'.' + button + ": " + box.text);
                }
            }
    }
    bool asked() const
    {
        return std::ranges::any_of(disse.boxes(), [](const Message::Box &box) { return box.buttons.size() > 1; });
    }
};

constexpr int shares = 6; // of the windows, to be tried side by side
INSTANTIATE_TEST_SUITE_P(Janelas, Botoes, testing::Range(0, shares));

TEST_P(Botoes, NoneEndsInAnError)
{
    const QStringList names = FormRegistry::names();
    for (qsizetype i = GetParam(); i < names.size(); i += shares) {
        const QString &name = names[i];
        const auto form = FormRegistry::create<Formulario>(name);
        if (!form) continue;
        pressAll(name, {});
        if (!dynamic_cast<TFrModeloCadastro *>(form.get())) continue;
        pressAll(name, {"BtInserir"});
        pressAll(name, {"BtEditar"});
        pressAll(name, {"BtEditar", "btnEditar2"});
    }
}

} // namespace
