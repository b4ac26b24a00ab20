/*
 * Lays out the family of an item as a flat list of places with depths. It first climbs the parent
 * links to the items without parents, then walks down the child links from each of these, depth
 * first. Both walks remember what they have met, so they end even if items were made from each
 * other.
 */
#include "inspector/lineage.h"

#include "base/text.h"

#include <algorithm>

// Of an item and all its ancestors, those that were made from nothing.
static QList<QUuid> origins(const Tables &tables, const QUuid &assetID)
{
    QList<QUuid> origins;
    QSet<QUuid> known{assetID};
    QList<QUuid> open{assetID};
    while (!open.isEmpty()) {
        const QUuid id = open.takeLast();
        const Rows<AssetRelationship> links = tables.parentEdges.of(id);
        if (links.isEmpty())
            origins.append(id);
        for (const AssetRelationship *link : links) {
            // Marked when it is put on the list, so an ancestor reached by two ways is looked at
            // once.
            if (!known.contains(link->parentAssetID)) {
                known.insert(link->parentAssetID);
                open.append(link->parentAssetID);
            }
        }
    }
    // Sorted by ID, so the order doesn't depend on the way the walk took.
    std::ranges::sort(origins, {}, uuidText);
    return origins.isEmpty() ? QList{assetID} : origins; // items that were made from each other have none
}

QList<LineagePlace> lineage(const Tables &tables, const QUuid &assetID)
{
    QList<LineagePlace> places;
    QSet<QUuid> visited;
    QList<LineagePlace> open; // the next one is the last
    const QList<QUuid> origins = ::origins(tables, assetID);
    // Added backwards because the last one is taken first.
    for (auto origin = origins.rbegin(); origin != origins.rend(); ++origin)
        open.append({*origin});
    while (!open.isEmpty()) {
        const LineagePlace place = open.takeLast();
        // Checked when taken, not when added. If B was made from both O and A, and A from O, B
        // waits at depth 1 below O, but A comes first and adds it at depth 2. There it stays, and
        // the other place is skipped.
        if (visited.contains(place.id))
            continue;
        visited.insert(place.id);
        places.append(place);
        const Rows<AssetRelationship> links = tables.childEdges.of(place.id);
        for (auto link = links.rbegin(); link != links.rend(); ++link)
            open.append({(*link)->childAssetID, place.depth + 1, (*link)->relationshipType});
    }
    return places;
}

QString relation(const QString &relationship, const GenerationDetails &details)
{
    if (details.shot)
        return u"Shot Set · "_s + *details.shot;
    const auto type = fromRawText<RelationshipType>(relationship);
    // A stored text that matches no known type is shown as it is.
    const QString known = type ? label(*type) : relationship;
    return details.variance && type == RelationshipType::variationOf ? known + u" · "_s + label(*details.variance) : known;
}
