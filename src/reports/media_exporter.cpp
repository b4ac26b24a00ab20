/*
 * Exports items as a chain of coroutines that leave the file work to thread pools. exportItems
 * checks the request, claims the store and creates the folder object, then write opens the folder,
 * writes the items and finishes it. Success, failure and cancelling all lead through the same
 * tidying, which waits for the writers before it lets go of the folder. The jobs hold plain
 * pointers to that folder, so this order must stay.
 */
#include "reports/media_exporter.h"

#include "intake/item_files.h"
#include "intake/provenance_document.h"

#include <deque>

constexpr std::size_t mostAhead = 32; // items written while an earlier one isn't done

MediaExporter::MediaExporter(LibraryStore &store)
    : m_store(store)
{
    // Up to 32 items may be begun, but no more than four jobs of this pool run at once.
    m_writers.setMaxThreadCount(4);
}

MediaExporter::~MediaExporter()
{
    // The stop comes first, so that the waits are short. The jobs use the folder and the pools,
    // which must not go before them.
    m_stop.request_stop();
    m_tidier.waitForDone();
    m_writers.waitForDone();
}

static QList<ExportItem> itemsOf(const Tables &tables, const QList<QUuid> &assetIDs)
{
    QList<ExportItem> items;
    for (const QUuid &id : assetIDs) {
        const Asset &asset = *required(tables.assets, id);
        items.append({id, asset.filename(), asset.type() == MediaType::image});
    }
    return items;
}

QCoro::Task<QString> MediaExporter::exportItems(QList<QUuid> assetIDs, QString destination, ExportOptions options)
{
    // All checks come before begin(), so a refused export changes nothing here.
    m_store.requireLibrary().requireNoBackup();
    if (m_store.exporting())
        throw PeloraError(u"Wait for the current import or export to finish."_s);
    const std::shared_ptr<Library> library = m_store.library();
    const QList<ExportItem> items = itemsOf(library->tables(), assetIDs);
    options.validate(items);
    const LibraryStore::Running running = m_store.begin(LibraryStore::Work::Export);
    // A stop can't be taken back, so a new export needs a new source.
    m_stop = std::stop_source();
    m_completed = 0;
    m_folder = std::make_unique<ExportFolder>(destination, options, items.size() > 1);
    QString made;
    std::exception_ptr error;
    try {
        made = co_await write(library, items, options);
    } catch (const std::exception &) {
        // The error is kept for later because a catch block can't co_await the tidying.
        error = std::current_exception();
    }

    // One failure ends the rest. Nobody may write any more when the folder goes.
    m_stop.request_stop();
    const auto tidy = [this] {
        m_writers.waitForDone();
        m_folder.reset();
    };
    // Waiting for the writers blocks a thread, so it isn't done on this one. On m_writers the job
    // would wait for itself forever.
    const QFuture<void> tidying = onWorker(tidy, &m_tidier);
    co_await m_whileAlive(tidying);
    if (error)
        std::rethrow_exception(error);
    co_return made;
}

QCoro::Task<QString> MediaExporter::write(std::shared_ptr<Library> library, QList<ExportItem> items, ExportOptions options)
{
    const auto open = [folder = m_folder.get(), items, options] {
        folder->open();
        return options.fileNames(items);
    };
    const QFuture<QStringList> opening = onWorker(open, &m_writers);
    const QStringList names = co_await m_whileAlive(opening);
    QJsonArray entries;
    std::deque<QCoro::Task<QJsonObject>> writing;
    // With 40 items, 32 begin at once, and the 33rd follows when the first is done. The oldest is
    // awaited first, so the entries keep the order of the items even if later ones are written
    // sooner.
    for (qsizetype next = 0; entries.size() < items.size();) {
        for (; next < items.size() && writing.size() < mostAhead; ++next)
            writing.push_back(writeItem(library, items[next].assetID, names[next], options.includeProvenance));
        QCoro::Task<QJsonObject> first = std::move(writing.front());
        writing.pop_front();
        const QJsonObject entry = co_await m_whileAlive(std::move(first));
        entries.append(entry);
        ++m_completed;
        Q_EMIT completedChanged();
        // Checked after the count, since the item was written all the same.
        throwIfStopped(m_stop.get_token());
    }
    const auto finish = [folder = m_folder.get(), entries, stop = m_stop.get_token()] { return folder->finish(entries, stop); };
    const QFuture<QString> finishing = onWorker(finish, &m_writers);
    co_return co_await m_whileAlive(finishing);
}

// What is told of an item is read as its turn comes: for hundreds at once that would hold up the window.
QCoro::Task<QJsonObject> MediaExporter::writeItem(
    std::shared_ptr<Library> library, QUuid assetID, QString name, bool includeProvenance)
{
    QJsonObject document;
    if (includeProvenance)
        document = provenanceDocument(m_store, *required(library->tables().assets, assetID));
    const std::stop_token stop = m_stop.get_token();
    // The job takes copies and a plain folder pointer, so it doesn't touch members that the
    // coroutines change.
    const auto write = [=, folder = m_folder.get(), workspace = library->workspace()](const ItemFiles &files) {
        return folder->write(workspace.absolute(files.media), name, document, stop);
    };
    co_return co_await readItemFiles(library, assetID, write, &m_writers, stop);
}
