#pragma once

#include <QGuiApplication>

#include <functional>

class QQuickItem;

// The text that has the keyboard, or gets it back when the open menu closes or its window is active again; null when there is
// none.
QQuickItem *focusedText(const QWindow *window = QGuiApplication::focusWindow());
// The same, but null also when the text can't be changed.
QQuickItem *focusedField(const QWindow *window = QGuiApplication::focusWindow());
// No text has the keyboard, and nothing that lies above the contents of the window.
bool isKeyboardFree();
// Opens a page that comes after a wait, and gets the keyboard. Whoever types somewhere by then keeps it.
void openLate(const std::function<void()> &open);
