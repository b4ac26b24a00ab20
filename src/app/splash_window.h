#pragma once

#include <QElapsedTimer>
#include <QObject>

class QQuickWindow;

// When the splash gives way to the library window: two seconds after it came at the earliest, as soon as that is ready, and in
// any case after twelve seconds.
class SplashWindow : public QObject {
    Q_OBJECT

public:
    explicit SplashWindow(QQuickWindow &panel); // shows the panel, and deletes it when it has faded

    void ready();
    bool covers() const { return m_covers; }

Q_SIGNALS:
    void leaving();

private:
    void finish();

    QQuickWindow &m_panel;
    QElapsedTimer m_shown;
    bool m_covers = true;
};
