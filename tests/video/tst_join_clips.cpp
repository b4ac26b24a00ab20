/*
 * Tests the list in which clips are put in order before they are joined. The view model is given
 * ids and looks up the clips in the store, so a change to the library shows in an open sheet.
 * Whether a clip continues another depends on its place, and is worked out anew whenever a clip is
 * moved or left out. These tests read the list and what the sheet says; they join nothing.
 */
#include "../jobs/studio.h"
#include "store/store_test.h"
#include "video/join_clips_view_model.h"

namespace {

class JoinClipsTest : public testing::Test {
protected:
    JoinClipsTest() { waited(store.openWorkspace(folder.filePath("Pelora"))); }
    QUuid add(const QString &name, MediaType type = MediaType::video)
    {
        // Only a row is inserted, with no length, which is why the summary below tells 0.0
        // seconds.
        return store.requireLibrary().edit(
            [&](Edit &edit) { return edit.insert(Asset(std::nullopt, type, "Inbox/" + name, name, {}))->id; });
    }
    // "b.mp4 continues 1"
    static std::string listed(JoinSheet &sheet)
    {
        QStringList all;
        for (int row = 0; row < sheet.items()->rowCount(); ++row) {
            // The row is read through the model's user role, as a view would. A continuation is
            // listed as "b.mp4 < Continues clip 2", with clips counted from 1.
            const auto clip = sheet.items()->index(row, 0).data(Qt::UserRole).value<JoinRow>();
            all.append(clip.name + (clip.continues.isEmpty() ? QString() : " < " + clip.continues));
        }
        return all.join(", ").toStdString();
    }

    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    LibraryStore &store = studio.store;
    LocalMedia local{store};
    ClipEdits edits{local};
};

} // namespace

TEST_F(JoinClipsTest, MarksTheClipsThatContinueTheOneBefore)
{
    const QUuid a = add("a.mp4"), b = add("b.mp4"), other = add("other.mp4"), frame = add("frame.png", MediaType::image);
    // A continuation takes two links that share the frame: from the first clip to its frame, and
    // from that frame to the next clip.
    store.requireLibrary().edit([&](Edit &edit) {
        edit.insert(AssetRelationship(a, frame, RelationshipType::frameOf));
        edit.insert(AssetRelationship(frame, b, RelationshipType::imageToVideo));
    });
    JoinClipsViewModel sheet(studio.services.shell, studio.payment.billing(), edits, {other, a, b});
    EXPECT_EQ(listed(sheet), "other.mp4, a.mp4, b.mp4 < Continues clip 2");
    EXPECT_TRUE(sheet.isContinuing());
    // Before its source a clip continues nothing, although the links are still there.
    sheet.moveEarlier(b);
    EXPECT_EQ(listed(sheet), "other.mp4, b.mp4, a.mp4");
    EXPECT_FALSE(sheet.isContinuing());
    sheet.moveLater(b);
    sheet.leaveOut(other);
    // The sheet ignores this, as one clip can't be joined.
    sheet.leaveOut(a); // two must stay
    EXPECT_EQ(listed(sheet), "a.mp4, b.mp4 < Continues clip 1");
    EXPECT_EQ(sheet.summary(), "2 clips · about 0.0 seconds");
    EXPECT_TRUE(sheet.isPossible());

    EXPECT_EQ(sheet.message(),
        "The clips play one after another as one new clip. They are joined on this computer: nothing is "
        "sent. The clips themselves are left as they are.")
        << "This build has no gateway";
    // Removing the row is different from leaving a clip out: it takes the list below two, and
    // joining is no longer possible.
    store.requireLibrary().edit([&](Edit &edit) { edit.remove(store.tables().assets.record(a)); });
    EXPECT_EQ(listed(sheet), "b.mp4");
    EXPECT_FALSE(sheet.isPossible());
}
