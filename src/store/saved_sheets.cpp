/*
 * Finds, makes and changes contact sheets through edits of the library. Renaming a sheet, setting
 * its items, trashing and restoring it go through change(), which looks the sheet up inside the
 * edit, passes it to a function and then dates it. Creating and permanent deletion open edits of
 * their own, as there is no sheet yet or none left to date. On a sheet with a comparison, the
 * comparison's own outputs are stored only as exclusions, and just the other items are listed by
 * ID.
 */
#include "store/saved_sheets.h"

#include "store/lookups.h"
#include "store/trash.h"

#include <algorithm>

const ContactSheet *SavedSheets::sheet(const ContactSheetSource &source) const
{
    const Tables &tables = m_store.tables();
    // An empty list gives a null ID here instead of failing.
    const QUuid id = source.ids.value(0);
    if (source.kind == ContactSheetSource::saved)
        return tables.contactSheets.record(id);
    if (source.kind == ContactSheetSource::batch) {
        for (const ContactSheet *sheet : tables.contactSheetIndex.of(id)) {
            if (sheet->comparisonID == id)
                return sheet;
        }
    }
    return nullptr;
}

// Keeps the first place of each ID, so a, b, a becomes a, b.
static QList<QUuid> withoutRepeats(const QList<QUuid> &ids)
{
    QList<QUuid> once;
    for (const QUuid &id : ids) {
        if (!once.contains(id))
            once.append(id);
    }
    return once;
}

const ContactSheet &SavedSheets::createContactSheet(const QList<QUuid> &assetIDs, const std::optional<QUuid> &projectID)
{
    Library &library = m_store.requireLibrary();
    // Repeats go before the count is checked: the same asset twice counts as one and is refused.
    // The check also guarantees that ids.first() below has something to return.
    const QList<QUuid> ids = withoutRepeats(assetIDs);
    if (!canCompare(ids.size()))
        throw PeloraError(u"Select 2–8 assets to compare."_s);
    const Generation *generation = library.tables().generationIndex.first(ids.first());
    const QString title = generation ? generation->prompt : u"Comparison of %1 assets"_s.arg(ids.size());
    return *library.edit({u"Create Contact Sheet"_s, LibraryTable::contactSheets}, [&](Edit &edit) {
        return edit.insert(ContactSheet(projectID, contactSheetTitle(title), std::nullopt, ids, Date::now()));
    });
}

void SavedSheets::change(
    const QString &step, const QUuid &sheetID, const std::function<void(Edit &, const ContactSheet *)> &function)
{
    Library &library = m_store.requireLibrary();
    library.edit({step, LibraryTable::contactSheets}, [&](Edit &edit) {
        const ContactSheet *sheet = required(library.tables().contactSheets, sheetID);
        function(edit, sheet);
        // Set after the function has run, even when that left the same values, so a caller who
        // wants no step for an unchanged sheet has to return before calling change().
        edit.set(sheet, &ContactSheet::updatedAt, Date::now());
    });
}

void SavedSheets::setContactSheetAssets(const QUuid &sheetID, const QList<QUuid> &assetIDs)
{
    change(u"Edit Contact Sheet"_s, sheetID, [&](Edit &edit, const ContactSheet *sheet) {
        const Tables &tables = m_store.tables();
        const auto isInTrash = [&](const QUuid &id) { return isTrashed(tables.assets.record(id)); };
        const QList<QUuid> made = sheet->comparisonID ? comparisonOutputs(tables, *sheet->comparisonID) : QList<QUuid>();
        QList<QUuid> excluded = made;
        // Say the comparison made A, B and C, C is in the Trash, and the caller passes A and X. B
        // becomes excluded; C doesn't, unless it was before, so it shows again once restored. X
        // alone is added.
        excluded.removeIf(
            [&](const QUuid &id) { return assetIDs.contains(id) || (isInTrash(id) && !sheet->excludedAssetIDs.contains(id)); });
        QList<QUuid> added = assetIDs;
        std::ranges::copy_if(sheet->assetIDs, std::back_inserter(added), isInTrash);
        added.removeIf([&](const QUuid &id) { return made.contains(id); });
        edit.set(sheet, &ContactSheet::excludedAssetIDs, withoutRepeats(excluded));
        edit.set(sheet, &ContactSheet::assetIDs, withoutRepeats(added));
    });
}

void SavedSheets::renameContactSheet(const QUuid &sheetID, const QString &name)
{
    const QString title = name.trimmed();
    if (title.isEmpty())
        throw PeloraError(u"Give the contact sheet a name."_s);
    if (required(m_store.tables().contactSheets, sheetID)->title == title)
        return; // or it would be a step of Undo that changes nothing
    change(u"Rename Contact Sheet"_s, sheetID,
        [&](Edit &edit, const ContactSheet *sheet) { edit.set(sheet, &ContactSheet::title, title); });
}

void SavedSheets::deleteContactSheet(const QUuid &sheetID)
{
    change(u"Trash Contact Sheet"_s, sheetID,
        [](Edit &edit, const ContactSheet *sheet) { edit.set(sheet, &ContactSheet::deletedAt, Date::now()); });
}

void SavedSheets::restoreContactSheet(const QUuid &sheetID)
{
    change(u"Restore Contact Sheet"_s, sheetID,
        [](Edit &edit, const ContactSheet *sheet) { edit.set(sheet, &ContactSheet::deletedAt, std::nullopt); });
}

void SavedSheets::deletePermanently(const QUuid &sheetID)
{
    Library &library = m_store.requireLibrary();
    const Tables &tables = library.tables();
    library.edit([&](Edit &edit) { deleteSheet(edit, tables, *required(tables.contactSheets, sheetID)); });
    // Comes after the edit, so that an edit that throws leaves the steps of Undo in place.
    library.history().clear(); // its steps may name the sheet
}
