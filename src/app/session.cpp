#include "app/session.h"

#include "base/error.h"

#include <QQuickWindow>

static QQuickWindow *open(QQmlApplicationEngine &engine)
{
    engine.addImportPath(QStringLiteral(":/"));
    engine.load(QUrl(QStringLiteral("qrc:/Pelora/App/LibraryWindow.qml")));
    auto *window = qobject_cast<QQuickWindow *>(engine.rootObjects().value(0));
    if (!window)
        throw PeloraError(QStringLiteral("Pelora Studio isn't installed completely."));
    return window;
}

Session::Session()
    : m_theme(QDBusConnection::sessionBus())
    , m_window(open(m_engine))
{
}

void Session::showWindow()
{
    m_window->show();
    m_window->raise();
    m_window->requestActivate();
}
