/*
 * Loads small QML scenes with show(), presses keys through hand(), and judges by the window's
 * title or by the list of its running animations that animations start in step and run only while
 * they can be seen.
 */
#include "ui/view_test.h"

namespace {

class Lights : public ViewTest { };

} // namespace

TEST_F(Lights, AreInStepFromTheirFirstFrameOn)
{
    show("Item { id: all; visible: false; MotionClock { id: clock } }"
         "Shortcut { sequence: \"H\"; onActivated: { all.visible = true; window.title = clock.now > 0; } }");
    // The handler shows the clock and reads it in one go, with no frame between, so "true" needs a
    // time above 0 at once.
    hand().key(Qt::Key_H);
    EXPECT_EQ(window->title(), "true");
}

TEST_F(Lights, MoveOnlyWhileTheyAreSeen)
{
    show(R"(
        Item {
            id: all; anchors.fill: parent
            WorkingOverlay { anchors.fill: parent; work: InPlaceWork.Edit; caption: "Editing"; since: new Date(); backdrop: true }
            GeneratingWaveform { width: 100; height: 40 }
            PeloraProgressBar { indeterminate: true }
            Spinner { }
        }
        Shortcut { sequence: "H"; onActivated: all.visible = !all.visible })",
        "import Pelora.Jobs");
    // Waits for either state: with expected true the list must become non-empty, with false empty.
    const auto moving = [&](bool expected) { return soon([&] { return runningAnimations(*window).isEmpty() != expected; }); };
    EXPECT_TRUE(moving(true));
    hand().key(Qt::Key_H);
    EXPECT_TRUE(moving(false));
    hand().key(Qt::Key_H);
    EXPECT_TRUE(moving(true));
    window->showMinimized();
    EXPECT_TRUE(moving(false));
    window->showNormal();
    EXPECT_TRUE(moving(true));
    window->close();
    EXPECT_TRUE(moving(false));
}
