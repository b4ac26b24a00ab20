/*
 * Builds the inspector and lineage windows that are registered by name at the end. Each function
 * fills the session's library, puts records of its own into it where the samples are not enough,
 * selects or opens one thing, and returns the window. Most go through columns(), which shows the
 * session's own inspector, so the state set on the services decides what is seen. Clicks come
 * last, since they need the window. Edits go through the store and not through the window.
 */
#include "support/shots/screens.h"

#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "model/references.h"
#include "support/shots/items.h"
#include "support/waited.h"

#include <QFile>

namespace {

// The history of an item in the middle of its family; one member is in the Trash, and one is gone.
QQuickWindow *lineage(Session &session)
{
    library(session);
    Services &services = session.services();
    // The links below use items 0 to 5, so the library needs at least six rows.
    const Rows<Asset> items = services.store.tables().assets.rows();
    QUuid opened;
    services.store.library()->edit([&](Edit &edit) {
        const QUuid gone = QUuid::createUuid();
        // Each link runs from the source to what was made of it. That gives the chain 0, 1, 2, 3
        // with item 2 opened, a second branch from 1 over the lost member to 4, and a copy of 0 as
        // 5. No asset is inserted for the lost ID, so only the links know of it.
        const std::tuple<QUuid, QUuid, RelationshipType> links[] = {{items[0]->id, items[1]->id, RelationshipType::variationOf},
            {items[1]->id, items[2]->id, RelationshipType::editedFrom},
            {items[2]->id, items[3]->id, RelationshipType::upscaledFrom}, {items[1]->id, gone, RelationshipType::editedFrom},
            {gone, items[4]->id, RelationshipType::imageToVideo}, {items[0]->id, items[5]->id, RelationshipType::copiedFrom}};
        for (const auto &[from, to, type] : links)
            edit.insert(AssetRelationship(from, to, type));
        // Being in the Trash is a date on the record; the links of the item stay as they are.
        edit.set(items[3], &Asset::deletedAt, std::optional(Date::now()));
        opened = items[2]->id;
    });
    services.state.openLineage(opened);
    // The selection is the source of the opened item and not the opened item itself, so the two
    // can be told apart on the screen.
    services.state.select({items[1]->id}, items[1]->id);
    return session.window();
}

// The inspector in both of its widths.
QQuickWindow *columns(Session &session)
{
    // The QML gets the inspector of this session as a property. What it shows follows the
    // services' state, which callers set before they come here.
    QQuickWindow *window = session.open(
        QUrl(u"qrc:/Pelora/Shots/InspectorColumns.qml"_s), {{u"inspector"_s, QVariant::fromValue(session.root().inspector())}});
    window->show();
    return window;
}

// The newest item of this type that a model has made.
const Asset *made(Session &session, MediaType type)
{
    // Fills the library itself, so callers don't call library() first. The first row that fits is
    // taken, which makes the order of the rows decide. Without a fit the result is null, and the
    // callers here use it unchecked: the samples must hold a made item of each type asked for.
    library(session);
    const Tables &tables = session.services().store.tables();
    for (const Asset *asset : tables.assets.rows()) {
        if (asset->type() == type && !asset->deletedAt && tables.generationIndex.first(asset->id))
            return asset;
    }
    return nullptr;
}

// The type is a template argument so that each instance has the plain signature that the table at
// the end takes.
template<MediaType type>
QQuickWindow *inspected(Session &session)
{
    session.services().state.inspect(*made(session, type));
    return columns(session);
}

// Everything is as long as it gets.
QQuickWindow *inspectedLong(Session &session)
{
    const Asset *asset = made(session, MediaType::image);
    // The sentence has 74 characters with its last space, so the text has 444. Notes and prompt
    // get all of it, the name only the first 120.
    const QString text = u"A very long line about the harbour in the evening, with all of its boats. "_s.repeated(6);
    session.services().store.library()->edit([&](Edit &edit) {
        edit.set(asset, &Asset::originalFilename, QString(200, u'w') + u".png"_s);
        edit.set(asset, &Asset::notes, std::optional(text));
        edit.set(asset, &Asset::importedAt, std::optional(Date::now()));
        edit.set(asset, &Asset::checksum, std::optional(QString(64, u'c')));
        edit.set(session.services().store.tables().generationIndex.first(asset->id), &Generation::prompt, text);
    });
    // Renaming answers later, so it is waited for; otherwise the window could still show the short
    // name.
    waited(session.services().projects.renameItem(asset->id, text.left(120)));
    session.services().state.inspect(*asset);
    QQuickWindow *window = columns(session);
    WindowDriver(*window).click(u"File"_s);
    return window;
}

// A picture of which all is known that can be; one column shows it unfolded.
QQuickWindow *inspectedHistory(Session &session)
{
    library(session);
    LibraryStore &store = session.services().store;
    const QUuid pictureID = addItem(session, SampleItem::portrait), hero = addItem(session, SampleItem::landscape);
    store.requireLibrary().edit([&](Edit &edit) {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = pictureID;
        generation.provider = rawText(ProviderID::credits);
        generation.model = builtIn().nanoBanana2.id;
        generation.prompt = u"@RedFox asleep in a greenhouse, morning light through wet glass"_s;
        generation.negativePrompt = u"text, watermark"_s;
        // Some of these values come back in the folds opened below. Two improvements with 1 and 2
        // credits make "2 times · 3 credits", so that title has to change together with this list.
        // The %1 becomes the ID of the second picture, the same one that is inserted as the first
        // reference.
        generation.parametersJSON = uR"({"shot": "Back", "variation": "bold", "size": "1024x1536",
                "submittedPrompt": "The fox of the first picture, asleep in a greenhouse, seen from the back",
                "improvements": [{"from": "fox", "credits": 1}, {"from": "a fox in a greenhouse", "credits": 2}],
                "references": [{"assetID": "%1", "label": "Red Fox", "role": "Character"}],
                "cost": {"perImageUSD": 0.04, "credits": 4, "basis": "peloraCredits", "pricingDate": "", "source": "",
                         "note": "Paid with 4 Pelora Credits."}})"_s.arg(uuidText(hero));
        generation.seed = 1234567;
        generation.estimatedCost = 0.04;
        generation.createdAt = Date::now();
        generation.generationDuration = 12.3;
        generation.providerRequestID = uuidText(generation.id);
        edit.insert(generation);
        edit.insert(ReferenceAsset(generation.id, hero, 0));
        // A fresh ID that belongs to no asset: the second reference is to something that is gone.
        edit.insert(ReferenceAsset(generation.id, QUuid::createUuid(), 1));
        edit.insert(AssetRelationship(hero, pictureID, RelationshipType::variationOf));
    });
    session.services().state.select({pictureID}, pictureID);
    QQuickWindow *window = columns(session);
    const WindowDriver hand(*window);
    hand.click(u"Overview"_s);
    // Unfolding one pushes down what lies below it. Going upwards, the folds still to be clicked
    // stay where they are.
    for (const char *fold : {"Parameters", "Submitted Instructions", "Improved with AI 2 times · 3 credits"}) // from the lowest
        hand.click(QString::fromUtf8(fold));
    return window;
}

// A sound that was separated, or the first of its parts.
template<bool part>
QQuickWindow *inspectedParts(Session &session)
{
    library(session);
    LibraryStore &store = session.services().store;
    const QUuid song = addItem(session, SampleItem::sound);
    QUuid first;
    store.requireLibrary().edit([&](Edit &edit) {
        // One job ID for all three generations makes them the results of a single separation.
        const QUuid jobID = QUuid::createUuid();
        for (const char *name : {"Vocals", "Drums", "Everything-Else"}) {
            // A copy of the song's record keeps its type, length and other facts. The ID and the
            // path have to be replaced before it is inserted, or the part would stand for the song
            // itself.
            Asset asset = *store.tables().assets.record(song);
            asset.id = QUuid::createUuid();
            asset.localFilePath = u"Inbox/song-%1-001.wav"_s.arg(QLatin1String(name));
            // Every part gets a sound file of its own, such as Inbox/song-Vocals-001.wav.
            // QFile::copy doesn't overwrite, so the paths have to differ.
            QFile::copy(store.workspacePath() + u"/Inbox/Waves.wav"_s, store.workspacePath() + u'/' + asset.localFilePath);
            Generation generation;
            generation.id = QUuid::createUuid();
            generation.assetID = asset.id;
            generation.jobID = jobID;
            generation.provider = rawText(ProviderID::credits);
            generation.model = builtIn().splitParts.id;
            generation.createdAt = Date::now();
            generation.estimatedCost = 0.05;
            edit.insert(asset);
            edit.insert(generation);
            edit.insert(AssetRelationship(song, asset.id, RelationshipType::editedFrom));
            // Only the first turn finds it null, so this stays the ID of "Vocals".
            if (first.isNull())
                first = asset.id;
        }
    });
    const QUuid shown = part ? first : song;
    session.services().state.select({shown}, shown);
    QQuickWindow *window = columns(session);
    // The item found is not used. The call is there so that the length of the sound is on the
    // screen before the window is handed over.
    WindowDriver(*window).item(u"Sound, 0:06 long"_s);
    return window;
}

QQuickWindow *inspectedMissing(Session &session)
{
    library(session);
    const QUuid id = addItem(session, SampleItem::missing);
    session.services().state.select({id}, id);
    return columns(session);
}

QQuickWindow *inspectedTrash(Session &session)
{
    // made() has already filled the library. The ID is kept rather than the record, as both calls
    // below go by ID.
    const QUuid id = made(session, MediaType::image)->id;
    session.services().curation.trash({id});
    session.services().state.select({id}, id);
    return columns(session);
}

QQuickWindow *inspectedSeveral(Session &session)
{
    library(session);
    const Rows<Asset> items = session.services().store.tables().assets.rows();
    // Both IDs make up the selection; the second argument names the one of them that is current.
    session.services().state.select({items[0]->id, items[1]->id}, items[0]->id);
    return columns(session);
}

// Inserts a job with a full request and puts it into the given state, so that running and failed
// jobs differ just in status, detail and problem. The edit returns the job's ID, which is needed
// after it to open the job.
QQuickWindow *inspectedJob(Session &session, QLatin1String status, const QString &detail, const std::optional<QString> &problem)
{
    library(session);
    LibraryStore &store = session.services().store;
    const QUuid id = store.requireLibrary().edit([&](Edit &edit) {
        GenerationRequest request{.provider = ProviderID::credits,
            .model = builtIn().nanoBanana2.id,
            .prompt = u"The same harbour in winter, with snow on the boats and lamplight in the windows"_s,
            .count = 4,
            .seed = 1234567,
            .options = {
                {{u"acceleration"_s, u"regular"_s}, {u"enable_prompt_expansion"_s, u"true"_s}, {u"guidance_scale"_s, u"3.5"_s}}}};
        // Six references from the library, so the request has a whole row of pictures to show.
        for (const Asset *asset : store.tables().assets.rows().first(6))
            request.referenceIDs.append(asset->id);
        const GenerationJob *job = edit.insert(GenerationJob(std::nullopt, request));
        // The status is set on the inserted record, so the insertion has to come first.
        setStatus(edit, job, status, detail, problem);
        return job->id;
    });
    session.services().state.openGeneration(id, 0, {});
    return columns(session);
}

QQuickWindow *inspectedRunning(Session &session)
{
    return inspectedJob(session, JobStatus::generating, u"Generating with Pelora Credits"_s, {});
}

QQuickWindow *inspectedFailed(Session &session)
{
    return inspectedJob(session, JobStatus::failed, {},
        u"The content could not be processed because it contained material flagged by a content checker."_s);
}

QQuickWindow *inspectedKept(Session &session)
{
    QQuickWindow *window = inspectedJob(session, JobStatus::failed, {}, u"The disk is full."_s);
    // inspectedJob() has left the state in the opened job, so the ID of the mode is the job's ID.
    // Keeping a result for it is what brings up the button looked for below.
    keepResult(session, session.services().state.mode().id);
    WindowDriver(*window).item(u"Save Raw Result"_s);
    return window;
}

// Constructed at program start, before main. The names are what a screen is asked for by, so each
// has to be unique here.
const Screens screens("inspector",
    {{"lineage", lineage}, {"inspector-picture", inspected<MediaType::image>}, {"inspector-clip", inspected<MediaType::video>},
        {"inspector-sound", inspected<MediaType::audio>}, {"inspector-long", inspectedLong},
        {"inspector-missing", inspectedMissing}, {"inspector-trash", inspectedTrash}, {"inspector-several", inspectedSeveral},
        {"inspector-running", inspectedRunning}, {"inspector-failed", inspectedFailed}, {"inspector-kept", inspectedKept},
        {"inspector-history", inspectedHistory}, {"inspector-sound-separated", inspectedParts<false>},
        {"inspector-sound-part", inspectedParts<true>}});

} // namespace
