#include "support/shots/screens.h"

namespace {

// Some clips, of which the third continues the second.
template<int count>
QQuickWindow *join(Session &session)
{
    library(session);
    LibraryStore &store = session.services().store;
    QList<QUuid> ids;
    for (const Asset *asset : store.tables().assets.rows()) {
        if (asset->type() == MediaType::video && !asset->deletedAt && ids.size() < count)
            ids.append(asset->id);
    }
    if (count > 2) {
        store.requireLibrary().edit([&](Edit &edit) {
            const QUuid frame = QUuid::createUuid();
            edit.insert(AssetRelationship(ids[1], frame, RelationshipType::frameOf));
            edit.insert(AssetRelationship(frame, ids[2], RelationshipType::imageToVideo));
        });
    }
    session.services().state.setClipTool(ClipTool{ClipTool::join, ids});
    return session.window();
}

const Screens screens("video", {{"join-clips", join<3>}, {"join-clips-many", join<12>}});

} // namespace
