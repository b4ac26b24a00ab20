#include "composer/item_references.h"

#include "base/text.h"
#include "composer/reference_attachments.h"
#include "composer/reused_settings.h"
#include "composer/work_from_item.h"
#include "model/references.h"
#include "shell/alerts.h"
#include "store/saved_references.h"
#include "store/workspace_state.h"

#include <algorithm>

ItemReferences::ItemReferences(
    const Shell &shell, WorkFromItem &work, ReferenceAttachments &attachments, ReusedSettings &reusedSettings)
    : m_shell(shell)
    , m_work(work)
    , m_attachments(attachments)
    , m_reusedSettings(reusedSettings)
{
    shell.alerts.follow(*this);
    shell.commands.addForInspected(Commands::Link, 100, [this](const Asset &asset) { return links(asset); });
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
    return reference.name + u" · "_s + (project ? project->name : u"Global"_s);
}

// The saved references that hold the item, unless that is in the Trash.
static Rows<SavedReference> holders(const Shell &shell, const Asset &asset)
{
    return asset.deletedAt ? Rows<SavedReference>() : shell.savedReferences.including(asset.id);
}

QList<Choice> ItemReferences::links(const Asset &asset)
{
    QList<Choice> links;
    if (asset.type() == MediaType::image) {
        links.append({.title = u"Use as Reference"_s,
            .action = [this, id = asset.id] { m_work.compose(id, RelationshipType::referenceFor); },
            .symbol = u"photo.badge.plus"_s,
            .tip = u"Attach to the composer as a reference for your next prompt. Nothing is generated yet."_s});
        const QList<Choice> edits = this->edits(asset);
        if (edits.size() == 1) {
            const QString name = holders(m_shell, asset).first()->name;
            links.append({.title = u"Edit Reference “%1”…"_s.arg(name),
                .action = edits.first().action,
                .symbol = u"square.and.pencil"_s,
                .tip = u"This image is saved as @%1. Change its name, type, images or where it is available"_s.arg(
                    ReferenceBinding::handle(name))});
        } else if (!edits.isEmpty()) {
            links.append({.title = u"Edit Reference…"_s,
                .symbol = u"square.and.pencil"_s,
                .tip = u"This image is saved in %1 references. Choose one to change"_s.arg(edits.size()),
                .choices = edits});
        }
        const SavedReferenceDraft draft{.projectID = asset.projectID, .assetIDs = {asset.id}};
        links.append({.title = edits.isEmpty() ? u"Save as Reference…"_s : u"Save as New Reference…"_s,
            .action = [this, draft] { m_shell.savedReferences.setDraft(draft); },
            .symbol = u"bookmark"_s,
            .tip = edits.isEmpty() ? u"Name this image as a character, product or style to reuse with an @name"_s
                                   : u"Save this image again under another name or type, or for another project"_s});
    }
    const Generation *generation = m_shell.store.tables().generationIndex.first(asset.id);
    if (generation && asset.type() != MediaType::audio
        && ReusedSettings::canLoad(GenerationRequest{.model = generation->model})) {
        links.append({.title = u"Reuse Settings"_s,
            .action = [this, id = asset.id] { m_reusedSettings.reuse(id); },
            .symbol = u"arrow.triangle.2.circlepath"_s,
            .tip = u"Load this %1's prompt, model, settings and references into the composer. Nothing is generated yet."_s.arg(
                asset.type() == MediaType::video ? u"clip"_s : u"image"_s)});
    }
    return links;
}

QList<Choice> ItemReferences::use(const ItemTargets &items)
{
    Choice alone{.title = u"Use as Reference"_s,
        .action = [this, id = items.clicked.id] { m_work.compose(id, RelationshipType::referenceFor); },
        .enabled = WorkFromItem::canUse(items.clicked)};
    const Rows<SavedReference> found = holders(m_shell, items.clicked);
    if (found.isEmpty())
        return {alone};
    const QString title = std::exchange(alone.title, u"This Image Only"_s);
    QList<Choice> choices{alone, {}};
    for (const SavedReference *reference : found) {
        const qsizetype images = m_shell.savedReferences.liveImages(*reference).size();
        choices.append({.title = reference->name + u" · "_s + counted(images, u"image"_s),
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
        return {{.title = u"Edit Reference"_s, .choices = choices}};
    if (choices.size() == 1)
        choices.first().title = u"Edit Reference “%1”…"_s.arg(holders(m_shell, items.clicked).first()->name);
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
    return {{.title = fits && m_shell.savedReferences.holding(items.ids) ? u"Save as New Reference…"_s : u"Save as Reference…"_s,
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
    return {{.title = u"Add to Reference"_s, .choices = choices}};
}
