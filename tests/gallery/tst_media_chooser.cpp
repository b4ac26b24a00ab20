#include "gallery/gallery_test.h"
#include "gallery/media_chooser_model.h"

#include <QAbstractItemModelTester>

namespace {

class MediaChooserTest : public GalleryTest {
protected:
    MediaChooserTest() { QObject::connect(&chooser, &MediaChooserModel::tickedByUser, &chooser, &MediaChooserModel::setTicked); }
    std::string names() const
    {
        QStringList names;
        for (int row = 0; row < chooser.rowCount(); ++row) {
            const QModelIndex index = chooser.index(row);
            names.append(index.data(MediaChooserModel::Name).toString()
                + (index.data(MediaChooserModel::Ticked).toBool() ? QStringLiteral("*") : QString()));
        }
        return names.join(u' ').toStdString();
    }

    MediaChooserModel chooser{store, gallery, {.title = QStringLiteral("Reference images"), .limit = 2, .imagesOnly = true}};
    const QAbstractItemModelTester tester{&chooser, QAbstractItemModelTester::FailureReportingMode::Fatal};
};

} // namespace

TEST_F(MediaChooserTest, ListsImagesByTheNamesOfTheirFiles)
{
    const auto ofType = [](const char *type) { return [type](Asset &asset) { asset.mediaType = QString::fromLatin1(type); }; };
    add(QStringLiteral("café 1.png"), [](Asset &asset) { asset.notes = QStringLiteral("img"); });
    add(QStringLiteral("img_0042.png"), [](Asset &asset) { asset.originalFilename = QStringLiteral("cafe.png"); });
    add(QStringLiteral("img.mp4"), ofType("video"));
    add(QStringLiteral("img.wav"), ofType("audio"));
    add(QStringLiteral("img.new"), ofType("hologram"));
    add(QStringLiteral("img gone.png"), [](Asset &asset) { asset.deletedAt = Date::now(); });
    prepare();
    EXPECT_EQ(names(), "");
    chooser.setListing(true);
    EXPECT_EQ(names(), "café 1.png img_0042.png img.new");
    const std::pair<const char *, const char *> searches[] = {{"IMG", "img_0042.png img.new"}, {"Cafe", "café 1.png"},
        {" ", "café 1.png"}, {"png", "café 1.png img_0042.png"}, {"x", ""}};
    for (const auto &[text, found] : searches) {
        chooser.setSearch(QString::fromLatin1(text));
        EXPECT_EQ(names(), found) << text;
    }
    chooser.setSearch(QStringLiteral("new"));
    const QUuid added = add(QStringLiteral("newest.png"));
    EXPECT_EQ(names(), "img.new newest.png");
    store.library()->edit([&](Edit &edit) { edit.remove(&asset(added)); });
    EXPECT_EQ(names(), "img.new");

    chooser.setListing(false);
    chooser.setListing(true);
    EXPECT_TRUE(chooser.search().isEmpty());
    open(QStringLiteral("Other"));
    EXPECT_EQ(names(), "");
}

TEST_F(MediaChooserTest, TicksUpToItsLimit)
{
    const QUuid a = add(QStringLiteral("a")), b = add(QStringLiteral("b")), c = add(QStringLiteral("c"));
    const QUuid elsewhere = QUuid::createUuid();
    chooser.setListing(true);
    chooser.tick(b);
    chooser.tick(a);
    chooser.tick(c);
    EXPECT_EQ(chooser.ticked(), QList({b, a}));
    EXPECT_EQ(names(), "a* b* c");
    EXPECT_EQ(chooser.tickedCount(), QStringLiteral("2/2"));

    chooser.setTicked({a, elsewhere, b, a});
    chooser.tick(c);
    chooser.tick(a);
    chooser.tick(c);
    EXPECT_EQ(chooser.ticked(), QList({elsewhere, b}));
    chooser.tick(b);
    chooser.tick(c);
    EXPECT_EQ(chooser.ticked(), QList({elsewhere, c}));
}
