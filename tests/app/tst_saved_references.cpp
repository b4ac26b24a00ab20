/*
 * Plays through the life of a saved reference by hand: it is named, given an image, saved,
 * attached to the prompt, and kept when its deletion is cancelled. A second test changes the page
 * of saved references faster than its cards can be made.
 */
#include "app/window_test.h"

namespace {

class SavedReferencesWindow : public WindowTest {
protected:
    SavedReferencesWindow() { session.window()->resize(1360, 880); }
};

} // namespace

TEST_F(SavedReferencesWindow, FromTheFirstImageToTheMention)
{
    const QUuid image = addItem();
    hand().click(u"Global References"_s);
    hand().click(u"Add New Reference"_s);
    hand().item(u"Save Reference"_s);
    hand().type(u"Rose Bottle"_s);
    // A name alone is not enough: without an image, Return must leave the sheet open for the steps
    // below.
    hand().key(Qt::Key_Return); // not yet
    hand().click(u"Choose Images"_s);
    hand().click(item(image).filename());
    hand().key(Qt::Key_Escape); // closes the chooser alone
    hand().click(u"What it shows, e.g. a round coffee tin"_s);
    hand().type(u"a bottle"_s);
    hand().click(u"Notes (not sent to models)"_s);
    hand().type(u"mine"_s);
    // In the notes Return belongs to the text, hence the “mine\n” expected further down and the
    // table that is still empty.
    hand().key(Qt::Key_Return); // a new line
    EXPECT_TRUE(services.store.tables().savedReferences.rows().isEmpty());
    // Return saves only from a field of one line, so the keyboard goes back to the name.
    hand().click(u"Name, e.g. Rose Bottle"_s);
    hand().key(Qt::Key_Return);
    ASSERT_TRUE(vanishes(u"Save Reference"_s));
    ASSERT_EQ(services.store.tables().savedReferences.rows().size(), 1);
    const SavedReference &saved = *services.store.tables().savedReferences.rows().first();
    EXPECT_EQ(saved.notes, u"mine\n"_s);
    EXPECT_EQ(saved.assetIDs, QList{image});

    hand().click(u"Attach"_s);
    hand().item(u"Attached @RoseBottle · 1 image(s)."_s);
    hand().type(u"a vase"_s); // the prompt has the keyboard
    ComposerState &state = session.root().composer()->state();
    EXPECT_EQ(state.text(), u"a vase"_s);
    EXPECT_EQ(state.request().referenceIDs, QList{image});

    // Deleting it from the prompt's panel asks first, and leaves the panel open.
    state.edit([](GenerationRequest &request) { request.referenceIDs.clear(); });
    services.state.setMode({WorkspaceMode::gallery});
    hand().click(u"Reference"_s);
    hand().click(u"Global References"_s);
    hand().click(u"Delete Rose Bottle"_s);
    hand().click(u"Cancel"_s);
    ASSERT_TRUE(vanishes(u"Delete this saved reference?"_s));
    hand().click(u"Attach"_s);
    // The references were cleared above, so the image can only have come from this second Attach.
    EXPECT_EQ(state.request().referenceIDs, QList{image});
    EXPECT_TRUE(vanishes(u"Attach References"_s));
}

TEST_F(SavedReferencesWindow, CardsOfALineThatHasGoneAskItNothing)
{
    const QUuid image = addItem();
    services.state.setMode({WorkspaceMode::savedReferences});
    for (int i = 0; i < 10; ++i) {
        // Thirty references per edit make 300 in the end. Events run just once between the edits,
        // so cards of one round may still be due when the next one replaces their lines. Getting
        // through the rounds is the whole test.
        services.store.requireLibrary().edit([&](Edit &edit) {
            for (int n = 0; n < 30; ++n) {
                SavedReference reference;
                reference.id = QUuid::createUuid();
                reference.kind = "Style";
                reference.assetIDs = {image};
                edit.insert(reference);
            }
        });
        QCoreApplication::processEvents(); // lines come and go, each with its cards a moment later
    }
}
