#pragma once

class QEvent;
class QKeyEvent;
class QObject;
class Window;

// X11 gives a key to the window that had the cursor when it was typed, and the toolkit drops it there once another one
// has opened or this one has closed: the first digits of a number, say. While this object lives, from before a window
// opens until it has closed, such keys are kept and typed, in their order, in the window that is in front then. A
// question, a printer's or a file dialog gets none: nobody has read them yet.
class TypedAhead
{
public:
    explicit TypedAhead(Window &opening);
    ~TypedAhead();
    void give(); // it is shown; waits until it has the keyboard
    TypedAhead(const TypedAhead &) = delete;
    TypedAhead &operator=(const TypedAhead &) = delete;

    static void install();
    static bool keeps(QObject &receiver, QEvent &event);             // told of all that happens
    static bool brought(const QKeyEvent &key, const Window &window); // nobody may have looked at that one yet
    static bool missedDigit(); // since this was last asked: one that no window has been given, nor will be
    static void forget(); // the rest counted on a key that did nothing, or a message has come

private:
    Window &m_window;
    Window *m_behind;
};
