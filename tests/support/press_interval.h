#pragma once

#include <QGuiApplication>
#include <QStyleHints>

// How soon a press has to follow another to be one with it: with the desktop's own time a test would depend on how fast the
// computer is.
class PressInterval {
public:
    explicit PressInterval(int milliseconds) { hints().setMouseDoubleClickInterval(milliseconds); }
    ~PressInterval() { hints().setMouseDoubleClickInterval(m_before); }
    Q_DISABLE_COPY_MOVE(PressInterval)

    static constexpr int never = 0;
    static constexpr int always = 1'000'000;

private:
    static QStyleHints &hints() { return *QGuiApplication::styleHints(); }

    const int m_before = hints().mouseDoubleClickInterval();
};
