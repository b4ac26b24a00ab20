#include "composer/item_references.h"

#include "base/text.h"
#include "composer/reference_attachments.h"
#include "composer/work_from_item.h"
#include "shell/alerts.h"
#include "store/saved_references.h"
#include "store/workspace_state.h"

#include <algorithm>

ItemReferences::ItemReferences(const Shell &shell, WorkFromItem &work, ReferenceAttachments &attachments)
    : m_shell(shell)
    , m_work(work)
    , m_attachments(attachments)
{
    shell.alerts.follow(*this);
    shell.commands.addForItems(310, [this](const ItemTargets &items) { return use(items); });
    shell.commands.addForItems(311, [this](const ItemTargets &items) { return edit(items); });
    shell.commands.addForItems(312, [this](const ItemTargets &items) { return save(items); });
    shell.commands.addForItems(313, [this](const ItemTargets &items) { return add(items); });
}

static const Project *shownProject(const Shell &shell)
{
    return shell.store.tables().projects.record(shell.state.filter().location.projectID().value_or(QUuid()));
}

QString ItemReferences::titleOf(const SavedReference &reference) const
{
    const Project *project = m_shell.store.tables().projects.record(reference.projectID.value_or(QUuid()));
    return reference.name + QStringLiteral(" · ") + (project ? project->name : QStringLiteral("Global"));
}

// The saved references that hold the item, unless that is in the Trash.
static Rows<SavedReference> holders(const Shell &shell, const Asset &asset)
{
    return asset.deletedAt ? Rows<SavedReference>() : shell.savedReferences.including(asset.id);
}

QList<Choice> ItemReferences::use(const ItemTargets &items)
{
    Choice alone{.title = QStringLiteral("Use as Reference"),
        .action = [this, id = items.clicked.id] { m_work.compose(id, RelationshipType::referenceFor); },
        .enabled = WorkFromItem::canUse(items.clicked)};
    const Rows<SavedReference> found = holders(m_shell, items.clicked);
    if (found.isEmpty())
        return {alone};
    const QString title = std::exchange(alone.title, QStringLiteral("This Image Only"));
    QList<Choice> choices{alone, {}};
    for (const SavedReference *reference : found) {
        const qsizetype images = m_shell.savedReferences.liveImages(*reference).size();
        choices.append({.title = reference->name + QStringLiteral(" · ") + counted(images, QStringLiteral("image")),
            .action = [this, id = reference->id] { m_attachments.attachSaved(id); }});
    }
    return {{.title = title, .choices = choices}};
}

QList<Choice> ItemReferences::edits(const Asset &asset) const
{
    QList<Choice> choices;
    for (const SavedReference *reference : holders(m_shell, asset))
        choices.append({.title = titleOf(*reference) + u'…', .action = [this, id = reference->id] {
                            if (const SavedReference *reference = m_shell.store.tables().savedReferences.record(id))
                                m_shell.savedReferences.editReference(*reference);
                        }});
    return choices;
}

QList<Choice> ItemReferences::edit(const ItemTargets &items)
{
    QList<Choice> choices = edits(items.clicked);
    if (choices.size() > 1)
        return {{.title = QStringLiteral("Edit Reference"), .choices = choices}};
    if (choices.size() == 1)
        choices.first().title = QStringLiteral("Edit Reference “%1”…").arg(holders(m_shell, items.clicked).first()->name);
    return choices;
}

// References hold images, none of them in the Trash when it joins.
bool ItemReferences::canJoin(const ItemTargets &items) const
{
    return std::ranges::all_of(items.ids, [this](const QUuid &id) {
        const Asset *asset = m_shell.store.tables().assets.record(id);
        return asset && asset->type() == MediaType::image && !asset->deletedAt;
    });
}

QList<Choice> ItemReferences::save(const ItemTargets &items)
{
    const bool fits = items.ids.size() <= SavedReferences::mostImages;
    const Project *project = shownProject(m_shell);
    const SavedReferenceDraft draft{.projectID = project ? std::optional(project->id) : std::nullopt, .assetIDs = items.ids};
    return {{.title = fits && m_shell.savedReferences.holding(items.ids) ? QStringLiteral("Save as New Reference…")
                                                                         : QStringLiteral("Save as Reference…"),
        .action = [=, this] { m_shell.savedReferences.setDraft(draft); },
        .enabled = fits && canJoin(items)}};
}

QList<Choice> ItemReferences::add(const ItemTargets &items)
{
    const Project *project = shownProject(m_shell);
    const Rows<SavedReference> open =
        m_shell.savedReferences.open(items.ids, project ? std::optional(project->id) : items.clicked.projectID);
    if (open.isEmpty() || !canJoin(items))
        return {};
    QList<Choice> choices;
    for (const SavedReference *reference : open)
        choices.append({.title = titleOf(*reference), .action = [this, ids = items.ids, id = reference->id] {
                            attempt([&] { m_shell.savedReferences.addImages(ids, id); });
                        }});
    return {{.title = QStringLiteral("Add to Reference"), .choices = choices}};
}
