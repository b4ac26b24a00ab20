#include "app/next_key.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QStyleHints>
#include <QWindow>

// Shift, and what else is pressed on the way to a character.
static bool preparesCharacter(int key)
{
    return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock)
        || (key >= Qt::Key_AltGr && key <= Qt::Key_Dead_Longsolidusoverlay);
}

static bool typesCharacter(const QKeyEvent &key)
{
    const QString text = key.text();
    return !text.isEmpty() && !text.at(0).isSpace() && text.at(0).category() != QChar::Other_Control
        && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
}

void NextKey::await(QWindow &window)
{
    m_since.start();
    window.installEventFilter(this);
}

bool NextKey::eventFilter(QObject *window, QEvent *event)
{
    // A shortcut is told before its key, which then never comes.
    const bool pressed = event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
    if (!pressed && event->type() != QEvent::MouseButtonPress && event->type() != QEvent::FocusOut)
        return false;
    const auto *key = pressed ? static_cast<QKeyEvent *>(event) : nullptr;
    if (key && (key->isAutoRepeat() || preparesCharacter(key->key())))
        return false;
    // Whoever presses Return twice to send a prompt doesn't mean what has the keyboard now.
    const bool isReturn = key && (key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter);
    if (isReturn && m_since.elapsed() < QGuiApplication::styleHints()->mouseDoubleClickInterval())
        return event->type() == QEvent::KeyPress;
    window->removeEventFilter(this);
    if (key && typesCharacter(*key))
        Q_EMIT typed();
    return false;
}
