/*
 * Sends generated pictures out through MediaExporter and back through MediaImport into another
 * workspace, and checks that what is told of them stays the same. An item keeps its ID on the way,
 * so the same QUuid is looked up before and after. What is told of an item is its provenance
 * document as text, taken while the first workspace is still open and compared after each import.
 * The second test does the same trip with a very large manifest and looks just for the items
 * themselves.
 */
#include "intake/media_import.h"
#include "intake/provenance_document.h"
#include "model/generation_cost.h"
#include "reports/media_exporter.h"
#include "store/projects.h"
#include "store/store_test.h"
#include "support/media_files.h"

namespace {

class RoundTrip : public StoreTest {
protected:
    // Makes the file before its record and gives both the same size. The creation date lies a day
    // back, so it differs from the time of an import made during the test.
    QUuid addPicture(const QString &name, const PictureLook &look)
    {
        const QString file = u"Inbox/generated/"_s + name;
        makePicture(path(file), look);
        Asset asset(std::nullopt, MediaType::image, file, name, {.width = look.size.width(), .height = look.size.height()});
        asset.createdAt = Date::now() + -86'400;
        insert(asset);
        return asset.id;
    }

    void import(const QString &exported, const QString &workspace)
    {
        // From here on the store shows the other workspace, so lookups made after this call see
        // what was imported and not the originals.
        open(workspace);
        MediaImport import(store);
        import.importFiles({exported}, std::nullopt);
        // The import goes on after importFiles returns, so this waits until the store is idle. A
        // failed ASSERT leaves just this helper; the calling test goes on to its own checks.
        ASSERT_TRUE(soon([&] { return !store.importing(); }));
    }

    // All that is told of an item, but for what its file is called here.
    std::string toldOf(const QUuid &id)
    {
        const Asset *asset = store.tables().assets.record(id);
        // An unknown ID gives an empty document, so a lost item shows up as a difference in the
        // text and not as a crash.
        QJsonObject document = asset ? provenanceDocument(store, *asset) : QJsonObject();
        document.remove(u"filename"_s);
        return jsonText(document, JsonStyle::Pretty).toStdString();
    }
};

} // namespace

TEST_F(RoundTrip, ExportedItemsAreTheSameInAnotherWorkspace)
{
    const QUuid sketch = addPicture(u"Sketch.png"_s, {}), fox = addPicture(u"Fox.png"_s, {.size = {96, 64}});
    GenerationRequest request;
    request.prompt = u"@sketch in the snow"_s;
    request.referenceIDs = {sketch};
    request.referenceBindings = {{{sketch, u"Sketch"_s, u"Edit source"_s, {}, {}}}};
    request.options = {{u"steps"_s, u"20"_s}};
    GenerationJob job(std::nullopt, request);
    job.status = JobStatus::completed;
    // The job is inserted first, because the generation is built from the row that insert returns.
    Generation made(fox, *insert(job), request, nullptr, 5, 1LL << 60);
    made.recordCost({.perImageUSD = 0.25});
    made.negativePrompt = u"Blur"_s;
    // Inserting the generation here yields the ID that its reference needs.
    insert(ReferenceAsset(insert(made)->id, sketch, 0));
    insert(AssetRelationship(sketch, fox, RelationshipType::editedFrom));
    store.library()->edit([&](Edit &edit) {
        edit.set(&asset(fox), &Asset::rating, 4);
        edit.set(&asset(fox), &Asset::notes, u"For the cover"_s);
        edit.set(&asset(fox), &Asset::favorite, true);
        edit.set(&asset(fox), &Asset::statusRaw, u"approved"_s);
    });
    store.analyses().keep(SavedAnalysis{{5}, {.verdict = u"A fine fox"_s}}, fox);
    // Has to be taken now: the first import opens another workspace in this same store.
    const std::string foxBefore = toldOf(fox), sketchBefore = toldOf(sketch);

    // The JPEG form turns PNG files into another format, yet the comparison holds for it too, as
    // toldOf leaves the file name out.
    const std::vector<ExportOptions> forms{{.includeProvenance = true}, {.includeProvenance = true, .packName = u"Review"_s},
        {.format = ExportFormat::jpeg, .includeProvenance = true}};
    MediaExporter exporter(store);
    QStringList folders;
    // All three exports come before the first import. Otherwise the later ones would take the
    // imported copies for their source.
    for (const ExportOptions &form : forms)
        folders.append(waited(exporter.exportItems({fox, sketch}, folder.path(), form)));
    for (const QString &exported : folders) {
        import(exported, u"Another "_s + QString::number(folders.indexOf(exported)));
        // Each import goes to a workspace of its own, "Another 0" to "Another 2", so exactly the
        // fox and the sketch may be there. A third row would be a duplicate.
        EXPECT_EQ(store.tables().assets.rows().size(), 2);
        EXPECT_EQ(toldOf(fox), foxBefore);
        EXPECT_EQ(toldOf(sketch), sketchBefore);
        const Generation *again = store.tables().generationIndex.first(fox);
        ASSERT_TRUE(again);
        const Rows<ReferenceAsset> references = store.tables().generationReferences.of(again->id);
        ASSERT_EQ(references.size(), 1);
        EXPECT_EQ(references[0]->assetID, sketch);
    }
}

TEST_F(RoundTrip, AManifestOfAnySizeIsNoObstacle)
{
    QList<QUuid> ids;
    for (int width = 64; width < 70; ++width) {
        ids.append(addPicture(u"%1.png"_s.arg(width), {.size = {width, 48}}));
        // 1 << 20 is 1,048,576 characters, so about 6 MiB of JSON for one item and 36 MiB for the
        // six pictures of 64 to 69 pixels in width.
        const QString notes(1 << 20, QChar(1)); // JSON takes six bytes for each
        store.library()->edit([&](Edit &edit) { edit.set(&asset(ids.last()), &Asset::notes, notes); });
    }
    MediaExporter exporter(store);
    import(waited(exporter.exportItems(ids, folder.path(), {.includeProvenance = true, .packName = u"Large"_s})), u"Another"_s);
    for (const QUuid &id : ids)
        EXPECT_TRUE(store.tables().assets.record(id));
}
