#include "app/window_test.h"
#include "store/lookups.h"

#include <QAccessible>
#include <QClipboard>
#include <QSignalSpy>

namespace {

// Items are named 1.png, 2.png …, the newest first, in five columns.
class GalleryWindow : public WindowTest {
protected:
    GalleryWindow()
    {
        session.window()->resize(1360, 880);
        session.root().inspector()->setVisible(false);
    }

    void addItems(int count)
    {
        const Date now = Date::now();
        for (int i = 0; i < count; ++i)
            ids.append(addItem([&](Asset &asset) { asset.createdAt = now + -double(i + 1); }));
    }
    static QString name(int number) { return u"%1.png"_s.arg(number); }
    QRectF place(int number)
    {
        const QQuickItem &title = hand().item(name(number));
        return title.mapRectToScene(title.boundingRect());
    }
    void click(int number, Qt::KeyboardModifiers modifiers = {})
    {
        QTest::mouseClick(session.window(), Qt::LeftButton, modifiers, place(number).center().toPoint());
    }
    std::string selected() const
    {
        std::string numbers;
        for (qsizetype i = 0; i < ids.size(); ++i) {
            if (services.state.selection().contains(ids[i]))
                numbers += (numbers.empty() ? "" : " ") + std::to_string(i + 1);
        }
        return numbers;
    }

    GalleryViewModel &view = *session.root().gallery()->grid();
    QList<QUuid> ids;
};

} // namespace

TEST_F(GalleryWindow, SelectsAndOpensWithMouseAndKeys)
{
    addItems(8);
    click(2);
    click(4, Qt::ShiftModifier);
    click(3, Qt::ControlModifier);
    EXPECT_EQ(selected(), "2 4");
    hand().key(Qt::Key_Down);
    EXPECT_EQ(selected(), "7");

    hand().key(Qt::Key_Return);
    hand().item("7 of 8");
    hand().key(Qt::Key_Escape);
    hand().key(Qt::Key_Right);
    EXPECT_EQ(selected(), "8");
    QTest::mouseDClick(session.window(), Qt::LeftButton, {}, place(1).center().toPoint());
    hand().item("1 of 8");
    hand().click("Back to Gallery");

    hand().key(Qt::Key_A, Qt::ControlModifier);
    hand().key(Qt::Key_Delete);
    hand().item("Move 8 items to Trash?");
    hand().key(Qt::Key_Return);
    hand().item("Create something");
}

TEST_F(GalleryWindow, ShiftAndTheArrowsExtendTheSelection)
{
    addItems(12);
    click(3);
    const struct {
        Qt::Key key;
        const char *selected;
    } steps[] = {{Qt::Key_Right, "3 4"}, {Qt::Key_Right, "3 4 5"}, {Qt::Key_Left, "3 4"}, {Qt::Key_Left, "3"},
        {Qt::Key_Left, "2 3"}, {Qt::Key_Down, "2 3 4 5 6 7"}, {Qt::Key_Down, "2 3 4 5 6 7 8 9 10 11 12"},
        {Qt::Key_Down, "2 3 4 5 6 7 8 9 10 11 12"}, {Qt::Key_Up, "2 3 4 5 6 7"}};
    for (const auto &[key, expected] : steps) {
        hand().key(key, Qt::ShiftModifier);
        EXPECT_EQ(selected(), expected);
    }
    hand().key(Qt::Key_Right);
    EXPECT_EQ(selected(), "8");
}

TEST_F(GalleryWindow, DeleteAtFullSizeGoesOnToTheNextItem)
{
    addItems(3);
    click(1);
    hand().key(Qt::Key_Return);
    for (const auto &[shown, next] : {std::pair("1 of 3", "2"), {"2 of 3", "3"}, {"3 of 3", ""}}) {
        hand().item(shown);
        hand().key(Qt::Key_Delete);
        hand().item("Move 1 item to Trash?");
        hand().key(Qt::Key_Return);
        EXPECT_TRUE(vanishes("Move 1 item to Trash?"));
        EXPECT_EQ(selected(), next);
    }
    hand().item("Create something");
}

TEST_F(GalleryWindow, DeleteReachesNothingThatASearchHides)
{
    addItems(1);
    ids.append(addItem([](Asset &asset) { asset.localFilePath = "Inbox/imported/fox.png"; }));
    hand().key(Qt::Key_F, Qt::ControlModifier);
    hand().type("fox");
    ASSERT_TRUE(vanishes(name(1)));
    services.state.playNew(item(ids[0])); // as an edit does with what it has made
    hand().item("Back to Search Results");
    EXPECT_EQ(selected(), "1");
    hand().key(Qt::Key_Escape);
    hand().item("fox.png");
    EXPECT_EQ(selected(), "");
    hand().key(Qt::Key_Delete);
    EXPECT_FALSE(services.alerts.asking());

    // What was just pasted is the exception.
    services.clipboard.copyItems({ids[0]});
    services.state.openAsset(ids[1], {ids[1]});
    hand().item("Back to Search Results");
    hand().key(Qt::Key_V, Qt::ControlModifier);
    ASSERT_TRUE(soon([&] { return services.state.mode().isGallery(); }));
    ASSERT_EQ(services.state.selection().size(), 1);
    EXPECT_FALSE(ids.contains(*services.state.selection().begin()));
}

TEST_F(GalleryWindow, LeavesKeysToTheSearchField)
{
    addItems(1);
    click(1);
    hand().key(Qt::Key_F, Qt::ControlModifier);
    hand().key(Qt::Key_Delete);
    hand().type(" ");
    EXPECT_EQ(services.state.filter().search, " ");
    EXPECT_FALSE(session.root().gallery()->dialogs()->preview().isThere() || session.root().alerts()->asking());
}

TEST_F(GalleryWindow, HeartAndStarsChangeTheirItemAndSelectNothing)
{
    addItems(2);
    hand().hover(name(2));
    hand().click("Rate 3 stars");
    hand().click("Favorite");
    EXPECT_EQ(item(ids[1]).rating, 3);
    EXPECT_TRUE(item(ids[1]).favorite);
    hand().click("Clear the rating");
    EXPECT_EQ(item(ids[1]).rating, std::nullopt);
    EXPECT_EQ(selected(), "");
}

TEST_F(GalleryWindow, ADoubleClickTakesOneHeart)
{
    addItems(2);
    const auto showFavorites = [&](int count) {
        services.store.library()->edit([&](Edit &edit) { edit.set(&item(ids[count - 1]), &Asset::favorite, true); });
        EXPECT_TRUE(soon([&] { return view.items()->rowCount() == count; }));
    };
    hand().click("Favorites");
    showFavorites(1);
    const QQuickItem &heart = hand().item("Remove Favorite");
    const QPoint middle = heart.mapToScene(heart.boundingRect().center()).toPoint();
    showFavorites(2);
    hand().settles();
    QTest::mouseClick(session.window(), Qt::LeftButton, {}, middle);
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval; // which it adds to keep clicks apart
    EXPECT_FALSE(item(ids[0]).favorite);
    // The other item has moved under the pointer by the time of the second click.
    hand().item("Remove Favorite");
    QTest::mouseClick(session.window(), Qt::LeftButton, {}, middle);
    EXPECT_TRUE(item(ids[1]).favorite);
}

TEST_F(GalleryWindow, TheMenuIsAboutTheSelectionIfTheItemBelongsToIt)
{
    addItems(3);
    services.state.select({ids[0], ids[1]}, ids[0]);
    for (const auto &[number, status] : {std::pair(1, "Final"), std::pair(3, "Rejected")}) {
        hand().click(name(number), Qt::RightButton);
        hand().click("Status");
        hand().click(status);
        ASSERT_TRUE(vanishes("Status"));
    }
    EXPECT_EQ(item(ids[0]).statusRaw + item(ids[1]).statusRaw + item(ids[2]).statusRaw, "finalfinalrejected");
    EXPECT_EQ(selected(), "1 2");

    hand().click(name(3), Qt::RightButton);
    hand().click("Move to Trash");
    hand().item("Move 1 item to Trash?");
    EXPECT_EQ(selected(), "3");
}

TEST_F(GalleryWindow, ASubmenuWaitsForThePointerOnItsWayThere)
{
    addItems(1);
    hand().click(name(1), Qt::RightButton);
    hand().hover("Status");
    const auto middle = [&](const char *entry) {
        const QQuickItem &found = hand().item(entry);
        return found.mapToScene(found.boundingRect().center());
    };
    // At once, or on a busy computer the pointer would rest on the entry that it passes.
    for (const QPointF &place : {middle("Rating"), middle("Final")}) {
        QMouseEvent move(QEvent::MouseMove, place, place, Qt::NoButton, Qt::NoButton, Qt::NoModifier);
        QCoreApplication::sendEvent(session.window(), &move);
    }
    hand().click("Final");
    EXPECT_EQ(item(ids[0]).statusRaw, "final");
}

TEST_F(GalleryWindow, KeysGoOnFromASubmenuWhereverThePointerRests)
{
    addItems(1);
    hand().click(name(1), Qt::RightButton);
    hand().hover("Rename…");
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Right})
        hand().key(key);
    hand().item("Shortlist");
    hand().key(Qt::Key_Left);
    EXPECT_TRUE(vanishes("Shortlist"));
    hand().settles();
    hand().key(Qt::Key_Right);
    hand().item("Shortlist");
    hand().key(Qt::Key_Down);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(item(ids[0]).statusRaw, "shortlist");
}

TEST_F(GalleryWindow, DragsTheSelectionInItsOwnOrder)
{
    addItems(4);
    const auto files = [&](const QList<int> &numbers) {
        QList<QUrl> urls;
        for (int number : numbers)
            urls.append(url(*services.store.library(), item(ids[number - 1])));
        return urls;
    };
    services.state.select({ids[0], ids[1], ids[3]}, ids[0]);
    services.state.chooseSort(GallerySort::oldest);
    EXPECT_EQ(view.draggedFiles(ids[1]), files({4, 2, 1}));
    EXPECT_EQ(view.draggedFiles(ids[2]), files({3}));

    // Three points are a click, four a drag.
    const QSignalSpy dragging(&view, &GalleryViewModel::draggingChanged);
    for (const auto &[distance, selection] : {std::pair(4, "1 2 4"), std::pair(3, "3")}) {
        const QPoint from = place(3).center().toPoint();
        QTest::mousePress(session.window(), Qt::LeftButton, {}, from);
        QTest::mouseMove(session.window(), from + QPoint(distance, 0));
        QTest::mouseRelease(session.window(), Qt::LeftButton, {}, from + QPoint(distance, 0));
        EXPECT_EQ(selected(), selection);
        EXPECT_EQ(dragging.size(), 2);
    }
}

TEST_F(GalleryWindow, StaysWhereTheUserLooksUntilItShowsSomethingElse)
{
    addItems(100);
    click(1);
    for (int line = 0; line < 10; ++line)
        hand().key(Qt::Key_Down);
    const QRectF before = place(51);
    EXPECT_LT(before.bottom(), session.window()->height());
    for (int i = 0; i < 5; ++i) {
        addItem();
        place(51);
    }
    EXPECT_EQ(place(51).x(), before.x());
    EXPECT_NEAR(place(51).y(), before.y(), 0.5);

    services.state.chooseSort(GallerySort::oldest);
    EXPECT_GT(place(100).top(), 0);
    EXPECT_LT(place(100).bottom(), session.window()->height());
}

TEST_F(GalleryWindow, ScrollsWhileItemsComeIn)
{
    addItems(100);
    click(1);
    hand().key(Qt::Key_PageDown);
    place(21);
    hand().key(Qt::Key_End);
    addItem(); // before the next frame
    EXPECT_LT(place(100).top(), session.window()->height());
}

TEST_F(GalleryWindow, KeepsItsPlaceWhenTilesShrink)
{
    addItems(400);
    click(1);
    services.state.inspect(item(ids[300]));
    place(301);
    view.setTileSize(GalleryViewModel::smallestTile);
    EXPECT_GT(place(301).top(), 0);
    EXPECT_LT(place(301).bottom(), session.window()->height());
}

TEST_F(GalleryWindow, TheSliderSizesTilesAlsoForTheNextTime)
{
    addItems(8);
    const QQuickItem &slider = hand().item("Thumbnail size");
    QTest::mouseClick(session.window(), Qt::LeftButton, {}, slider.mapToScene({1, 9}).toPoint());
    EXPECT_EQ(services.settings.get<double>(u"gridSize"_s), 130);
    EXPECT_EQ(place(8).y(), place(1).y());

    services.settings.set(u"gridSize"_s, -10.);
    EXPECT_EQ(view.tileSize(), 130) << "whatever the settings say";
}

TEST_F(GalleryWindow, OnlyADoubleClickOnAPictureOpensIt)
{
    addItems(2);
    click(1);
    hand().hover(name(2));
    const QQuickItem &star = hand().item("Rate 3 stars");
    QTest::mouseDClick(session.window(), Qt::LeftButton, {}, star.mapToScene({7, 9}).toPoint());
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::gallery);
}

TEST_F(GalleryWindow, TheMiddleOfASmallClipSelectsIt)
{
    view.setTileSize(GalleryViewModel::smallestTile);
    const QUuid clip = addItem([](Asset &asset) {
        asset.mediaType = rawText(MediaType::video);
        asset.duration = 12.5;
    });
    hand().hover(name(1));
    hand().item("12s");
    const QQuickItem &star = hand().item("Rate 3 stars");
    const qreal foot = place(1).top() - 9;
    EXPECT_GE(star.mapToScene({0, 0}).y(), foot - 34);

    // The stars of a selected tile take a click without the pointer having rested on it, as a finger's.
    services.state.select({clip}, clip);
    hand().hover("Inbox");
    EXPECT_TRUE(hand().item("Rate 3 stars").isEnabled());
}

TEST_F(GalleryWindow, TheClickThatDismissesAMenuDoesNothingElse)
{
    addItems(5);
    services.state.select({ids[0], ids[1]}, ids[0]);
    for (const auto &[opener, button, entry] : {std::tuple("1.png", Qt::RightButton, "Quick Look"),
             std::tuple("Sort, Newest First", Qt::LeftButton, "Name"), std::tuple("Edit", Qt::LeftButton, "Paste")}) {
        hand().click(opener, button);
        hand().item(entry);
        click(5);
        EXPECT_TRUE(vanishes(entry));
        EXPECT_EQ(selected(), "1 2") << opener;
    }
}

TEST_F(GalleryWindow, KeysOpenMenus)
{
    addItems(2);
    click(1);
    hand().key(Qt::Key_Right);
    hand().key(Qt::Key_Menu);
    hand().click("Favorite");
    EXPECT_TRUE(item(ids[1]).favorite);

    services.projects.createProject("Harbour");
    hand().click("Harbour");
    hand().key(Qt::Key_F10, Qt::ShiftModifier);
    hand().item("Rename Project…");
    hand().key(Qt::Key_Escape);

    // After Escape, the next click on a title of the menu bar opens its menu.
    hand().click("File");
    hand().key(Qt::Key_Right);
    hand().item("Paste");
    hand().key(Qt::Key_Escape);
    hand().click("Edit");
    hand().item("Paste");
}

TEST_F(GalleryWindow, AScreenReaderFollowsIt)
{
    const auto heard = [](QObject *object, QAccessible::Text text = QAccessible::Name) {
        const QAccessibleInterface *accessible = QAccessible::queryAccessibleInterface(object);
        return accessible ? accessible->text(text) : QString();
    };
    EXPECT_EQ(heard(&hand().item("0 items")), "0 items");
    addItems(40);
    hand().item("Media, 40 in all");
    click(1);
    for (int line = 0; line < 5; ++line)
        hand().key(Qt::Key_Down);
    place(26);
    QQuickItem *focused = session.window()->activeFocusItem();
    EXPECT_EQ(heard(focused), name(26));
    services.store.library()->edit([&](Edit &edit) {
        const Asset *asset = services.store.tables().assets.record(*services.state.inspectedID());
        edit.set(asset, &Asset::favorite, true);
        edit.set(asset, &Asset::rating, 3);
        edit.set(asset, &Asset::statusRaw, "approved");
    });
    EXPECT_EQ(heard(focused, QAccessible::Description), "image, favorite, 3 stars, approved");
    QList<int> order;
    for (QQuickItem *tile : focused->parentItem()->childItems()) {
        if (tile->isVisible())
            order.append(heard(tile).section(u'.', 0, 0).toInt());
    }
    EXPECT_TRUE(std::ranges::is_sorted(order));

    services.alerts.tell("The disk is full.");
    hand().item("OK");
    EXPECT_EQ(heard(session.window()->activeFocusItem()), "Pelora Studio");
    EXPECT_EQ(heard(session.window()->activeFocusItem(), QAccessible::Description), "The disk is full.");
}

TEST_F(GalleryWindow, ReturnGivesNoDestructiveAnswer)
{
    bool deleted = false;
    services.alerts.ask({"Delete?", "For ever.", {{.title = "Delete", .action = [&] { deleted = true; }, .destructive = true}}});
    hand().item("Delete?");
    hand().key(Qt::Key_Return);
    EXPECT_FALSE(deleted);
    hand().click("Delete");
    EXPECT_TRUE(deleted);
}

TEST_F(GalleryWindow, TheNameOfAFileCanBeCopied)
{
    addItems(1);
    services.state.openAsset(ids[0], ids);
    hand().click(name(1));
    hand().key(Qt::Key_A, Qt::ControlModifier);
    hand().key(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), name(1));
}

TEST_F(GalleryWindow, CopiesAndPastesItems)
{
    addItems(4);
    const Rows<Asset> &items = services.store.tables().assets.rows();
    const auto pastes = [&](int count) { return soon([&] { return !services.store.isBusy() && items.size() == count; }); };
    click(2);
    click(3, Qt::ControlModifier);
    hand().key(Qt::Key_C, Qt::ControlModifier);
    hand().key(Qt::Key_Return);
    hand().item("2 of 4");
    hand().key(Qt::Key_V, Qt::ControlModifier);
    QTest::simulateEvent(session.window(), true, Qt::Key_V, Qt::ControlModifier, {}, true); // the key is held
    ASSERT_TRUE(pastes(6));
    EXPECT_FALSE(services.alerts.asking());
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::gallery);
    const QSet<QUuid> copies = services.state.selection();
    EXPECT_EQ(copies.size(), 2);
    EXPECT_EQ(selected(), "");
    hand().key(Qt::Key_Right); // the gallery has the keyboard
    EXPECT_EQ(services.state.selection().size(), 1);

    // By the menu, into a project; the window is elsewhere by then.
    const QUuid project = services.projects.createProject("Rome");
    hand().click(name(1), Qt::RightButton);
    hand().click("Copy");
    ASSERT_TRUE(vanishes("Copy"));
    services.clipboard.pasteMedia(project);
    services.state.select({}, std::nullopt);
    ASSERT_TRUE(pastes(7));
    EXPECT_TRUE(services.state.selection().isEmpty());

    session.root().pages()->changeLocation(Place::trash);
    hand().key(Qt::Key_V, Qt::ControlModifier);
    EXPECT_FALSE(services.store.importing());

    // Who types means the text.
    session.root().pages()->changeLocation(Place::inbox);
    hand().key(Qt::Key_F, Qt::ControlModifier);
    hand().type("fox");
    hand().key(Qt::Key_A, Qt::ControlModifier);
    hand().key(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "fox");
    hand().key(Qt::Key_V, Qt::ControlModifier);
    hand().key(Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(services.state.filter().search, "foxfox");
}
