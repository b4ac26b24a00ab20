/*
 * Checks how typed text travels into a saved storyboard. type() hands a text and its place to
 * StoryTexts, which writes it by itself after a while, or at once on save(). plan() is what the
 * library holds, while open.plan() also shows what is still unsaved, and steps() tells how the
 * edits were grouped for Undo.
 */
#include "storyboards/film_test.h"

namespace {

class StoryTextsTest : public FilmTest {
protected:
    void type(StoryText::Kind kind, const QString &text, int shot = -1)
    {
        // Without a shot the ID is null, and the text belongs to the film as a whole, such as its
        // script or style.
        texts.type({film, shot < 0 ? QUuid() : this->shot(shot), kind}, text);
    }

    StoryTexts &texts = open.texts();
};

} // namespace

TEST_F(StoryTextsTest, WhatIsTypedUntilTheKeyboardLeavesIsOneStep)
{
    const QUuid anna = QUuid::createUuid();
    type(StoryText::picture, u"A quay at"_s, 0);
    // Saving does not end the step. The later typing and the mention join it until leave() is
    // called, so all of this becomes the single "Edit Shot" that one undo takes back, reference
    // included.
    EXPECT_TRUE(texts.save());
    type(StoryText::picture, u"A quay at dawn @"_s, 0);
    EXPECT_TRUE(texts.mention(anna));
    type(StoryText::picture, u"A quay at dawn @Anna "_s, 0);
    texts.leave();
    type(StoryText::style, u"Ink"_s);
    EXPECT_TRUE(soon([&] { return plan().style == u"Ink"; })) << "it is saved by itself";
    EXPECT_EQ(steps(), QStringList({u"Edit Shot"_s, u"Edit Storyboard"_s}));
    EXPECT_EQ(plan().shots[0].picture, u"A quay at dawn @Anna "_s);
    EXPECT_EQ(plan().referenceIDs, QList{anna});
    EXPECT_EQ(plan().shots[1].picture, u"A ship"_s);

    undo();
    undo();
    EXPECT_EQ(plan().shots[0].picture, u"A quay"_s);
    EXPECT_EQ(plan().referenceIDs, QList<QUuid>());
    // Typing what is already saved must add no step.
    type(StoryText::picture, u"A quay"_s, 0); // the field shows what Undo has brought back
    EXPECT_EQ(steps(), QStringList());
}

TEST_F(StoryTextsTest, WhatCannotBeSavedStaysTyped)
{
    store.library()->setBackingUp(true);
    type(StoryText::motion, u"The sea rises"_s, 1);
    // The change is refused as well, since the library takes no edits during the backup.
    EXPECT_FALSE(open.change(u"Edit Storyboard"_s, [](Storyboard &plan) { plan.shape = u"1:1"_s; }));
    EXPECT_TRUE(texts.problem().startsWith(u"Pelora is backing up"_s));
    services.state.setMode({WorkspaceMode::gallery});
    EXPECT_EQ(open.plan(), std::nullopt);
    services.state.openSequence(*row());
    // The unsaved text survives closing and reopening the film: the open storyboard shows it,
    // while the library still has an empty motion.
    EXPECT_EQ(open.plan()->shots[1].motion, u"The sea rises"_s);
    EXPECT_EQ(plan().shots[1].motion, QString());

    store.library()->setBackingUp(false);
    EXPECT_TRUE(soon([&] { return plan().shots[1].motion == u"The sea rises"; }));
    EXPECT_EQ(texts.problem(), QString());
}

TEST_F(StoryTextsTest, GoesToTheWorkspaceInWhichItWasTyped)
{
    // Holding the library keeps its tables readable after the store has moved on to another
    // workspace.
    const std::shared_ptr<Library> left = store.library();
    type(StoryText::script, u"A calm"_s);
    waited(store.openWorkspace(folder.filePath(u"Other"_s)));
    const auto script = [&] { return left->tables().sequences.record(film)->storyboard()->script; };
    EXPECT_TRUE(soon([&] { return script() == u"A calm"; }));
}
