#include "intake/transfer_gathering.h"
#include "store/store_test.h"

namespace {

class TransferGathering : public StoreTest {
protected:
    QUuid add(const char *name) { return addAsset(u"Inbox/generated/%1.png"_s.arg(QLatin1String(name))); }
    void link(const QUuid &parent, const QUuid &child) { insert(AssetRelationship(parent, child, RelationshipType::editedFrom)); }
    // Makes an item's generation, which names these references in its parameters.
    QUuid generate(const QUuid &assetID, const QList<QUuid> &bound = {})
    {
        QList<ReferenceBinding> bindings;
        for (const QUuid &id : bound)
            bindings.append({.assetID = id, .label = u"Fox"_s});
        Generation generation(assetID, ImportedProvenance{.tool = u"Paint"_s, .prompt = u"A fox"_s}, Date::now());
        generation.parametersJSON = QString::fromUtf8(encodeJson(QJsonObject{{u"references"_s, toJson(bindings)}}));
        return insert(generation)->id;
    }
    void remove(const QUuid &assetID)
    {
        store.library()->edit([&](Edit &edit) { edit.remove(&asset(assetID)); });
    }
    Transfer gather(const QList<QUuid> &ids)
    {
        return waited(gatherTransfer(store.library(), ids, store.analyses().entries, {}));
    }
    std::string names(const Transfer &transfer) const
    {
        QStringList names;
        for (const Transfer::Item &item : transfer.items)
            names.append(item.asset.filename().section(u'.', 0, 0));
        names.sort();
        return names.join(u' ').toStdString();
    }
};

} // namespace

TEST_F(TransferGathering, FollowsParentsAndReferencesWhereverTheyLead)
{
    const QUuid child = add("child"), parent = add("parent"), row = add("row"), bound = add("bound"), old = add("old");
    const QUuid gone = add("gone"), beyond = add("beyond");
    add("stranger");
    link(child, add("grandchild"));
    link(parent, child);
    insert(ReferenceAsset(generate(parent, {bound, gone, QUuid::createUuid()}), row, 0));
    insert(ReferenceAsset(generate(parent), gone, 0));
    link(old, row);
    link(old, bound);
    link(child, old); // a circle
    link(gone, child);
    link(beyond, gone);
    remove(gone);
    store.library()->edit([&](Edit &edit) { edit.set(&asset(old), &Asset::deletedAt, std::optional(Date::now())); });

    const Transfer transfer = gather({child, child, QUuid::createUuid()});
    EXPECT_EQ(names(transfer), "bound child old parent row");
    QStringList links;
    for (const AssetRelationship &link : transfer.links) {
        const Asset *from = store.tables().assets.record(link.parentAssetID);
        links.append((from ? from->filename() : u"gone"_s) + u'>' + asset(link.childAssetID).filename());
    }
    EXPECT_EQ(links.join(u' ').remove(u".png"_s).toStdString(), "parent>child old>row old>bound child>old gone>child");
    EXPECT_EQ(transfer.workspace.path(), store.library()->workspace().path());
    EXPECT_TRUE(gather({}).items.isEmpty());
}

TEST_F(TransferGathering, TakesAllThatIsKnownOfAnItem)
{
    const QUuid reference = add("reference"), made = add("made");
    GenerationRequest request;
    request.prompt = u"A fox"_s;
    request.comparisonID = QUuid::createUuid();
    request.creditRequestID = QUuid::createUuid();
    Generation generation(made, *insert(GenerationJob(std::nullopt, request)), request, nullptr, 5, 7);
    generation.recipeData = std::optional<QByteArray>(); // its job still knows it
    const QString parameters = *generation.parametersJSON.unsaved();
    insert(generation);
    const ReferenceAsset sent = *insert(ReferenceAsset(generation.id, reference, 3));
    const SavedAnalysis review{{5}, {.verdict = u"A fine fox"_s}};
    store.analyses().keep(review, made);
    store.library()->edit([&](Edit &edit) { edit.set(&asset(made), &Asset::createdAt, Date::now() + 60); });

    const Transfer transfer = gather({made});
    ASSERT_EQ(names(transfer), "made reference");
    const Transfer::Item &item = transfer.items.first(); // the newest
    EXPECT_EQ(toJson(item.asset), toJson(asset(made)));
    EXPECT_EQ(item.review, review);
    ASSERT_EQ(item.generations.size(), 1);
    EXPECT_EQ(item.generations[0].id, generation.id);
    EXPECT_EQ(*item.generations[0].parametersJSON.unsaved(), parameters);
    const auto recipe = decodeJsonIfValid<GenerationRequest>(item.generations[0].recipeData.unsaved()->value());
    EXPECT_EQ(recipe, request.recipe());
    ASSERT_EQ(item.references.size(), 1);
    EXPECT_EQ(toJson(item.references[0]), toJson(sent));
    EXPECT_FALSE(transfer.items.last().review);
}

TEST_F(TransferGathering, LetsRowsComeAndGoMeanwhile)
{
    QList<QUuid> ids;
    store.library()->edit([&](Edit &edit) {
        for (int i = 0; i < 3000; ++i) {
            const Asset asset(std::nullopt, MediaType::image, u"Inbox/%1.png"_s.arg(i), {}, {});
            ids.append(edit.insert(asset)->id);
            edit.insert(Generation(asset.id, ImportedProvenance{.tool = u"Paint"_s, .prompt = u"A fox"_s}, Date::now()));
            if (i > 0)
                edit.insert(AssetRelationship(ids[i - 1], asset.id, RelationshipType::editedFrom));
        }
    });
    QCoro::Task<Transfer> gathering = gatherTransfer(store.library(), {ids.last()}, {}, {});
    ASSERT_FALSE(gathering.isReady()); // it has begun with the last of a long line
    store.library()->edit([&](Edit &edit) {
        edit.remove(&asset(ids[1]));
        edit.remove(store.tables().generationIndex.first(ids[0]));
        edit.insert(AssetRelationship(addAsset(), ids[0], RelationshipType::editedFrom));
    });
    const Transfer transfer = waited(std::move(gathering));
    EXPECT_EQ(transfer.items.size(), 2998); // it ends where the line is broken
}
