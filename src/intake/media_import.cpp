#include "intake/media_import.h"

#include "base/task.h"
#include "intake/import_candidates.h"
#include "intake/new_media.h"
#include "media/inspect.h"
#include "model/file_types.h"
#include "store/charges.h"
#include "workspace/disk.h"

#include <QFileInfo>

#include <deque>

static constexpr std::size_t mostAhead = 128; // files read while an earlier one isn't done
static constexpr int mostSyncing = 32;        // a disk saves many files in the time of one

// A file on its way. A worker fills it, then it belongs to the main thread.
struct MediaImport::Incoming {
    QString path;
    QFuture<void> read;
    std::optional<NewMedia> media; // none: the library has it, or reading failed
    std::exception_ptr error;
    bool lacksDisk = false; // nothing could be written to the workspace then

    QString name() const { return path.section(u'/', -1); }
    QString checksum() const { return media ? *media->asset.checksum : QString(); }
    // The item that it says to be; null for a file without such a history.
    QUuid identity() const { return media && media->history ? media->asset.id : QUuid(); }
};

// One operation. No coroutine owns it: those that wait when the application quits never end, and would keep its unfinished files.
struct MediaImport::Run {
    const std::shared_ptr<Library> library;
    const LibraryStore::Running running;
    const std::optional<QUuid> projectID;
    const std::shared_ptr<UniqueNames> names = std::make_shared<UniqueNames>(library->workspace());
    const std::shared_ptr<PortableProvenance> provenance = std::make_shared<PortableProvenance>();

    QStringList paths{}; // still to be read
    std::deque<std::shared_ptr<Incoming>> incoming{};
    QList<std::shared_ptr<Incoming>> entering{};

    QList<QUuid> added{};
    int skipped = 0;
    QStringList failures{};
};

MediaImport::MediaImport(LibraryStore &store)
    : m_store(store)
    , m_known(store)
{
    m_syncers.setMaxThreadCount(mostSyncing);
}

MediaImport::~MediaImport()
{
    m_stop.request_stop();
    m_readers.waitForDone();
    m_syncers.waitForDone();
}

void MediaImport::importFiles(const QStringList &paths, const std::optional<QUuid> &projectID)
{
    Q_EMIT m_store.used(u"import"_s);
    Q_EMIT m_store.used(u"import.files"_s, paths.size());
    try {
        m_store.requireLibrary().requireNoBackup();
        if (m_store.importing())
            throw PeloraError(u"An import is already running."_s);
        if (!m_store.library()->hasDisk())
            throw DiskGone();
        importAll(paths, begin(LibraryStore::Work::Import, projectID));
    } catch (const PeloraError &error) {
        Q_EMIT m_store.failed(error.message());
    }
}

QCoro::Task<QUuid> MediaImport::importOne(QString path, std::optional<QUuid> projectID)
{
    const std::optional<QUuid> id = co_await importSingle(path, projectID, false);
    co_return *id;
}

QCoro::Task<std::optional<QUuid>> MediaImport::importUnlessDuplicate(QString path, std::optional<QUuid> projectID)
{
    return importSingle(path, projectID, true);
}

// What to say of a file when the library has its item already, or another one that is just entering says to be it.
std::optional<PeloraError> MediaImport::refusalOf(const Run &run, const QUuid &assetID) const
{
    if (assetID.isNull())
        return std::nullopt;
    const Asset *asset = run.library->tables().assets.record(assetID);
    if (asset && asset->deletedAt)
        return PeloraError(u"“%1” is in the Trash. Restore it there."_s.arg(asset->filename()));
    const auto enters = [&](const std::unique_ptr<Run> &other) {
        return other->library == run.library
            && std::ranges::any_of(
                other->entering, [&](const std::shared_ptr<Incoming> &incoming) { return incoming->identity() == assetID; });
    };
    if (!asset && std::ranges::none_of(m_runs, enters))
        return std::nullopt;
    return PeloraError(
        u"This item already exists in this workspace. Use Copy/Paste to make another copy; existing history was not "
        "overwritten."_s);
}

static void requirePicture(const QString &path, const std::stop_token &stop)
{
    const QFileInfo file(path);
    try {
        if (inspect(path, stop).type == MediaType::image)
            return;
    } catch (const PeloraError &) {
        const auto named = fileType(file.suffix());
        if (named && named->kind == MediaType::image)
            throw; // a picture that can't be read
    }
    throw PeloraError(u"References must be images: "_s + file.fileName());
}

QCoro::Task<QUuid> MediaImport::importReference(QString path, std::optional<QUuid> projectID, std::stop_token stop)
{
    m_store.requireLibrary();
    const std::shared_ptr<Library> library = m_store.library();
    const auto running = m_store.begin(LibraryStore::Work::Local);
    struct Known {
        QString place; // in the workspace
        QUuid assetID; // what the history beside it says
    };
    const QFuture<Known> checking = onWorker(
        [path, workspace = library->workspace().path(), stop = m_stop.get_token()] {
            requirePicture(path, stop);
            Known known{placeIn(workspace, path), {}};
            if (known.place.isEmpty() && PortableProvenance::isPossible(path)) {
                if (const auto history = PortableProvenance().read(path, sha256(path, stop)))
                    known.assetID = history->assetID;
            }
            return known;
        },
        &m_readers);
    const Known known = co_await m_whileAlive(checking);
    if (const Asset *asset = library->tables().assets.record(known.assetID); isLive(asset))
        co_return asset->id;
    for (const Asset *asset : library->tables().assetsAt({known.place}).value(known.place)) {
        if (isLive(asset))
            co_return asset->id;
    }
    const std::optional<QUuid> id = co_await m_whileAlive(importSingle(path, projectID, false, stop));
    co_return *id;
}

MediaImport::Run *MediaImport::begin(LibraryStore::Work work, const std::optional<QUuid> &projectID)
{
    m_runs.emplace_back(new Run{m_store.library(), m_store.begin(work), projectID});
    return m_runs.back().get();
}

void MediaImport::end(Run *run)
{
    std::erase_if(m_runs, [&](const std::unique_ptr<Run> &each) { return each.get() == run; });
}

QCoro::Task<> MediaImport::importAll(QStringList paths, Run *run)
{
    const auto find = [paths, workspace = run->library->workspace().path(), stop = m_stop.get_token()] {
        return importCandidates(paths, workspace, stop);
    };
    const QFuture<ImportCandidates> search = onWorker(find, &m_readers);
    const ImportCandidates found = co_await m_whileAlive(search);
    run->paths = found.files;
    run->failures = found.failures;

    // Files are read side by side, but enter the library in the order of the list: names, duplicates, progress and report are
    // those of one file after the other.
    for (readAhead(*run); !run->incoming.empty(); readAhead(*run)) {
        showProgress(*run);
        const QFuture<void> first = run->incoming.front()->read;
        co_await m_whileAlive(first);
        takeRead(*run);
        readAhead(*run);
        if (run->entering.isEmpty())
            continue;
        std::exception_ptr error;
        try {
            co_await m_whileAlive(enter(*run));
        } catch (const std::exception &) {
            error = std::current_exception();
        }
        finishEntering(*run, error);
    }
    remember(*run);
    report(*run);
    end(run);
    m_store.setImportDetail({});
}

// The library has to know of a disk that is gone: it tells the user, and goes on once that is back.
std::exception_ptr MediaImport::errorOf(const Run &run, const Incoming &incoming)
{
    return incoming.lacksDisk && !run.library->checkDisk() ? std::make_exception_ptr(DiskGone()) : incoming.error;
}

QCoro::Task<std::optional<QUuid>> MediaImport::importSingle(
    QString path, std::optional<QUuid> projectID, bool skipKnown, std::stop_token stop)
{
    m_store.requireLibrary().requireNoBackup();
    Run *run = begin(LibraryStore::Work::Local, projectID);
    const auto done = m_whileAlive.atEnd([this, run] { end(run); });

    read(*run, path, skipKnown ? m_known.list() : nullptr);
    const QFuture<void> reading = run->incoming.front()->read;
    co_await m_whileAlive(reading);
    throwIfStopped(stop);
    const std::shared_ptr<Incoming> incoming = run->incoming.front();
    if (const std::exception_ptr error = errorOf(*run, *incoming))
        std::rethrow_exception(error);
    if (!incoming->media || (skipKnown && m_known.contains(incoming->checksum())))
        co_return std::nullopt;
    if (const auto refusal = refusalOf(*run, incoming->identity()))
        throw *refusal;
    run->entering.append(incoming);
    co_await m_whileAlive(enter(*run));
    finishEntering(*run, nullptr);
    remember(*run);
    co_return run->added.first();
}

void MediaImport::readAhead(Run &run)
{
    while (!run.paths.isEmpty() && run.incoming.size() < mostAhead)
        read(run, run.paths.takeFirst(), m_known.list());
}

void MediaImport::read(Run &run, const QString &path, const std::shared_ptr<const KnownFiles::List> &known)
{
    Incoming *incoming = run.incoming.emplace_back(new Incoming{path}).get();
    const auto copy = [incoming, known, workspace = run.library->workspace(), provenance = run.provenance,
                          stop = m_stop.get_token()] {
        // So what is there already needs no room on the disk.
        if (!known || !known->contains(incoming->path, stop))
            incoming->media = importedMedia(workspace, incoming->path, *provenance, stop);
    };
    const auto sync = [incoming] {
        if (incoming->media)
            incoming->media->sync();
    };
    const auto attempt = [incoming, workspace = run.library->workspace()](const auto &step) {
        return [incoming, workspace, step] {
            try {
                step();
            } catch (const std::exception &error) {
                incoming->media.reset();
                incoming->error = std::current_exception();
                incoming->lacksDisk = dynamic_cast<const FileError *>(&error) && isGone(workspace);
            }
        };
    };
    incoming->read = onWorker(attempt(copy), &m_readers).then(&m_syncers, attempt(sync));
}

void MediaImport::showProgress(const Run &run)
{
    m_store.setImportDetail(
        u"Importing %1 · %2"_s.arg(QString::number(run.added.size() + run.entering.size() + 1), run.incoming.front()->name()));
}

// Moves on all files from the front that have been read.
void MediaImport::takeRead(Run &run)
{
    QSet<QString> checksums;
    QSet<QUuid> identities;
    while (!run.incoming.empty() && run.incoming.front()->read.isFinished()) {
        const std::shared_ptr<Incoming> incoming = run.incoming.front();
        if (checksums.contains(incoming->checksum()) || identities.contains(incoming->identity()))
            return; // it is known when the other one has entered
        showProgress(run);
        run.incoming.pop_front();
        if (const std::exception_ptr error = errorOf(run, *incoming)) {
            fail(run, *incoming, error);
        } else if (!incoming->media || m_known.contains(incoming->checksum())) {
            ++run.skipped;
        } else if (const auto refusal = refusalOf(run, incoming->identity())) {
            run.failures.append(incoming->name() + u": "_s + refusal->message());
        } else {
            checksums.insert(incoming->checksum());
            if (const QUuid identity = incoming->identity(); !identity.isNull())
                identities.insert(identity);
            run.entering.append(incoming);
        }
    }
}

// Without the disk no other file can come in either, and the library tells why.
void MediaImport::fail(Run &run, const Incoming &incoming, const std::exception_ptr &error)
{
    try {
        std::rethrow_exception(error);
    } catch (const DiskGone &) {
        run.paths.clear();
    } catch (const std::exception &) {
        run.failures.append(incoming.name() + u": "_s + messageOf(error));
    }
}

// The ledger keeps what an item has cost that was deleted for good. When that very item comes back, it takes the charge over by
// its id, so that the cost counts once, and is kept again when the item goes.
void MediaImport::keepCosts(const Run &run)
{
    // As an export tells it.
    const auto second = [](Date date) { return qRound64(date.seconds * 1000) / 1000; };
    QMultiHash<qint64, Generation *> restored; // by the second in which they were made
    for (const std::shared_ptr<Incoming> &incoming : run.entering) {
        std::optional<PortableHistory> &history = incoming->media->history;
        if (history && history->generation && costsHere(*history->generation))
            restored.insert(second(history->generation->createdAt), &*history->generation);
    }
    if (restored.isEmpty())
        return;
    const Tables &tables = run.library->tables();
    for (const ExtraCharge &charge : std::as_const(m_store.extraCharges()).entries) {
        for (Generation *made : restored.values(second(charge.date))) {
            if (charge.provider != made->provider || charge.model != made->model || charge.detail != made->prompt
                || charge.usd != made->estimatedCost || tables.generations.record(charge.id) || tables.jobs.record(charge.id))
                continue;
            made->id = charge.id;
            restored.remove(second(charge.date), made); // another charge is that of another item
            break;
        }
    }
}

QCoro::Task<QList<QUuid>> MediaImport::enter(const Run &run)
{
    keepCosts(run);
    QList<NewMedia> media;
    for (const std::shared_ptr<Incoming> &incoming : run.entering)
        media.append(*incoming->media);
    const MoreRows unlessEnded = [alive = m_whileAlive.witness()](Edit &, const Rows<Asset> &) {
        if (alive.expired())
            throw Cancelled();
    };
    return addMedia(run.library, media, run.projectID, unlessEnded, {}, run.names);
}

void MediaImport::finishEntering(Run &run, std::exception_ptr error)
{
    for (const std::shared_ptr<Incoming> &incoming : std::as_const(run.entering)) {
        if (error)
            fail(run, *incoming, error);
        else
            run.added.append(incoming->media->asset.id);
        if (!error && incoming->media->history && incoming->media->history->analysis)
            m_store.analyses().keep(*incoming->media->history->analysis, incoming->media->asset.id);
    }
    run.entering.clear();
}

void MediaImport::remember(const Run &run)
{
    Rows<Asset> assets;
    for (const QUuid &id : run.added) {
        if (const Asset *asset = run.library->tables().assets.record(id))
            assets.append(asset);
    }
    run.library->history().rememberAddedAssets(assets, u"Import Media"_s);
}

void MediaImport::report(const Run &run)
{
    QStringList lines = run.failures;
    if (run.skipped == 1)
        lines.prepend(u"1 file is already in your library and was skipped."_s);
    else if (run.skipped > 1)
        lines.prepend(u"%1 files are already in your library and were skipped."_s.arg(run.skipped));
    if (!lines.isEmpty())
        Q_EMIT m_store.failed(lines.join(u'\n'));
}
