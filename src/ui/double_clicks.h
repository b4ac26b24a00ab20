#pragma once

#include <QPointF>
#include <QPointer>
#include <QQuickItem>

#include <optional>

class QKeyEvent;
class QQuickWindow;

// Keeps the second half of a double click from what lies beneath a panel, menu or page that the first half has closed, for the
// whole application. Else whoever double clicks there selects or opens something that couldn't even be seen.
//
// The same with Return and Space: held, or pressed again at once, they count only where the first press went. If that has moved
// the keyboard, by opening or closing a sheet, say, the rest would press what came there, and perhaps pay for it. Buttons don't
// hear of repeats at all: a key clicks a button once, and only if it went down there.
class DoubleClicks : public QObject {
public:
    DoubleClicks();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    bool pressesAstray(const QQuickWindow &window, const QKeyEvent &key);
    bool clicksAgain(QQuickItem *focused, const QKeyEvent &key);

    QPointF m_place; // of the last press
    quint64 m_pressedAt = 0;
    bool m_inPanel = false; // where the last click went
    QPointer<QQuickItem> m_panel;
    bool m_astray = false; // the click that is going on was meant for a panel that has closed

    std::optional<quint64> m_keyedAt; // the last press of Return or Space, if no other key has been pressed since
    QPointer<QQuickItem> m_keyedTo;   // what had the keyboard as the first of such presses in a row went down
    bool m_keyedAgain = false;        // the last press is one of those after the first
    bool m_keyAstray = false;
    QPointer<QQuickItem> m_pressed; // what had the keyboard as the last key went down
};
