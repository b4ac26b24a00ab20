/*
 * Builds the JSON document that goes with an exported item, from the rows of the open library and
 * the analyses of the store. provenanceDocument() starts with the fields that are always there,
 * then has add() and the other helpers put in the rest. An optional value that is missing leaves
 * out its key instead of writing null, so a reader has to test for the key. Nothing is written to
 * the disk here.
 */
#include "intake/provenance_document.h"

#include "model/generation_details.h"
#include "store/library_store.h"
#include "store/lookups.h"

#include <cmath>

namespace {

template<class Value>
void add(QJsonObject &object, const QString &name, const std::optional<Value> &value)
{
    if constexpr (std::is_same_v<Value, double>) {
        if (value && !std::isfinite(*value)) // JSON has no such numbers
            return;
    }
    if (value)
        object.insert(name, toJson(*value));
}

// As the object that they should be. Other programs may have left any text there. A copy says so there, since it cost nothing.
QJsonValue parametersIn(const QString &text, const std::optional<QUuid> &copiedFrom)
{
    // Text that is no JSON, or a plain value such as 7, stays a string. [1] becomes an array,
    // which has no place for the source of a copy; {"a":1} becomes an object and can get
    // copiedFromAssetID beside "a".
    const auto parsed = decodeJsonIfValid<QJsonValue>(text.toUtf8());
    if (!parsed || !(parsed->isObject() || parsed->isArray()))
        return text;
    if (!parsed->isObject())
        return *parsed;
    QJsonObject parameters = parsed->toObject();
    add(parameters, u"copiedFromAssetID"_s, copiedFrom);
    return parameters;
}

QJsonArray referencesIn(const Generation &generation, const QString &parameters)
{
    QJsonArray references;
    for (const ReferenceBinding &binding : GenerationDetails(parameters, generation.prompt).referenceDetails) {
        QJsonObject reference{{u"assetID"_s, uuidText(binding.assetID)}, {u"handle"_s, ReferenceBinding::handle(binding.label)}};
        add(reference, u"role"_s, binding.role);
        references.append(reference);
    }
    return references;
}

void addGeneration(QJsonObject &document, const Library &library, const Asset &asset)
{
    // Without a generation the document has neither "generation" nor "references".
    const Generation *generation = library.tables().generationIndex.first(asset.id);
    if (!generation)
        return;
    // Read once through the library and used twice, for the parameters and for the references.
    const QString parameters = library.read(generation, &Generation::parametersJSON);
    QJsonObject made{{u"provider"_s, generation->provider}, {u"model"_s, generation->model}, {u"prompt"_s, generation->prompt},
        {u"createdAt"_s, isoText(generation->createdAt)},
        {u"parameters"_s, parametersIn(parameters, generation->copiedFromAssetID)}};
    add(made, u"seed"_s, generation->seed);
    add(made, u"estimatedCostUSD"_s, generation->estimatedCost);
    add(made, u"negativePrompt"_s, generation->negativePrompt);
    add(made, u"recipe"_s, request(library, asset));
    document.insert(u"generation"_s, made);
    document.insert(u"references"_s, referencesIn(*generation, parameters));
}

QJsonArray linksOf(const Tables &tables, const Asset &asset)
{
    // Takes the links in which the asset is the child, then those in which it is the parent. Both
    // ids are written, since the array itself doesn't tell the two kinds apart.
    QJsonArray links;
    for (const AssetRelationship *link : tables.parentEdges.of(asset.id) + tables.childEdges.of(asset.id)) {
        links.append(QJsonObject{{u"parentAssetID"_s, uuidText(link->parentAssetID)},
            {u"childAssetID"_s, uuidText(link->childAssetID)}, {u"type"_s, link->relationshipType}});
    }
    return links;
}

} // namespace

QString sidecarOf(const QString &file)
{
    // Keeps the extension, so cat.png gets cat.png.pelora.json and doesn't share a document with
    // cat.jpg.
    return file + u".pelora.json"_s;
}

QString isoText(Date date)
{
    // Qt::ISODate drops the fraction, so a date that is read back may lie up to a second before
    // the stored one.
    return date.toDateTime().toUTC().toString(Qt::ISODate);
}

QJsonObject provenanceDocument(LibraryStore &store, const Asset &asset)
{
    const Library &library = store.requireLibrary();
    const Tables &tables = library.tables();
    QJsonObject document{{u"schemaVersion"_s, 2}, {u"assetID"_s, uuidText(asset.id)}, {u"filename"_s, asset.filename()},
        {u"mediaType"_s, asset.mediaType}, {u"createdAt"_s, isoText(asset.createdAt)}, {u"width"_s, asset.width},
        {u"height"_s, asset.height}, {u"favorite"_s, asset.favorite}, {u"status"_s, asset.statusRaw}};
    if (const Project *project = asset.projectID ? tables.projects.record(*asset.projectID) : nullptr)
        document.insert(u"project"_s, project->name);
    add(document, u"rating"_s, asset.rating);
    add(document, u"notes"_s, asset.notes);
    add(document, u"duration"_s, asset.duration);
    addGeneration(document, library, asset);
    // Present even when there are no links, as an empty array.
    document.insert(u"relationships"_s, linksOf(tables, asset));
    const auto &reviews = store.analyses().entries;
    if (const auto review = reviews.constFind(asset.id); review != reviews.cend())
        document.insert(u"analysis"_s, toJson(*review));
    return document;
}
