/*
 * Builds the objects that live as long as the application, loads its windows and runs the start.
 * Each window goes through open(), which uses the one QML engine; openView() also hands over the
 * root view model as the initial property root. While the splash covers, showWindow() and
 * showSettings() put nothing on screen. When the splash leaves, the library window is shown,
 * followed by the settings if they were asked for meanwhile.
 */
#include "app/session.h"

#include "base/error.h"
#include "media/media_process.h"
#include "ui/fresh_layouts.h"

#include <QQuickWindow>

Session::Session(const QString &settingsFolder, const Outside &outside)
    : m_services(settingsFolder)
    , m_theme(QDBusConnection::sessionBus())
    , m_root(m_services, m_theme, outside)
    , m_window(openView(u"LibraryWindow"_s))
    , m_place(*m_window, m_services.settings)
    , m_quitGuard(*m_window, m_services.store, m_services.alerts, m_root.payment()->billing())
{
    new FreshLayouts(&m_engine);
    QObject::connect(&m_services.settingsTabs, &SettingsTabs::asked, m_window, [this] { showSettings(); });
    m_root.chooser()->restoreLastWorkspace();
}

QQuickWindow *Session::open(const QUrl &file, const QVariantMap &properties)
{
    m_engine.addImportPath(u":/"_s);
    m_engine.setInitialProperties(properties);
    // A successful load appends one root object, so the old count is the index of the new one.
    // After a failed load value() finds nothing there and gives null, which ends in the exception
    // below.
    const qsizetype count = m_engine.rootObjects().size();
    m_engine.load(file);
    auto *window = qobject_cast<QQuickWindow *>(m_engine.rootObjects().value(count));
    if (!window)
        throw PeloraError(u"Pelora Studio isn't installed completely."_s);
    return window;
}

QQuickWindow *Session::openView(const QString &name)
{
    return open(QUrl(u"qrc:/Pelora/App/%1.qml"_s.arg(name)), {{u"root"_s, QVariant::fromValue(&m_root)}});
}

static void bringToFront(QWindow &window)
{
    window.raise();
    window.requestActivate();
}

void Session::start()
{
    MediaProcess::keepSpare();
    m_root.payment()->start();
    m_root.updateNotice()->check();
    m_services.catalog.rereadIfStale(m_root.payment()->providerSession());
    m_splash = std::make_unique<SplashWindow>(*openView(u"SplashWindow"_s));
    // The splash stops covering before it emits this signal, so showWindow() and showSettings()
    // don't return early here.
    QObject::connect(m_splash.get(), &SplashWindow::leaving, m_window, [this] {
        m_window->setProperty("arriving", true);
        showWindow();
        if (m_settingsAsked)
            showSettings();
    });
    const auto follow = [this] {
        if (!m_root.chooser()->restoring())
            m_splash->ready();
    };
    QObject::connect(m_root.chooser(), &WorkspaceChooserViewModel::restoringChanged, m_splash.get(), follow);
    // Restoring may have ended before the connection was made, and then no signal would come to
    // release the splash.
    follow();
}

void Session::showWindow()
{
    if (m_splash && m_splash->covers())
        return; // it comes by itself
    m_place.show();
    bringToFront(*m_window);
}

void Session::showSettings()
{
    m_settingsAsked = m_splash && m_splash->covers();
    if (m_settingsAsked)
        return;
    if (!m_settingsWindow) {
        m_settingsWindow = openView(u"SettingsWindow"_s);
        m_settingsWindow->setTransientParent(m_window); // the application quits without it
    }
    m_settingsWindow->show();
    bringToFront(*m_settingsWindow);
}
