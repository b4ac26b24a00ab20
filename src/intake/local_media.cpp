/*
 * Runs local edits from a plan to a finished library item. render() waits for a plan and binds it
 * to an engine function; save() has the file written, makes its media record and thumbnail on a
 * worker, and adds it together with its relationships. Both hold a running mark from the store
 * while they work. Waits go through m_whileAlive, and workers get a token that the destructor
 * stops.
 */
#include "intake/local_media.h"

#include "base/task.h"
#include "intake/new_media.h"
#include "media/engine.h"

#include <QFileInfo>

namespace {

NewMedia finished(const WorkFile &file, const QString &stem, const std::stop_token &stop)
{
    NewMedia media = generatedMedia(file, stem, stop);
    if (!media.thumbnail) // what was just written can't be decoded, or the disk is full
        throw PeloraError(u"Thumbnail could not be created."_s);
    return media;
}

} // namespace

LocalItem LocalItem::after(const Asset &asset, const QString &suffix, const QList<Parent> &parents, const QString &usage)
{
    // completeBaseName() drops only the last extension: "beach.day.mov" gives "beach.day", to
    // which the suffix is added.
    return {asset.projectID, WorkspaceFiles::safeName(QFileInfo(asset.filename()).completeBaseName(), suffix), parents, usage};
}

LocalMedia::LocalMedia(LibraryStore &store)
    : m_store(store)
{
}

LocalMedia::~LocalMedia()
{
    m_stop.request_stop();
}

const Tables &LocalMedia::requireReady() const
{
    if (!m_store.library())
        throw PeloraError(u"Workspace unavailable."_s);
    m_store.library()->requireNoBackup();
    return m_store.tables();
}

QString LocalMedia::fileOf(const Asset &asset) const
{
    return m_store.requireLibrary().workspace().absolute(asset.localFilePath);
}

EditSource LocalMedia::source(const Asset &asset) const
{
    const QString file = fileOf(asset);
    return {asset.filename(), file, Engine::probe(file, m_stop.get_token())};
}

QCoro::Task<double> LocalMedia::mediaLength(QUuid assetID)
{
    const Asset *asset = m_store.tables().assets.record(assetID);
    if (!asset)
        co_return 0.0;
    // A recorded length of 0 counts as unknown, so the file is probed then too.
    if (asset->duration.value_or(0) > 0)
        co_return *asset->duration;
    try {
        const QFuture<MediaFacts> facts = source(*asset).facts;
        const MediaFacts found = co_await m_whileAlive(facts);
        co_return secondsOf(found.length);
    } catch (const PeloraError &) {
        co_return 0.0;
    }
}

QCoro::Task<QUuid> LocalMedia::save(QString extension, WriteFile write, LocalItem item)
{
    requireReady();
    const LibraryStore::Running running = m_store.begin(LibraryStore::Work::Local);
    // Held through all the waits, so the item enters the workspace in which its file was written,
    // even if another one is opened meanwhile.
    const std::shared_ptr<Library> library = m_store.library();
    const std::stop_token stop = m_stop.get_token();

    const WorkFile file(library->workspace(), extension);
    const QFuture<void> writing = write(file.path(), stop);
    co_await m_whileAlive(writing);
    const QFuture<NewMedia> finishing = onWorker([file, stem = item.stem, stop] { return finished(file, stem, stop); });
    const NewMedia made = co_await m_whileAlive(finishing);

    // addMedia() gets this to run in the edit that adds the asset, so the item doesn't appear
    // without its relationships or the changes of item.more.
    const MoreRows lineage = [&](Edit &edit, const Rows<Asset> &assets) {
        for (const auto &[parent, type] : std::as_const(item.parents)) {
            if (library->tables().assets.record(parent)) // the Trash may have been emptied meanwhile
                edit.insert(AssetRelationship(parent, assets.first()->id, type));
        }
        if (item.more)
            item.more(edit, *assets.first());
    };
    const QList<NewMedia> media{made};
    const QList<QUuid> ids = co_await m_whileAlive(addMedia(library, media, item.projectID, lineage));
    // Reached only once the item has been added, so a failed edit isn't counted.
    if (!item.usage.isEmpty())
        Q_EMIT m_store.used(item.usage);
    co_return ids.first();
}

// The mark taken here covers the planning; save() then takes its own. save() also calls
// requireReady() again, because a backup may have begun or the workspace closed while the plan was
// made.
template<class Plan>
QCoro::Task<QUuid> LocalMedia::render(QCoro::Task<Plan> planning, Render<Plan> render, QString extension, LocalItem item)
{
    requireReady();
    const LibraryStore::Running running = m_store.begin(LibraryStore::Work::Local);
    const Plan plan = co_await m_whileAlive(std::move(planning));
    const WriteFile write = [=](const QString &output, const std::stop_token &stop) { return render(plan, output, stop); };
    QCoro::Task<QUuid> saving = save(extension, write, item);
    co_return co_await m_whileAlive(std::move(saving));
}

// Not a coroutine itself: `item` is copied into render()'s parameter before this returns, so the
// caller's object needn't outlive the call.
QCoro::Task<QUuid> LocalMedia::saveLocalSound(QCoro::Task<QList<SoundPiece>> pieces, const LocalItem &item)
{
    return render(std::move(pieces), Engine::renderSound, u"m4a"_s, item);
}

QCoro::Task<QUuid> LocalMedia::saveLocalClip(QCoro::Task<Timeline> timeline, const LocalItem &item)
{
    return render(std::move(timeline), Engine::renderClip, u"mp4"_s, item);
}

// For example, 0.3 - 0.1 is 0.19999999999999998 in doubles and still passes. The negated
// comparison also refuses NaN, and a `to` before `from` gives a negative length, which fails.
void requireLongEnough(double from, double to)
{
    // Handles that stop a fifth of a second apart are often a little nearer than 0.2 in doubles.
    if (!(to - from >= 0.2 - 1e-6))
        throw PeloraError(u"Keep at least a fifth of a second."_s);
}
