/*
 * Changes what users decide about items: favorite, rating, notes, status, and being in the Trash,
 * which is a date in deletedAt. Each change runs inside a library edit with a named undo step, and
 * looks its assets up there, so ids without a record are skipped. Changes to many items go through
 * editMany(), which waits for the library. Restoring has two stages: askRestore() acts at once if
 * nothing holds the items, and otherwise sets a question, after which restore() can be told where
 * they go.
 */
#include "store/curation.h"

#include "store/lookups.h"
#include "store/saved_references.h"
#include "workspace/disk_reserve.h"

static constexpr LibraryTable onlyAssets = LibraryTable::assets;

static void clearDeletedAt(Edit &edit, const Rows<Asset> &assets)
{
    for (const Asset *asset : assets)
        edit.set(asset, &Asset::deletedAt, std::nullopt);
}

Rows<Asset> Curation::assets(const QList<QUuid> &ids) const
{
    Rows<Asset> found;
    for (const QUuid &id : ids) {
        if (const Asset *asset = m_store.tables().assets.record(id))
            found.append(asset);
    }
    return found;
}

void Curation::toggleFavorite(const QUuid &assetID)
{
    Q_EMIT m_store.used(u"favorite"_s);
    m_store.requireLibrary().edit({u"Favorite"_s, onlyAssets}, [&](Edit &edit) {
        for (const Asset *asset : assets({assetID}))
            edit.set(asset, &Asset::favorite, !asset->favorite);
    });
}

// The ids are taken by value, here and in the other coroutines, because the edit refers to them
// while the coroutine waits. A reference to the caller's list could be dead by then.
QCoro::Task<> Curation::setRating(QList<QUuid> assetIDs, qint64 rating)
{
    Q_EMIT m_store.used(u"rating"_s, assetIDs.size());
    UndoStep step(u"Rating"_s, onlyAssets);
    step.forEachRow = true;
    const std::function<void(Edit &)> change = [&](Edit &edit) {
        // A rating of 0 is stored as no rating.
        for (const Asset *asset : assets(assetIDs))
            edit.set(asset, &Asset::rating, rating == 0 ? std::nullopt : std::optional(rating));
    };
    co_await editMany(step, change);
}

void Curation::setNotes(const QUuid &assetID, const std::optional<QString> &notes, Library *library)
{
    // Without a library of its own the call works on the open one. The asset is looked up in the
    // same library that is edited, since a row of another one wouldn't belong to this edit.
    Library &own = library ? *library : m_store.requireLibrary();
    own.edit({u"Notes"_s, onlyAssets}, [&](Edit &edit) {
        if (const Asset *asset = own.tables().assets.record(assetID))
            edit.set(asset, &Asset::notes, notes);
    });
}

QCoro::Task<> Curation::setStatus(QList<QUuid> assetIDs, AssetStatus status)
{
    const UndoStep step(u"Status"_s, onlyAssets);
    const std::function<void(Edit &)> change = [&](Edit &edit) {
        for (const Asset *asset : assets(assetIDs)) {
            // Items in the Trash keep the status they had.
            if (isLive(asset))
                edit.set(asset, &Asset::statusRaw, rawText(status));
        }
    };
    co_await editMany(step, change);
}

QCoro::Task<> Curation::editMany(UndoStep step, std::function<void(Edit &)> change)
{
    m_store.requireLibrary();
    // This pointer keeps the library alive until the edit is done, even if the store lets go of it
    // meanwhile.
    const std::shared_ptr<Library> library = m_store.library();
    const QCoro::Task<> editing = library->editMany(step, change);
    // Work is announced only if the edit didn't finish at once, and what begin() returns is held
    // until the coroutine ends.
    const auto running = editing.isReady() ? nullptr : m_store.begin(LibraryStore::Work::Local);
    co_await editing;
}

QCoro::Task<> Curation::trash(QList<QUuid> assetIDs)
{
    Q_EMIT m_store.used(u"trash"_s);
    DiskReserve::makeRoomToTrash(m_store.requireLibrary().workspace());
    const UndoStep step(u"Move to Trash"_s, onlyAssets);
    const std::function<void(Edit &)> change = [&](Edit &edit) {
        // Checked within the edit and before the first row is set, so a refusal leaves none of the
        // items half moved.
        if (isReferenceInUse(m_store.requireLibrary(), assetIDs))
            throw PeloraError(u"One of these assets is a reference in an active generation. Wait for it to finish."_s);
        for (const Asset *asset : assets(assetIDs))
            edit.set(asset, &Asset::deletedAt, Date::now());
    };
    co_await editMany(step, change);
}

std::optional<Curation::Holders> Curation::holders(const QList<QUuid> &assetIDs) const
{
    const QSet<QUuid> ids(assetIDs.begin(), assetIDs.end());
    const Tables &tables = m_store.tables();
    // Saved references count as they are found, but sheets only while they are live. One
    // reference, one live sheet and one deleted sheet give 1 and 1; a deleted sheet alone gives no
    // holders, and so no question.
    Holders found{.references = int(savedReferences(tables, ids).size())};
    for (const ContactSheet *sheet : contactSheets(tables, ids))
        found.sheets += isLive(sheet);
    return found.references + found.sheets > 0 ? std::optional(found) : std::nullopt;
}

QCoro::Task<> Curation::askRestore(QList<QUuid> assetIDs)
{
    if (holders(assetIDs)) {
        setRestoreQuestion(assetIDs);
        co_return;
    }
    const UndoStep step(u"Restore Items"_s, onlyAssets);
    const std::function<void(Edit &)> change = [&](Edit &edit) { clearDeletedAt(edit, assets(assetIDs)); };
    co_await editMany(step, change);
}

void Curation::setRestoreQuestion(const QList<QUuid> &assetIDs)
{
    // The same ids in another order are a different list, and do send the signal.
    if (assetIDs == m_restoreQuestion)
        return;
    m_restoreQuestion = assetIDs;
    Q_EMIT restoreQuestionChanged();
}

// The items stay in the library, so their sheets must remember to leave them out.
static void keepOffSheets(Edit &edit, const Tables &tables, const QSet<QUuid> &ids)
{
    // If a sheet lists A, B and C, and A must stay off, A first leaves the sheet's own list. If a
    // job of the sheet still brings it in, it is excluded too.
    for (const ContactSheet *sheet : contactSheets(tables, ids)) {
        edit.set(sheet, &ContactSheet::assetIDs, without(sheet->assetIDs, ids));
        // What is still listed comes from the jobs of the sheet.
        QList<QUuid> excluded = sheet->excludedAssetIDs;
        for (const QUuid &id : listed(tables, *sheet)) {
            if (ids.contains(id) && !excluded.contains(id))
                excluded.append(id);
        }
        edit.set(sheet, &ContactSheet::excludedAssetIDs, excluded);
        edit.set(sheet, &ContactSheet::updatedAt, Date::now());
        // A sheet needs two items to compare. If A leaves a sheet of A and B, only B is left and
        // the sheet is marked as deleted.
        if (isLive(sheet) && listed(tables, *sheet).size() < 2)
            edit.set(sheet, &ContactSheet::deletedAt, std::optional(Date::now()));
    }
}

QCoro::Task<> Curation::restore(QList<QUuid> assetIDs, RestoreTo where)
{
    // This step isn't limited to the assets table, since sheets and saved references may change
    // with the items.
    const UndoStep step(u"Restore"_s);
    const std::function<void(Edit &)> change = [&](Edit &edit) {
        if (where == RestoreTo::gallery) {
            const Tables &tables = m_store.tables();
            const QSet<QUuid> ids(assetIDs.begin(), assetIDs.end());
            keepOffSheets(edit, tables, ids);
            // The references are found by these ids, so they get their new date before forget()
            // works on the same ids.
            for (const SavedReference *reference : savedReferences(tables, ids))
                edit.set(reference, &SavedReference::updatedAt, Date::now());
            SavedReferences::forget(edit, tables, ids);
        }
        // Either choice brings the items back. In the same edit as the changes above, so that one
        // undo takes back everything.
        clearDeletedAt(edit, assets(assetIDs));
    };
    co_await editMany(step, change);
}
