/*
 * Runs the thumbnail upkeep against a real workspace and checks what it draws, leaves alone and
 * remembers. The fixture first puts a file on disk and then a record that names it. It then keeps
 * one upkeep alive until that reports its end, and gathers the ids of items whose records change
 * meanwhile. The tests compare those ids with the records and the files. Runs in one test share
 * the store and the workspace, so what an earlier run drew, failed at or marked decides what a
 * later one does.
 */
#include "store/lookups.h"
#include "store/store_test.h"
#include "store/thumbnail_upkeep.h"
#include "support/media_files.h"

#include <QSignalSpy>

#include <filesystem>

namespace {

// While this file is there, see-through pictures count as already laid on squares. Tests remove it
// to have them looked at again.
const QString marker = u".pelora/thumbnails-squares"_s;

class ThumbnailUpkeepTest : public StoreTest {
protected:
    const Folder &workspace() const { return store.library()->workspace(); }

    // An item whose file has been made there already, or not.
    QUuid add(MediaType type, const QString &file, const std::optional<QString> &thumbnail = std::nullopt,
        const std::optional<QUuid> &project = std::nullopt)
    {
        Asset asset(project, type, file, file, {});
        asset.thumbnailFilePath = thumbnail;
        insert(asset);
        return asset.id;
    }
    QUuid addPicture(const char *name, const PictureLook &look = {}, const std::optional<QString> &thumbnail = std::nullopt)
    {
        const QString file = u"Inbox/generated/"_s + QString::fromLatin1(name);
        makePicture(path(file), look);
        return add(MediaType::image, file, thumbnail);
    }

    // The items that get a thumbnail, in that order, until all is done.
    QList<QUuid> drawn()
    {
        // The listener is connected before the upkeep is made, so that its first change can't be
        // missed. An item whose record changes twice would be listed twice.
        QList<QUuid> ids;
        QObject context;
        QObject::connect(&store, &LibraryStore::changed, &context, [&](const Changes &changes) {
            for (const Asset *asset : changes.changed<Asset>()) {
                if (asset->thumbnailFilePath)
                    ids.append(asset->id);
            }
        });
        ThumbnailUpkeep upkeep(store);
        // Waiting runs the event loop, in which the upkeep does its work. After 30 seconds without
        // an end the test fails, but the ids gathered so far are still returned.
        EXPECT_TRUE(QSignalSpy(&upkeep, &ThumbnailUpkeep::ended).wait(30'000));
        return ids;
    }

    QString thumbnailOf(const QUuid &id) const { return asset(id).thumbnailFilePath.value_or(u"none"_s); }
};

} // namespace

TEST_F(ThumbnailUpkeepTest, DrawsWhatIsMissingTheNewestFirst)
{
    // The project's name and folder differ on purpose: thumbnails have to go by the folder,
    // Rome-1.
    const Project *project = insert(Project(u"Rome"_s, u"Rome-1"_s));
    workspace().makeFolder(u"Rome-1/generated"_s);
    const QUuid picture = addPicture("a.png");
    const QUuid lost = addPicture("lost.png");
    // This record names a thumbnail that was never written, so the item has to count as missing
    // one although its path is set.
    store.library()->edit(
        [&](Edit &edit) { edit.set(&asset(lost), &Asset::thumbnailFilePath, std::optional(thumbnailPath(u"Inbox"_s, lost))); });
    makeClip(path(u"Inbox/generated/b.mp4"_s));
    const QUuid clip = add(MediaType::video, u"Inbox/generated/b.mp4"_s);
    makeSound(path(u"Rome-1/generated/c.wav"_s));
    const QUuid sound = add(MediaType::audio, u"Rome-1/generated/c.wav"_s, std::nullopt, project->id);
    writeFile(u"Inbox/generated/damaged.png"_s);
    const QUuid damaged = add(MediaType::image, u"Inbox/generated/damaged.png"_s);
    add(MediaType::image, u"Inbox/generated/gone.png"_s);
    const QUuid trashed = addPicture("trashed.png");
    // Items in the Trash get no thumbnail, even when their file could be drawn.
    store.library()->edit([&](Edit &edit) { edit.set(&asset(trashed), &Asset::deletedAt, std::optional(Date::now())); });

    // This is the order of adding in reverse. The damaged, the absent and the trashed item are
    // left out.
    EXPECT_EQ(drawn(), QList<QUuid>({sound, clip, lost, picture}));
    for (const QUuid &id : {picture, lost, clip})
        EXPECT_EQ(thumbnailOf(id), thumbnailPath(u"Inbox"_s, id));
    EXPECT_EQ(thumbnailOf(sound), thumbnailPath(u"Rome-1"_s, sound));
    // A path in the record proves little, so the picture itself is read back and its four quarters
    // are compared.
    EXPECT_EQ(quartersOf(QImage(path(thumbnailOf(lost)))), "rgbw");
    EXPECT_EQ(thumbnailOf(damaged), u"none"_s);
    // Work in the background must not show up among the steps that the user can undo.
    EXPECT_TRUE(undoSteps().isEmpty());
    EXPECT_TRUE(drawn().isEmpty());
}

TEST_F(ThumbnailUpkeepTest, TriesWhatFailedOnlyWhenItsFileHasChanged)
{
    const QString file = u"Inbox/generated/a.png"_s;
    const QUuid id = addPicture("a.png");
    const QByteArray picture = workspace().read(file);
    const auto then = std::filesystem::last_write_time(path(file).toStdString());
    // Writing sets the file's time to now, so the time has to be put back afterwards. With a delay
    // of zero, a file of the same size can't be told from the former one by size and time.
    const auto write = [&](const QByteArray &contents, std::chrono::seconds later) {
        writeFile(file, contents);
        std::filesystem::last_write_time(path(file).toStdString(), then + later);
    };
    // As long as the picture and with its time, but nothing that can be drawn. The failure is
    // remembered for this size and time.
    write(QByteArray(picture.size(), 'x'), {});
    EXPECT_TRUE(drawn().isEmpty());
    write(picture, {}); // seems the same, so only another try would find that it can be drawn
    EXPECT_TRUE(drawn().isEmpty());
    write(picture, std::chrono::seconds(5));
    EXPECT_EQ(drawn(), QList<QUuid>({id}));

    // The original may come back in place of a damaged file that looked the same.
    const QString thumbnail = thumbnailOf(id);
    // Without its thumbnail the item needs drawing again, and the damaged file gives the upkeep a
    // new failure to remember.
    workspace().remove(thumbnail);
    write(QByteArray(picture.size(), 'x'), {});
    EXPECT_TRUE(drawn().isEmpty());
    write(picture, {});
    ThumbnailUpkeep upkeep(store);
    // The file's size and time are those of the failed try, so only this signal can bring about
    // another. The upkeep has to exist by now to hear it.
    Q_EMIT store.originalRestored(id);
    EXPECT_TRUE(soon([&] { return workspace().exists(thumbnail); }));
}

TEST_F(ThumbnailUpkeepTest, LaysSeeThroughPicturesOnSquaresOnce)
{
    const QUuid solid = addPicture("solid.png");
    const QUuid seeThrough = addPicture("through.png", {.seeThrough = true});
    drawn();
    EXPECT_EQ(workspace().read(marker), "1");
    const QByteArray good = workspace().read(thumbnailOf(seeThrough));
    // Other contents under the same names show later which thumbnails were written again.
    for (const QUuid &id : {solid, seeThrough})
        writeFile(thumbnailOf(id), "old");
    EXPECT_TRUE(drawn().isEmpty());

    // Without the marker only the see-through picture is drawn anew. The solid one keeps its old
    // bytes, since squares would change nothing in it.
    workspace().remove(marker);
    EXPECT_EQ(drawn(), QList<QUuid>({seeThrough}));
    EXPECT_EQ(workspace().read(thumbnailOf(seeThrough)), good);
    EXPECT_EQ(workspace().read(thumbnailOf(solid)), "old");
    EXPECT_TRUE(workspace().exists(marker));
}

// Their records may name anything.
TEST_F(ThumbnailUpkeepTest, WorkspacesOfStrangersLoseNoFile)
{
    // Without the marker, thumbnails that exist may be drawn again, which is when a path from a
    // record could be written over.
    workspace().remove(marker);
    const Folder outside(folder.path());
    outside.makeFolder(u"thumbnails"_s);
    outside.write(u"thesis.odt"_s, "years of work");
    // The link gives a second way out of the workspace, besides the two dots: linked/thumbnails is
    // really the folder thumbnails outside.
    std::filesystem::create_directory_symlink(folder.path().toStdString(), path(u"linked"_s).toStdString());
    writeFile(u"Inbox/generated/other.png"_s, "other");
    const Project *above = insert(Project(u"Above"_s, u".."_s));
    const Project *linked = insert(Project(u"Linked"_s, u"linked"_s));

    const PictureLook look{.seeThrough = true};
    // Both records claim a file as their thumbnail that isn't one: another picture in the
    // workspace, and a document outside it.
    const QUuid overMedia = addPicture("a.png", look, u"Inbox/generated/other.png"_s);
    const QUuid overThesis = addPicture("b.png", look, u"../thesis.odt"_s);
    for (const Project *project : {above, linked})
        add(MediaType::image, u"Inbox/generated/a.png"_s, std::nullopt, project->id);
    add(MediaType::image, u"../thesis.odt"_s);
    const QSet<QUuid> all = [](const QList<QUuid> &ids) { return QSet(ids.begin(), ids.end()); }(drawn());

    EXPECT_EQ(all, QSet<QUuid>({overMedia, overThesis}));
    // The new thumbnail goes to the item's own path, not to the one that its record named.
    EXPECT_EQ(thumbnailOf(overMedia), thumbnailPath(u"Inbox"_s, overMedia));
    EXPECT_EQ(workspace().read(u"Inbox/generated/other.png"_s), "other");
    EXPECT_EQ(outside.read(u"thesis.odt"_s), "years of work");
    EXPECT_TRUE(outside.names(u"thumbnails"_s).isEmpty());
}

TEST_F(ThumbnailUpkeepTest, DrawsNothingThatCouldNotBeKept)
{
    const QUuid id = addPicture("a.png");
    drawn();
    const QString thumbnail = thumbnailOf(id);
    // The folder is moved out and a link put in its place, so the old path still finds the
    // thumbnail but now leads outside the workspace.
    QDir().rename(path(u"Inbox/thumbnails"_s), folder.filePath(u"thumbnails"_s));
    QFile::link(folder.filePath(u"thumbnails"_s), path(u"Inbox/thumbnails"_s));
    drawn();
    EXPECT_EQ(thumbnailOf(id), thumbnail);
    EXPECT_TRUE(QFile::exists(path(thumbnail)));
}

TEST_F(ThumbnailUpkeepTest, GoesOnAfterBreaks)
{
    QList<QUuid> ids;
    for (const char *name : {"a.png", "b.png", "c.png"})
        ids.prepend(addPicture(name));
    // Counts the items that have a thumbnail, and hides the fixture's method of the same name,
    // which would run an upkeep of its own.
    const auto drawn = [&] {
        return std::count_if(ids.begin(), ids.end(), [&](const QUuid &id) { return asset(id).thumbnailFilePath; });
    };
    workspace().remove(marker);
    ThumbnailUpkeep upkeep(store);
    // The first change comes before the three items are done, so stopping right after it breaks
    // off in the middle.
    ASSERT_TRUE(QSignalSpy(&store, &LibraryStore::changed).wait(30'000));
    waited(upkeep.stop());
    EXPECT_LT(drawn(), 3);
    // A break leaves no half-made files behind, and no marker either, as that would claim that the
    // work was finished.
    EXPECT_EQ(workspace().names(u".pelora"_s).filter(u"-new-"_s), QStringList());
    EXPECT_FALSE(workspace().exists(marker));

    open(u"Other"_s);
    open();
    QSignalSpy ended(&upkeep, &ThumbnailUpkeep::ended);
    // An end may be reported before the three items are done, so this waits for further ones. A
    // wait that times out ends the loop, and the count below then fails.
    while (drawn() < 3 && ended.wait(30'000)) { }
    EXPECT_EQ(drawn(), 3);
}
