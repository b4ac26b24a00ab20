/*
 * Tests the sheet that lays a sound under a clip: which clips it lists, in what order, and what
 * becomes of the choice. A test opens the sheet by setting the clip tool in the shared sheets
 * service and takes the view model from there. The list stays live, so clips added or trashed
 * later show up in a sheet that is already open. Adding runs in the background, and its outcome is
 * awaited with soon.
 */
#include "../jobs/studio.h"
#include "assistant/assistant.h"
#include "gallery/gallery.h"
#include "store/store_test.h"
#include "video/lay_under_clip_view_model.h"
#include "video/video.h"

namespace {

class LayUnderClipTest : public testing::Test {
protected:
    LayUnderClipTest() { waited(store.openWorkspace(folder.filePath("Pelora"))); }

    // Each is a day older than the one before.
    QUuid add(const QString &name, MediaType type = MediaType::video, std::optional<QUuid> project = {})
    {
        Asset asset(project, type, "Inbox/" + name, name, {});
        // The date steps back before it is used, so clips added later are older. Newest first is
        // therefore the order in which a test adds them.
        asset.createdAt = m_next = m_next + -86'400.;
        return store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    LayUnderClipViewModel &open(const QUuid &sound)
    {
        studio.services.sheets.setClipTool(ClipTool{ClipTool::layUnder, {sound}});
        // The view belongs to the tool that is open, so a reference from an earlier call should
        // not be used after the next one.
        return *qobject_cast<LayUnderClipViewModel *>(studio.services.sheets.tool().view);
    }
    // "a.mp4 in Rome*, …"; a star marks the chosen one
    static std::string listed(LayUnderClipViewModel &sheet)
    {
        const CompanionList &clips = *sheet.clips();
        QStringList all;
        for (int row = 0; row < clips.rowCount(); ++row) {
            const auto text = [&](int role) { return clips.data(clips.index(row), role).toString(); };
            // Name, place and choice are read through the list's roles, so the tests see what a
            // view would get.
            const bool chosen = clips.data(clips.index(row), CompanionList::Chosen).toBool();
            all.append(text(CompanionList::Name) + " in " + text(CompanionList::Place) + (chosen ? "*" : ""));
        }
        return all.join(", ").toStdString();
    }

    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    LibraryStore &store = studio.store;
    // The order counts: the video object takes the assistant and the gallery, which must be built
    // before it.
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    Assistant assistant{studio.services.shell, studio.payment};
    Video video{studio.services.shell, studio.payment, assistant, gallery, studio.jobs};

private:
    Date m_next = Date::now();
};

} // namespace

TEST_F(LayUnderClipTest, ListsClipsOfTheSoundsPlaceFirst)
{
    const QUuid rome = studio.services.projects.createProject("Rome");
    const QUuid loose = add("rain.wav", MediaType::audio);
    // The sheet opens while there is no clip at all. The same sheet is read again below, after
    // clips were added.
    LayUnderClipViewModel &nothing = open(loose);
    EXPECT_TRUE(nothing.isEmpty());
    EXPECT_FALSE(nothing.isPossible());
    EXPECT_EQ(nothing.message(),
        "Choose a clip to lay “rain.wav” under. It starts with the picture and stops where the clip ends. A new clip is made on "
        "this computer.");

    const QUuid a = add("a.mp4");
    add("b.mp4", MediaType::video, rome);
    add("c.png", MediaType::image);
    add("d.mp4", MediaType::video, rome);
    add("e.mp4");
    // The sound is in the Inbox, so the clips there come first, then those of Rome, newest first
    // within a place. The picture isn't listed.
    EXPECT_EQ(listed(nothing), "a.mp4 in Inbox, e.mp4 in Inbox, b.mp4 in Rome, d.mp4 in Rome");
    // The same clips, but for a sound that is in Rome: now the clips of Rome lead.
    LayUnderClipViewModel &sheet = open(add("song.mp3", MediaType::audio, rome));
    EXPECT_EQ(listed(sheet), "b.mp4 in Rome, d.mp4 in Rome, a.mp4 in Inbox, e.mp4 in Inbox");

    sheet.choose(a);
    EXPECT_EQ(listed(sheet), "b.mp4 in Rome, d.mp4 in Rome, a.mp4 in Inbox*, e.mp4 in Inbox");
    EXPECT_TRUE(sheet.isPossible());
    // Trashing the chosen clip drops the choice with it, and no other clip is chosen in its stead.
    studio.services.curation.trash({a});
    EXPECT_EQ(listed(sheet), "b.mp4 in Rome, d.mp4 in Rome, e.mp4 in Inbox");
    EXPECT_FALSE(sheet.isPossible());
}

TEST_F(LayUnderClipTest, AFailureKeepsTheChoice)
{
    const QUuid clip = add("gone.mp4");
    LayUnderClipViewModel &sheet = open(add("gone.wav", MediaType::audio));
    sheet.choose(clip);
    // Both items are rows whose files were not made here, so the edit has to fail. The sheet is
    // busy at once, which blocks a second start.
    sheet.add();
    EXPECT_TRUE(sheet.busy());
    EXPECT_FALSE(sheet.isPossible());
    EXPECT_TRUE(soon([&] { return !sheet.busy(); }));
    EXPECT_NE(sheet.error(), "");
    // The sheet stays open with the same clip chosen, so another try needs no new choice.
    EXPECT_TRUE(sheet.isPossible() && sheet.isOpen());
    EXPECT_EQ(listed(sheet), "gone.mp4 in Inbox*");
}
