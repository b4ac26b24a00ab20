#include "base/json.h"
#include "sequences/clip_strip_view_model.h"
#include "sequences/sequence_editor_view_model.h"
#include "shell/services.h"
#include "store/saved_sequences.h"
#include "store/store_test.h"
#include "support/playing.h"

#include <QGuiApplication>
#include <QSignalSpy>

namespace {

class SequenceEditorTest : public testing::Test {
protected:
    SequenceEditorTest()
    {
        waited(store.openWorkspace(folder.filePath("Pelora")));
        clip = waited(services.import.importOne(makeCountingClip(folder.filePath("walk.mp4")), {}));
        QObject::connect(&store, &LibraryStore::failed, &store, [this](const QString &message) { failures.append(message); });
    }
    // Opens a new sequence in which the clip plays as often.
    void show(int clips)
    {
        id = services.savedSequences.createSequence({}, {});
        services.savedSequences.addToSequence(id, QList<QUuid>(clips, clip));
        services.pages.openSequence(*store.tables().sequences.record(id));
        if (Player *player = editor.preview()->player())
            player->setRoom({64, 48}); // what a view does
    }
    void change(const SavedSequences::Change &change) { services.savedSequences.changeSequence(id, "Change", change); }
    int frame() { return editor.preview()->player() ? frameNumber(editor.preview()->player()->picture()) : -1; }
    bool shows(int number)
    {
        return soon([&] { return frame() == number; });
    }

    const WorkspaceFolder folder;
    Services services{folder.filePath("settings")};
    LibraryStore &store = services.store;
    LocalMedia local{store};
    OpenSequence open{services.shell};
    SequenceEditorViewModel editor{services.shell, local, open};
    QUuid clip;
    QUuid id;
    QStringList failures;
};

} // namespace

TEST_F(SequenceEditorTest, EndsWithItsWorkspace)
{
    const ClipStripViewModel strip(services.shell, open);
    show(1);
    EXPECT_EQ(strip.count(), 1);
    waited(store.openWorkspace(folder.filePath("Other")));
    EXPECT_EQ(strip.count(), 0);
}

TEST_F(SequenceEditorTest, ThePreviewFollowsEachEditWithoutGoingBlack)
{
    show(2);
    EXPECT_TRUE(editor.preview()->isWaiting());
    ASSERT_TRUE(soon([&] { return editor.preview()->player(); }));
    editor.preview()->player()->setRoom({64, 48});
    ASSERT_TRUE(shows(0));
    EXPECT_TRUE(soon([&] { return !editor.preview()->isWaiting(); }));
    EXPECT_EQ(editor.length(), "4.0 s");
    editor.preview()->player()->seek(2.4);
    ASSERT_TRUE(shows(10));

    bool black = false;
    QObject::connect(editor.preview(), &SequencePreview::changed, &editor, [&] { black |= frame() < 0; });
    const auto startLater = [](double start) { return [start](SequenceDraft &draft) { draft.clips.last().start = start; }; };
    change(startLater(0.4));
    change(startLater(0.8)); // the one before is late
    EXPECT_EQ(frame(), 10);
    EXPECT_TRUE(shows(30));
    EXPECT_DOUBLE_EQ(editor.preview()->player()->time(), 2.4);
    EXPECT_EQ(editor.length(), "3.2 s");

    // Meanwhile the old one can still be used.
    change(startLater(0));
    editor.preview()->player()->seek(1);
    EXPECT_TRUE(soon([&] { return editor.preview()->player()->length() == 4; }));
    EXPECT_EQ(frame(), 25);
    const Player *before = editor.preview()->player();
    EXPECT_TRUE(editor.rename(" Walk "));
    EXPECT_EQ(editor.title(), "Walk");
    EXPECT_FALSE(editor.rename(" "));
    EXPECT_EQ(editor.preview()->player(), before);
    EXPECT_FALSE(black);

    change([](SequenceDraft &draft) { draft.clips.clear(); });
    EXPECT_FALSE(editor.preview()->player());
    EXPECT_FALSE(editor.preview()->isWaiting());
    EXPECT_EQ(editor.length(), "");
}

TEST_F(SequenceEditorTest, SaysWhyItCantPlay)
{
    show(1);
    ASSERT_TRUE(soon([&] { return editor.canProduce(); }));
    const Asset *asset = store.tables().assets.record(clip);
    store.library()->edit([&](Edit &edit) { edit.set(asset, &Asset::deletedAt, std::optional(Date::now())); });
    EXPECT_TRUE(soon([&] { return !editor.preview()->failure().isEmpty(); }));
    EXPECT_EQ(editor.preview()->failure(), "Add a clip to the sequence first.");
    EXPECT_FALSE(editor.canProduce());
    store.library()->edit([&](Edit &edit) { edit.set(asset, &Asset::deletedAt, std::optional<Date>()); });
    EXPECT_TRUE(soon([&] { return editor.canProduce(); }));
    EXPECT_EQ(editor.preview()->failure(), "");

    services.savedSequences.trashSequence(id);
    EXPECT_FALSE(editor.isAvailable());
    EXPECT_FALSE(editor.preview()->player());
}

TEST_F(SequenceEditorTest, NamesAClipWhoseFileIsGone)
{
    ClipStripViewModel strip(services.shell, open);
    const auto &cards = *static_cast<ValueList<ClipCardRow> *>(strip.cards());
    const Folder workspace = store.library()->workspace();
    const QString file = store.tables().assets.record(clip)->localFilePath;
    workspace.move(file, "gone.mp4");
    show(2);
    ASSERT_TRUE(soon([&] { return !editor.preview()->failure().isEmpty(); }));
    EXPECT_EQ(editor.preview()->failure(), "“walk-001.mp4” is missing.");
    EXPECT_TRUE(cards.values()[0].missing && cards.values()[1].missing);

    // It goes on when somebody brings the file back, or its disk.
    workspace.move("gone.mp4", file);
    Q_EMIT qGuiApp->applicationStateChanged(Qt::ApplicationActive);
    EXPECT_TRUE(soon([&] { return editor.preview()->player(); }));
    EXPECT_FALSE(cards.values()[0].missing);
    workspace.move(file, "gone.mp4");
    change([](SequenceDraft &draft) { draft.clips.last().start = 0.4; });
    ASSERT_TRUE(soon([&] { return cards.values()[0].missing; }));
    workspace.move("gone.mp4", file);
    Q_EMIT store.library()->diskBack(false);
    EXPECT_TRUE(soon([&] { return editor.preview()->player(); }));
}

TEST_F(SequenceEditorTest, ProducingGoesOnWhenItIsLeft)
{
    show(1);
    ASSERT_TRUE(soon([&] { return editor.canProduce(); }));
    editor.produce();
    editor.produce();
    EXPECT_TRUE(editor.isProducing());
    editor.goBack();
    EXPECT_FALSE(editor.isProducing());
    EXPECT_FALSE(editor.preview()->player());
    services.pages.openSequence(*store.tables().sequences.record(id));
    EXPECT_TRUE(editor.isProducing());
    ASSERT_TRUE(soon([&] { return !editor.isProducing(); }));
    EXPECT_EQ(store.tables().assets.rows().size(), 2);
    EXPECT_EQ(failures, QStringList());

    ASSERT_TRUE(editor.hasResult());
    editor.openResult();
    EXPECT_EQ(services.state.mode().id, store.tables().sequences.record(id)->exportedAssetID);
    EXPECT_EQ(services.state.assetReturnMode().id, id);
}
