#include "gallery/item_dialogs_view_model.h"

#include "base/text.h"
#include "shell/alerts.h"
#include "store/curation.h"
#include "store/lookups.h"
#include "store/projects.h"
#include "store/saved_references.h"
#include "store/workspace_state.h"

#include <QFileInfo>

ItemDialogsViewModel::ItemDialogsViewModel(const Shell &shell)
    : m_shell(shell)
{
    shell.alerts.follow(*this);
    connect(&shell.curation, &Curation::restoreQuestionChanged, this, &ItemDialogsViewModel::askRestore);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        cancelRename();
        closePreview();
    });
}

void ItemDialogsViewModel::askTrash()
{
    QList<QUuid> ids;
    for (const Asset *asset : assets(m_shell.store.tables(), m_shell.state.selection()))
        ids.append(asset->id);
    if (ids.isEmpty())
        return;
    const auto trash = [this, ids] {
        attempt([&] { m_shell.curation.trash(ids); });
        m_shell.state.select({}, std::nullopt);
    };
    const QString uses = m_shell.savedReferences.usesNote(ids);
    m_shell.alerts.ask({QStringLiteral("Move %1 to Trash?").arg(counted(ids.size(), QStringLiteral("item"))),
        (uses.isEmpty() ? QString() : uses + QStringLiteral("\n\n"))
            + QStringLiteral("Files and provenance are retained. Restore them from Trash at any time."),
        {{.title = QStringLiteral("Cancel"), .action = [] {}}, {.title = QStringLiteral("Move to Trash"), .action = trash}}});
}

void ItemDialogsViewModel::askRestore()
{
    Curation &curation = m_shell.curation;
    const QList<QUuid> ids = curation.restoreQuestion();
    const auto holders = curation.holders(ids);
    if (!holders)
        return;
    curation.setRestoreQuestion({}); // from here on the alert keeps it

    QStringList places;
    if (holders->references > 0)
        places.append(counted(holders->references, QStringLiteral("saved reference")));
    if (holders->sheets > 0)
        places.append(counted(holders->sheets, QStringLiteral("contact sheet")));
    const bool one = ids.size() == 1;
    const QString message = QStringLiteral("Before going to Trash, %1 in %2. Restore Everywhere puts %3 back there too. Gallery "
                                           "Only takes %3 out of those, and removes a reference left with no images.")
                                .arg(one ? QStringLiteral("this was") : QStringLiteral("these were"),
                                    places.join(QStringLiteral(" and ")), one ? QStringLiteral("it") : QStringLiteral("them"));
    const auto restore = [this, ids](
                             bool rejoin) { return [=, this] { attempt([&] { m_shell.curation.restore(ids, rejoin); }); }; };
    m_shell.alerts.ask({QStringLiteral("Restore %1?").arg(counted(ids.size(), QStringLiteral("item"))), message,
        {{.title = QStringLiteral("Cancel"), .action = [] {}},
            {.title = QStringLiteral("Restore to Gallery Only"), .action = restore(false)},
            {.title = QStringLiteral("Restore Everywhere"), .action = restore(true)}}});
}

void ItemDialogsViewModel::askRename(const QUuid &id)
{
    const Asset *asset = m_shell.store.tables().assets.record(id);
    if (!asset)
        return;
    m_renamed = id;
    m_name = QFileInfo(asset->filename()).completeBaseName();
    Q_EMIT renamingChanged();
}

void ItemDialogsViewModel::rename(const QString &name)
{
    if (!name.trimmed().isEmpty())
        run(m_shell.projects.renameItem(m_renamed, name));
    cancelRename();
}

void ItemDialogsViewModel::cancelRename()
{
    m_renamed = {};
    Q_EMIT renamingChanged();
}

void ItemDialogsViewModel::showPreview(const QUuid &id)
{
    m_preview = MediaItem::of(m_shell, id);
    Q_EMIT previewChanged();
}

void ItemDialogsViewModel::closePreview()
{
    showPreview({});
}
