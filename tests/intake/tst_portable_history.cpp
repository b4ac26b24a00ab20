#include "base/json.h"
#include "intake/item_copies.h"
#include "intake/media_import.h"
#include "intake/provenance_document.h"
#include "model/generation_cost.h"
#include "store/lookups.h"
#include "store/month_spend.h"
#include "store/store_test.h"
#include "store/trash.h"
#include "support/media_files.h"

#include <sys/stat.h>

namespace {

const QUuid itemID = QUuid::createUuid();
const QUuid parentID = QUuid::createUuid();

QJsonObject link(const QUuid &parent, const QUuid &child, const QString &type)
{
    return {{u"parentAssetID"_s, uuidText(parent)}, {u"childAssetID"_s, uuidText(child)}, {u"type"_s, type}};
}

// As an export writes it.
QJsonObject documentOf(const QString &file)
{
    GenerationRequest recipe;
    recipe.prompt = u"a harbour"_s;
    recipe.referenceIDs = {parentID};
    recipe.comparisonID = QUuid::createUuid();
    const QJsonObject generation{{u"provider"_s, u"fal.ai"_s}, {u"model"_s, u"painter"_s}, {u"prompt"_s, u"a harbour"_s},
        {u"createdAt"_s, u"2026-03-01T14:05:09Z"_s}, {u"estimatedCostUSD"_s, 0.25},
        {u"parameters"_s, QJsonObject{{u"z"_s, 1}, {u"a"_s, u"b"_s}}}, {u"recipe"_s, toJson(recipe)}};
    return {{u"schemaVersion"_s, 2}, {u"assetID"_s, uuidText(itemID)}, {u"checksum"_s, sha256(file)},
        {u"createdAt"_s, u"2026-03-01T14:05:10Z"_s}, {u"favorite"_s, true}, {u"rating"_s, 4}, {u"status"_s, u"approved"_s},
        {u"notes"_s, u"for the cover"_s}, {u"generation"_s, generation},
        {u"relationships"_s,
            QJsonArray{link(parentID, itemID, u"editedFrom"_s), link(itemID, parentID, u"editedFrom"_s),
                link(parentID, itemID, u"unheardOf"_s), link(parentID, itemID, u"editedFrom"_s)}},
        {u"analysis"_s, QJsonObject{{u"date"_s, 1000}, {u"critique"_s, toJson(Critique{.verdict = u"Good."_s})}}}};
}

class PortableHistoryTest : public StoreTest {
protected:
    PortableHistoryTest()
    {
        QDir().mkpath(folder.filePath(u"from"_s));
        QObject::connect(&store, &LibraryStore::failed, [this](const QString &message) { failures.append(message); });
    }
    QString picture(const QString &name) { return makePicture(folder.filePath(u"from/"_s + name), {.size = {++m_width, 10}}); }
    static void write(const QString &file, const QJsonValue &value) { writeBytes(file, jsonText(value)); }
    static void writeBytes(const QString &file, const QByteArray &bytes)
    {
        Folder(QFileInfo(file).path()).write(QFileInfo(file).fileName(), bytes);
    }
    static QString sidecar(const QString &file) { return file + u".pelora.json"_s; }
    std::string importAll(const QStringList &files)
    {
        failures.clear();
        importer.importFiles(files, std::nullopt);
        EXPECT_TRUE(soon([&] { return !store.importing(); }));
        return failures.join(u'|').toStdString();
    }
    std::string importRefusal(const QString &file)
    {
        return refusal([&] { waited(importer.importOne(file, std::nullopt)); });
    }

    MediaImport importer{store};
    QStringList failures;

private:
    int m_width = 10;
};

} // namespace

TEST_F(PortableHistoryTest, ComesBackWithItsFile)
{
    const QString file = picture(u"harbour.png"_s);
    write(sidecar(file), documentOf(file));
    ASSERT_EQ(importAll({file}), "");

    const Tables &tables = store.tables();
    const Asset *asset = tables.assets.record(itemID);
    ASSERT_TRUE(asset);
    EXPECT_TRUE(asset->favorite && asset->rating == 4 && asset->statusRaw == u"approved" && asset->notes == u"for the cover"_s);
    EXPECT_EQ(asset->createdAt.toDateTime().toUTC().toString(Qt::ISODate), u"2026-03-01T14:05:10Z"_s);
    const Generation *generation = tables.generationIndex.first(itemID);
    ASSERT_TRUE(generation);
    EXPECT_TRUE(
        generation->status == JobStatus::completed && generation->model == u"painter" && generation->estimatedCost == 0.25);
    EXPECT_EQ(store.library()->read(generation, &Generation::parametersJSON), uR"({"a":"b","z":1})"_s);
    const auto recipe =
        decodeJson<GenerationRequest>(store.library()->read(generation, &Generation::recipeData).value_or(QByteArray()));
    EXPECT_TRUE(recipe.prompt == u"a harbour" && !recipe.comparisonID);
    ASSERT_EQ(tables.generationReferences.of(generation->id).size(), 1);
    EXPECT_EQ(tables.generationReferences.first(generation->id)->assetID, parentID);
    ASSERT_EQ(tables.relationships.rows().size(), 1);
    EXPECT_EQ(tables.parentEdges.first(itemID)->parentAssetID, parentID);
    EXPECT_EQ(store.analyses().entries.value(itemID).critique.verdict, u"Good."_s);
}

TEST_F(PortableHistoryTest, ComesBackOverAThumbnailThatWasLeftBehind)
{
    const QString file = picture(u"harbour.png"_s);
    write(sidecar(file), documentOf(file));
    const QString thumbnail = thumbnailPath(u"Inbox"_s, itemID);
    writeFile(thumbnail, "left");
    EXPECT_EQ(importAll({file}), "");
    EXPECT_EQ(asset(itemID).thumbnailFilePath, thumbnail);
    EXPECT_NE(store.library()->workspace().read(thumbnail), "left");
}

TEST_F(PortableHistoryTest, IsThatOfOneItemOnly)
{
    const QString png = picture(u"a.png"_s), jpeg = picture(u"a.jpg"_s), other = picture(u"b.png"_s);
    write(sidecar(png), documentOf(png));
    write(sidecar(jpeg), documentOf(jpeg));
    const std::string here =
        "This item already exists in this workspace. Use Copy/Paste to make another copy; existing history was "
        "not overwritten.";
    EXPECT_EQ(importAll({png, jpeg, other}), "a.jpg: " + here);
    EXPECT_EQ(store.tables().assets.rows().size(), 2);
    EXPECT_EQ(importRefusal(jpeg), here);

    // An exported picture that is attached to a prompt is the item itself, unless that is in the Trash.
    EXPECT_EQ(waited(importer.importReference(jpeg, std::nullopt)), itemID);
    store.library()->edit([&](Edit &edit) { edit.set(&asset(itemID), &Asset::deletedAt, Date::now()); });
    EXPECT_EQ(
        refusal([&] { waited(importer.importReference(jpeg, std::nullopt)); }), "“a-001.png” is in the Trash. Restore it there.");
}

TEST_F(PortableHistoryTest, IsRefusedWhenItCantBeTrusted)
{
    const auto with = [](const char *key, const QJsonValue &value) {
        return [=](QJsonObject document) {
            document.insert(QLatin1String(key), value);
            return document;
        };
    };
    const auto made = [](const char *key, const QJsonValue &value) {
        return [=](QJsonObject document) {
            QJsonObject generation = document.value(u"generation").toObject();
            generation.insert(QLatin1String(key), value);
            document.insert(u"generation"_s, generation);
            return document;
        };
    };
    QJsonArray links;
    for (int i = 0; i < 1001; ++i)
        links.append(link(QUuid::createUuid(), itemID, u"editedFrom"_s));
    const QString newer = u"This provenance format needs a newer Pelora version."_s;
    const QString invalid = u"Invalid provenance document: %1.pelora.json."_s;
    const struct {
        std::function<QJsonObject(QJsonObject)> change;
        QString message;
    } cases[] = {{with("schemaVersion", 3), newer}, {with("schemaVersion", u"2"_s), newer},
        {with("checksum", u"0"_s), u"The metadata does not match %1. Import cancelled to avoid attaching the wrong history."_s},
        {with("assetID", u"me"_s), u"The provenance has no valid item identity."_s},
        {with("assetID", uuidText({})), u"The provenance has no valid item identity."_s}, {with("relationships", links), invalid},
        {with("notes", QString(1 << 21, u'x')), invalid}, {with("analysis", 5), invalid}, {made("recipe", 5), invalid},
        {made("recipe", QJsonObject{{u"count"_s, u"many"_s}}), invalid}};
    int number = 0;
    for (const auto &[change, message] : cases) {
        const QString name = u"%1.png"_s.arg(++number);
        const QString file = picture(name);
        write(sidecar(file), change(documentOf(file)));
        EXPECT_EQ(importRefusal(file), message.contains(u"%1"_s) ? message.arg(name).toStdString() : message.toStdString());
    }
    const QString file = picture(u"pipe.png"_s);
    ASSERT_EQ(mkfifo(sidecar(file).toUtf8().constData(), 0600), 0);
    EXPECT_NE(importRefusal(file), "");
    const QString large = picture(u"large.png"_s);
    writeBytes(sidecar(large), QByteArray((32 << 20) + 1, ' '));
    EXPECT_EQ(importRefusal(large), "The provenance file is too large to import safely.");
    EXPECT_TRUE(store.tables().assets.rows().isEmpty());

    // What is only odd is left out.
    const QString odd = picture(u"odd.png"_s);
    write(sidecar(odd), made("estimatedCostUSD", 1e308)(with("rating", 7)(with("status", u"lost"_s)(documentOf(odd)))));
    EXPECT_EQ(importRefusal(odd), "");
    EXPECT_TRUE(!asset(itemID).rating && asset(itemID).statusRaw == u"draft");
    EXPECT_FALSE(store.tables().generationIndex.first(itemID)->estimatedCost);
}

TEST_F(PortableHistoryTest, IsFoundInTheManifestOfAPack)
{
    const QString first = picture(u"01-a.png"_s), second = picture(u"02-b.png"_s), bare = picture(u"03-c.png"_s);
    const auto entry = [](const QString &file, QJsonObject document) {
        document.insert(u"file"_s, QFileInfo(file).fileName());
        return document;
    };
    const QString manifest = folder.filePath(u"from/manifest.json"_s);
    write(manifest,
        QJsonObject{
            {u"items"_s, QJsonArray{entry(first, documentOf(first)), entry(second, {}), entry(second, {}), entry(bare, {})}}});
    EXPECT_EQ(importAll({first, second, bare}), "02-b.png: The delivery manifest contains conflicting entries for 02-b.png.");
    EXPECT_TRUE(store.tables().assets.record(itemID));
    EXPECT_EQ(store.tables().assets.rows().size(), 2);

    writeBytes(manifest, "[]");
    EXPECT_EQ(importRefusal(second), "Invalid provenance document: manifest.json.");
    write(manifest, QJsonObject{{u"items"_s, QJsonArray{5}}});
    EXPECT_EQ(importRefusal(second), "");
}

TEST_F(PortableHistoryTest, BringsItsCostBackOnce)
{
    const Date told = Date::from(QDateTime::fromString(u"2026-03-01T14:05:09Z"_s, Qt::ISODate));
    for (const double more : {0.7, -0.0001}) { // the document tells the second that is nearest to the millisecond
        const QString file = picture(u"%1.png"_s.arg(more));
        QJsonObject document = documentOf(file);
        const QUuid id = QUuid::createUuid();
        document.insert(u"assetID"_s, uuidText(id));
        write(sidecar(file), document);
        ExtraCharge charge{
            .date = told + more, .detail = u"a harbour"_s, .model = u"painter"_s, .provider = u"fal.ai"_s, .usd = 0.25};
        ExtraCharge other = charge;
        other.id = QUuid::createUuid();
        other.usd = 0.5;
        store.extraCharges().add({other, charge});
        EXPECT_EQ(importAll({file}), "");
        EXPECT_EQ(store.tables().generationIndex.first(id)->id, charge.id);
    }
}

TEST_F(PortableHistoryTest, OfACopyTellsThatItCostNothing)
{
    const QUuid paid = addAsset();
    const GenerationRequest request{.prompt = u"A fox"_s};
    GenerationJob job(std::nullopt, request);
    job.status = JobStatus::completed;
    Generation made(paid, *insert(job), request, nullptr, 5, 7);
    made.recordCost({.perImageUSD = 0.25});
    insert(made);
    ItemCopies copies(store);
    const QUuid copy = waited(copies.copyItems({paid}, std::nullopt)).first();
    const QString file = picture(u"in another format.png"_s);
    write(sidecar(file), provenanceDocument(store, asset(copy)));

    MonthSpend spend(store);
    for (const QUuid &also : {copy, paid}) {
        store.library()->edit([&](Edit &edit) {
            for (const QUuid &id : {copy, also})
                edit.set(&asset(id), &Asset::deletedAt, std::optional(Date::now()));
        });
        waited(Trash(store).emptyTrash());
        EXPECT_EQ(importAll({file}), "");
        EXPECT_TRUE(store.tables().assets.record(copy));
        EXPECT_EQ(spend.usd(), 0.25);
    }
}
