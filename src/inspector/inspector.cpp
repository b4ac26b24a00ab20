#include "inspector/inspector.h"

#include "markup/marking.h"
#include "model/asset.h"
#include "shell/commands.h"
#include "shell/item_actions.h"
#include "shell/pages.h"

Inspector::Inspector(
    const Shell &shell, BillingState &billing, Gallery &gallery, Composer &composer, Jobs &jobs, Marking &marking, Video &video)
    : m_shell(shell)
    , m_billing(billing)
    , m_gallery(gallery)
    , m_composer(composer)
    , m_jobs(jobs)
    , m_video(video)
    , m_inspected(shell, billing, gallery.cells())
{
    connect(&m_inspected, &Inspected::changed, this, &Inspector::changed);
    connect(&m_inspected, &Inspected::switched, &marking, [this, &marking] { marking.turnTo(m_inspected.assetID()); });
    shell.pages.add({.mode = WorkspaceMode::lineage, .page = {"Inspector/LineageView", &m_lineage}, .under = [] {
                         return WorkspaceMode::gallery;
                     }});
    connect(&m_inspected, &Inspected::visibleChanged, this, &Inspector::visibleChanged);
    connect(&shell.state, &WorkspaceState::modeChanged, this, &Inspector::visibleChanged);
    shell.commands.add(WorkspaceMenu::inspector,
        [this] { return Choice{.title = u"Toggle Inspector"_s, .action = [this] { toggle(); }, .keys = u"Ctrl+Alt+I"_s}; });
    shell.itemActions.add(ItemMenu::lineage, ActionPlace::menu | ActionPlace::tool, [this](const ItemTargets &items) {
        const auto show = [this, id = items.clicked.id] {
            m_shell.state.select({id}, id);
            m_shell.state.openLineage(id);
        };
        return Choice{.title = items.place == ActionPlace::menu ? u"Show Lineage"_s : u"Lineage"_s,
            .action = show,
            .symbol = u"point.3.connected.trianglepath.dotted"_s,
            .tip = lineageTip(items.clicked)};
    });
}

QString Inspector::lineageTip(const Asset &item) const
{
    const Tables &tables = m_shell.store.tables();
    const QString text = tables.parentEdges.first(item.id) || tables.childEdges.first(item.id)
        ? u"See what this %1 was made from and everything made from it"_s
        : u"Nothing has been made from this %1 yet, and it was not made from anything in the library."_s;
    return text.arg(nounOf(item.type()));
}

void Inspector::open(const QUuid &id)
{
    if (m_shell.store.tables().assets.record(id))
        m_shell.state.openAsset(id, m_gallery.items().ids());
}

void Inspector::playSound(const QUuid &id)
{
    m_gallery.controls()->playSound(id);
}

void Inspector::showLineage()
{
    if (m_inspected.asset())
        m_shell.state.openLineage(m_inspected.assetID());
}

void Inspector::toggle()
{
    setVisible(!isVisible());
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
