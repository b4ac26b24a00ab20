/*
 * Checks the sheet that joins sounds, from the picking of further sounds to their order, gap and
 * total length. Tests write assets to a workspace store, open a view model on their ids and
 * compare its rows as one line of text. The sheet and its picker follow the store, so an edit or a
 * deletion made while the sheet is open has to show there. File lengths and some search results
 * can arrive late, and those checks are repeated through soon(); the others expect the answer at
 * once.
 */
#include "../jobs/studio.h"
#include "assistant/assistant.h"
#include "audio/audio.h"
#include "audio/join_sounds_view_model.h"
#include "gallery/gallery.h"
#include "model/built_in_models.h"
#include "store/store_test.h"
#include "support/media_files.h"

#include <QAbstractItemModelTester>

namespace {

class JoinSoundsTest : public testing::Test {
protected:
    JoinSoundsTest() { waited(store.openWorkspace(folder.filePath("Pelora"))); }

    // Each is a day older than the one before.
    QUuid add(
        const QString &name, const QString &model = {}, const std::function<void(Asset &)> &change = [](Asset &) {})
    {
        Asset sound(std::nullopt, MediaType::audio, "Inbox/" + name, name, {});
        // The first sound gets 800,000,000 − 86,400 = 799,913,600, the next a day less, so the
        // order of adding is newest first. `change` runs afterwards and can replace what is set
        // here.
        sound.createdAt = m_next = m_next + -86'400.;
        change(sound);
        return store.requireLibrary().edit([&](Edit &edit) {
            // The generation's model is what makes a sound count as voice or music; without one,
            // add() leaves a plain sound.
            if (!model.isEmpty()) {
                Generation made;
                made.id = QUuid::createUuid();
                made.assetID = sound.id;
                made.model = model;
                edit.insert(made);
            }
            return edit.insert(sound)->id;
        });
    }
    QUuid addReal(const QString &name, double seconds)
    {
        // The file is written before the asset is recorded, so its length can be read as soon as
        // the sound is known.
        makeSound(store.workspacePath() + "/Inbox/" + name, {.seconds = seconds});
        return add(name);
    }
    // type_identity_t keeps `value` out of the deduction: Value comes from the member alone, and
    // an argument of another type is converted to it.
    template<class Value>
    void set(const QUuid &id, Value Asset::*member, const std::type_identity_t<Value> &value)
    {
        store.requireLibrary().edit([&](Edit &edit) { edit.set(store.tables().assets.record(id), member, value); });
    }
    void trash(const QUuid &id) { set(id, &Asset::deletedAt, Date::now()); }
    std::unique_ptr<JoinSoundsViewModel> open(const QList<QUuid> &ids)
    {
        return std::make_unique<JoinSoundsViewModel>(
            studio.services.shell, studio.payment.billing(), gallery.items(), edits, ids);
    }

    // "1 rain.wav (2.0 s), 2 …"
    static std::string listed(JoinSheet &sheet)
    {
        QStringList all;
        for (int row = 0; row < sheet.items()->rowCount(); ++row) {
            const auto item = sheet.items()->index(row, 0).data(Qt::UserRole).value<JoinRow>();
            all.append(QString::number(item.place) + ' ' + item.name + (item.length.isEmpty() ? "" : " (" + item.length + ')')
                + (item.playing ? "*" : ""));
        }
        return all.join(", ").toStdString();
    }
    // "rain.wav 3, …" with the places of those that are chosen
    static std::string offered(const SoundPicker &picker)
    {
        QStringList all;
        for (int row = 0; row < picker.rowCount(); ++row) {
            const auto sound = picker.index(row).data(Qt::UserRole).value<PickerRow>();
            all.append(sound.place > 0 ? sound.name + ' ' + QString::number(sound.place) : sound.name);
        }
        return all.join(", ").toStdString();
    }
    static PickerRow at(const SoundPicker &picker, int row) { return picker.index(row).data(Qt::UserRole).value<PickerRow>(); }

    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    LibraryStore &store = studio.store;
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    SoundEdits edits{store};

    const QString voice = builtIn().speech.id;
    const QString music = builtIn().music.id;

private:
    Date m_next = Date{800'000'000};
};

// The title has to be one of the choices, since the found one is called straight away.
void choose(const QList<Choice> &choices, const QString &title)
{
    std::ranges::find(choices, title, &Choice::title)->choose();
}

} // namespace

TEST_F(JoinSoundsTest, ArrangesTheSounds)
{
    // c.wav has no file behind it, so its length stays unknown and the total is 2 + 4 = 6 seconds.
    const QUuid a = addReal("a.wav", 2), b = addReal("b.wav", 4), damaged = add("c.wav");
    const auto sheet = open({a, b, damaged});
    EXPECT_FALSE(sheet->isPicking());
    EXPECT_TRUE(soon([&] { return listed(*sheet) == "1 a.wav (2.0 s), 2 b.wav (4.0 s), 3 c.wav"; })) << listed(*sheet);
    EXPECT_EQ(sheet->status(), "3 sounds · about 6.0 seconds");

    sheet->toggle(b);
    // a is first and c last already, so the first two moves do nothing. Then c goes up twice,
    // giving c a b, and a goes down once: c b a.
    sheet->moveEarlier(a);
    sheet->moveLater(damaged);
    sheet->moveEarlier(damaged);
    sheet->moveEarlier(damaged);
    sheet->moveLater(a);
    EXPECT_EQ(listed(*sheet), "1 c.wav, 2 b.wav (4.0 s)*, 3 a.wav (2.0 s)");
    sheet->leaveOut(damaged);
    EXPECT_EQ(listed(*sheet), "1 b.wav (4.0 s), 2 a.wav (2.0 s)");
    EXPECT_EQ(sheet->gap(), "Nothing, back to back");
    // The sounds last 6 s together. Pauses are added and crossfades taken off, 6 − 0.5 = 5.5, but
    // the 2 s crossfade costs just 1 s, half of the shorter sound, so 5.0 remains.
    const std::pair<const char *, const char *> totals[] = {{"A short pause (0.3 s)", "6.3"}, {"A pause (1 s)", "7.0"},
        {"A crossfade (0.5 s)", "5.5"}, {"A long crossfade (2 s)", "5.0"}};
    for (const auto &[gap, total] : totals) {
        choose(sheet->gaps(), QString::fromUtf8(gap));
        EXPECT_EQ(sheet->gap(), QString::fromUtf8(gap));
        EXPECT_EQ(sheet->status(), QString("2 sounds · about %1 seconds").arg(total));
    }

    // The second try finds b gone and does nothing. a is then the last sound, and it can't be left
    // out.
    for (int i = 0; i < 2; ++i)
        sheet->leaveOut(b);
    sheet->leaveOut(a);
    EXPECT_EQ(sheet->status(), "1 sound · about 2.0 seconds");
    EXPECT_FALSE(sheet->isPossible());
}

TEST_F(JoinSoundsTest, PausesBetweenVoicesUntilTheUserChooses)
{
    const QUuid a = add("a.wav", voice), b = add("b.wav", voice), song = add("song.wav", music), own = add("own.wav");
    const QUuid cut = add("cut.wav");
    // The cut has no generation of its own; it counts as a voice because it was trimmed from one.
    store.requireLibrary().edit([&](Edit &edit) { edit.insert(AssetRelationship(a, cut, RelationshipType::trimmedFrom)); });
    const QString pause = "A short pause (0.3 s)", none = "Nothing, back to back";
    EXPECT_EQ(open({a, b, cut})->gap(), pause);
    EXPECT_EQ(open({a, song})->gap(), none);
    EXPECT_EQ(open({a, own})->gap(), none);

    // The pause is the default here, yet picking it by hand makes it stay when a song joins the
    // voices.
    for (const bool chosen : {false, true}) {
        const auto sheet = open({a, b});
        if (chosen)
            choose(sheet->gaps(), pause);
        sheet->choose();
        sheet->picker()->pick(song);
        sheet->add();
        EXPECT_EQ(sheet->gap(), chosen ? pause : none);
    }
}

TEST_F(JoinSoundsTest, OffersFurtherSounds)
{
    const QUuid rome = studio.services.projects.createProject("Rome");
    const auto inRome = [&](Asset &sound) { sound.projectID = rome; };
    const QUuid bell = add("bell.wav", {}, inRome), old = add("old.wav"), rain = add("Rain-1.wav", music);
    const QUuid tram = add("tram.wav", voice, inRome);
    add("gone.wav", {}, [](Asset &sound) { sound.deletedAt = Date::now(); });
    add("clip.mp4", {}, [](Asset &clip) { clip.mediaType = rawText(MediaType::video); });

    const auto sheet = open({bell});
    SoundPicker &picker = *sheet->picker();
    const QAbstractItemModelTester tester(&picker, QAbstractItemModelTester::FailureReportingMode::Fatal);
    EXPECT_TRUE(sheet->isPicking());
    EXPECT_EQ(sheet->title(), "Join with Other Sounds");
    EXPECT_EQ(sheet->cancelText(), "Cancel");
    EXPECT_EQ(picker.where(), "project");
    EXPECT_EQ(offered(picker), "tram.wav");
    picker.setWhere("all");
    // tram.wav is the oldest of the three but comes first, as it shares the project of bell.wav;
    // the others follow newest first.
    EXPECT_EQ(offered(picker), "tram.wav, old.wav, Rain-1.wav");

    // What is chosen stays so while it is out of sight.
    for (const QUuid &id : {rain, old, tram, old})
        picker.pick(id);
    EXPECT_EQ(offered(picker), "tram.wav 3, old.wav, Rain-1.wav 2");
    EXPECT_EQ(at(picker, 0).tip, "Plays 3rd in the join");
    EXPECT_EQ(at(picker, 1).tip, "Choose");
    EXPECT_TRUE(soon([&] {
        picker.setSearch(" RAIN ");
        return offered(picker) == "Rain-1.wav 2";
    }));
    EXPECT_EQ(sheet->status(), "2 chosen");
    EXPECT_EQ(sheet->addText(), "Add 2 Sounds");
    EXPECT_EQ(sheet->cancelText(), "Back");
    // Deleted after it was chosen, so add() must pass over it.
    trash(tram);
    sheet->add();
    EXPECT_FALSE(sheet->isPicking());
    EXPECT_EQ(listed(*sheet), "1 bell.wav, 2 Rain-1.wav");

    sheet->choose();
    EXPECT_EQ(sheet->title(), "Add Sounds");
    EXPECT_EQ(sheet->addText(), "Add Sounds");
    // Choosing anew clears the search but keeps `all`; the sounds already in the join aren't
    // offered.
    EXPECT_EQ(offered(picker), "old.wav");
    picker.setWhere("project");
    EXPECT_EQ(picker.emptyNote(), "There are no other sounds in this project. Choose All Sounds to look everywhere.");
    picker.setSearch(" ");
    EXPECT_EQ(picker.emptyNote(), "No sounds match.");
    sheet->cancel();
    EXPECT_FALSE(sheet->isPicking());
    EXPECT_EQ(picker.search(), " ");

    // The only sound of its place
    EXPECT_EQ(open({bell})->picker()->where(), "all");
    set(old, &Asset::projectID, rome);
    EXPECT_EQ(open({bell})->picker()->where(), "project");
}

TEST_F(JoinSoundsTest, SearchesWhatItTellsOfASound)
{
    const QUuid first = add("first.wav");
    const auto lasting = [](double seconds) { return [=](Asset &sound) { sound.duration = seconds; }; };
    add("a.wav", voice, lasting(59.6));
    add("b.wav", music, lasting(61.9));
    add("c.wav", builtIn().soundEffect.id, lasting(INFINITY));
    add("d.wav", "someone/else", lasting(60));
    add("e.wav", {}, [](Asset &sound) { sound.sourceTypeRaw = rawText(AssetSourceType::imported); });
    const auto sheet = open({first});
    const SoundPicker &picker = *sheet->picker();
    const FalCatalog &catalog = studio.services.catalog;
    // 59.6 s is rounded to 60 s, while from a minute on the rest is cut: 61.9 gives 1:01. An
    // infinite length is left out.
    const QStringList details{"Voice · " + catalog.displayName(voice) + " · 60 s · ",
        "Music · " + catalog.displayName(music) + " · 1:01 · ", "Sound Effect · " + builtIn().soundEffect.name + " · ",
        "Audio · " + catalog.displayName("someone/else") + " · 1:00 · ", "Sound · Imported · "};
    for (int row = 0; row < details.size(); ++row)
        EXPECT_EQ(at(picker, row).detail.section(" · ", 0, -2) + " · ", details[row]);
    const QString day = at(picker, 0).detail.section(" · ", -1);

    sheet->picker()->setKind("music");
    EXPECT_TRUE(soon([&] { return offered(picker) == "b.wav"; }));
    sheet->picker()->setKind({});
    // `inbox` finds nothing within the project but is part of the text when sounds of all places
    // are shown; case doesn't matter.
    const std::tuple<QString, QString, std::string> searches[] = {{"1:0", "project", "b.wav, d.wav"},
        {"sound effect", "project", "c.wav"}, {"inbox", "project", ""}, {"60 S · " + day.toUpper(), "project", "a.wav"},
        {"60 s · inbox · " + day, "all", "a.wav"}, {"imported", "all", "e.wav"}, {"D.WAV", "all", "d.wav"}};
    for (const auto &[text, where, found] : searches) {
        sheet->picker()->setWhere(where);
        sheet->picker()->setSearch(text);
        EXPECT_EQ(offered(picker), found) << qPrintable(text);
    }

    // Later edits are found, too.
    sheet->picker()->setSearch("harbour");
    EXPECT_EQ(offered(picker), "");
    // The search isn't set again: a new sound has to turn up by itself.
    add("Harbour bell.wav");
    EXPECT_TRUE(soon([&] { return offered(picker) == "Harbour bell.wav"; }));
    studio.services.projects.createProject("Genoa");
    EXPECT_EQ(offered(picker), "Harbour bell.wav");
}

TEST_F(JoinSoundsTest, QuotesTheFirstSound)
{
    // Exactly 40 characters, so it is quoted whole. The second would reach 41 with `night` and is
    // cut before it, without its opening quotation mark; the third has no word end and is cut at
    // 40.
    const QString forty = "The rain in the harbour fell (all night)";
    const std::pair<QString, QString> names[] = {{forty, forty},
        {"“The rain, in the harbour, fell, all night long” she said", "The rain, in the harbour, fell, all…"},
        {QString(50, 'x'), QString(40, 'x') + "…"}};
    for (const auto &[name, quoted] : names) {
        const QUuid id = add("a.wav", voice);
        store.requireLibrary().edit(
            [&](Edit &edit) { edit.set(store.tables().generationIndex.first(id), &Generation::prompt, name); });
        EXPECT_EQ(open({id})->message().section("after “", 1).section("”. They", 0, 0), quoted);
    }
}

TEST_F(JoinSoundsTest, SoundsMayLeaveTheLibrary)
{
    const QUuid a = add("a.wav"), b = add("b.wav"), c = add("c.wav");
    Assistant assistant(studio.services.shell, studio.payment);
    const Audio audio(studio.services.shell, studio.payment, assistant, gallery, studio.jobs);
    Sheets &sheets = studio.services.sheets;
    // Opened through Sheets instead of open(), so that the test can see the tool close.
    sheets.setClipTool(ClipTool{ClipTool::join, {a, b}});
    auto *sheet = qobject_cast<JoinSoundsViewModel *>(studio.services.sheets.tool().view);
    ASSERT_TRUE(sheet);
    sheet->choose();
    sheet->picker()->pick(c);
    sheet->toggle(c);
    trash(a);
    EXPECT_EQ(listed(*sheet), "1 b.wav");
    // c.wav was third; with a gone it moves up to 2, though it is chosen and not yet added.
    EXPECT_EQ(offered(*sheet->picker()), "c.wav 2");
    store.requireLibrary().edit([&](Edit &edit) { edit.remove(store.tables().assets.record(c)); });
    EXPECT_EQ(offered(*sheet->picker()), "");
    // One sound left keeps the tool open; it closes when the last one goes.
    EXPECT_TRUE(sheets.clipTool());
    trash(b);
    EXPECT_FALSE(sheets.clipTool());
}
