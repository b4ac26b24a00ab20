/*
 * Builds the choices that menus, links and the item strip offer for an item as a reference, and
 * for reusing the settings that made it. The constructor registers one builder per action; each
 * gets the clicked item, the ids and the place, and answers with a choice or with nothing. A
 * builder changes no data itself: the work is in the lambda it puts into the choice, which runs
 * once the user picks it. So these lambdas keep ids or copies, not pointers to records.
 */
#include "composer/item_references.h"

#include "base/text.h"
#include "composer/reference_attachments.h"
#include "composer/reused_settings.h"
#include "composer/work_from_item.h"
#include "model/references.h"
#include "shell/alerts.h"
#include "store/saved_references.h"
#include "store/workspace_state.h"
#include "ui/isolated.h"

#include <algorithm>

ItemReferences::ItemReferences(
    const Shell &shell, WorkFromItem &work, ReferenceAttachments &attachments, ReusedSettings &reusedSettings)
    : m_shell(shell)
    , m_work(work)
    , m_attachments(attachments)
    , m_reusedSettings(reusedSettings)
{
    shell.alerts.follow(*this);
    const auto add = [&](ItemMenu name, ActionPlaces places,
                         std::optional<Choice> (ItemReferences::*offer)(const ItemTargets &)) {
        // The member pointer is copied into the registered lambda, because the parameters of `add`
        // are gone by the time somebody asks for the action.
        shell.itemActions.add(name, places, [=, this](const ItemTargets &items) { return (this->*offer)(items); });
    };
    add(ItemMenu::useAsReference, ActionPlace::menu | ActionPlace::link | ActionPlace::itemStrip, &ItemReferences::use);
    add(ItemMenu::editReference, ActionPlace::menu | ActionPlace::link, &ItemReferences::edit);
    add(ItemMenu::saveAsReference, ActionPlace::menu | ActionPlace::link, &ItemReferences::save);
    add(ItemMenu::addToReference, ActionPlace::menu, &ItemReferences::add);
    add(ItemMenu::reuseSettings, ActionPlace::link, &ItemReferences::reuse);
}

// The project whose place the window shows, or null if the location names none. A missing id
// becomes the null id, so this relies on no project being stored under that.
static const Project *shownProject(const Shell &shell)
{
    return shell.store.tables().projects.record(shell.state.filter().location.projectID().value_or(QUuid()));
}

// Tells apart references of the same name by their project. One without a project, or whose
// project has no record, reads as “Anna · Global”.
QString ItemReferences::titleOf(const SavedReference &reference) const
{
    const Project *project = m_shell.store.tables().projects.record(reference.projectID.value_or(QUuid()));
    return isolated(reference.name) + u" · "_s + (project ? project->name : u"Global"_s);
}

// The saved references that hold the item, unless that is in the Trash.
static Rows<SavedReference> holders(const Shell &shell, const Asset &asset)
{
    return isLive(&asset) ? shell.savedReferences.including(asset.id) : Rows<SavedReference>();
}

std::optional<Choice> ItemReferences::use(const ItemTargets &items)
{
    Choice use{.title = u"Use as Reference"_s,
        .action = [this, id = items.clicked.id] { m_work.compose(id, RelationshipType::referenceFor); },
        .enabled = WorkFromItem::canUse(items.clicked),
        .symbol = u"photo.badge.plus"_s,
        .tip = u"Attach to the composer as a reference for your next prompt. Nothing is generated yet."_s};
    // A link that can't be followed is left out, while the menu and the strip keep the choice and
    // show it disabled.
    if (items.place == ActionPlace::link && !use.enabled)
        return {};
    const Rows<SavedReference> found = holders(m_shell, items.clicked);
    // Only the menu opens into further choices, and only if a saved reference holds the item.
    // Elsewhere one click attaches the item alone.
    if (items.place != ActionPlace::menu || found.isEmpty())
        return use;
    // Copied before `use` gets its choices, so this entry stays a plain one with the same action
    // and the same enabled state.
    Choice alone = use;
    alone.title = u"This Image Only"_s;
    alone.symbol.clear();
    use.choices = {alone, {}};
    for (const SavedReference *reference : found) {
        const qsizetype images = m_shell.savedReferences.liveImages(*reference).size();
        use.choices.append({.title = isolated(reference->name) + u" · "_s + counted(images, u"image"_s),
            .action = [this, id = reference->id] { m_attachments.attachSaved(id); }});
    }
    return use;
}

std::optional<Choice> ItemReferences::edit(const ItemTargets &items)
{
    const Rows<SavedReference> found = holders(m_shell, items.clicked);
    QList<Choice> choices;
    for (const SavedReference *reference : found) {
        // The record is looked up again when the choice is picked, since the reference may have
        // gone while the menu was open. Then nothing happens.
        choices.append({.title = titleOf(*reference) + u'…', .action = [this, id = reference->id] {
                            if (const SavedReference *reference = m_shell.store.tables().savedReferences.record(id))
                                m_shell.savedReferences.editReference(*reference);
                        }});
    }
    if (choices.isEmpty())
        return {};
    const auto symbol = u"square.and.pencil"_s;
    // With a single holder there is nothing to choose from, so its entry's action moves up to the
    // choice itself, and the title names the reference.
    if (choices.size() == 1) {
        const QString name = found.first()->name;
        return Choice{.title = u"Edit Reference “%1”…"_s.arg(name),
            .action = choices.first().action,
            .symbol = symbol,
            .tip = u"This image is saved as @%1. Change its name, type, images or where it is available"_s.arg(
                ReferenceBinding::handle(name))};
    }
    // In the menu this title only opens a list, so it goes without the ellipsis that the other
    // places show.
    return Choice{.title = items.place == ActionPlace::menu ? u"Edit Reference"_s : u"Edit Reference…"_s,
        .symbol = symbol,
        .tip = u"This image is saved in %1 references. Choose one to change"_s.arg(choices.size()),
        .choices = choices};
}

// References hold images, none of them in the Trash when it joins.
bool ItemReferences::canJoin(const ItemTargets &items) const
{
    const RecordTable<Asset> &assets = m_shell.store.tables().assets;
    // One item that fails the test rules out the whole selection. For an empty list the answer is
    // true.
    return std::ranges::all_of(items.ids, [&](const QUuid &id) { return isLive(assets.record(id), MediaType::image); });
}

// Begins with the answers for a link: the draft takes the clicked item's project, and `saved` asks
// about that item alone. The menu then replaces these answers, and shows the choice disabled where
// a link would be left out.
std::optional<Choice> ItemReferences::save(const ItemTargets &items)
{
    SavedReferenceDraft draft{.projectID = items.clicked.projectID, .assetIDs = items.ids};
    bool saved = !holders(m_shell, items.clicked).isEmpty();
    bool possible = canJoin(items);
    if (items.place == ActionPlace::menu) { // which is about the place that the window shows, and about all of the items
        const Project *project = shownProject(m_shell);
        // If no project is shown, the draft gets none either, whatever project the clicked item
        // belongs to.
        draft.projectID = project ? std::optional(project->id) : std::nullopt;
        // A selection above the limit counts as neither saved nor possible. Because of the &&,
        // `holding` isn't asked about it at all.
        const bool fits = items.ids.size() <= SavedReferences::mostImages;
        saved = fits && m_shell.savedReferences.holding(items.ids);
        possible = fits && possible;
    } else if (!possible) {
        return {};
    }
    return Choice{.title = saved ? u"Save as New Reference…"_s : u"Save as Reference…"_s,
        .action = [=, this] { m_shell.savedReferences.setDraft(draft); },
        .enabled = possible,
        .symbol = u"bookmark"_s,
        .tip = saved ? u"Save this image again under another name or type, or for another project"_s
                     : u"Name this image as a character, product or style to reuse with an @name"_s};
}

// Unlike saving, this disappears when it can't be done: if no reference is open to these items, or
// if one of them can't join.
std::optional<Choice> ItemReferences::add(const ItemTargets &items)
{
    const Project *project = shownProject(m_shell);
    // The shown project decides which references are open. The clicked item's own project stands
    // in when the window shows none.
    const Rows<SavedReference> open =
        m_shell.savedReferences.open(items.ids, project ? std::optional(project->id) : items.clicked.projectID);
    if (open.isEmpty() || !canJoin(items))
        return {};
    QList<Choice> choices;
    // The ids are those of the whole selection when the menu was built, not just the clicked item.
    for (const SavedReference *reference : open)
        choices.append({.title = titleOf(*reference), .action = [this, ids = items.ids, id = reference->id] {
                            attempt([&] { m_shell.savedReferences.addImages(ids, id); });
                        }});
    return Choice{.title = u"Add to Reference"_s, .choices = choices};
}

std::optional<Choice> ItemReferences::reuse(const ItemTargets &items)
{
    // Settings can be reused only if the generation index has an entry for the item; for others
    // the link is left out.
    if (!m_shell.store.tables().generationIndex.first(items.clicked.id))
        return {};
    return Choice{.title = u"Reuse Settings"_s,
        .action = [this, id = items.clicked.id] { m_reusedSettings.reuse(id); },
        .symbol = u"arrow.triangle.2.circlepath"_s,
        .tip = u"Load this %1's prompt, model, settings and references into the composer. Nothing is generated yet."_s.arg(
            nounOf(items.clicked.type()))};
}
