/*
 * Fills the two lists that lead from the inspected item to its parents and its children. Each
 * change of the inspection reads the links anew and numbers them by their place. A parent's label
 * is worded at once from the inspected item's details, while a child's link carries only the
 * stored relationship, which MadeItems turns into words when the row is read.
 */
#include "inspector/lineage_links_view_model.h"

#include "inspector/lineage.h"
#include "providers/fal_catalog.h"
#include "store/generation_lookups.h"

// What an item is to the one that it was made from, by the stored text of their relationship.
static QString madeBy(const QString &relationship)
{
    // The type's value is the index here, so the order must follow RelationshipType. The assertion
    // checks only the number of labels, not their order. An unknown text gets the label of
    // generatedFrom.
    static constexpr auto labels = std::to_array<const char *>({"Made from it", "Variation", "Edit", "Clip", "Upscale",
        "Used it as a reference", "Frame", "Copy", "Join", "Trim", "Clip with this sound"});
    static_assert(labels.size() == rawValues<RelationshipType>.size());
    const auto type = fromRawText<RelationshipType>(relationship);
    return QString::fromLatin1(labels[std::size_t(type.value_or(RelationshipType::generatedFrom))]);
}

QString MadeItems::label(const Link &link) const
{
    // The details are those of the child, since they tell how it was made. A shot goes before a
    // cut-out, and both before the plain relationship.
    const Generation *generation = m_store.tables().generationIndex.first(link.asset);
    const GenerationDetails details = detailsOf(m_store, generation);
    if (details.shot)
        return u"Shot Set · "_s + *details.shot;
    const QList<FalListing> &cutOuts = FalCatalog::cutOutTools();
    if (generation && std::ranges::find(cutOuts, generation->model, &FalListing::id) != cutOuts.end())
        return u"Cut-out"_s;
    // What the link has as its label is still the raw relationship text that update() put there.
    const bool varies = details.variance && link.label == rawText(RelationshipType::variationOf);
    return madeBy(link.label) + (varies ? u" · "_s + ::label(*details.variance) : QString());
}

LineageLinksViewModel::LineageLinksViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &LineageLinksViewModel::update);
}

void LineageLinksViewModel::update()
{
    const Tables &tables = m_shell.store.tables();
    QList<Link> parents, children;
    // A parent without a record keeps its row, which then shows the text about the deleted item.
    // For a shot the label reads like "Shot Set · Back of".
    for (const AssetRelationship *link : tables.parentEdges.of(m_inspected.assetID())) {
        const GenerationDetails &details = m_inspected.details();
        const QString label = relation(link->relationshipType, details) + (details.shot ? u" of"_s : QString());
        parents.append({int(parents.size()), link->parentAssetID, label, u"Made from an item that has been deleted"_s});
    }
    const Rows<AssetRelationship> made = tables.childEdges.of(m_inspected.assetID());
    for (const AssetRelationship *link : made) {
        // Children without a record are left out, and the numbers stay without gaps because they
        // count the rows added so far.
        if (tables.assets.record(link->childAssetID))
            children.append({int(children.size()), link->childAssetID, link->relationshipType, {}});
    }
    // Counts the links, not the rows, so the title stays and alone() says nothing when the
    // children are gone but their links remain.
    m_hasChildren = !made.isEmpty();
    m_parents.show(parents);
    m_children.show(children);
    Q_EMIT changed();
}

QString LineageLinksViewModel::parentsTitle() const
{
    return m_parents.values().isEmpty() ? QString() : u"Made from"_s;
}

QString LineageLinksViewModel::childrenTitle() const
{
    return m_hasChildren ? u"Made from this "_s + m_inspected.noun() : QString();
}

QString LineageLinksViewModel::alone() const
{
    const Asset *asset = m_inspected.asset();
    // A deleted parent still has its row, so such an item isn't called an original.
    if (!asset || m_hasChildren || !m_parents.values().isEmpty())
        return {};
    return (asset->importedAt ? u"Imported original"_s : u"Original generation"_s) + u" · No derivatives yet"_s;
}
