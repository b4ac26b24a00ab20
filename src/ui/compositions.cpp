#include "ui/compositions.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QPointer>

#include <utility>

Compositions::Compositions()
{
    qApp->installEventFilter(this);
}

void Compositions::end()
{
    const QPointer<QObject> text = QGuiApplication::focusObject();
    const auto composed = [&text] { return text ? text->property("preeditText").toString() : QString(); };
    const QString ended = composed();
    if (ended.isEmpty())
        return;
    QGuiApplication::inputMethod()->commit();
    if (!composed().isEmpty())
        QGuiApplication::inputMethod()->reset(); // fcitx5 makes it text only then
    if (!composed().isEmpty()) {
        QInputMethodEvent event;
        event.setCommitString(ended);
        QCoreApplication::sendEvent(text, &event);
    }
    m_ended = ended;
}

// ibus sends the end of a Korean word once more, to whatever has the keyboard by then.
bool Compositions::comesAgain(const QInputMethodEvent &event)
{
    if (event.commitString().isEmpty() && event.preeditString().isEmpty())
        return false;
    const QString ended = std::exchange(m_ended, {});
    return !ended.isEmpty() && event.commitString() == ended && event.preeditString().isEmpty();
}

bool Compositions::eventFilter(QObject *object, QEvent *event)
{
    if ((event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin) && object->isWindowType())
        end();
    return event->type() == QEvent::InputMethod && comesAgain(*static_cast<QInputMethodEvent *>(event));
}
