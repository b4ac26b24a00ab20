#include "app/edit_focus.h"

#include <QGuiApplication>
#include <QQuickItem>
#include <QWindow>

QQuickItem *focusedText()
{
    // A menu lies beside the contents of its window, and takes the keyboard from them without changing who has it there.
    const QWindow *window = QGuiApplication::focusWindow();
    auto *item = window ? window->property("contentItem").value<QQuickItem *>() : nullptr;
    while (item && item->isFocusScope())
        item = item->scopedFocusItem();
    return item && (item->inherits("QQuickTextInput") || item->inherits("QQuickTextEdit")) ? item : nullptr;
}

QQuickItem *focusedField()
{
    QQuickItem *text = focusedText();
    return text && !text->property("readOnly").toBool() ? text : nullptr;
}
