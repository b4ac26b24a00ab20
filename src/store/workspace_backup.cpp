/*
 * Backs up the open workspace, from the first checks to the clearing up. backUp() lets
 * requireReady() refuse before anything is set; then begin() locks the library and starts the
 * progress timer. It waits for pending writes, pauses the side files and has a WorkspaceCopy made
 * on this object's own thread pool. end() undoes all this, whether the copy succeeded, failed or
 * was cancelled.
 */
#include "store/workspace_backup.h"

#include "base/task.h"
#include "store/unfinished_prompt.h"

#include <QDir>

#include <algorithm>

WorkspaceBackup::WorkspaceBackup(LibraryStore &store, ThumbnailUpkeep &thumbnails)
    : m_store(store)
    , m_thumbnails(thumbnails)
{
    m_timer.setInterval(200);
    connect(&m_timer, &QTimer::timeout, this, &WorkspaceBackup::progressChanged);
}

WorkspaceBackup::~WorkspaceBackup()
{
    // end() emits progressChanged(), and listeners must not call back into an object that is being
    // destroyed.
    blockSignals(true);
    if (isRunning())
        end();
}

void WorkspaceBackup::cancel()
{
    m_stop.request_stop();
}

void WorkspaceBackup::requireReady(const QString &destination) const
{
    const Library &library = m_store.requireLibrary();
    if (m_store.isBusy())
        throw PeloraError(u"Wait for generations, analyses, imports and exports to finish before backing up."_s);
    // The copy walks the whole workspace, so a destination inside it would become part of what is
    // copied.
    if (liesIn(destination, library.workspace().path()))
        throw PeloraError(u"Choose a destination outside the workspace folder."_s);
    const QList<SideFileOwner *> files = m_store.sideFiles();
    // A prompt that can't be saved is no reason to go without a backup.
    if (std::any_of(files.begin(), files.end(),
            [](SideFileOwner *file) { return !file->issue().isEmpty() && !dynamic_cast<UnfinishedPrompt *>(file); }))
        throw PeloraError(u"Some saved workspace information needs attention. Open Workspace Health before making a backup."_s);
}

void WorkspaceBackup::begin()
{
    m_store.library()->setBackingUp(true);
    m_running = m_store.begin(LibraryStore::Work::Export);
    // A stop source stays stopped once it was asked, so a cancelled backup would end the next one
    // too.
    m_stop = std::stop_source();
    m_timer.start();
}

void WorkspaceBackup::end()
{
    m_stop.request_stop();
    m_timer.stop();
    // Leaves m_copy empty, so progress() is back at 0 when the last signal goes out.
    onWorker([copy = std::move(m_copy)] {}, &m_copier); // frees it there
    m_store.library()->setBackingUp(false);
    for (SideFileOwner *file : m_store.sideFiles())
        file->setPaused(false);
    m_running.reset();
    m_thumbnails.start();
    Q_EMIT progressChanged();
}

QCoro::Task<QString> WorkspaceBackup::backUp(QString destination, QDateTime now)
{
    requireReady(destination);
    begin();
    const auto done = m_whileAlive.atEnd([this] { end(); });

    // What is still being written belongs into the copy.
    co_await m_whileAlive(m_thumbnails.stop());
    co_await m_whileAlive(m_store.library()->filesAtRest());
    for (SideFileOwner *file : m_store.sideFiles()) {
        co_await m_whileAlive(file->written());
        // Only after its pending write, which belongs into the copy; what comes later waits for
        // end().
        file->setPaused(true);
    }

    // The time has no colon, which some disks refuse in names: a folder Film at 14:07 gives a name
    // ending in 1407.
    const QString name = QDir(m_store.workspacePath()).dirName() + u" Backup "_s + now.toString(u"yyyy-MM-dd HHmm");
    m_copy = std::make_shared<WorkspaceCopy>(m_store.library()->workspace(), destination, name);
    const QFuture<QString> copying = onWorker([copy = m_copy, stop = m_stop.get_token()] { return copy->make(stop); }, &m_copier);
    try {
        const QString made = co_await m_whileAlive(copying);
        co_return QDir(destination).filePath(made);
    } catch (const DiskGone &) {
        m_store.library()->checkDisk(); // it goes on by itself once that is back
        throw;
    }
}
