#pragma once

class QQuickItem;

// The text that has the keyboard, or gets it back when the open menu closes; null when there is none.
QQuickItem *focusedText();
// The same, but null also when the text can't be changed.
QQuickItem *focusedField();
// No text has the keyboard, and nothing that lies above the contents of the window.
bool isKeyboardFree();
