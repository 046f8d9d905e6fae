// A window that sees keys before its controls do, and that code can use as well as a person: everything works on a
// window that is never shown.
#pragma once

#include <QDialog>

#include <functional>
#include <typeinfo>

class Window : public QDialog
{
public:
    explicit Window(QWidget *parent = nullptr);
    ~Window() override;

    QString className() const; // "TfrmCadSetor"; needs no Q_OBJECT
    int exec() override;       // shows it modally; a test takes its place with ModalScript

protected:
    virtual void FormShow() {}     // before each showing
    virtual void FormActivate() {} // it has become the window in front
    virtual bool FormCloseQuery() { return true; } // false: it stays open

    // Keys on their way to the control with the focus, as virtual key codes (base/rotinas.h); 0 consumes them.
    virtual void FormKeyDown(int &key, Qt::KeyboardModifiers shift);
    virtual void FormKeyPress(QChar &key);

    QWidget *focused() const; // the control that has the focus, also while the window is hidden
    void focusNext();
    void focusPrevious();

    void showEvent(QShowEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void done(int result) override;
    bool event(QEvent *event) override;

private:
    friend class Keyboard;
};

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
    template <class Form> ModalScript &then(std::function<void(Form &)> step)
    {
        return add([step = std::move(step)](Window &window) { step(dynamic_cast<Form &>(window)); });
    }
    const QStringList &opened() const { return m_opened; } // class names
    ModalScript(const ModalScript &) = delete;
    ModalScript &operator=(const ModalScript &) = delete;

private:
    friend class Window;
    ModalScript &add(std::function<void(Window &)> step);
    QList<std::function<void(Window &)>> m_steps;
    QStringList m_opened;
    ModalScript *m_before;
};
