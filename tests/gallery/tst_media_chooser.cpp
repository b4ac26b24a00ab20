/*
 * Checks the list from which a user picks images: which files it offers, how it searches them, and
 * how ticks obey a limit. Assets go into the store, the chooser follows it while it is listing,
 * and its rows are read back as names, with a star for a ticked one.
 */
#include "gallery/gallery_test.h"
#include "gallery/media_chooser_model.h"

#include <QAbstractItemModelTester>

namespace {

class MediaChooserTest : public GalleryTest {
protected:
    // The model announces a user's ticks, and this connection hands them back as its owner would,
    // so that tick() takes effect.
    MediaChooserTest() { QObject::connect(&chooser, &MediaChooserModel::tickedByUser, &chooser, &MediaChooserModel::setTicked); }
    std::string names() const
    {
        QStringList names;
        for (int row = 0; row < chooser.rowCount(); ++row) {
            const QModelIndex index = chooser.index(row);
            names.append(index.data(MediaChooserModel::Name).toString()
                + (index.data(MediaChooserModel::Ticked).toBool() ? u"*"_s : QString()));
        }
        return names.join(u' ').toStdString();
    }

    MediaChooserModel chooser{store, gallery, {.title = u"Reference images"_s, .limit = 2, .imagesOnly = true}};
    // A broken model rule, such as a wrong row count around an insertion, ends the run at once.
    const QAbstractItemModelTester tester{&chooser, QAbstractItemModelTester::FailureReportingMode::Fatal};
};

} // namespace

TEST_F(MediaChooserTest, ListsImagesByTheNamesOfTheirFiles)
{
    const auto ofType = [](const char *type) { return [type](Asset &asset) { asset.mediaType = QString::fromLatin1(type); }; };
    // The notes here and the original filename below hold words searched for later, to show that
    // neither is searched.
    add(u"café 1.png"_s, [](Asset &asset) { asset.notes = u"img"_s; });
    add(u"img_0042.png"_s, [](Asset &asset) { asset.originalFilename = u"cafe.png"_s; });
    add(u"img.mp4"_s, ofType("video"));
    add(u"img.wav"_s, ofType("audio"));
    add(u"img.new"_s, ofType("hologram"));
    add(u"img gone.png"_s, [](Asset &asset) { asset.deletedAt = Date::now(); });
    prepare();
    EXPECT_EQ(names(), "");
    chooser.setListing(true);
    EXPECT_EQ(names(), "café 1.png img_0042.png img.new");
    // A space is searched for as it stands, and finds the one listed name that has one.
    const std::pair<const char *, const char *> searches[] = {{"IMG", "img_0042.png img.new"}, {"Cafe", "café 1.png"},
        {" ", "café 1.png"}, {"png", "café 1.png img_0042.png"}, {"x", ""}};
    for (const auto &[text, found] : searches) {
        chooser.setSearch(QString::fromLatin1(text));
        EXPECT_EQ(names(), found) << text;
    }
    chooser.setSearch(u"new"_s);
    const QUuid added = add(u"newest.png"_s);
    EXPECT_EQ(names(), "img.new newest.png");
    store.library()->edit([&](Edit &edit) { edit.remove(&asset(added)); });
    EXPECT_EQ(names(), "img.new");

    chooser.setListing(false);
    chooser.setListing(true);
    EXPECT_TRUE(chooser.search().isEmpty());
    open(u"Other"_s);
    EXPECT_EQ(names(), "");
}

TEST_F(MediaChooserTest, TicksUpToItsLimit)
{
    const QUuid a = add(u"a"_s), b = add(u"b"_s), c = add(u"c"_s);
    const QUuid elsewhere = QUuid::createUuid();
    chooser.setListing(true);
    chooser.tick(b);
    chooser.tick(a);
    chooser.tick(c);
    EXPECT_EQ(chooser.ticked(), QList({b, a}));
    EXPECT_EQ(names(), "a* b* c");
    EXPECT_EQ(chooser.tickedCount(), u"2/2"_s);

    // Ticks set from outside may exceed the limit: three different ids leave no room for c, and
    // taking a away leaves two, which is still full. The id without an asset counts too.
    chooser.setTicked({a, elsewhere, b, a});
    chooser.tick(c);
    chooser.tick(a);
    chooser.tick(c);
    EXPECT_EQ(chooser.ticked(), QList({elsewhere, b}));
    chooser.tick(b);
    chooser.tick(c);
    EXPECT_EQ(chooser.ticked(), QList({elsewhere, c}));
}
