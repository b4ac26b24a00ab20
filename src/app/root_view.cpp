#include "app/root_view.h"

#include "base/version.h"

RootView::RootView(Services &services, PeloraTheme &theme)
    : m_appearance(services.settings, theme)
    , m_chooser(services, m_alerts)
    , m_backup(services)
    , m_library(services)
    , m_importPanel(services, m_library, m_bus)
    , m_projectSheet(services.projects, m_library)
    , m_commands(services, m_alerts, m_bus, m_chooser, m_backup, m_library, m_projectSheet)
    , m_sidebar(services, m_library, m_projectSheet)
    , m_filters(services.state)
    , m_status(services)
    , m_central(services)
    , m_dialogs(services, m_alerts)
    , m_gallery(services)
{
    m_alerts.follow(m_backup);
    m_alerts.follow(m_projectSheet);
    m_alerts.follow(m_sidebar);
    m_alerts.follow(m_gallery);
    connect(&m_gallery, &GalleryView::importAsked, &m_bus, [this] { Q_EMIT m_bus.peloraImport(false); });
    connect(&m_gallery, &GalleryView::previewAsked, &m_dialogs, &ItemDialogs::showPreview);
    connect(&m_gallery, &GalleryView::renameAsked, &m_dialogs, &ItemDialogs::askRename);
    connect(&m_gallery, &GalleryView::trashAsked, &m_dialogs, &ItemDialogs::askTrash);
    connect(&services.settings, &Settings::failed, &m_alerts, &Alerts::tell);
    connect(&services.store, &LibraryStore::failed, &m_alerts, &Alerts::tell);
}

QString RootView::version()
{
    return versionText();
}

QString RootView::nameWithVersion()
{
    const QString build = buildNumber();
    return QStringLiteral("Pelora Studio ") + version() + (build.isEmpty() ? QString() : QStringLiteral(" (%1)").arg(build));
}
