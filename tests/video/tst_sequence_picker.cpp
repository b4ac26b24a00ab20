/*
 * Tests the picker that offers clips, sounds or pictures and gives back the ids that were picked.
 * A test opens it with an offer that tells the kind, the project, what to leave out and the texts;
 * the answer comes through a callback, which the fixture collects in answers. Rows come from the
 * gallery's items, which are read and searched in the background, so some checks repeat a search
 * until it takes hold. An opening ends with the picks, with an empty answer on cancel, or with
 * none when the workspace changes.
 */
#include "../jobs/studio.h"
#include "gallery/gallery.h"
#include "model/built_in_models.h"
#include "providers/fal_catalog.h"
#include "shell/sheets.h"
#include "store/store_test.h"
#include "video/sequence_picker.h"

#include <QAbstractItemModelTester>

namespace {

class SequencePickerTest : public testing::Test {
protected:
    SequencePickerTest() { waited(store.openWorkspace(folder.filePath("Pelora"))); }

    // Each is a day older than the one before.
    QUuid add(
        const QString &name, MediaType type = MediaType::video, const std::function<void(Asset &)> &change = [](Asset &) {})
    {
        Asset asset(std::nullopt, type, "Inbox/" + name, name, {});
        // The date steps back a day before it is used, so the rows, newest first, come in the
        // order of adding.
        asset.createdAt = m_next = m_next + -86'400.;
        change(asset);
        return store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    void open(const SequencePicker::Offer &offer)
    {
        // An entry is appended for each call, so the size of answers tells how often the picker
        // has answered.
        picker.open(offer, [this](const QList<QUuid> &ids) { answers.append(ids); });
    }
    PickerRow at(int row) const { return picker.index(row).data(Qt::UserRole).value<PickerRow>(); }
    // "b.mp4 1, a.mp4" with the numbers of those that are picked
    std::string offered() const
    {
        QStringList all;
        // Places count from 1 in the order of picking, and 0 means the row isn't picked.
        for (int row = 0; row < picker.rowCount(); ++row)
            all.append(at(row).place > 0 ? at(row).name + ' ' + QString::number(at(row).place) : at(row).name);
        return all.join(", ").toStdString();
    }

    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    LibraryStore &store = studio.store;
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    SequencePicker picker{studio.services.shell, gallery.items()};
    // Declared after the picker, which it watches. It checks the model's signals and row counts
    // through every test here, and a mistake ends the run at once.
    QAbstractItemModelTester tester{&picker, QAbstractItemModelTester::FailureReportingMode::Fatal};
    QList<QList<QUuid>> answers;

private:
    // A fixed date, so the rows have the same days whenever the tests run.
    Date m_next = Date{800'000'000};
};

} // namespace

TEST_F(SequencePickerTest, OffersWhatSuits)
{
    const QUuid rome = studio.services.projects.createProject("Rome");
    const auto inRome = [&](Asset &asset) { asset.projectID = rome; };
    // A media type the program doesn't know; the item is still offered among the pictures below.
    const auto strange = [&](Asset &asset) { asset.mediaType = "hologram"; };
    const QUuid tram = add("tram.mp4", MediaType::video, inRome), sea = add("sea.mp4");
    add("gone.mp4", MediaType::video, [&](Asset &clip) { clip.deletedAt = Date::now(); });
    add("bell.wav", MediaType::audio);
    add("map.png", MediaType::image, strange);

    open({.projectID = rome});
    EXPECT_TRUE(picker.isOpen());
    EXPECT_EQ(picker.title(), "Add Clips");
    EXPECT_EQ(offered(), "tram.mp4");
    picker.setWhere("all");
    EXPECT_EQ(offered(), "tram.mp4, sea.mp4");

    // The project's only clip is left out, so the picker opens on all clips instead of an empty
    // list. Going back to the project by hand is still possible and explains why nothing is there.
    open({.projectID = rome, .excluded = {tram}}); // nothing else is there
    EXPECT_EQ(picker.where(), "all");
    EXPECT_EQ(offered(), "sea.mp4");
    picker.setWhere("project");
    EXPECT_EQ(picker.emptyNote(), "There are none in this project. Choose All Clips to look everywhere.");
    open({.excluded = {tram, sea}});
    EXPECT_EQ(picker.emptyNote(), "There are no clips in this workspace yet.");
    picker.setSearch(" ");
    EXPECT_EQ(picker.emptyNote(), "Nothing matches.");

    open({.kind = MediaType::audio});
    EXPECT_EQ(picker.title(), "Add Sound");
    EXPECT_EQ(offered(), "bell.wav");
    // The offer's own texts take the place of the usual ones.
    open({.kind = MediaType::image, .title = "Choose a Still", .message = "For shot 2.", .actionTitle = "Use It"});
    EXPECT_EQ((QStringList{picker.title(), picker.message(), picker.actionTitle()}),
        (QStringList{"Choose a Still", "For shot 2.", "Use It"}));
    EXPECT_EQ(offered(), "map.png");
    EXPECT_EQ(picker.wheres().last().label, "All Images");
}

TEST_F(SequencePickerTest, GivesWhatWasPickedInItsOrder)
{
    const QUuid a = add("a.mp4"), b = add("b.mp4"), c = add("c.mp4"), d = add("d.mp4");
    open({});
    EXPECT_EQ(picker.status(), "Click to choose.");
    EXPECT_EQ(picker.actionTitle(), "Add");
    // With nothing picked this does nothing: no answer, and the picker stays open.
    picker.add();
    EXPECT_TRUE(picker.isOpen());
    // Picking again takes a pick back. The second d removes the first place, so c, a and b move up
    // from 2, 3 and 4 to 1, 2 and 3.
    for (const QUuid &id : {d, c, a, b, d})
        picker.pick(id);
    EXPECT_EQ(offered(), "a.mp4 2, b.mp4 3, c.mp4 1, d.mp4");
    EXPECT_EQ(picker.actionTitle(), "Add 3");
    // The search is set anew on each try, because its result comes later. Picks that the search
    // hides still count, as the status shows.
    EXPECT_TRUE(soon([&] {
        picker.setSearch("D.MP");
        return offered() == "d.mp4";
    }));
    EXPECT_EQ(picker.status(), "3 chosen");
    studio.services.curation.trash({c});
    store.requireLibrary().edit([&](Edit &edit) { edit.remove(store.tables().assets.record(a)); });
    // The clip in the trash is still given, as its row exists, while the removed one is left out.
    // The second call finds the picker closed and must not answer again.
    picker.add();
    picker.add();
    EXPECT_EQ(answers, (QList<QList<QUuid>>{{c, b}}));
    EXPECT_FALSE(picker.isOpen());

    open({.single = true}); // nothing is left of the opening before
    EXPECT_EQ(offered(), "b.mp4, d.mp4");
    // With a single choice the second pick replaces the first, and picking it again leaves none.
    picker.pick(b);
    picker.pick(d);
    EXPECT_EQ(offered(), "b.mp4, d.mp4 1");
    picker.pick(d);
    EXPECT_FALSE(picker.canAdd());
    picker.pick(d);
    // Cancelling answers with an empty list even though d is picked, so whoever asked learns that
    // it is over.
    picker.cancel();
    EXPECT_EQ(answers.last(), QList<QUuid>());

    open({});
    // A change of workspace closes the picker without calling back, so there are still just two
    // answers.
    waited(store.openWorkspace(folder.filePath("Other")));
    EXPECT_FALSE(picker.isOpen());
    EXPECT_EQ(offered(), "");
    EXPECT_EQ(answers.size(), 2);
}

TEST_F(SequencePickerTest, SearchesWhatARowTells)
{
    const auto lasting = [](double seconds) { return [=](Asset &clip) { clip.duration = seconds; }; };
    const auto imported = [](Asset &clip) { clip.sourceTypeRaw = rawText(AssetSourceType::imported); };
    // Ties a generation to the asset. Its prompt, without the blanks around it, becomes the row's
    // name in place of the file's.
    const auto make = [&](const QUuid &id, const QString &status) {
        Generation made;
        made.id = QUuid::createUuid();
        made.assetID = id;
        made.model = builtIn().speech.id;
        made.prompt = " A Café at night\n";
        made.status = status;
        store.requireLibrary().edit([&](Edit &edit) { edit.insert(made); });
    };
    make(add("a.mp4", MediaType::video, lasting(75.3)), JobStatus::completed);
    make(add("b.mp4", MediaType::video, imported), "imported");
    add("c.mp4", MediaType::video, lasting(5));
    open({});
    const QString model = studio.services.catalog.displayName(builtIn().speech.id);
    // The day is the last part of the detail. It is taken from the row and reused, which leaves
    // the date's format out of the test.
    const QString day = at(0).detail.section(" · ", -1);
    EXPECT_EQ(at(0).name, "A Café at night");
    EXPECT_EQ(at(0).detail, model + " · 1:15.3 · " + day);
    // The second clip has a generation too, but as an import it tells that instead of the model,
    // so the model's name finds only the first clip.
    EXPECT_EQ(at(1).detail.section(" · ", 0, 0), "Imported");
    EXPECT_EQ(at(2).detail.section(" · ", 0, 0), "5.0 s");

    EXPECT_TRUE(soon([&] { // until the items are read
        picker.setSearch("nowhere");
        return offered().empty();
    }));
    // The number is how many rows match. Case and outer blanks don't count but accents do, so
    // "cafe" finds nothing. A row tells its place only when all clips are shown, so "inbox" finds
    // none in the project and three overall. A search may also span parts of the detail, as "5.0 s
    // · Inbox" does, and blanks alone filter nothing.
    const std::tuple<QString, QString, int> searches[] = {{"CAFÉ ", "project", 2}, {"cafe", "project", 0}, {model, "project", 1},
        {"c.mp", "project", 1}, {"inbox", "project", 0}, {"inbox", "all", 3}, {"5.0 s · Inbox", "all", 1}, {"  ", "all", 3}};
    for (const auto &[text, where, count] : searches) {
        picker.setWhere(where);
        picker.setSearch(text);
        EXPECT_EQ(picker.rowCount(), count) << qPrintable(text);
    }
}
