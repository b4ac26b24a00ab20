#pragma once

#include "store/library_store.h"
#include "store/workspace_state.h"

// The contact sheets that are kept in the library: the results of one comparison, or chosen items, side by side. Which items a
// sheet shows is told by shown() in store/lookups.h. Each change is one step of Undo, and throws PeloraError when it is refused.
class SavedSheets {
public:
    explicit SavedSheets(LibraryStore &store)
        : m_store(store)
    {
    }

    static constexpr int mostItems = 8;
    static bool canCompare(qsizetype items) { return items >= 2 && items <= mostItems; }

    // Null for chosen items that weren't kept. A sheet in the Trash is found too.
    const ContactSheet *sheet(const ContactSheetSource &source) const;

    const ContactSheet &createContactSheet(const QList<QUuid> &assetIDs, const std::optional<QUuid> &projectID);
    // Makes the sheet show these items. Its items in the Trash stay on it, for when they are restored.
    void setContactSheetAssets(const QUuid &sheetID, const QList<QUuid> &assetIDs);
    void renameContactSheet(const QUuid &sheetID, const QString &name);
    void deleteContactSheet(const QUuid &sheetID); // moves it to the Trash
    void restoreContactSheet(const QUuid &sheetID);
    void deletePermanently(const QUuid &sheetID); // can't be undone; the items stay in the library

private:
    void change(const QString &step, const QUuid &sheetID, const std::function<void(Edit &, const ContactSheet *)> &function);

    LibraryStore &m_store;
};
