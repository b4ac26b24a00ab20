/*
 * Answers whether some contents are already in the library, from a snapshot of checksums and sizes
 * that list() builds on demand and workers share unchanged. Checksums of later inserts gather
 * beside it in m_added, so contains() asks both. A change that this can't express drops the
 * snapshot, and the next list() scans the assets again.
 */
#include "intake/known_files.h"

#include <QFileInfo>

KnownFiles::KnownFiles(LibraryStore &store)
    : m_store(store)
{
    connect(&store, &LibraryStore::changed, this, &KnownFiles::follow);
    connect(&store, &LibraryStore::workspaceChanged, this, [this] { m_list = nullptr; });
}

bool KnownFiles::contains(const QString &checksum)
{
    // list() has to run first: a rebuild clears m_added, which may still hold checksums of items
    // deleted since.
    return list()->checksums.contains(checksum) || m_added.contains(checksum);
}

bool KnownFiles::List::contains(const QString &path, const std::stop_token &stop) const
{
    return sizes.contains(QFileInfo(path).size()) && checksums.contains(sha256(path, stop));
}

std::shared_ptr<const KnownFiles::List> KnownFiles::list()
{
    if (!m_list) {
        const auto list = std::make_shared<List>();
        const RecordTable<Asset> &assets = m_store.tables().assets;
        list->checksums.reserve(assets.size());
        assets.each<&Asset::deletedAt, &Asset::checksum, &Asset::fileSize>(
            [&](const std::optional<Date> &deletedAt, const std::optional<QString> &checksum, qint64 size) {
                if (!deletedAt && checksum) {
                    list->checksums.insert(*checksum);
                    list->sizes.insert(size);
                }
            });
        m_list = list;
        m_added.clear();
    }
    return m_list;
}

void KnownFiles::follow(const Changes &changes)
{
    const auto matters = [](const auto &value) {
        return value.first == columnOf(&Asset::deletedAt) || value.first == columnOf(&Asset::checksum);
    };
    for (const RowChange &change : changes.rows) {
        const Asset *asset = change.as<Asset>();
        if (!asset)
            continue;
        if (change.kind == RowChange::Inserted) {
            if (isLive(asset) && asset->checksum)
                m_added.insert(*asset->checksum);
        } else if (change.kind == RowChange::Removed || std::any_of(change.before.begin(), change.before.end(), matters)) {
            // Several items can share a checksum and the set doesn't count them, so one can't
            // simply be taken out.
            m_list = nullptr;
        }
    }
}
