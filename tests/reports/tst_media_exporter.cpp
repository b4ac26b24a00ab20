/*
 * Runs real exports from a library to a folder and checks what arrives: names, contents,
 * provenance and the manifest of a pack. The other half is about exports that end early, by
 * refusal, cancellation, a missing file, a destroyed exporter or a failing disk. After these the
 * destination must not hold anything that looks like a finished export, and the store must be free
 * for the next one.
 */
#include "intake/provenance_document.h"
#include "reports/media_exporter.h"
#include "store/curation.h"
#include "store/projects.h"
#include "store/store_test.h"
#include "support/faults.h"
#include "support/media_files.h"

#include <QImage>
#include <QRegularExpression>

namespace {

class MediaExporterTest : public StoreTest {
protected:
    // Replaces the file of the asset with a real picture of 640 by 480. What addAsset() writes is
    // plain text, which can be copied but not converted.
    QUuid addPicture()
    {
        const QUuid id = addAsset(u"Inbox/generated/hole.png"_s);
        makePicture(path(asset(id).localFilePath), {.size = {640, 480}, .seeThrough = true});
        return id;
    }
    Folder exported(const QList<QUuid> &ids, const ExportOptions &options = {})
    {
        return Folder(waited(exporter.exportItems(ids, disk.path(), options)));
    }
    // Expects an empty disk, so it can't be used after an export that succeeded in the same test.
    std::string refusalOf(const QList<QUuid> &ids, const ExportOptions &options = {})
    {
        const std::string message = failureOf(exporter.exportItems(ids, disk.path(), options)).toStdString();
        EXPECT_FALSE(store.exporting());
        EXPECT_TRUE(disk.names({}).isEmpty());
        return message;
    }

    const Folder disk{folder.filePath(u"Disk"_s), true};
    MediaExporter exporter{store};
};

QStringList sorted(QStringList names)
{
    names.sort();
    return names;
}

QJsonObject jsonIn(const Folder &folder, const QString &name)
{
    return parseJson(folder.read(name)).toObject();
}

} // namespace

TEST_F(MediaExporterTest, CopiesItemsWithWhatIsKnownOfThem)
{
    const QUuid fox = addAsset(u"Inbox/generated/Fox.png"_s), owl = addAsset(u"Inbox/imported/fox.png"_s);
    Curation(store).trash({owl}); // it can be exported all the same
    const Folder plain = exported({fox, owl});
    EXPECT_TRUE(
        QRegularExpression(uR"(/Pelora Export \d{4}-\d\d-\d\d \d\d-\d\d-\d\d [0-9A-F]{8}$)"_s).match(plain.path()).hasMatch());
    EXPECT_EQ(sorted(plain.names({})), (QStringList{u"Fox.png"_s, u"fox-2.png"_s}));
    // A test file holds its own first path as text, so the content tells which of the two was
    // copied under this name.
    EXPECT_EQ(plain.read(u"fox-2.png"_s), "Inbox/imported/fox.png");
    EXPECT_FALSE(store.exporting());

    const Folder told = exported({fox, owl}, {.includeProvenance = true});
    EXPECT_EQ(told.names({}).size(), 4);
    QJsonObject document = provenanceDocument(store, asset(owl));
    document.insert(u"checksum"_s, sha256(told.absolute(u"fox-2.png"_s)));
    EXPECT_EQ(jsonIn(told, u"fox-2.png.pelora.json"_s), document);
}

TEST_F(MediaExporterTest, PacksAreNumberedAndListed)
{
    // The numbers follow the order of the ids passed in, not that in which the items were added:
    // b.png comes first.
    const QUuid picture = addPicture(), other = addAsset(u"Inbox/generated/b.png"_s);
    const Folder plain = exported({other, picture}, {.packName = u"Review"_s});
    EXPECT_EQ(plain.path(), disk.path() + u"/Review"_s);
    EXPECT_EQ(sorted(plain.names({})), (QStringList{u"01-b.png"_s, u"02-hole.png"_s, u"manifest.json"_s}));
    const QJsonObject manifest = jsonIn(plain, u"manifest.json"_s);
    EXPECT_EQ(manifest.keys(), (QStringList{u"createdAt"_s, u"items"_s, u"pack"_s}));
    EXPECT_EQ(manifest[u"pack"_s], u"Review"_s);
    EXPECT_TRUE(QDateTime::fromString(manifest[u"createdAt"_s].toString(), u"yyyy-MM-ddTHH:mm:ssZ").isValid());
    EXPECT_EQ(
        manifest[u"items"_s], (QJsonArray{QJsonObject{{u"file"_s, u"01-b.png"_s}}, QJsonObject{{u"file"_s, u"02-hole.png"_s}}}));

    // The longest edge shrinks from 640 to 64, a tenth, so 480 becomes 48. Review is taken by the
    // pack above, hence "Review 2".
    const Folder told = exported(
        {picture}, {.format = ExportFormat::jpeg, .longestEdge = 64, .includeProvenance = true, .packName = u"Review"_s});
    EXPECT_EQ(told.path(), disk.path() + u"/Review 2"_s);
    const QString file = told.absolute(u"01-hole.jpg"_s);
    EXPECT_EQ(QImage(file).size(), QSize(64, 48));
    QJsonObject document = provenanceDocument(store, asset(picture));
    document.insert(u"file"_s, u"01-hole.jpg"_s);
    document.insert(u"checksum"_s, sha256(file)); // of the JPEG, so that it is known again
    EXPECT_EQ(jsonIn(told, u"manifest.json"_s).value(u"items"_s), QJsonArray{document});
    // The picture and the manifest. In a pack the provenance goes into the manifest and not into a
    // file beside each item.
    EXPECT_EQ(told.names({}).size(), 2);
}

TEST_F(MediaExporterTest, LeavesNothingWhenItFails)
{
    QList<QUuid> ids = addAssets(50);
    EXPECT_EQ(refusalOf({}), "Select media to export.");
    {
        // failureOf() and not refusalOf(), since the store is rightly exporting as long as this is
        // held.
        const auto running = store.begin(LibraryStore::Work::Export);
        EXPECT_EQ(failureOf(exporter.exportItems(ids, disk.path(), {})), u"Wait for the current import or export to finish."_s);
    }
    EXPECT_NE(failureOf(exporter.exportItems(ids, folder.filePath(u"missing"_s), {})), QString());
    const std::string refusal = "This image cannot be converted. Export Original to preserve animated or unsupported media.";
    EXPECT_EQ(refusalOf({ids[0]}, {.format = ExportFormat::png}), refusal);
    // With several items the message names the one at fault. The first converts well, so this also
    // shows that its result is taken away again.
    EXPECT_EQ(refusalOf({addPicture(), ids[0]}, {.format = ExportFormat::png}), "0.png: " + refusal);

    auto running = exporter.exportItems(ids, disk.path(), {.includeProvenance = true, .packName = u"Review"_s});
    EXPECT_TRUE(store.exporting());
    QObject::connect(&exporter, &MediaExporter::completedChanged, &exporter, &MediaExporter::cancel);
    EXPECT_THROW(waited(std::move(running)), Cancelled);
    EXPECT_TRUE(disk.names({}).isEmpty());
    // Otherwise the exports below would be cancelled too, at their first finished file.
    exporter.disconnect();

    QFile::remove(path(asset(ids[40]).localFilePath));
    EXPECT_EQ(refusalOf(ids), "“40.png” is missing.");
    ids.removeAt(40);
    EXPECT_EQ(exported(ids).names({}).size(), 49);
}

TEST_F(MediaExporterTest, FollowsItemsThatMoveMeanwhile)
{
    const QList<QUuid> ids = addAssets(60);
    Projects projects(store);
    const QUuid project = projects.createProject(u"Rome"_s);
    auto running = exporter.exportItems(ids, disk.path(), {});
    projects.moveItems(ids, project);
    const Folder made(waited(std::move(running)));
    // Moving changes where a file lies but not its text, so each copy must still hold the path it
    // was first written to.
    for (int i = 0; i < 60; ++i)
        EXPECT_EQ(made.read(u"%1.png"_s.arg(i)), "Inbox/generated/" + QByteArray::number(i) + ".png");
    waited(store.library()->filesAtRest());
}

TEST_F(MediaExporterTest, QuittingEndsIt)
{
    const QList<QUuid> ids = addAssets(60);
    // An optional, so that the exporter can be destroyed while its task is still held here.
    std::optional<MediaExporter> quitting(std::in_place, store);
    auto running = quitting->exportItems(ids, disk.path(), {});
    // At least one file has to be finished, or there would be nothing to clean up.
    ASSERT_TRUE(soon([&] { return quitting->completed() > 0; }));
    quitting.reset();
    EXPECT_THROW(waited(std::move(running)), Lifetime::Gone);
    EXPECT_TRUE(disk.names({}).isEmpty());
    EXPECT_FALSE(store.exporting());
}

namespace {

// In a process of its own, whose disk may do what it wants.
class FaultyDisk : public testing::Test {
protected:
    // Exports 20 files, the last of them too large for a small disk, and returns the failure.
    std::string exportTo(
        const QString &disk, const std::function<void()> &afterTheFirst = [] {}) const
    {
        LibraryStore store;
        waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
        QList<QUuid> ids;
        store.library()->edit([&](Edit &edit) {
            for (int i = 0; i < 20; ++i) {
                const Asset asset(std::nullopt, MediaType::image, u"Inbox/generated/%1.png"_s.arg(i), {}, {});
                // Nineteen files of 100,000 bytes come to 1.9 MB and fit on a disk of 10 MiB. The
                // last one has 12 MiB and can't, so the failure comes when there is something to
                // remove.
                store.library()->workspace().write(asset.localFilePath, QByteArray(i == 19 ? 12 << 20 : 100'000, 'x'));
                ids.append(edit.insert(asset)->id);
            }
        });
        MediaExporter exporter(store);
        // Calls back once, when the first file is done and the others are still to come.
        QObject::connect(&exporter, &MediaExporter::completedChanged, [&] {
            if (exporter.completed() == 1)
                afterTheFirst();
        });
        const std::string failure = failureOf(exporter.exportItems(ids, disk, {.packName = u"Review"_s})).toStdString();
        EXPECT_FALSE(store.exporting());
        return failure;
    }

    const WorkspaceFolder folder;
    const QString disk = Folder(folder.filePath(u"Disk"_s), true).path();
};

} // namespace

TEST_F(FaultyDisk, AFullOneIsLeftAsItWas)
{
    ChildProcess child([&] {
        limitDisk(disk, 10 << 20);
        EXPECT_NE(exportTo(disk), "");
        EXPECT_TRUE(Folder(disk).names({}).isEmpty());
    });
    EXPECT_TRUE(child.succeeded());
}

TEST_F(FaultyDisk, AnUnpluggedOneNeverHoldsWhatLooksWhole)
{
    if (!UnpluggableDisk::isAllowed())
        GTEST_SKIP() << "no disk can be had here";
    ChildProcess child([&] {
        UnpluggableDisk stick(folder.filePath(u"contents"_s), disk);
        // The disk goes away in the middle of the export, so the exporter can't tidy up on it any
        // more.
        EXPECT_NE(exportTo(disk, [&] { stick.unplug(); }), "");
        stick.plugIn();
        // Less is asked than of a full disk: remains may lie there, but not under the name of a
        // finished pack.
        EXPECT_FALSE(Folder(disk).exists(u"Review"_s));
    });
    EXPECT_TRUE(child.succeeded());
}
