// The menu of an item in the gallery.

#include "app/gallery_view.h"
#include "store/lookups.h"
#include "ui/file_manager.h"

QList<Choice> GalleryView::menu(const QUuid &id)
{
    const Asset *clicked = asset(id);
    // The item may be gone by the time its menu is asked for; the menu is empty then.
    if (!clicked)
        return {};
    // An item in the trash can't be renamed or moved to a project; those entries stay visible but
    // disabled.
    const bool live = !clicked->deletedAt;
    // Rating, status, moving and restoring work on all targets, while Open, Quick Look, Rename,
    // Favorite and Reveal concern the clicked item alone.
    const QList<QUuid> targets = this->targets(id);
    // Worked out now and copied into the action, which needs no lookup later.
    const QUrl file = url(m_services.store.requireLibrary(), *clicked);
    return {
        {.title = QStringLiteral("Open"), .action = [=, this] { open(id); }},
        {.title = QStringLiteral("Quick Look"), .action = [=, this] { Q_EMIT previewAsked(id); }},
        {.title = QStringLiteral("Rename…"), .action = [=, this] { Q_EMIT renameAsked(id); }, .enabled = live},
        {},
        {.title = clicked->favorite ? QStringLiteral("Remove Favorite") : QStringLiteral("Favorite"),
            .action = [=, this] { toggleFavorite(id); }},
        {.title = QStringLiteral("Rating"), .choices = ratings(*clicked, targets)},
        {.title = QStringLiteral("Status"), .choices = statuses(targets)},
        {},
        {.title = QStringLiteral("Reveal in Files"), .action = [=] { showInFiles(file.toLocalFile()); }},
        {.title = QStringLiteral("Move to Project"), .enabled = live, .choices = places(targets)},
        {},
        trashOrRestore(*clicked, targets),
    };
}

// The whole selection if the item belongs to it, else the item alone. A menu never changes the selection.
QList<QUuid> GalleryView::targets(const QUuid &id) const
{
    if (!m_services.state.selection().contains(id))
        return {id};
    QList<QUuid> ids;
    for (const Asset *asset : selected())
        ids.append(asset->id);
    return ids;
}

QList<Choice> GalleryView::ratings(const Asset &asset, const QList<QUuid> &targets)
{
    const auto rateAll = [=, this](int stars) { attempt([&] { m_services.curation.setRating(targets, stars); }); };
    QList<Choice> choices;
    for (int stars = 5; stars >= 1; --stars) {
        // The mark shows the clicked item's rating, though choosing a line rates every target.
        // With a rating of 3, the third line carries the mark, and choosing it sets 3 again; only
        // No Rating clears it.
        const QString mark = asset.rating == stars ? QStringLiteral("  ✓") : QString();
        choices.append({.title = QString(stars, u'★') + mark, .action = [=] { rateAll(stars); }});
    }
    return choices << Choice() << Choice{.title = QStringLiteral("No Rating"), .action = [=] { rateAll(0); }};
}

QList<Choice> GalleryView::statuses(const QList<QUuid> &targets)
{
    QList<Choice> choices;
    for (std::size_t i = 0; i < rawValues<AssetStatus>.size(); ++i) {
        const auto status = AssetStatus(i);
        const QString name = rawText(status);
        // Capitalizes the raw text for display, so "draft" would read "Draft". at(0) requires that
        // no status has an empty text.
        choices.append({.title = name.at(0).toUpper() + name.mid(1),
            .action = [=, this] { attempt([&] { m_services.curation.setStatus(targets, status); }); }});
    }
    return choices;
}

QList<Choice> GalleryView::places(const QList<QUuid> &targets)
{
    // Makes the action for one destination; no project id stands for the Inbox.
    const auto moveTo = [=, this](std::optional<QUuid> projectID) {
        return [=, this] { run(m_services.projects.moveItems(targets, projectID)); };
    };
    QList<Choice> choices{{.title = QStringLiteral("Inbox"), .action = moveTo(std::nullopt)}};
    for (const Project *project : m_services.store.tables().projects.rows())
        choices.append({.title = project->name, .action = moveTo(project->id)});
    return choices;
}

Choice GalleryView::trashOrRestore(const Asset &asset, const QList<QUuid> &targets)
{
    if (!asset.deletedAt) {
        // Keeps the id, not the reference to the asset, which may no longer be valid when the
        // entry is chosen.
        return {.title = QStringLiteral("Move to Trash"), .action = [=, this, id = asset.id] {
                    const Asset *clicked = this->asset(id);
                    // trashAsked() carries no ids, so a clicked item outside the selection is
                    // inspected first. If the item is selected, the selection stays as it is.
                    if (clicked && !m_services.state.selection().contains(id))
                        m_services.state.inspect(*clicked);
                    Q_EMIT trashAsked();
                }};
    }
    // One target gives plain Restore, three give Restore 3 Items.
    const QString count = targets.size() < 2 ? QString() : QStringLiteral(" %1 Items").arg(targets.size());
    return {.title = QStringLiteral("Restore") + count, .action = [=, this] {
                QList<QUuid> trashed = targets;
                // The targets were gathered when the menu was built; those that have vanished or
                // aren't in the trash by now are dropped.
                trashed.removeIf([this](const QUuid &id) { return !this->asset(id) || !this->asset(id)->deletedAt; });
                attempt([&] { m_services.curation.askRestore(trashed); });
            }};
}
