// The menu of an item in the gallery.

#include "gallery/gallery_view_model.h"
#include "gallery/item_controls.h"
#include "gallery/item_dialogs_view_model.h"
#include "intake/library_clipboard.h"
#include "shell/item_actions.h"
#include "store/curation.h"
#include "store/lookups.h"
#include "store/projects.h"
#include "ui/file_manager.h"

// An id without an asset gives an empty menu. Otherwise the clicked item goes along with the ids
// to act on: some choices use only the first, others the whole list.
QList<Choice> GalleryViewModel::menu(const QUuid &id)
{
    const Asset *clicked = asset(id);
    return clicked ? m_shell.itemActions.menu({*clicked, targets(id)}) : QList<Choice>();
}

// Registers a function for each choice rather than the choice itself, so titles and enabled states
// are worked out from the items that the function is given.
void GalleryViewModel::addItemActions()
{
    const auto add = [this](ItemMenu name, const std::function<Choice(const ItemTargets &)> &choice) {
        m_shell.itemActions.add(name, ActionPlace::menu, choice);
    };
    add(ItemMenu::open, [this](const ItemTargets &items) {
        // Like the actions below, this one keeps the id and not the item, since the item may have
        // been edited or removed by the time the action runs.
        return Choice{.title = u"Open"_s, .action = [this, id = items.clicked.id] { open(id); }};
    });
    add(ItemMenu::quickLook, [this](const ItemTargets &items) {
        return Choice{.title = u"Quick Look"_s, .action = [this, id = items.clicked.id] { m_dialogs.showPreview(id); }};
    });
    // Concerns the clicked item alone, even when it belongs to a larger selection.
    add(ItemMenu::rename, [this](const ItemTargets &items) {
        return Choice{.title = u"Rename…"_s,
            .action = [this, id = items.clicked.id] { m_dialogs.askRename(id); },
            .enabled = isLive(&items.clicked)};
    });
    add(ItemMenu::favorite, [this](const ItemTargets &items) {
        return Choice{.title = items.clicked.favorite ? u"Remove Favorite"_s : u"Favorite"_s,
            .action = [this, id = items.clicked.id] { m_controls.toggleFavorite(id); }};
    });
    add(ItemMenu::rating, [this](const ItemTargets &items) {
        return Choice{.title = u"Rating"_s, .choices = m_controls.ratings(items.clicked, items.ids)};
    });
    add(ItemMenu::status,
        [this](const ItemTargets &items) { return Choice{.title = u"Status"_s, .choices = m_controls.statuses(items.ids)}; });
    // Acts on all the targets, so a single trashed item among them disables it for the lot.
    add(ItemMenu::copy, [this](const ItemTargets &items) {
        return Choice{.title = u"Copy"_s,
            .action = [this, ids = items.ids] { m_shell.clipboard.copyItems(ids); },
            .enabled = std::ranges::none_of(items.ids, [this](const QUuid &id) { return isTrashed(asset(id)); })};
    });
    // Ignores the targets, as it depends on the place that is shown. The project is noted when the
    // choice is made, so a later change of place doesn't redirect the paste.
    add(ItemMenu::paste, [this](const ItemTargets &) {
        const LibraryStore &store = m_shell.store;
        const Place &place = m_shell.state.filter().location;
        return Choice{.title = u"Paste"_s,
            .action = [this, projectID = place.projectID()] { m_shell.clipboard.pasteMedia(projectID); },
            .enabled = place != Place::trash && !store.importing() && !store.exporting()};
    });
    // The clicked item alone decides whether this is enabled, while the move is offered for all
    // targets.
    add(ItemMenu::move, [this](const ItemTargets &items) {
        return Choice{.title = u"Move to Project"_s, .enabled = isLive(&items.clicked), .choices = places(items.ids)};
    });
    add(ItemMenu::trash, [this](const ItemTargets &items) { return trashOrRestore(items.clicked, items.ids); });
    // Bypasses the helper above because this choice also belongs on the item strip. The file's
    // path is resolved while the choice is made; the action needs neither the item nor the library
    // any more.
    m_shell.itemActions.add(ItemMenu::reveal, ActionPlace::menu | ActionPlace::itemStrip, [this](const ItemTargets &items) {
        const QString file = url(m_shell.store.requireLibrary(), items.clicked).toLocalFile();
        return Choice{.title = u"Reveal in Files"_s, .action = [file] { showInFiles(file); }};
    });
}

// The whole selection if the item belongs to it, else the item alone. A menu never changes the selection.
QList<QUuid> GalleryViewModel::targets(const QUuid &id) const
{
    if (!m_shell.state.selection().contains(id))
        return {id};
    QList<QUuid> ids;
    for (const Asset *asset : selected())
        ids.append(asset->id);
    return ids;
}

QList<Choice> GalleryViewModel::places(const QList<QUuid> &targets)
{
    // Capturing by value copies the list of ids into each choice, which is needed because the
    // reference to it ends with this call.
    const auto place = [=, this](const QString &title, std::optional<QUuid> projectID) {
        return Choice{.title = title, .action = [=, this] { run(m_shell.projects.moveItems(targets, projectID)); }};
    };
    return projectChoices(m_shell.store.tables(), u"Inbox"_s, Archived::listed, place);
}

// The clicked item decides between the two: if it is live the choice is to trash, else to restore,
// whatever state the other targets are in.
Choice GalleryViewModel::trashOrRestore(const Asset &asset, const QList<QUuid> &targets)
{
    if (isLive(&asset)) {
        return {.title = u"Move to Trash"_s,
            .action =
                [=, this, id = asset.id] {
                    // askTrash() is given no ids, so a clicked item outside the selection is
                    // inspected first. It is looked up again by id, since the asset reference
                    // doesn't outlast the making of the menu. The parameter hides the method of
                    // the same name, hence this->.
                    const Asset *clicked = this->asset(id);
                    if (clicked && !m_shell.state.selection().contains(id))
                        m_shell.state.inspect(*clicked);
                    m_dialogs.askTrash();
                },
            .destructive = true};
    }
    // One target gives "Restore", three give "Restore 3 Items".
    const QString count = targets.size() < 2 ? QString() : u" %1 Items"_s.arg(targets.size());
    return {.title = u"Restore"_s + count, .action = [=, this] {
                QList<QUuid> trashed = targets;
                // A selection can mix trashed items with others. They are sorted out when the
                // action runs, by the state they have then.
                trashed.removeIf([this](const QUuid &id) { return !isTrashed(this->asset(id)); });
                run(m_shell.curation.askRestore(trashed));
            }};
}
