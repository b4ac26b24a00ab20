#include "video/clip_menu.h"

#include "billing/free_text.h"
#include "shell/item_actions.h"
#include "shell/sheets.h"
#include "shell/shell.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

static std::function<void()> open(const Shell &shell, ClipTool::Kind tool, const Rows<Asset> &assets)
{
    QList<QUuid> ids;
    for (const Asset *asset : assets)
        ids.append(asset->id);
    return [=, &shell] { shell.sheets.setClipTool(ClipTool{tool, ids}); };
}

Rows<Asset> clipsOnly(const Tables &tables, const ItemTargets &items)
{
    Rows<Asset> clips;
    for (const QUuid &id : items.ids) {
        clips.append(tables.assets.record(id));
        if (!isLive(clips.last(), MediaType::video))
            return {};
    }
    return clips;
}

static std::optional<Choice> layUnder(const Shell &shell, const BillingState &billing, const ItemTargets &items)
{
    if (items.clicked.type() != MediaType::audio)
        return {};
    return Choice{.title = u"Add to Clip…"_s,
        .action = open(shell, ClipTool::layUnder, {&items.clicked}),
        .symbol = u"film"_s,
        .tip = freeText(
            billing, u"Choose a clip to lay this sound under, as a new clip. Done on this computer; no credits are used."_s)};
}

static std::optional<Choice> trim(const Shell &shell, const BillingState &billing, const ItemTargets &items)
{
    const Rows<Asset> clips = clipsOnly(shell.store.tables(), items);
    if (clips.size() != 1)
        return {};
    return Choice{.title = u"Trim…"_s,
        .action = open(shell, ClipTool::trim, clips),
        .symbol = u"scissors"_s,
        .tip = freeText(billing, u"Keep one part of this clip as a new clip. Done on this computer; no credits are used."_s)};
}

static std::optional<Choice> addSound(const Shell &shell, const BillingState &billing, const ItemTargets &items)
{
    const Rows<Asset> clips = clipsOnly(shell.store.tables(), items);
    if (clips.size() != 1)
        return {};
    return Choice{.title = u"Add Sound…"_s,
        .action = open(shell, ClipTool::addSound, clips),
        .symbol = u"waveform"_s,
        .tip = freeText(billing,
            u"Lay a sound from your library under this clip, as a new clip. Done on this computer; no credits are used."_s)};
}

// Several clips, or the whole scene of one.
static std::optional<Choice> join(const Shell &shell, const BillingState &billing, const ItemTargets &items)
{
    const Tables &tables = shell.store.tables();
    const Rows<Asset> clips = clipsOnly(tables, items);
    if (clips.isEmpty())
        return {};
    if (clips.size() > 1) {
        return Choice{
            .title = u"Join %1 Clips…"_s.arg(clips.size()), .action = open(shell, ClipTool::join, joinOrder(tables, clips))};
    }
    const Rows<Asset> scene = continuationChain(tables, *clips.first());
    const bool continued = scene.size() > 1;
    const bool inMenu = items.place == ActionPlace::menu;
    if (inMenu && !continued)
        return {};
    const QString tip = continued
        ? u"Join the %1 clips of this continued scene into one clip, in order. Done on this computer; no credits are used."_s
        : u"Joins a clip with the clips made from it by Continue. This clip has none yet."_s;
    return Choice{.title = inMenu ? u"Join Scene (%1 Clips)…"_s.arg(scene.size()) : u"Join Scene…"_s,
        .action = open(shell, ClipTool::join, scene),
        .enabled = continued,
        .symbol = u"film.stack"_s,
        .tip = freeText(billing, continued ? tip.arg(scene.size()) : tip)};
}

void addClipMenu(const Shell &shell, const BillingState &billing)
{
    const auto add = [&](ItemMenu name, ActionPlaces places, auto offer) {
        shell.itemActions.add(
            name, places, [=, &shell, &billing](const ItemTargets &items) { return offer(shell, billing, items); });
    };
    add(ItemMenu::layUnder, ActionPlace::tool, layUnder);
    add(ItemMenu::trim, ActionPlace::menu | ActionPlace::tool, trim);
    add(ItemMenu::addSound, ActionPlace::menu | ActionPlace::tool, addSound);
    add(ItemMenu::join, ActionPlace::menu | ActionPlace::tool, join);
}
