/*
 * Shows the strip of clips in a real window and checks that its button for more clips can be
 * reached by mouse and keyboard, with no clips and with more than fit. The strip only asks for
 * clips through a signal of the OpenSequence, and the test counts those signals.
 */
#include "sequences/clip_strip_view_model.h"
#include "shell/pages.h"
#include "shell/services.h"
#include "store/saved_sequences.h"
#include "store/store_test.h"
#include "ui/view_test.h"

#include <QSignalSpy>

namespace {

class ClipStripView : public ViewTest {
protected:
    // The base class gets the address of strip before strip is built, so it may keep the pointer
    // but not use it until show.
    ClipStripView()
        : ViewTest(&strip)
    {
        waited(services.store.openWorkspace(folder.filePath("Pelora")));
        const QUuid id = services.savedSequences.createSequence({}, {});
        services.pages.openSequence(*services.store.tables().sequences.record(id));
        show("ClipStrip { x: 10; width: parent.width - 20; view: window.notes } PeloraButton { y: 200; text: 'below' }",
            "import Pelora.Sequences");
    }
    // The window belongs to the base class and would outlive the view model and services it shows,
    // so it has to go first.
    ~ClipStripView() override { window.reset(); }

    // Of five seconds, so that four of them fill the window.
    void addClips(int count)
    {
        for (int i = 0; i < count; ++i) {
            Asset asset({}, MediaType::video, "Inbox/clip.mp4", "clip.mp4", {});
            asset.duration = 5;
            const QUuid id = services.store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
            services.savedSequences.addToSequence(open.id(), {id});
        }
    }

    const WorkspaceFolder folder;
    Services services{folder.filePath("settings")};
    OpenSequence open{services.shell};
    ClipStripViewModel strip{services.shell, open};
};

} // namespace

TEST_F(ClipStripView, HasRoomForMoreAfterItsLastClip)
{
    const QSignalSpy asked(&open, &OpenSequence::pickingAsked);
    hand().click("Add clips");
    EXPECT_EQ(asked.count(), 1);
    // Twice as many as fill the window, so the button after them starts out of sight and has to be
    // scrolled to.
    addClips(8);
    hand().item("Clip 8, 5.0 s");
    EXPECT_EQ(hand().tabFaults(), QStringList());
    hand().tabTo("Add clips");
    hand().key(Qt::Key_Return);
    EXPECT_EQ(asked.count(), 2);
    hand().click("Add clips");
    EXPECT_EQ(asked.count(), 3);
}
