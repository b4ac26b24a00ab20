/*
 * Reads the history that an export has left beside a media file, and carries it into the library.
 * PortableProvenance::read() takes the document from the file's own sidecar or, without one, from
 * its entry in the folder's manifest. check() tests whether it fits the file, and PortableHistory
 * turns it into checked values. These reach the library in two steps, applyTo() for the asset and
 * insertRows() for the rows around it. Parsed manifests are kept by folder, and a mutex guards
 * them.
 */
#include "intake/portable_history.h"

#include "base/json.h"
#include "base/text.h"
#include "intake/provenance_document.h"
#include "model/generation_details.h"

#include <QFileInfo>

#include <algorithm>

namespace {

constexpr qsizetype longestText = 1 << 20;  // as of the prompts that other generators leave in files
constexpr qsizetype mostLinks = 1000;       // to parents, or to references: more of them would hold the window up
constexpr double highestAmount = 1'000'000; // in dollars
constexpr QLatin1String manifestName("manifest.json");

PeloraError invalid(const QString &name)
{
    return PeloraError(u"Invalid provenance document: %1."_s.arg(name));
}

QJsonObject documentIn(const Folder &folder, const QString &name)
{
    // Asking for the size first gives a file that is too large a message of its own. The limit is
    // passed to read() as well, since the file may grow in between.
    if (const auto info = folder.info(name); info && info->size > largestDocument)
        throw PeloraError(u"The provenance file is too large to import safely."_s);
    const QByteArray bytes = folder.read(name, largestDocument); // also refuses pipes, devices and links that lead away
    try {
        return decodeJson<QJsonObject>(bytes);
    } catch (const JsonError &) {
        throw invalid(name);
    }
}

// Like the helpers below, this makes no difference between a missing key and a value of the wrong
// type: both give nothing, and the caller picks what to do then.
std::optional<QString> textIn(const QJsonObject &object, const char *key)
{
    const QJsonValue value = object.value(QLatin1String(key));
    return value.isString() ? std::optional(value.toString()) : std::nullopt;
}

std::optional<qint64> integerIn(const QJsonObject &object, const char *key)
{
    const QJsonValue value = object.value(QLatin1String(key));
    const qint64 number = value.toInteger();
    // toInteger() gives 0 for a number with a fraction, so the comparison is needed: 1.5 becomes
    // 0, which differs from 1.5, and is dropped. A real 0 passes.
    return value.isDouble() && value == QJsonValue(number) ? std::optional(number) : std::nullopt;
}

std::optional<Date> dateIn(const QJsonObject &object, const char *key)
{
    const QDateTime time = QDateTime::fromString(textIn(object, key).value_or(QString()), Qt::ISODate);
    return time.isValid() ? std::optional(Date::from(time)) : std::nullopt;
}

// The null id stands for no item, so none can have it.
std::optional<QUuid> idIn(const QJsonObject &object, const char *key)
{
    const auto id = uuidFrom(textIn(object, key).value_or(QString()));
    return id && !id->isNull() ? id : std::nullopt;
}

void check(const QJsonObject &document, const QString &file, const QString &checksum)
{
    const auto version = integerIn(document, "schemaVersion");
    // A missing version is refused too, since an empty optional equals neither number.
    if (version != 1 && version != 2)
        throw PeloraError(u"This provenance format needs a newer Pelora version."_s);
    // A document may leave the checksum out, and then passes. If it has one, it must be that of
    // the file at hand.
    if (const auto written = textIn(document, "checksum"); written && written != checksum)
        throw PeloraError(u"The metadata does not match %1. Import cancelled to avoid attaching the wrong history."_s.arg(file));
    if (!idIn(document, "assetID"))
        throw PeloraError(u"The provenance has no valid item identity."_s);
}

Generation generationOf(const QJsonObject &made, const QUuid &assetID, Date date)
{
    const QString provider = textIn(made, "provider").value_or(u"Pelora"_s);
    const ImportedProvenance told{.tool = provider,
        .prompt = made.value(u"prompt").toString(),
        .negativePrompt = textIn(made, "negativePrompt"),
        .model = textIn(made, "model"),
        .seed = integerIn(made, "seed")};
    Generation generation(assetID, told, dateIn(made, "createdAt").value_or(date));
    // A cost that is missing or no number becomes -1 and falls out of the range below. So 0 is
    // kept as a known cost, while an unknown one stays unset.
    const double cost = made.value(u"estimatedCostUSD").toDouble(-1);
    if (cost >= 0 && cost <= highestAmount)
        generation.estimatedCost = cost;
    // Text is taken over as it is, and any other value is written out as JSON. If there are no
    // parameters, the field keeps what Generation gave it.
    if (const QJsonValue parameters = made.value(u"parameters"); parameters.isString())
        generation.parametersJSON = parameters.toString();
    else if (!parameters.isUndefined())
        generation.parametersJSON = QString::fromUtf8(jsonText(parameters));
    // Looking up a key in something that is no object gives Undefined, so parameters given as text
    // never mark a copy. The key alone counts, even with null as its value.
    generation.markedAsCopy = made.value(u"parameters")[u"copiedFromAssetID"] != QJsonValue::Undefined;
    if (const QJsonValue recipe = made.value(u"recipe"); !recipe.isUndefined()) {
        // Decoding and encoding again stores the recipe in the form the model writes. If it can't
        // be decoded, the JsonError ends in the constructor of PortableHistory, which refuses the
        // document.
        generation.recipeData = std::optional(encodeJson(fromJson<GenerationRequest>(recipe).recipe()));
        generation.status = JobStatus::completed;
    }
    return generation;
}

// A recipe takes precedence: the parameters are searched for references only if there is none.
QList<QUuid> referencesOf(const Generation &generation)
{
    if (const auto &recipe = *generation.recipeData.unsaved())
        return decodeJson<GenerationRequest>(*recipe).referenceIDs;
    QList<QUuid> ids;
    for (const ReferenceBinding &binding : GenerationDetails(*generation.parametersJSON.unsaved(), {}).referenceDetails)
        ids.append(binding.assetID);
    return ids;
}

bool isTooLong(const Generation &generation)
{
    const auto &recipe = *generation.recipeData.unsaved();
    const qsizetype lengths[] = {generation.prompt.size(), generation.provider.size(), generation.model.size(),
        generation.negativePrompt.value_or(QString()).size(), generation.parametersJSON.unsaved()->size(),
        recipe ? recipe->size() : 0};
    // A text of exactly longestText still passes. A missing recipe or negative prompt counts as 0.
    return std::ranges::any_of(lengths, [](qsizetype length) { return length > longestText; });
}

} // namespace

// Lenient with small things and strict with large ones: an unknown status or a rating out of range
// is left out, but a broken analysis or recipe, or too much of anything, refuses the whole
// document.
PortableHistory::PortableHistory(const QJsonObject &document, const QString &name)
{
    const auto id = idIn(document, "assetID");
    if (!id)
        throw PeloraError(u"Invalid provenance identity."_s);
    assetID = *id;
    createdAt = dateIn(document, "createdAt");
    favorite = document.value(u"favorite").toBool();
    notes = textIn(document, "notes");
    // An empty optional is less than any number, so a missing rating fails the first comparison. 5
    // is kept, 6 is ignored.
    if (const auto stars = integerIn(document, "rating"); stars >= 0 && stars <= 5)
        rating = stars;
    if (const auto text = textIn(document, "status"); text && fromRawText<AssetStatus>(*text))
        status = text;
    try {
        if (const QJsonValue review = document.value(u"analysis"); !review.isUndefined())
            analysis = fromJson<SavedAnalysis>(review);
        const QJsonObject made = document.value(u"generation").toObject();
        // Without a prompt as text there is no generation, and then neither references nor parents
        // are read.
        if (made.value(u"prompt").isString()) {
            // The generation's own date comes first, then the date of the item, then the present
            // time.
            generation = generationOf(made, assetID, createdAt.value_or(Date::now()));
            referenceIDs = referencesOf(*generation);
        }
    } catch (const JsonError &) {
        throw invalid(name);
    }
    if (generation) {
        for (const QJsonValue &value : document.value(u"relationships").toArray()) {
            const QJsonObject link = value.toObject();
            const auto parent = idIn(link, "parentAssetID");
            const auto type = fromRawText<RelationshipType>(textIn(link, "type").value_or(QString()));
            // Takes only links whose child is this item. Up to 1001 parents can gather, one more
            // than allowed: the list then stops growing, and the test below sees that there were
            // too many.
            if (parent && type && idIn(link, "childAssetID") == assetID && parents.size() <= mostLinks)
                parents.append({*parent, *type});
        }
    }
    if (parents.size() > mostLinks || referenceIDs.size() > mostLinks || notes.value_or(QString()).size() > longestText
        || (generation && isTooLong(*generation)))
        throw invalid(name);
}

// Must run before the asset is inserted, as the rows of insertRows() refer to the identity set
// here. A missing date, rating or status leaves the asset's own value, but favorite and notes are
// always replaced.
void PortableHistory::applyTo(Asset &asset) const
{
    asset.id = assetID;
    asset.createdAt = createdAt.value_or(asset.createdAt);
    asset.favorite = favorite;
    asset.notes = notes;
    if (rating)
        asset.rating = rating;
    if (status)
        asset.statusRaw = *status;
}

void PortableHistory::insertRows(Edit &edit, const Tables &tables) const
{
    if (!generation)
        return;
    edit.insert(*generation);
    // The index keeps the order in which the references were listed.
    for (qsizetype i = 0; i < referenceIDs.size(); ++i)
        edit.insert(ReferenceAsset(generation->id, referenceIDs[i], i));
    // Starts with the links to parents that the library has for this item, and grows with each one
    // inserted. So a pair of parent and type that is there already, or twice in the document, adds
    // no second row. The same parent with another type does.
    QSet<std::pair<QUuid, QString>> known;
    for (const AssetRelationship *link : tables.parentEdges.of(assetID))
        known.insert({link->parentAssetID, link->relationshipType});
    for (const auto &[parent, type] : parents) {
        if (const std::pair link(parent, rawText(type)); !known.contains(link)) {
            known.insert(link);
            edit.insert(AssetRelationship(parent, assetID, type));
        }
    }
}

// Only looks whether the files are there and opens neither. A manifest may not mention this file,
// so read() can still find nothing after a yes.
bool PortableProvenance::isPossible(const QString &file)
{
    const QFileInfo info(file);
    const Folder folder(info.path());
    return folder.exists(sidecarOf(info.fileName())) || folder.exists(manifestName);
}

std::optional<PortableHistory> PortableProvenance::read(const QString &file, const QString &checksum)
{
    const QFileInfo info(file);
    const QString name = info.fileName();
    const Folder folder(info.path());
    // Held to the end, because manifestEntry() reads and changes m_manifests, and imports on
    // several workers may share this object.
    const std::lock_guard lock(m_mutex);
    const bool hasSidecar = folder.exists(sidecarOf(name));
    // A sidecar decides alone. If it is broken, the import fails rather than turning to the
    // manifest.
    const std::optional<QJsonObject> document =
        hasSidecar ? documentIn(folder, sidecarOf(name)) : manifestEntry(info.path(), name);
    if (!document)
        return std::nullopt;
    check(*document, name, checksum);
    return PortableHistory(*document, hasSidecar ? sidecarOf(name) : manifestName);
}

std::optional<QJsonObject> PortableProvenance::manifestEntry(const QString &path, const QString &file)
{
    const Folder folder(path);
    const auto info = folder.info(manifestName);
    if (!info)
        return std::nullopt;
    // Time and size together tell whether the manifest has changed. While they stay the same, a
    // folder with 500 files has its manifest parsed once, not 500 times.
    const std::pair version(info->modified, info->size);
    const auto known = m_manifests.find(path);
    if (known == m_manifests.end() || known->second.version != version) {
        Manifest manifest{version, {}};
        const QJsonArray items = documentIn(folder, manifestName).value(u"items").toArray();
        // One item that is no object makes the whole list count as empty, as in a manifest of some
        // other kind. Its files then come in without history.
        if (std::ranges::all_of(items, [](const QJsonValue &item) { return item.isObject(); })) {
            for (const QJsonValue &item : items) {
                if (const auto named = textIn(item.toObject(), "file"))
                    manifest.entries.insert(*named, item.toObject());
            }
        }
        // Reached only if the manifest could be read and decoded. After a failure nothing new is
        // kept, and the next file tries again.
        m_manifests.insert_or_assign(path, manifest);
    }
    const QList<QJsonObject> entries = m_manifests.at(path).entries.values(file);
    // Two entries for one name leave open which history is the right one, so neither is used, even
    // if they agree.
    if (entries.size() > 1)
        throw PeloraError(u"The delivery manifest contains conflicting entries for %1."_s.arg(file));
    // A pack that was exported without its history only names its files.
    return entries.isEmpty() || !entries.first().contains(u"schemaVersion") ? std::nullopt : std::optional(entries.first());
}
