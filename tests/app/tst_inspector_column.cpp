#include "app/window_test.h"

TEST_F(WindowTest, ADoubleClickOnARelativeLeadsToThatOne)
{
    const QUuid a = addItem(), b = addItem(), c = addItem();
    services.store.requireLibrary().edit([&](Edit &edit) {
        edit.insert(AssetRelationship(a, b, RelationshipType::editedFrom));
        edit.insert(AssetRelationship(b, c, RelationshipType::editedFrom));
    });
    services.state.select({c}, c);
    hand().doubleClick("Edited from 2.png", [&] { hand().item("Edited from 1.png"); });
    EXPECT_EQ(services.state.mode().id, b);
}

TEST_F(WindowTest, EditsTheSelectedItemBesideTheGallery)
{
    const QUuid a = addItem(), b = addItem();
    hand().item(QStringLiteral("Nothing selected"));
    services.state.select({a}, a);
    hand().click(QStringLiteral("Name"));
    hand().key(Qt::Key_A, Qt::ControlModifier);
    hand().type(QStringLiteral("Sunset"));
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(QTest::qWaitFor([&] { return item(a).filename() == u"Sunset.png"; }));

    hand().click(QStringLiteral("Name"));
    hand().type(QStringLiteral("x"));
    hand().key(Qt::Key_Escape);
    hand().click(QStringLiteral("Add a note…"));
    hand().type(QStringLiteral("For Anna"));
    services.state.select({b}, b);
    EXPECT_TRUE(QTest::qWaitFor([&] { return item(a).notes == u"For Anna"; }));
    EXPECT_EQ(item(a).filename(), "Sunset.png");
    EXPECT_FALSE(item(b).notes);

    services.state.select({a, b}, a);
    hand().item(QStringLiteral("2 assets selected"));
    hand().key(Qt::Key_I, Qt::ControlModifier | Qt::AltModifier);
    EXPECT_TRUE(vanishes(QStringLiteral("INSPECTOR")));
    hand().click(QStringLiteral("Show or hide the Inspector"));
    hand().item(QStringLiteral("INSPECTOR"));
}
