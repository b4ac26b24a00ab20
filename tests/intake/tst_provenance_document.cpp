#include "intake/provenance_document.h"
#include "store/projects.h"
#include "store/store_test.h"

#include <QTimeZone>

#include <limits>

namespace {

class ProvenanceDocumentTest : public StoreTest {
protected:
    QJsonObject documentOf(const QUuid &id) { return provenanceDocument(store, asset(id)); }
};

const Date noon = Date::from(QDateTime(QDate(2025, 3, 7), QTime(12, 0, 5, 900), QTimeZone::utc()));

} // namespace

TEST_F(ProvenanceDocumentTest, TellsAllThatIsKnownOfAnItem)
{
    const QUuid parent = addAsset(u"Inbox/generated/parent.png"_s);
    const QUuid child = addAsset(u"Inbox/generated/child.png"_s);
    Asset fox(Projects(store).createProject(u"Rome"_s), MediaType::image, u"Inbox/generated/A fox.png"_s, u"x.png"_s,
        {.width = 640, .height = 480});
    fox.createdAt = noon;
    fox.rating = 0;
    fox.notes = u"Mine"_s;
    fox.favorite = true;
    fox.statusRaw = u"final"_s;
    fox.duration = std::numeric_limits<double>::infinity(); // no JSON can hold it
    insert(fox);

    GenerationRequest request;
    request.prompt = u"@fox"_s;
    request.referenceIDs = {parent};
    request.referenceBindings = {{{parent, u"A fox!"_s, u"Character"_s, {}, {}}}};
    request.creditRequestID = QUuid::createUuid();
    request.comparisonID = QUuid::createUuid();
    request.comparisonOrder = 3;
    Generation made(fox.id, *insert(GenerationJob(std::nullopt, request)), request, nullptr, 5, 1LL << 60);
    made.createdAt = noon;
    made.estimatedCost = 0.25;
    made.negativePrompt = u"Blur"_s;
    insert(made);
    insert(AssetRelationship(fox.id, child, RelationshipType::editedFrom));
    insert(AssetRelationship(parent, fox.id, RelationshipType::referenceFor));
    store.analyses().keep(SavedAnalysis{{5}, {.verdict = u"A fine fox"_s}}, fox.id);

    const QJsonObject document = documentOf(fox.id);
    const QString parentID = uuidText(parent), foxID = uuidText(fox.id);
    const QJsonValue generation{QJsonObject{{u"provider"_s, made.provider}, {u"model"_s, made.model}, {u"prompt"_s, u"@fox"_s},
        {u"createdAt"_s, u"2025-03-07T12:00:05Z"_s}, {u"parameters"_s, parseJson(made.parametersJSON.unsaved()->toUtf8())},
        {u"seed"_s, 1LL << 60}, {u"estimatedCostUSD"_s, 0.25}, {u"negativePrompt"_s, u"Blur"_s},
        {u"recipe"_s, toJson(request.recipe())}}};
    const QJsonArray links{
        QJsonObject{{u"parentAssetID"_s, parentID}, {u"childAssetID"_s, foxID}, {u"type"_s, u"referenceFor"_s}},
        QJsonObject{{u"parentAssetID"_s, foxID}, {u"childAssetID"_s, uuidText(child)}, {u"type"_s, u"editedFrom"_s}}};
    const QJsonObject expected{{u"schemaVersion"_s, 2}, {u"assetID"_s, foxID}, {u"filename"_s, u"A fox.png"_s},
        {u"mediaType"_s, u"image"_s}, {u"createdAt"_s, u"2025-03-07T12:00:05Z"_s}, {u"width"_s, 640}, {u"height"_s, 480},
        {u"favorite"_s, true}, {u"status"_s, u"final"_s}, {u"project"_s, u"Rome"_s}, {u"rating"_s, 0}, {u"notes"_s, u"Mine"_s},
        {u"generation"_s, generation},
        {u"references"_s,
            QJsonArray{QJsonObject{{u"assetID"_s, parentID}, {u"handle"_s, u"Afox"_s}, {u"role"_s, u"Character"_s}}}},
        {u"relationships"_s, links}, {u"analysis"_s, toJson(SavedAnalysis{{5}, {.verdict = u"A fine fox"_s}})}};
    EXPECT_EQ(jsonText(document, JsonStyle::Pretty).toStdString(), jsonText(expected, JsonStyle::Pretty).toStdString());
    const QJsonObject recipe = document[u"generation"_s][u"recipe"_s].toObject();
    for (const char *own : {"creditRequestID", "comparisonID", "comparisonOrder"})
        EXPECT_FALSE(recipe.contains(QLatin1String(own))) << own;
}

TEST_F(ProvenanceDocumentTest, LeavesOutWhatIsUnknown)
{
    const QUuid id = addAsset();
    const QJsonObject bare = documentOf(id);
    for (const char *missing : {"project", "rating", "notes", "duration", "generation", "references", "analysis"})
        EXPECT_FALSE(bare.contains(QLatin1String(missing))) << missing;
    EXPECT_EQ(bare[u"relationships"_s], QJsonArray());

    // It came from elsewhere, so it can't be made again. What other programs left as its settings may be any text.
    for (const QString &settings : {u"Steps: 20"_s, u"7"_s}) {
        Generation imported(id, ImportedProvenance{.tool = u"Paint"_s, .prompt = u"A fox"_s}, noon);
        imported.parametersJSON = settings;
        const Generation *generation = insert(imported);
        const QJsonObject document = documentOf(id);
        EXPECT_EQ(document[u"references"_s], QJsonArray());
        EXPECT_EQ(document[u"generation"_s][u"prompt"_s], u"A fox"_s);
        EXPECT_EQ(document[u"generation"_s][u"parameters"_s], settings);
        EXPECT_FALSE(document[u"generation"_s].toObject().contains(u"recipe"_s));
        store.library()->edit([&](Edit &edit) { edit.remove(generation); });
    }
}
