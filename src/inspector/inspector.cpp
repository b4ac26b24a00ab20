#include "inspector/inspector.h"

#include "gallery/gallery.h"
#include "model/asset.h"
#include "shell/commands.h"
#include "shell/pages.h"

Inspector::Inspector(const Shell &shell, BillingState &billing, Gallery &gallery, Composer &composer, Jobs &jobs, Video &video)
    : m_shell(shell)
    , m_billing(billing)
    , m_gallery(gallery)
    , m_composer(composer)
    , m_jobs(jobs)
    , m_video(video)
    , m_inspected(shell, billing, gallery.cells())
{
    connect(&m_inspected, &Inspected::changed, this, &Inspector::changed);
    shell.pages.add({WorkspaceMode::lineage}, {"Inspector/LineageView", &m_lineage});
    connect(&shell.state, &WorkspaceState::columnsChanged, this, &Inspector::visibleChanged);
    connect(&shell.state, &WorkspaceState::modeChanged, this, &Inspector::visibleChanged);
    shell.commands.add(Commands::Workspace, 130,
        [this] { return Choice{.title = u"Toggle Inspector"_s, .action = [this] { toggle(); }, .keys = u"Ctrl+Alt+I"_s}; });
    shell.commands.addForItems(420, [this](const ItemTargets &items) -> QList<Choice> {
        const auto show = [this, id = items.clicked.id] {
            m_shell.state.select({id}, id);
            m_shell.state.openLineage(id);
        };
        return {{.title = u"Show Lineage"_s, .action = show}};
    });
}

void Inspector::open(const QUuid &id)
{
    if (m_shell.store.tables().assets.record(id))
        m_shell.state.openAsset(id, m_gallery.items().ids());
}

void Inspector::playSound(const QUuid &id)
{
    m_gallery.grid()->playSound(id);
}

void Inspector::showLineage()
{
    if (m_inspected.asset())
        m_shell.state.openLineage(m_inspected.assetID());
}

void Inspector::toggle()
{
    m_shell.state.setInspectorVisible(!m_shell.state.inspectorVisible());
}

Inspector::Shown Inspector::shown() const
{
    return m_inspected.job() ? Job : m_inspected.asset() ? Item : Nothing;
}

QString Inspector::title() const
{
    const int count = m_inspected.selected();
    return count == 0 ? u"Nothing selected"_s : u"%1 assets selected"_s.arg(count);
}

QString Inspector::message() const
{
    return m_inspected.selected() == 0 ? u"Select media to see its prompt, details, and history."_s
                                       : u"Compare your selection or use a command below."_s;
}
