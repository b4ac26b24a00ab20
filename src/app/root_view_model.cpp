#include "app/root_view_model.h"

#include "base/version.h"

RootViewModel::RootViewModel(Services &services, PeloraTheme &theme, const Outside &outside)
    : m_services(services)
    , m_theme(theme)
    , m_outside(outside)
{
    services.settingsTabs.add({.rank = 40,
        .title = QStringLiteral("Workspace"),
        .symbol = QStringLiteral("externaldrive"),
        .page = {"App/WorkspaceSettings", this}});
}

RootViewModel::~RootViewModel() = default;

QString RootViewModel::version()
{
    return versionText();
}

QString RootViewModel::nameWithVersion()
{
    const QString build = buildNumber();
    return QStringLiteral("Pelora Studio ") + version() + (build.isEmpty() ? QString() : QStringLiteral(" (%1)").arg(build));
}
