/*
 * Copies chosen items out of the open library into another workspace in two stages: a transfer is
 * gathered first, then a thread of its own pool writes it to the destination. Both stages get the
 * same stop token, and the destructor sets it before it waits for the pool.
 */
#include "intake/copy_to_workspace.h"

#include "intake/transfer_gathering.h"

#include <QFileInfo>

CopyToWorkspace::CopyToWorkspace(LibraryStore &store)
    : m_store(store)
{
}

CopyToWorkspace::~CopyToWorkspace()
{
    // Before the wait, which could otherwise last until the whole copy is written.
    m_stop.request_stop();
    m_copier.waitForDone();
}

void CopyToWorkspace::requireReady() const
{
    if (!m_store.library())
        throw PeloraError(u"Workspace unavailable."_s);
    // A cancelled job may still be running, to learn what it costs.
    if (m_store.hasLongWork() || (m_store.isBusy() && m_store.localOperations() == 0))
        throw PeloraError(u"Wait for imports, exports and generation jobs to finish before copying."_s);
    // It may be the destination.
    if (m_store.isOpening())
        throw PeloraError(u"Wait until the workspace is open before copying."_s);
}

QCoro::Task<int> CopyToWorkspace::copyToWorkspace(QList<QUuid> assetIDs, QString destination)
{
    requireReady();
    if (assetIDs.isEmpty())
        co_return 0;
    const std::shared_ptr<Library> library = m_store.library();
    // Links and ".." are resolved first, so another spelling of the open workspace's path counts
    // by where it leads.
    if (QFileInfo(destination).canonicalFilePath() == library->workspace().path())
        throw PeloraError(u"Choose a different workspace."_s);
    const LibraryStore::Running running = m_store.begin(LibraryStore::Work::Export);
    // A stop source stays stopped once it was asked to, so each copy gets a new one.
    m_stop = std::stop_source();
    const std::stop_token stop = m_stop.get_token();

    QCoro::Task<Transfer> gathering = gatherTransfer(library, assetIDs, m_store.analyses().entries, stop);
    Transfer transfer = co_await m_whileAlive(std::move(gathering));
    // The worker also frees them, which takes a while for thousands of items.
    auto copy = [=, transfer = std::move(transfer)] { return transferInto(destination, transfer, stop); };
    const QFuture<int> copying = onWorker(std::move(copy), &m_copier);
    co_return co_await m_whileAlive(copying);
}
