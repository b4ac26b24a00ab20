/*
 * Drives the page of a film that has a storyboard, to check undo across its controls and that
 * Space doesn't order stills by accident. The fixture stores a plan of two shots in a sequence and
 * opens it. Texts and their order are read back from the library, and orders are counted by the
 * rows of the jobs table.
 */
#include "app/own_key_test.h"
#include "base/json.h"
#include "model/sequence.h"
#include "model/storyboard.h"
#include "support/media_files.h"

namespace {

// A film of two shots, for which nothing is made yet.
class StoryboardWindow : public OwnKeyTest<ToolSheetTest> {
protected:
    StoryboardWindow()
    {
        session.window()->resize(1360, 880);
        filmID = openFilm();
    }

    // The plan is stored before the page opens, so the page starts with both shots. A film opened
    // later by a test doesn't change filmID, so pictures() keeps reading the first one.
    QUuid openFilm(const QList<QUuid> &clips = {})
    {
        Storyboard plan;
        for (const QString &picture : {u"A quay"_s, u"The sea"_s})
            plan.shots.append({.id = QUuid::createUuid(), .picture = picture});
        const QUuid id = services.savedSequences.createSequence(clips, {}, u"Film"_s);
        const ClipSequence *film = services.store.tables().sequences.record(id);
        services.store.library()->edit([&](Edit &edit) { edit.set(film, &ClipSequence::storyboardData, encodeJson(plan)); });
        services.pages.openSequence(*film);
        return id;
    }

    // Reads the stored plan and not the page. become() therefore waits until a change has reached
    // the library.
    std::string pictures() const
    {
        const Storyboard plan = *services.store.tables().sequences.record(filmID)->storyboard();
        QStringList pictures;
        for (const StoryShot &shot : plan.shots)
            pictures.append(shot.picture);
        return pictures.join(u", "_s).toStdString();
    }
    bool become(const std::string &expected) const
    {
        return soon([&] { return pictures() == expected; });
    }
    // Brings the text of the last shot into sight.
    void write() const
    {
        hand().item(u"What the still shows"_s).forceActiveFocus(Qt::TabFocusReason);
        hand().settles();
        // End puts the cursor behind the present text, so a second call adds to the first: "The
        // sea rises rises".
        hand().key(Qt::Key_End);
        hand().type(u" rises"_s);
    }

    QUuid filmID;
};

} // namespace

TEST_F(StoryboardWindow, UndoTakesBackWhatWasDoneLast)
{
    write();
    hand().click(u"More for this shot"_s);
    hand().click(u"Move Up"_s);
    EXPECT_TRUE(become("The sea rises, A quay"));
    // The menu has to be gone before the shortcut is pressed, so that the keys reach the page.
    ASSERT_TRUE(vanishes(u"Move Up"_s));
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    // Only the move is taken back. The word typed before it stays, being an older step.
    EXPECT_TRUE(become("A quay, The sea rises"));

    // The same goes for a prompt.
    hand().click(u"Ask Pelora or describe what you want to create"_s);
    hand().type(u"Fog"_s);
    hand().click(u"More for this shot"_s);
    hand().click(u"Move Up"_s);
    EXPECT_TRUE(become("The sea rises, A quay"));
    ASSERT_TRUE(vanishes(u"Move Up"_s));
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(become("A quay, The sea rises"));
    // The prompt was typed before the move, so undo leaves it alone.
    EXPECT_EQ(session.root().composer()->state().text(), "Fog");

    // The rest of the page is no different.
    write();
    hand().click(u"Between clips, Cut"_s);
    hand().click(u"Crossfade"_s);
    // Another choice of the same menu, whose absence shows that the menu has closed.
    ASSERT_TRUE(vanishes(u"Long crossfade"_s));
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    hand().item(u"Between clips, Cut"_s);
    // The first undo restores the cut and keeps the second " rises"; the next one takes that back,
    // too.
    EXPECT_EQ(pictures(), "A quay, The sea rises rises");
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(become("A quay, The sea rises"));
}

// The button that had the keyboard in one film would order the next.
TEST_F(StoryboardWindow, SpacePlaysAFilmThatWasOpenedAfterAnOrder)
{
    hand().tabTo(u"Draw 2 Stills"_s);
    hand().key(Qt::Key_Space);
    hand().item(u"2 of 2 stills · 0 of 2 clips"_s);
    // Leaves the film for the list, which takes away the button that had the keyboard.
    services.state.setMode({WorkspaceMode::sequences});
    EXPECT_TRUE(vanishes(u"2 of 2 stills · 0 of 2 clips"_s));

    // A clip of 60 s keeps the film playing well beyond the checks that follow.
    openFilm({add(makeClip(path(u"walk.mp4"_s), {.seconds = 60}))});
    // The new film has a button of the same name that could be pressed, so Space would order again
    // if it went there.
    EXPECT_TRUE(hand().item(u"Draw 2 Stills"_s).isEnabled());
    hand().item(u"Play"_s);
    hand().settles();
    hand().key(Qt::Key_Space);
    EXPECT_TRUE(vanishes(u"Play"_s)); // with the other controls, until the pointer moves
    // Two jobs are those of the first film: Space played and ordered nothing.
    EXPECT_EQ(services.store.tables().jobs.rows().size(), 2);
}

TEST_F(StoryboardWindow, SpaceOrdersOnceForAShot)
{
    hand().item(u"Draw"_s).forceActiveFocus(Qt::TabFocusReason);
    hand().key(Qt::Key_Space);
    hand().item(u"1 of 2 stills · 0 of 2 clips"_s);
    // The button for the next order is enabled at once. That the second Space does nothing is
    // therefore not due to a disabled button.
    EXPECT_TRUE(hand().item(u"Draw Again"_s).isEnabled());
    hand().settles();
    hand().key(Qt::Key_Space);
    EXPECT_EQ(services.store.tables().jobs.rows().size(), 1);
}
