// A window that sees keys before its controls do, and that code can use as well as a person: everything works on a
// window that is never shown.
#pragma once

#include <QDialog>

#include <functional>

class Control;

class Window : public QDialog
{
public:
    explicit Window(QWidget *parent = nullptr);
    ~Window() override;

    QString className() const; // "TfrmCadSetor"; needs no Q_OBJECT
    int exec() override;       // shows it modally; a test takes its place with ModalScript
    void done(int result) override;
    void setVisible(bool visible) override;

    QList<Control *> controls() const;
    void stayOpen(bool open) { m_staysOpen = open; } // while something runs in it

protected:
    virtual void FormShow() {}                     // before each showing
    virtual void FormActivate() {}                 // it has come to the front
    virtual bool FormCloseQuery() { return true; } // false: it stays open

    // Keys on their way to the control with the cursor: as virtual key codes (keyboard.h), then as the character typed.
    // Setting them to 0 consumes them.
    virtual void FormKeyDown(int &key, Qt::KeyboardModifiers shift);
    virtual void FormKeyPress(QChar &key);

    void focusNext();
    void focusPrevious();

    bool focusNextPrevChild(bool next) override; // Tab and Enter go the way one reads
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void standBefore(QWidget &front);
    bool m_staysOpen = false;
    friend class Keyboard;
    friend class ModalScript;
};

QSize roomOnScreen(const QWidget &widget); // for a window, without its frame and title

// For tests: the windows that open modally while it lives are not shown but handed to these steps, one each, in their
// order. A window without a step is cancelled.
//
//     ModalScript modal;
//     modal.then<TfrmModeloPesquisa>([](auto &janela) { janela.edPesquisa.setText("SIL"); janela.BtGravar.click(); });
class ModalScript
{
public:
    ModalScript();
    ~ModalScript();
    template <class Form, class Step> ModalScript &then(Step step)
    {
        m_steps << [step = std::move(step)](Window &window) { step(dynamic_cast<Form &>(window)); };
        return *this;
    }
    const QStringList &opened() const { return m_opened; } // class names
    ModalScript(const ModalScript &) = delete;
    ModalScript &operator=(const ModalScript &) = delete;

private:
    friend class Window;
    int run(Window &window);

    QList<std::function<void(Window &)>> m_steps;
    QStringList m_opened;
    ModalScript *m_before;
};
