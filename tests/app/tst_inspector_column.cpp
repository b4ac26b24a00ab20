#include "app/window_test.h"
#include "preview/cached_picture.h"
#include "store/lookups.h"
#include "support/media_files.h"

TEST_F(WindowTest, ADoubleClickOnARelativeLeadsToThatOne)
{
    session.window()->resize(1360, 980); // with the relatives in sight
    const QUuid a = addItem(), b = addItem(), c = addItem();
    services.store.requireLibrary().edit([&](Edit &edit) {
        edit.insert(AssetRelationship(a, b, RelationshipType::editedFrom));
        edit.insert(AssetRelationship(b, c, RelationshipType::editedFrom));
    });
    services.state.select({c}, c);
    hand().doubleClick("Edited from 2.png", [&] { hand().item("Edited from 1.png"); });
    EXPECT_EQ(services.state.mode().id, b);
}

TEST_F(WindowTest, OpensALineageAtTheItemThatLedThere)
{
    QList<QUuid> ids;
    for (int i = 0; i < 60; ++i)
        ids.append(addItem());
    services.store.requireLibrary().edit([&](Edit &edit) {
        for (int i = 1; i < ids.size(); ++i)
            edit.insert(AssetRelationship(ids[0], ids[i], RelationshipType::editedFrom));
    });
    for (const QUuid &id : {ids[30], ids[59]}) {
        services.state.openLineage(id);
        hand().item("OPENED FROM");
        services.state.setMode({});
    }
}

TEST_F(WindowTest, EditsTheSelectedItemBesideTheGallery)
{
    const QUuid a = addItem(), b = addItem();
    hand().item(u"Nothing selected"_s);
    services.state.select({a}, a);
    hand().click(u"Name"_s);
    hand().key(Qt::Key_A, Qt::ControlModifier);
    hand().type(u"Sunset"_s);
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return item(a).filename() == u"Sunset.png"; }));

    hand().click(u"Name"_s);
    hand().type(u"x"_s);
    hand().key(Qt::Key_Escape);
    hand().click(u"Add a note…"_s);
    hand().type(u"For Anna"_s);
    services.state.select({b}, b);
    EXPECT_TRUE(soon([&] { return item(a).notes == u"For Anna"; }));
    EXPECT_EQ(item(a).filename(), "Sunset.png");
    EXPECT_FALSE(item(b).notes);

    services.state.select({a, b}, a);
    hand().item(u"2 assets selected"_s);
    hand().key(Qt::Key_I, Qt::ControlModifier | Qt::AltModifier);
    EXPECT_TRUE(vanishes(u"INSPECTOR"_s));
    hand().click(u"Show or hide the Inspector"_s);
    hand().item(u"INSPECTOR"_s);
}

TEST_F(WindowTest, ShowsAMissingPictureAtOnceWhenItIsRelinked)
{
    session.window()->resize(1360, 880);
    const QString lost = makePicture(folder.filePath(u"lost.png"_s), {.size = {600, 400}});
    const QString missing = u"The original file is missing."_s;
    const auto addMissing = [&] {
        const QUuid id = addItem([&](Asset &asset) { asset.checksum = sha256(lost); });
        services.store.library()->workspace().remove(item(id).localFilePath);
        return id;
    };
    const auto relink = [&] {
        hand().click(u"Relink Original…"_s);
        EXPECT_EQ(services.files.question().acceptLabel, u"Relink Original"_s);
        services.files.answer({QUrl::fromLocalFile(lost)});
        EXPECT_TRUE(vanishes(missing));
    };

    const QUuid inGallery = addMissing();
    services.state.select({inGallery}, inGallery);
    relink();
    const auto *tile = findItem<CachedPicture>(&hand().item(item(inGallery).filename()));
    EXPECT_TRUE(soon([&] { return tile->isDrawn(); }));

    const QUuid large = addMissing();
    services.state.openAsset(large, {large});
    EXPECT_TRUE(soon([&] { return hand().shows(u"This image could not be read."_s); }));
    relink();
    EXPECT_TRUE(vanishes(u"This image could not be read."_s));
    const QUrl original = url(*services.store.library(), item(large));
    const std::function<bool(const QQuickItem *)> isDrawn = [&](const QQuickItem *item) {
        const auto *picture = qobject_cast<const CachedPicture *>(item);
        const bool isLarge = picture && picture->url() == original && picture->height() > 200; // the inspector shows it, too
        return (isLarge && picture->isDrawn()) || std::ranges::any_of(item->childItems(), isDrawn);
    };
    EXPECT_TRUE(soon([&] { return isDrawn(session.window()->contentItem()); }));
}
