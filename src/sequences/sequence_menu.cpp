#include "sequences/sequence_menu.h"

#include "shell/item_actions.h"
#include "shell/pages.h"
#include "shell/shell.h"
#include "store/place_lookups.h"
#include "store/saved_sequences.h"
#include "video/clip_menu.h"

static void open(const Shell &shell, const QUuid &id)
{
    if (const ClipSequence *sequence = shell.store.tables().sequences.record(id))
        shell.pages.openSequence(*sequence);
}

static std::optional<Choice> newSequence(const Shell &shell, const ItemTargets &items)
{
    const Rows<Asset> clips = clipsOnly(shell.store.tables(), items);
    if (clips.isEmpty())
        return {};
    const auto create = [&shell, ids = items.ids, projectID = clips.first()->projectID] {
        try {
            open(shell, shell.savedSequences.createSequence(ids, projectID));
        } catch (const PeloraError &error) {
            Q_EMIT shell.store.failed(error.message());
        }
    };
    return Choice{
        .title = clips.size() == 1 ? u"New Sequence"_s : u"New Sequence from %1 Clips"_s.arg(clips.size()), .action = create};
}

// One of those that lie where the first clip does.
static std::optional<Choice> addToSequence(const Shell &shell, const ItemTargets &items)
{
    const Rows<Asset> clips = clipsOnly(shell.store.tables(), items);
    if (clips.isEmpty())
        return {};
    const std::optional<QUuid> projectID = clips.first()->projectID;
    const Place place = projectID ? Place(*projectID) : Place::inbox;
    QList<Choice> sequences;
    for (const ClipSequence *sequence : shell.store.tables().sequences.rows()) {
        if (!isListed(place, *sequence, sequence->updatedAt))
            continue;
        sequences.append({.title = sequence->title, .action = [&shell, ids = items.ids, id = sequence->id] {
                              shell.savedSequences.addToSequence(id, ids);
                              open(shell, id);
                          }});
    }
    if (sequences.isEmpty())
        return {};
    return Choice{.title = u"Add to Sequence"_s, .choices = sequences};
}

void addSequenceMenu(const Shell &shell)
{
    shell.itemActions.add(
        ItemMenu::newSequence, ActionPlace::menu, [&shell](const ItemTargets &items) { return newSequence(shell, items); });
    shell.itemActions.add(
        ItemMenu::addToSequence, ActionPlace::menu, [&shell](const ItemTargets &items) { return addToSequence(shell, items); });
}
