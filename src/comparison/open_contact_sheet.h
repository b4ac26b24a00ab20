#pragma once

#include "shell/shell.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

// The contact sheet that the window shows: what belongs on it, and how the user changes that. Items that aren't kept as a sheet
// have such changes only while they are open. What lies in the Trash keeps its place for when it is restored.
class OpenContactSheet : public QObject {
    Q_OBJECT

public:
    explicit OpenContactSheet(const Shell &shell);

    const ContactSheet *saved() const; // null if it isn't kept
    Rows<GenerationJob> jobs() const;  // of its comparison, in the order of the models
    QList<QUuid> assetIDs() const;     // the items that it shows, in order

    void show(const QList<QUuid> &assetIDs);
    void remove(const QUuid &assetID);
    // For one that isn't kept: takes back all that was removed and added.
    bool hasRemoved() const;
    void restoreRemoved();

Q_SIGNALS:
    void changed(); // by the user, while it isn't kept

private:
    void follow();
    void set(const QSet<QUuid> &removed, const QList<QUuid> &added);
    std::optional<QUuid> comparisonID() const;
    QList<QUuid> firstIDs() const; // what one that isn't kept shows before the user changes it
    bool isTrashed(const QUuid &id) const;

    const Shell &m_shell;
    WorkspaceMode m_opened; // with the sheet that is or was open last, whose changes these are
    QSet<QUuid> m_removed;
    QList<QUuid> m_added;
};
