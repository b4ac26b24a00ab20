/*
 * Tests the sheet that adds a sound to a clip, worked through the real window by mouse and
 * keyboard. Clips and sounds are made as files, imported, and chosen in the sheet; the new clip is
 * read from the library once the sheet has closed.
 */
#include "app/tool_sheet_test.h"
#include "media/engine.h"
#include "support/media_files.h"
#include "video/add_sound_view_model.h"

namespace {

class AddingSound : public ToolSheetTest {
protected:
    // Opens the sheet as the item's menu does.
    void open(const QUuid &clip) const
    {
        // The menu entry acts on the selection, so the clip is selected first. Looking for the
        // button at the end waits until the sheet is there.
        services.state.select({clip}, clip);
        hand().click("Add Sound…");
        hand().item("Add Sound");
    }
};

} // namespace

TEST_F(AddingSound, FromTheLibraryMakesANewClip)
{
    const QUuid clip = add(makeClip(path("walk.mp4"), {.seconds = 2}));
    // Kept to show at the end that the original clip wasn't touched.
    const QByteArray before = bytes(clip);
    add(makeSound(path("rain.wav"), {.seconds = 1}));
    add(makeSound(path("steps.wav"), {.seconds = 1}));

    open(clip);
    hand().click("Listen"); // that of the newest sound
    hand().click("Stop");
    hand().click("rain-001.wav");
    hand().click("Add Sound");

    const Asset &made = this->made();
    EXPECT_EQ(made.filename(), "walk-001-with-sound-001.mp4");
    EXPECT_EQ(lineage(made), "editedFrom walk-001.mp4, soundFrom rain-001.wav");
    EXPECT_TRUE(Engine::probe(file(made.id)).result().hasSound);
    EXPECT_EQ(bytes(clip), before);
}

TEST_F(AddingSound, WorksWithTheKeyboardAlone)
{
    const QUuid clip = add(makeClip(path("walk.mp4"), {.seconds = 1, .sound = true}));
    add(makeSound(path("rain.wav"), {.seconds = 1}));
    add(makeSound(path("steps.wav"), {.seconds = 1}));
    services.sheets.setClipTool(ClipTool{ClipTool::addSound, {clip}});
    hand().item("Keep the clip’s own sound underneath, quieter");
    // The first Return must therefore do nothing. The newest sound, steps, is on top, so one Down
    // leads to rain, Space chooses it, and the last Return adds it.
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Down, Qt::Key_Space, Qt::Key_Return}) { // at first nothing is chosen
        hand().settles();
        hand().key(key);
    }
    EXPECT_EQ(lineage(made()), "editedFrom walk-001.mp4, soundFrom rain-001.wav");
}

TEST_F(AddingSound, WhatIsTypedGoesToThePageInSight)
{
    add(makeSound(path("rain.wav"), {.seconds = 1}));
    open(add(makeClip(path("walk.mp4"), {.seconds = 1})));
    hand().click("Make with AI");
    hand().item("Make Sound");
    hand().type("abc");
    hand().click("From Your Library");
    hand().type("def");
    auto &sheet = *qobject_cast<AddSoundViewModel *>(services.sheets.tool().view);
    EXPECT_EQ(sheet.making()->sound()->description(), "abc");
    hand().key(Qt::Key_Down);
    hand().key(Qt::Key_Space);
    EXPECT_TRUE(sheet.isPossible()) << "the list has the keyboard";
    hand().click("Make with AI");
    hand().type("d");
    // The page kept its "abc" while the other was in sight, and none of "def" reached it.
    EXPECT_EQ(sheet.making()->sound()->description(), "abcd");
}
