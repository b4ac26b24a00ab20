#include "ui/edit_focus.h"

#include <QPointer>
#include <QQuickItem>
#include <QWindow>

static QQuickItem *itemOf(const QWindow *window, const char *property)
{
    return window ? window->property(property).value<QQuickItem *>() : nullptr;
}

static bool isText(const QQuickItem *item)
{
    return item && (item->inherits("QQuickTextInput") || item->inherits("QQuickTextEdit"));
}

static bool isField(const QQuickItem *item)
{
    return isText(item) && !item->property("readOnly").toBool();
}

QQuickItem *focusedText(const QWindow *window)
{
    // A menu lies beside the contents of its window, and takes the keyboard from them without changing who has it there.
    QQuickItem *item = itemOf(window, "contentItem");
    while (item && item->isFocusScope())
        item = item->scopedFocusItem();
    return isText(item) ? item : nullptr;
}

QQuickItem *focusedField(const QWindow *window)
{
    QQuickItem *text = focusedText(window);
    return isField(text) ? text : nullptr;
}

bool isKeyboardFree()
{
    const QWindow *window = QGuiApplication::focusWindow();
    const QQuickItem *contents = itemOf(window, "contentItem"), *focused = itemOf(window, "activeFocusItem");
    const bool isAbove = contents && focused && focused != contents && !contents->isAncestorOf(focused);
    return !isAbove && !focusedText();
}

void openLate(const std::function<void()> &open)
{
    const QPointer<QQuickItem> focused = itemOf(QGuiApplication::focusWindow(), "activeFocusItem");
    const bool typing = isField(focused);
    open();
    if (typing && focused && focused->isVisible())
        focused->forceActiveFocus(Qt::PopupFocusReason); // which leaves its cursor where it is
}
