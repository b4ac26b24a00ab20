#include "composer/next_key.h"

#include "ui/edit_focus.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QQuickWindow>

// Return isn't among them, though it opens things: a card whose job has failed would be paid again.
static bool meansNothing(const QKeyEvent &key)
{
    if (key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        return false;
    const bool moves = key.key() >= Qt::Key_Home && key.key() <= Qt::Key_PageDown; // and the arrow keys between them
    return moves || key.key() == Qt::Key_Space || key.key() == Qt::Key_Delete || key.key() == Qt::Key_Escape;
}

void NextKey::await(QQuickItem &text, const QQuickItem &bar)
{
    m_text = &text;
    m_bar = &bar;
    text.window()->installEventFilter(this);
}

bool NextKey::eventFilter(QObject *, QEvent *event)
{
    // A shortcut is told before its key, which then never comes.
    const bool pressed = event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
    if (!m_text || (!pressed && event->type() != QEvent::MouseButtonPress && event->type() != QEvent::TouchBegin))
        return false;
    const auto isOn = [event](const QQuickItem &item) {
        return item.contains(item.mapFromScene(static_cast<QPointerEvent *>(event)->point(0).scenePosition()));
    };
    if (!pressed && isOn(*m_bar) && !isOn(*m_text))
        return false; // whoever sets something for the next text is about to write it
    const bool writes = m_text->hasActiveFocus();
    if (!writes && m_text->isAncestorOf(focusedText(m_text->window())))
        return false; // a menu has the keyboard for as long as it is open
    const bool composes = writes && !QGuiApplication::focusObject()->property("preeditText").toString().isEmpty();
    if (writes && pressed && (composes || !meansNothing(*static_cast<QKeyEvent *>(event))))
        return false;
    stop();
    if (writes)
        Q_EMIT isForPage();
    return false;
}
