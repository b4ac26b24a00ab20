#include "inspector/item_actions_view_model.h"

#include "billing/free_text.h"
#include "composer/composer.h"
#include "model/references.h"
#include "shell/alerts.h"
#include "store/clip_lookups.h"
#include "store/saved_references.h"
#include "video/video.h"

#include <QScopeGuard>

ItemActionsViewModel::ItemActionsViewModel(
    const Shell &shell, const BillingState &billing, Inspected &inspected, Composer &composer, Video &video)
    : m_shell(shell)
    , m_billing(billing)
    , m_inspected(inspected)
    , m_composer(composer)
    , m_video(video)
{
    shell.alerts.follow(*this);
    connect(&inspected, &Inspected::leaving, this, [this] { m_notes.remove(m_inspected.assetID()); });
    connect(&inspected, &Inspected::changed, this, &ItemActionsViewModel::update);
}

void ItemActionsViewModel::update()
{
    m_tools.set(isOffered() ? findTools() : QList<ItemLink>());
    m_links.set(isOffered() ? findLinks() : QList<ItemLink>());
    Q_EMIT changed();
}

bool ItemActionsViewModel::isOffered() const
{
    const Asset *asset = m_inspected.asset();
    return asset && !asset->deletedAt;
}

bool ItemActionsViewModel::isClip() const
{
    return m_inspected.asset() && m_inspected.asset()->type() == MediaType::video;
}

QString ItemActionsViewModel::lineageTip() const
{
    const Tables &tables = m_shell.store.tables();
    const QUuid &id = m_inspected.assetID();
    const QString text = tables.parentEdges.first(id) || tables.childEdges.first(id)
        ? QStringLiteral("See what this %1 was made from and everything made from it")
        : QStringLiteral("Nothing has been made from this %1 yet, and it was not made from anything in the library.");
    return text.arg(m_inspected.noun());
}

QList<ItemLink> ItemActionsViewModel::findTools() const
{
    const Asset &asset = *m_inspected.asset();
    QList<ItemLink> tools;
    if (asset.type() == MediaType::video) {
        const qsizetype scene = continuationChain(m_shell.store.tables(), asset).size();
        tools = {{ItemLink::Trim, QStringLiteral("Trim…"), QStringLiteral("scissors"),
                     QStringLiteral("Keep one part of this clip as a new clip. Done on this computer; no credits are used.")},
            {ItemLink::Join, QStringLiteral("Join Scene…"), QStringLiteral("film.stack"),
                scene < 2 ? QStringLiteral("Joins a clip with the clips made from it by Continue. This clip has none yet.")
                          : QStringLiteral("Join the %1 clips of this continued scene into one clip, in order. Done on this "
                                           "computer; no credits are used.")
                                .arg(scene),
                scene > 1}};
    } else if (asset.type() == MediaType::audio) {
        tools = {{ItemLink::AddToClip, QStringLiteral("Add to Clip…"), QStringLiteral("film"),
                     QStringLiteral("Choose a clip to lay this sound under, as a new clip. Done on this computer; no credits are "
                                    "used.")},
            {ItemLink::Trim, QStringLiteral("Trim…"), QStringLiteral("scissors"),
                QStringLiteral(
                    "Keep one part of this sound as a new sound, faded in or out if you like. Done on this computer; no "
                    "credits are used.")},
            {ItemLink::Join, QStringLiteral("Join…"), QStringLiteral("arrow.triangle.merge"),
                QStringLiteral("Play this sound and others one after another as one new sound, with a pause or a crossfade "
                               "between. Done on this computer; no credits are used.")}};
    }
    for (ItemLink &tool : tools)
        tool.tip = freeText(m_billing, tool.tip);
    return tools;
}

// The prompt bar makes no sounds.
static bool canReuse(const Asset &asset, const Generation &generation)
{
    return asset.type() != MediaType::audio && ReusedSettings::canLoad(GenerationRequest{.model = generation.model});
}

QList<ItemLink> ItemActionsViewModel::findLinks() const
{
    const Asset &asset = *m_inspected.asset();
    QList<ItemLink> links;
    if (asset.type() == MediaType::image) {
        links.append({ItemLink::UseAsReference, QStringLiteral("Use as Reference"), QStringLiteral("photo.badge.plus"),
            QStringLiteral("Attach to the composer as a reference for your next prompt. Nothing is generated yet.")});
        const Rows<SavedReference> saved = m_shell.savedReferences.including(asset.id);
        if (!saved.isEmpty()) {
            const QString name = saved.first()->name;
            const bool one = saved.size() == 1;
            links.append({ItemLink::EditReference,
                one ? QStringLiteral("Edit Reference “%1”…").arg(name) : QStringLiteral("Edit Reference…"),
                QStringLiteral("square.and.pencil"),
                one ? QStringLiteral("This image is saved as @%1. Change its name, type, images or where it is available")
                          .arg(ReferenceBinding::handle(name))
                    : QStringLiteral("This image is saved in %1 references. Choose one to change").arg(saved.size())});
        }
        links.append({ItemLink::SaveAsReference,
            saved.isEmpty() ? QStringLiteral("Save as Reference…") : QStringLiteral("Save as New Reference…"),
            QStringLiteral("bookmark"),
            saved.isEmpty() ? QStringLiteral("Name this image as a character, product or style to reuse with an @name")
                            : QStringLiteral("Save this image again under another name or type, or for another project")});
    }
    if (const Generation *generation = m_inspected.generation(); generation && canReuse(asset, *generation)) {
        links.append({ItemLink::ReuseSettings, QStringLiteral("Reuse Settings"), QStringLiteral("arrow.triangle.2.circlepath"),
            QStringLiteral("Load this %1's prompt, model, settings and references into the composer. Nothing is generated yet.")
                .arg(m_inspected.noun())});
    }
    return links;
}

QList<Choice> ItemActionsViewModel::follow(int link)
{
    const Asset *asset = m_inspected.asset();
    if (!asset)
        return {};
    const auto open = [&](ClipTool::Kind tool, const Rows<Asset> &items) {
        QList<QUuid> ids;
        for (const Asset *item : items)
            ids.append(item->id);
        m_shell.state.setClipTool(ClipTool{tool, ids});
    };
    switch (link) {
    case ItemLink::AddToClip:
        open(ClipTool::layUnder, {asset});
        break;
    case ItemLink::Trim:
        open(ClipTool::trim, {asset});
        break;
    case ItemLink::Join:
        open(ClipTool::join, isClip() ? continuationChain(m_shell.store.tables(), *asset) : Rows<Asset>{asset});
        break;
    case ItemLink::UseAsReference:
        m_composer.workFromItem().compose(asset->id, RelationshipType::referenceFor);
        break;
    case ItemLink::EditReference: {
        const QList<Choice> edits = m_composer.itemReferences().edits(*asset);
        if (edits.size() != 1)
            return edits;
        edits.first().choose();
        break;
    }
    case ItemLink::SaveAsReference:
        m_shell.savedReferences.setDraft(SavedReferenceDraft{.projectID = asset->projectID, .assetIDs = {asset->id}});
        break;
    case ItemLink::ReuseSettings:
        m_composer.reusedSettings().reuse(asset->id);
        break;
    }
    return {};
}

QList<Choice> ItemActionsViewModel::frames()
{
    return {{.title = QStringLiteral("Last Frame"), .action = [this] { saveFrame(true); }},
        {.title = QStringLiteral("First Frame"), .action = [this] { saveFrame(false); }}};
}

void ItemActionsViewModel::saveFrame(bool last)
{
    if (isClip() && !isSaving())
        run(saveFrame(this, m_inspected.assetID(), last));
}

// Another clip may be inspected before the frame is there, so what is told of it belongs to its own clip.
QCoro::Task<> ItemActionsViewModel::saveFrame(QPointer<ItemActionsViewModel> self, QUuid clipID, bool last)
{
    const auto end = qScopeGuard([&] {
        if (self) {
            self->m_saving.remove(clipID);
            Q_EMIT self->changed();
        }
    });
    self->m_saving.insert(clipID);
    self->m_notes.remove(clipID);
    Q_EMIT self->changed();
    const QUuid frameID = co_await self->m_video.edits().extractFrame(clipID, last);
    const Asset *frame = self ? self->m_shell.store.tables().assets.record(frameID) : nullptr;
    if (frame && clipID == self->m_inspected.assetID())
        self->m_notes.insert(
            clipID, QStringLiteral("Saved %1. Find it in this clip's lineage or the gallery.").arg(frame->filename()));
}
