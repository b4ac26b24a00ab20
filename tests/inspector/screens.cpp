#include "support/shots/screens.h"

namespace {

// The history of an item in the middle of its family; one member is in the Trash, and one is gone.
QQuickWindow *lineage(Session &session)
{
    library(session);
    Services &services = session.services();
    const Rows<Asset> items = services.store.tables().assets.rows();
    QUuid opened;
    services.store.library()->edit([&](Edit &edit) {
        const QUuid gone = QUuid::createUuid();
        const std::tuple<QUuid, QUuid, RelationshipType> links[] = {{items[0]->id, items[1]->id, RelationshipType::variationOf},
            {items[1]->id, items[2]->id, RelationshipType::editedFrom},
            {items[2]->id, items[3]->id, RelationshipType::upscaledFrom}, {items[1]->id, gone, RelationshipType::editedFrom},
            {gone, items[4]->id, RelationshipType::imageToVideo}, {items[0]->id, items[5]->id, RelationshipType::copiedFrom}};
        for (const auto &[from, to, type] : links)
            edit.insert(AssetRelationship(from, to, type));
        edit.set(items[3], &Asset::deletedAt, std::optional(Date::now()));
        opened = items[2]->id;
    });
    services.state.openLineage(opened);
    services.state.select({items[1]->id}, items[1]->id);
    return session.window();
}

const Screens screens("inspector", {{"lineage", lineage}});

} // namespace
