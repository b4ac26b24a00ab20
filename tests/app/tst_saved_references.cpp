#include "app/window_test.h"

namespace {

class SavedReferencesWindow : public WindowTest { };

} // namespace

TEST_F(SavedReferencesWindow, FromTheFirstImageToTheMention)
{
    const QUuid image = addItem();
    hand().click(QStringLiteral("Global References"));
    hand().click(QStringLiteral("Add New Reference"));
    hand().item(QStringLiteral("Save Reference"));
    hand().type(QStringLiteral("Rose Bottle"));
    hand().key(Qt::Key_Return); // not yet
    hand().click(QStringLiteral("Choose Images"));
    hand().click(item(image).filename());
    hand().key(Qt::Key_Escape); // closes the chooser alone
    hand().click(QStringLiteral("What it shows, e.g. a round coffee tin"));
    hand().type(QStringLiteral("a bottle"));
    hand().click(QStringLiteral("Notes (not sent to models)"));
    hand().type(QStringLiteral("mine"));
    hand().key(Qt::Key_Return); // a new line
    EXPECT_TRUE(services.store.tables().savedReferences.rows().isEmpty());
    hand().click(QStringLiteral("Name, e.g. Rose Bottle"));
    hand().key(Qt::Key_Return);
    ASSERT_TRUE(vanishes(QStringLiteral("Save Reference")));
    ASSERT_EQ(services.store.tables().savedReferences.rows().size(), 1);
    const SavedReference &saved = *services.store.tables().savedReferences.rows().first();
    EXPECT_EQ(saved.notes, QStringLiteral("mine\n"));
    EXPECT_EQ(saved.assetIDs, QList{image});

    hand().click(QStringLiteral("Attach"));
    hand().item(QStringLiteral("Attached @RoseBottle · 1 image(s)."));
    hand().type(QStringLiteral("a vase")); // the prompt has the keyboard
    ComposerState &state = session.root().composer()->state();
    EXPECT_EQ(state.text(), QStringLiteral("a vase"));
    EXPECT_EQ(state.request().referenceIDs, QList{image});

    // Deleting it from the prompt's panel asks first, and leaves the panel open.
    state.edit([](GenerationRequest &request) { request.referenceIDs.clear(); });
    services.state.setMode({WorkspaceMode::gallery});
    hand().click(QStringLiteral("Reference"));
    hand().click(QStringLiteral("Global References"));
    hand().click(QStringLiteral("Delete Rose Bottle"));
    hand().click(QStringLiteral("Cancel"));
    ASSERT_TRUE(vanishes(QStringLiteral("Delete this saved reference?")));
    hand().click(QStringLiteral("Attach"));
    EXPECT_EQ(state.request().referenceIDs, QList{image});
    EXPECT_TRUE(vanishes(QStringLiteral("Attach References")));
}
