// What every control of the program has: its name, its label, the column it shows, and the few facts a window goes by.
// A chain of them gives the control itself, so that a page reads as a list of its fields:
//
//     Manutencao.row(edtCodigo.bind("COD_SETOR"), edtDescricao.bind("DESCRICAO").required("Informe a descrição"));
//
// A bound control shows the dataset's current row and writes into it while it is being edited, whether a person types
// or code sets the value. It never begins that edit: until somebody has, it only shows.
#pragma once

#include "base/message.h"
#include "data/dataset.h"

#include <QPointer>
#include <QWidget>

#include <functional>
#include <memory>

class Control
{
public:
    enum class Shown { Always, WhileEditing, WhileViewing };

    virtual ~Control();

    QWidget *widget() const { return m_widget; }
    QString name() const { return m_widget->objectName(); }

    // ---- The value, as the column's type ----
    virtual QVariant value() const { return {}; }
    virtual void setValue(const QVariant &) {}
    virtual bool isEmpty() const;
    // Why what was typed can't be a value: "31/02/2026" is no date. Nothing is written before it is right.
    virtual QString problem() const { return {}; }

    // ---- The column it shows ----
    void bindTo(DataSet &dataset, const QString &column);
    DataSet *dataset() const { return m_dataset; }
    const QString &column() const { return m_column; }
    void follow(DataSet &dataset); // the page's dataset, for a control that named only its column
    bool isWritable() const;

    // ---- Facts for the window around it ----
    QString labelText() const;
    Shown shown() const { return m_shown; }
    int span() const { return m_span; }                    // columns of the page's twelve, 0: by its content
    virtual int characters() const;                        // how wide its content is, 0: as wide as there is room
    virtual QWidget *companion() const { return nullptr; } // a button that stands beside it
    bool isEmptyAndRequired() const { return !m_requiredText.isEmpty() && isEmpty(); }
    const std::function<void()> &searchHandler() const { return m_onSearch; }

    // Says why the value won't do and puts the cursor there, when the window is on the screen. Always false, so that a
    // check can end with `return edtNome.refuse("Informe o nome");`
    bool refuse(const QString &text, Message::Kind kind = Message::Kind::Warning);
    // A question about what stands here. After "Não" the cursor is here, to correct it.
    bool confirm(const QString &question, Message::Answer proposed = Message::Answer::No);
    static int refusals(); // of all controls so far: whether a handler has refused anything
    void focus();          // also brings its page to the front
    // Whether the record may be saved with what stands here: it can be a value, is there when required, and keeps the
    // field's own rule. Says so when not.
    virtual bool accepts();
    // What is being typed becomes the value, as if the cursor had left. A key that saves comes before that.
    virtual void finish() {}
    bool isFirst() const { return m_first; }

protected:
    explicit Control(QWidget *widget, QWidget *parent, const QString &name);

    virtual void showValue(const QVariant &value) { setValue(value); } // from the dataset
    virtual void setWritable(bool) {}                                  // may be typed in
    virtual void leave();                                              // the cursor has gone to another control
    virtual QString firstStep() const { return {}; }                   // what has to be done before it can be filled in
    const Column *boundColumn() const;                                 // null while the dataset doesn't have it
    void refresh();
    void changed(); // a person or code did: writes into the row that is being edited, and tells onChange

    QWidget *m_widget;
    QPointer<DataSet> m_dataset;
    QString m_column, m_label, m_requiredText;
    Message::Kind m_requiredKind = Message::Kind::Warning;
    Shown m_shown = Shown::Always;
    int m_span = 0;
    bool m_readOnly = false;
    bool m_first = false;
    std::function<bool()> m_rule;
    bool m_refreshing = false; // showing what the dataset says
    bool m_writing = false;    // telling it
    bool m_typing = false;     // half-typed text keeps its form
    std::unique_ptr<QObject> m_link;
    std::function<void()> m_onChange, m_onEnter, m_onExit, m_onSearch;
    std::function<void(int &key)> m_onKey;
    friend class Keyboard;
};

void scrollTo(QWidget &widget); // into sight, where the window is larger than the screen

// The chained calls, giving the control's own class.
template <class Self> class Fluent : public Control
{
public:
    Self &bind(const QString &column)
    {
        m_column = column;
        return self();
    }
    Self &bind(DataSet &dataset, const QString &column)
    {
        bindTo(dataset, column);
        return self();
    }
    Self &label(const QString &text)
    {
        m_label = text;
        m_widget->setProperty("label", text); // the page hears of it
        return self();
    }
    Self &hint(const QString &text)
    {
        m_widget->setToolTip(text);
        return self();
    }
    Self &columns(int span)
    {
        m_span = span;
        return self();
    }
    // Its label is marked and it stands out when it has the focus; saving an empty one is refused with this text.
    Self &required(const QString &text = {}, Message::Kind kind = Message::Kind::Warning)
    {
        m_requiredText = text;
        m_requiredKind = kind;
        return important();
    }
    // What else has to hold when the record is saved. The rule says itself what is wrong, with refuse().
    Self &rule(std::function<bool()> holds)
    {
        m_rule = std::move(holds);
        return self();
    }
    Self &first()
    {
        m_first = true;
        return self();
    } // one begins to type here
    Self &important(bool on = true)
    {
        m_widget->setProperty("important", on);
        return self();
    } // only the look
    Self &whileEditing()
    {
        m_shown = Shown::WhileEditing;
        return self();
    }
    Self &whileViewing()
    {
        m_shown = Shown::WhileViewing;
        return self();
    }
    Self &readOnly(bool on = true)
    {
        m_readOnly = on;
        setWritable(isWritable());
        return self();
    }

    // A person or code changed the value; the cursor came or left (told after the focus has moved, not when the window
    // closes or "Cancelar" takes it); a key of the settings' search shortcut was pressed while editing; any key, as a
    // virtual key code that a handler consumes by setting it to 0.
    Self &onChange(std::function<void()> f)
    {
        m_onChange = std::move(f);
        return self();
    }
    Self &onEnter(std::function<void()> f)
    {
        m_onEnter = std::move(f);
        return self();
    }
    Self &onExit(std::function<void()> f)
    {
        m_onExit = std::move(f);
        return self();
    }
    Self &onSearch(std::function<void()> f)
    {
        m_onSearch = std::move(f);
        return self();
    }
    Self &onKey(std::function<void(int &key)> f)
    {
        m_onKey = std::move(f);
        return self();
    }

protected:
    using Control::Control;

private:
    Self &self() { return static_cast<Self &>(*this); }
};

// Declares controls in a window, each named as it is called: CONTROLS(Edit, edtCodigo, edtDescricao)
#define CONTROLS(Type, ...) UI_EXPAND(UI_CONTROL(Type, __VA_ARGS__))
#define UI_CONTROL(Type, name, ...)                                                                                    \
    Type name{this, QStringLiteral(#name)};                                                                            \
    __VA_OPT__(UI_AGAIN UI_PARENS(Type, __VA_ARGS__))
#define UI_AGAIN() UI_CONTROL
#define UI_PARENS ()
#define UI_EXPAND(...) UI_EXPAND3(UI_EXPAND3(UI_EXPAND3(UI_EXPAND3(__VA_ARGS__)))) // 256 names
#define UI_EXPAND3(...) UI_EXPAND2(UI_EXPAND2(UI_EXPAND2(UI_EXPAND2(__VA_ARGS__))))
#define UI_EXPAND2(...) UI_EXPAND1(UI_EXPAND1(UI_EXPAND1(UI_EXPAND1(__VA_ARGS__))))
#define UI_EXPAND1(...) __VA_ARGS__
