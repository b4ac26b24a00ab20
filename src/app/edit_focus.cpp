#include "app/edit_focus.h"

#include <QGuiApplication>
#include <QQuickItem>
#include <QWindow>

// Of the window that has the keyboard.
static QQuickItem *itemOfWindow(const char *property)
{
    const QWindow *window = QGuiApplication::focusWindow();
    return window ? window->property(property).value<QQuickItem *>() : nullptr;
}

QQuickItem *focusedText()
{
    // A menu lies beside the contents of its window, and takes the keyboard from them without changing who has it there.
    QQuickItem *item = itemOfWindow("contentItem");
    while (item && item->isFocusScope())
        item = item->scopedFocusItem();
    return item && (item->inherits("QQuickTextInput") || item->inherits("QQuickTextEdit")) ? item : nullptr;
}

QQuickItem *focusedField()
{
    QQuickItem *text = focusedText();
    return text && !text->property("readOnly").toBool() ? text : nullptr;
}

bool isKeyboardFree()
{
    const QQuickItem *contents = itemOfWindow("contentItem"), *focused = itemOfWindow("activeFocusItem");
    const bool isAbove = contents && focused && focused != contents && !contents->isAncestorOf(focused);
    return !isAbove && !focusedText();
}
