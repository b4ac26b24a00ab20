/*
 * Copies the chosen file into the work folder, compares its checksum with the item's, and moves
 * the copy to the path that the item's record names. relinkOriginal() leads through this and
 * leaves the slow parts, copyOf() and then place(), to a worker. Between the two it takes a hold
 * on the library's files and reads the path again. The record itself is never edited; views learn
 * of the file by a signal.
 */
#include "intake/original_relinking.h"

#include "store/lookups.h"
#include "workspace/work_file.h"

#include <QFileInfo>

namespace {

[[noreturn]] void refuseToReplace()
{
    throw PeloraError(u"The original already exists. No file was replaced."_s);
}

// Tests the place before copying, so that a hopeless case costs no time. place() still has to cope
// with a file that turns up there later.
WorkFile copyOf(const QString &file, const Folder &workspace, const Asset &asset, const std::stop_token &stop)
{
    const QString place = workspace.path() + u'/' + asset.localFilePath;
    if (QFileInfo::exists(place))
        refuseToReplace();
    if (!liesIn(place, workspace.path()))
        throw PeloraError(u"This item points to a file outside this workspace. Pelora can’t replace it here."_s);
    const WorkFile copy(workspace, {});
    QString checksum;
    NewFile copied = workspace.copy(file, workFolder, stop, &checksum);
    // Compares the checksum of what was copied, so a change to the chosen file afterwards can't
    // matter. An item without a checksum would fail here too, but relinkOriginal() has refused it
    // with a clearer message.
    if (checksum != asset.checksum)
        throw PeloraError(
            u"This is a different file from the original. Choose the original file without any edits. Your item and "
            "its history haven’t changed."_s);
    copy.take(std::move(copied));
    return copy;
}

void place(const WorkFile &copy, const QString &path)
{
    const Folder &workspace = copy.workspace();
    // The folder may be missing along with the file. For "imported/2/Sunset.png" this makes
    // "imported/2".
    workspace.makeFolder(path.section(u'/', 0, -2));
    if (!workspace.move(copy.name(), path))
        refuseToReplace();
    workspace.syncAll(); // new folders count too: people delete the chosen file now
}

} // namespace

OriginalRelinking::OriginalRelinking(LibraryStore &store)
    : m_store(store)
{
}

OriginalRelinking::~OriginalRelinking()
{
    // Comes before the members go: the thread pool waits for its jobs when it is destroyed, and
    // the stop lets a long copy end early.
    m_stop.request_stop();
}

QCoro::Task<> OriginalRelinking::relinkOriginal(QUuid assetID, QString file)
{
    const std::shared_ptr<Library> library = m_store.library();
    if (library)
        library->requireNoBackup();
    const Asset *asset = m_store.tables().assets.record(assetID);
    if (m_store.importing() || m_store.exporting() || !asset)
        throw PeloraError(u"Wait for the workspace to finish its current operation."_s);
    // With no checksum, nothing could show that the chosen file is the very one that is missing.
    if (!asset->checksum || asset->checksum->isEmpty())
        throw PeloraError(u"Pelora can’t check whether a replacement file matches this older item. Recover the original from a "
                          "workspace backup instead."_s);

    const LibraryStore::Running running = m_store.begin(LibraryStore::Work::Import);
    m_store.setImportDetail(u"Relinking original · %1"_s.arg(asset->filename()));
    const auto end = m_whileAlive.atEnd([this] { m_store.setImportDetail({}); });
    // The worker gets copies of the workspace and the asset. The record may change or go while it
    // runs, so the pointer isn't used again after the wait.
    const QFuture<WorkFile> copying = onWorker([file, workspace = library->workspace(), asset = *asset,
                                                   stop = m_stop.get_token()] { return copyOf(file, workspace, asset, stop); },
        &m_worker);
    const WorkFile copy = co_await m_whileAlive(copying);

    // The item may have been renamed meanwhile, and isn't from here on.
    const std::shared_ptr<void> hold = co_await m_whileAlive(library->holdFiles());
    // Looks the record up anew. If the item was "a.png" when the copying began and is "b.png" now,
    // the file must go to "b.png".
    const QFuture<void> placing =
        onWorker([copy, path = required(library->tables().assets, assetID)->localFilePath] { place(copy, path); }, &m_worker);
    co_await m_whileAlive(placing);

    // Comes after place() has moved and synced the file, so whoever reacts to the signal finds it
    // there.
    Q_EMIT m_store.originalRestored(assetID);
    Q_EMIT m_store.notice(u"Original restored. Prompts, references and history are unchanged."_s);
}
