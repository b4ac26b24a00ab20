#include "app/session.h"

#include "base/error.h"

#include <QQuickWindow>

static QCoro::Task<> restoreLastWorkspace(Workspaces &workspaces, QPointer<QQuickWindow> window)
{
    try {
        co_await workspaces.restoreLastWorkspace();
    } catch (const PeloraError &error) {
        if (window)
            window->setProperty("error", error.message());
    } catch (const Cancelled &) {
        // The user has chosen another one, or is quitting.
    }
}

Session::Session(const QString &settingsFolder)
    : m_settings(settingsFolder)
    , m_thumbnails(m_store)
    , m_workspaces(m_store, m_settings)
    , m_theme(QDBusConnection::sessionBus())
    , m_window(open(QUrl(QStringLiteral("qrc:/Pelora/App/LibraryWindow.qml"))))
    , m_place(*m_window, m_settings)
{
    const auto show = [this](const QString &message) { m_window->setProperty("error", message); };
    QObject::connect(&m_settings, &Settings::failed, m_window, show);
    QObject::connect(&m_store, &LibraryStore::failed, m_window, show);
    restoreLastWorkspace(m_workspaces, m_window);
}

QQuickWindow *Session::open(const QUrl &file)
{
    m_engine.addImportPath(QStringLiteral(":/"));
    const qsizetype count = m_engine.rootObjects().size();
    m_engine.load(file);
    auto *window = qobject_cast<QQuickWindow *>(m_engine.rootObjects().value(count));
    if (!window)
        throw PeloraError(QStringLiteral("Pelora Studio isn't installed completely."));
    return window;
}

void Session::showWindow()
{
    m_place.show();
    m_window->raise();
    m_window->requestActivate();
}
