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
        // An item that is open gives way to the next one, which is selected then, and stays selected itself if it can't go.
        if (!m_shell.state.mode().isAsset())
            m_shell.state.select({}, std::nullopt);
        run(m_shell.curation.trash(ids));
    };
    const QString uses = m_shell.savedReferences.usesNote(ids);
    m_shell.alerts.ask({u"Move %1 to Trash?"_s.arg(counted(ids.size(), u"item"_s)),
        (uses.isEmpty() ? QString() : uses + u"\n\n"_s)
            + u"Files and provenance are retained. Restore them from Trash at any time."_s,
        {{.title = u"Cancel"_s, .action = [] {}}, {.title = u"Move to Trash"_s, .action = trash}}});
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
        places.append(counted(holders->references, u"saved reference"_s));
    if (holders->sheets > 0)
        places.append(counted(holders->sheets, u"contact sheet"_s));
    const bool one = ids.size() == 1;
    const QString message = u"Before going to Trash, %1 in %2. Restore Everywhere puts %3 back there too. Gallery "
                            "Only takes %3 out of those, and removes a reference left with no images."_s.arg(
                                one ? u"this was"_s : u"these were"_s, places.join(u" and "_s), one ? u"it"_s : u"them"_s);
    using RestoreTo = Curation::RestoreTo;
    const auto restore = [this, ids](RestoreTo where) { return [=, this] { run(m_shell.curation.restore(ids, where)); }; };
    m_shell.alerts.ask({u"Restore %1?"_s.arg(counted(ids.size(), u"item"_s)), message,
        {{.title = u"Cancel"_s, .action = [] {}}, {.title = u"Restore to Gallery Only"_s, .action = restore(RestoreTo::gallery)},
            {.title = u"Restore Everywhere"_s, .action = restore(RestoreTo::everywhere)}}});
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
