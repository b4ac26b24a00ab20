#pragma once

class QQuickItem;

// The text field that has the keyboard, or gets it back when the open menu closes; null when there is none.
QQuickItem *focusedText();
