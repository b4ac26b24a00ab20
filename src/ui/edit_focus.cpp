#include "ui/edit_focus.h"

#include <QQuickItem>
#include <QWindow>

static QQuickItem *itemOf(const QWindow *window, const char *property)
{
    return window ? window->property(property).value<QQuickItem *>() : nullptr;
}

QQuickItem *focusedText(const QWindow *window)
{
    // A menu lies beside the contents of its window, and takes the keyboard from them without changing who has it there.
    QQuickItem *item = itemOf(window, "contentItem");
    while (item && item->isFocusScope())
        item = item->scopedFocusItem();
    return item && (item->inherits("QQuickTextInput") || item->inherits("QQuickTextEdit")) ? item : nullptr;
}

QQuickItem *focusedField(const QWindow *window)
{
    QQuickItem *text = focusedText(window);
    return text && !text->property("readOnly").toBool() ? text : nullptr;
}

bool isKeyboardFree()
{
    const QWindow *window = QGuiApplication::focusWindow();
    const QQuickItem *contents = itemOf(window, "contentItem"), *focused = itemOf(window, "activeFocusItem");
    const bool isAbove = contents && focused && focused != contents && !contents->isAncestorOf(focused);
    return !isAbove && !focusedText();
}
