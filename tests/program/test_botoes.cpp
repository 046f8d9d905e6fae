// Every button of every window is pressed once, on the made-up carrier: whatever it answers, it may not be an error.
#include "../app/relatorios/relatorios.h"
#include "folders.h"

#include <QApplication>
#include <QProcess>
#include <QTimer>

namespace {

struct Botoes : Relatorios
{
    ModalScript modal; // the windows that they open are cancelled
    QTimer closer;     // and so are the toolkit's own

    Botoes()
    {
        dados.Desconecta();
        banco.connection.close();
        QFile::remove(banco.folder() + "FRELVANO.FDB");
        EXPECT_EQ(QProcess::execute(inSource("scripts/create-databases"), {banco.folder(), "--demo"}), 0);
        dados.UserControl1->CriaAdministrador("MARIA", "MARIA", "ABC", 1);
        dados.AbreTabelas();
        QDir().mkpath(PastaTemporaria);
        QObject::connect(&closer, &QTimer::timeout, [] {
            if (QWidget *dialog = QApplication::activeModalWidget()) dialog->close();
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
        for (const auto form = open(); Control *control : form->controls())
            if (dynamic_cast<Button *>(control) && control->widget()->isVisible()) buttons << control->name();
        for (const QString &button : buttons)
            for (const Message::Answer answer : {Message::Answer::No, Message::Answer::Yes}) {
                if (answer == Message::Answer::Yes && (button == u"BtExcluir" || !asked())) continue;
                const auto form = open();
                disse.clear();
                disse.answer(answer).answer(answer);
                parte<Button>(*form, qPrintable(button)).click();
                for (const Message::Box &box : disse.boxes())
                    EXPECT_TRUE(box.kind != Message::Kind::Error && box.kind != Message::Kind::Plain)
                        << qPrintable(name + u'.' + button + ": " + box.text);
            }
    }
    bool asked() const
    {
        return std::ranges::any_of(disse.boxes(), [](const Message::Box &box) { return box.buttons.size() > 1; });
    }
};

TEST_F(Botoes, NoneEndsInAnError)
{
    for (const QString &name : FormRegistry::names()) {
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
