#include "app/window_test.h"
#include "base/text.h"

#include <QImage>

namespace {

class MediaDropTest : public WindowTest {
protected:
    QUrl newPicture(const QString &name, QRgb colour)
    {
        QImage picture(40, 30, QImage::Format_RGB32);
        picture.fill(colour);
        const QString path = folder.filePath(name);
        EXPECT_TRUE(picture.save(path));
        return QUrl::fromLocalFile(path);
    }
    QUrl fileOf(const QUuid &id) const { return QUrl::fromLocalFile(workspace + u'/' + item(id).localFilePath); }
    bool settles()
    {
        return soon([&] {
            return !session.root().sidebar()->busy() && !session.root().gallery()->grid()->busy() && !services.store.importing();
        });
    }

    const QString workspace = services.store.workspacePath();
    const QUuid projectID = services.projects.createProject(u"Boats"_s);
    const Rows<Asset> &items = services.store.tables().assets.rows();
};

} // namespace

TEST_F(MediaDropTest, MovesItemsOfTheLibraryAndImportsOtherFiles)
{
    const QUuid a = addItem();
    const QUuid b = addItem();
    const QUuid trashed = addItem([](Asset &asset) { asset.deletedAt = Date::now(); });
    const QUuid stays = addItem();
    services.state.select({a, stays}, a);
    // The same item in several ways
    ASSERT_TRUE(QFile::link(workspace, folder.filePath(u"Link"_s)));
    const QString name = item(b).localFilePath;
    const QList<QUrl> files{fileOf(a), newPicture(u"new.png"_s, 0xff0000),
        QUrl::fromLocalFile(folder.filePath(u"Link/"_s) + name), QUrl::fromLocalFile(workspace + u"/Inbox/../"_s + name),
        fileOf(trashed)};
    EXPECT_EQ(hand().drop(files, u"Boats"_s), Qt::CopyAction);
    ASSERT_TRUE(settles());

    EXPECT_EQ(items.size(), 5);
    for (const Asset *each : items)
        EXPECT_EQ(each->projectID == projectID, each->id != stays) << each->localFilePath.toStdString();
    const auto &steps = services.store.library()->history().undo();
    ASSERT_GE(steps.size(), 2u);
    EXPECT_EQ(steps[steps.size() - 2].name, u"Move Items"_s);
    EXPECT_EQ(steps.back().name, u"Import Media"_s);
    EXPECT_TRUE(QFile::exists(files[1].toLocalFile()));
    // What has left the gallery isn't selected any more.
    EXPECT_EQ(services.state.selection(), QSet<QUuid>{stays});
    EXPECT_EQ(services.state.inspectedID(), stays);

    hand().drop({fileOf(a)}, u"Inbox"_s);
    ASSERT_TRUE(settles());
    EXPECT_EQ(item(a).projectID, std::nullopt);
}

TEST_F(MediaDropTest, RefusesOtherPlacesAndLinks)
{
    const QUrl file = newPicture(u"new.png"_s, 0x00ff00);
    for (const QString place : {"All Media", "Recent", "Favorites", "Trash"})
        EXPECT_EQ(hand().drop({file}, place), Qt::IgnoreAction) << place.toStdString();
    hand().drop({file, QUrl(u"https://example.com/a.png"_s)}, u"Boats"_s);
    hand().item("Drop local media files into a project.");
    EXPECT_EQ(items.size(), 0);
}

TEST_F(MediaDropTest, TheGalleryTakesFilesIntoItsPlace)
{
    session.window()->resize(1360, 880);
    session.root().pages()->changeLocation(projectID);
    EXPECT_EQ(hand().drop({newPicture(u"boat.png"_s, 0xff0000)}, u"Import a Folder…"_s), Qt::CopyAction);
    ASSERT_TRUE(settles());
    ASSERT_EQ(items.size(), 1);
    const Asset &boat = *items.first();
    EXPECT_EQ(boat.projectID, projectID);
    EXPECT_EQ(services.store.library()->history().undo().size(), 2u) << "the project, and the import";

    // A place that shows items of all projects takes none out of theirs.
    session.root().pages()->changeLocation(Place::all);
    hand().drop({fileOf(boat.id), newPicture(u"new.png"_s, 0x0000ff)}, boat.filename());
    ASSERT_TRUE(settles());
    ASSERT_EQ(items.size(), 2);
    for (const Asset *each : items)
        EXPECT_EQ(each->projectID, each == &boat ? std::optional(projectID) : std::nullopt);
}

TEST_F(MediaDropTest, TheSidebarScrollsToProjectsThatAreOutOfSight)
{
    for (int i = 1; i <= 40; ++i)
        services.projects.createProject(u"Scene %1"_s.arg(i));
    hand().drag(
        {newPicture(u"new.png"_s, 0xff0000)}, QPoint(100, int(hand().item("About this workspace").mapToScene({}).y()) - 22));
    EXPECT_TRUE(soon([&] { return hand().shows("Scene 40"); }));
}
