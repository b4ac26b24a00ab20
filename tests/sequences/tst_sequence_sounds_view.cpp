#include "sequences/sequence_sounds_view_model.h"
#include "shell/pages.h"
#include "shell/services.h"
#include "store/saved_sequences.h"
#include "store/store_test.h"
#include "ui/view_test.h"

namespace {

// A clip of ten seconds with a sound under it.
class SequenceSoundsView : public ViewTest {
protected:
    SequenceSoundsView()
        : ViewTest(&sounds)
    {
        waited(services.store.openWorkspace(folder.filePath("Pelora")));
        const auto add = [this](const QString &name, MediaType type, double seconds) {
            Asset asset({}, type, u"Inbox/"_s + name, name, {});
            asset.duration = seconds;
            return services.store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
        };
        const QUuid id = services.savedSequences.createSequence({}, {});
        services.savedSequences.addToSequence(id, {add("sea.mp4", MediaType::video, 10)});
        const QUuid rain = add("rain.wav", MediaType::audio, 4);
        services.savedSequences.changeSequence(
            id, "Lay", [&](SequenceDraft &draft) { draft.sounds.append({.id = QUuid::createUuid(), .assetID = rain}); });
        services.pages.openSequence(sequence());
    }
    ~SequenceSoundsView() override { window.reset(); }

    const ClipSequence &sequence() const { return *services.store.tables().sequences.rows().first(); }

    const WorkspaceFolder folder;
    Services services{folder.filePath("settings")};
    OpenSequence open{services.shell};
    LocalMedia local{services.store};
    SequenceSoundsViewModel sounds{services.shell, local, open};
};

} // namespace

TEST_F(SequenceSoundsView, MovesASoundWhereThereIsLittleRoom)
{
    const int width = 409; // beside the plan of a film
    show("SequenceSounds { width: 409; view: window.notes }", "import Pelora.Sequences");
    const QQuickItem &sound = hand().item("Start of rain.wav");
    const QPoint middle = sound.mapToScene(sound.boundingRect().center()).toPoint();
    QTest::mousePress(window.get(), Qt::LeftButton, {}, middle);
    for (const int way : {10, 30})
        QTest::mouseMove(window.get(), middle + QPoint(way, 0));
    QTest::mouseRelease(window.get(), Qt::LeftButton, {}, middle + QPoint(30, 0));
    EXPECT_GT(sequence().sounds().first().at, 1);
    EXPECT_LT(sequence().sounds().first().at, 5);

    const QQuickItem &remove = hand().item("Take this sound out of the sequence");
    EXPECT_LE(remove.mapToScene({remove.width(), 0}).x(), width);
}
