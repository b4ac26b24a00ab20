#include "app/root_view_model.h"

#include "base/version.h"

RootViewModel::RootViewModel(Services &services, PeloraTheme &theme, const Outside &outside)
    : m_services(services)
    , m_theme(theme)
    , m_outside(outside)
{
    services.settingsTabs.add(
        {.rank = 40, .title = u"Workspace"_s, .symbol = u"externaldrive"_s, .page = {"App/WorkspaceSettings", this}});
}

RootViewModel::~RootViewModel() = default;

QString RootViewModel::version()
{
    return versionText();
}

QString RootViewModel::nameWithVersion()
{
    const QString build = buildNumber();
    return u"Pelora Studio "_s + version() + (build.isEmpty() ? QString() : u" (%1)"_s.arg(build));
}
