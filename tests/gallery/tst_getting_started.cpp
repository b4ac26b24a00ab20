/*
 * Shows the getting-started view in a window and proves that one step stays the same QML item, by
 * address, while change signals and new widths arrive.
 */
#include "../jobs/studio.h"
#include "gallery/getting_started.h"
#include "store/store_test.h"
#include "ui/view_test.h"

namespace {

class FirstSteps : public ViewTest {
protected:
    FirstSteps()
        : ViewTest(&steps)
    {
        show("GettingStartedView { anchors.fill: parent; view: window.notes }", "import Pelora.Gallery");
    }
    // The window goes first, because its view refers to steps, which is destroyed right after this
    // body.
    ~FirstSteps() override { window.reset(); }

    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    GettingStarted steps{studio.services.shell, studio.payment.billing()};
};

} // namespace

TEST_F(FirstSteps, StayWhileTheWindowAndThePayerChange)
{
    const QQuickItem &step = hand().item("Generate");
    for (const int width : {900, 300, 500, 900, 300}) {
        Q_EMIT steps.changed();
        window->resize(width, 500);
        EXPECT_TRUE(hand().settles());
    }
    EXPECT_EQ(&hand().item("Generate"), &step);
}
