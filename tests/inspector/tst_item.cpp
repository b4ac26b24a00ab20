/*
 * Follows one inspected item through editing, undo, renaming, the Trash and the loss of its file.
 * A test adds items, selects one, and then works on the overview, preview or file view model, all
 * of which take their item from the same Inspected. Typed text is a draft first and reaches the
 * library when it is committed, when the item is left, after a while, or at finish(). Since much
 * of this is finished later, results are awaited with soon() or waited(), and steps() tells which
 * edits have really been made.
 */
#include "billing/payment.h"
#include "gallery/gallery.h"
#include "inspector/file_facts_view_model.h"
#include "inspector/file_texts.h"
#include "inspector/overview_view_model.h"
#include "inspector/preview_view_model.h"
#include "jobs/jobs.h"
#include "shell/services.h"
#include "store/store_test.h"
#include "support/full_disk.h"
#include "support/media_files.h"
#include "support/stand_ins.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QSignalSpy>

namespace {

class InspectedItem : public testing::Test {
protected:
    InspectedItem() { open("Pelora"); }
    void open(const char *name) { waited(store.openWorkspace(folder.filePath(QLatin1String(name)))); }

    // The content of the file is just its name, so an item made here is no readable picture. The
    // change comes before the insertion and the writing, so a path set by it is also where the
    // file goes.
    QUuid add(
        const char *name, const std::function<void(Asset &)> &change = [](Asset &) {})
    {
        Asset asset(std::nullopt, MediaType::image, u"Inbox/imported/"_s + QLatin1String(name), {}, {});
        change(asset);
        store.library()->workspace().write(asset.localFilePath, name);
        return store.library()->edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    const Asset &item(const QUuid &id) const { return *store.tables().assets.record(id); }
    void inspect(const QUuid &id) { services.state.select({id}, id); }
    // The names of the steps that can be undone. An empty string means that nothing was written,
    // and a step that was undone no longer counts.
    std::string steps() const
    {
        QStringList names;
        for (const LibraryEdit &step : store.library()->history().undo())
            names.append(step.name);
        return names.join(u',').toStdString();
    }
    static std::string textOf(QAbstractItemModel *facts)
    {
        QStringList lines;
        for (int row = 0; row < facts->rowCount(); ++row) {
            const auto line = facts->index(row, 0).data(Qt::UserRole).value<DetailLine>();
            lines.append(line.id + u' ' + line.value);
        }
        return lines.join(u'\n').toStdString();
    }

    // The folder comes first so that it is removed last, after everything that works in it. The
    // view models come after the Inspected that they refer to.
    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    LibraryStore &store = services.store;
    Payment payment{services.shell, standIns({}, {})};
    Jobs jobs{services.shell, payment};
    Gallery gallery{services.shell, payment.billing(), jobs};
    Inspected inspected{services.shell, payment.billing(), gallery.cells()};
    OverviewViewModel overview{services.shell, inspected, *gallery.controls()};
    PreviewViewModel preview{services.shell, inspected};
    FileFactsViewModel file{services.shell, inspected};
};

} // namespace

TEST_F(InspectedItem, GetsWhatWasTypedForIt)
{
    const QUuid a = add("a.png"), b = add("b.png");
    inspect(a);
    // The spaces around the name are dropped and the ending is kept, so " Sunset " becomes
    // Sunset.png.
    overview.setName(u" Sunset "_s);
    overview.setNotes(u"For Anna"_s);
    // Nothing was committed by hand: going to another item has to save both drafts, and to the
    // item they were typed for.
    inspect(b);
    EXPECT_EQ(overview.name(), "b.png");
    EXPECT_EQ(overview.notes(), "");
    EXPECT_TRUE(soon([&] { return item(a).filename() == u"Sunset.png"; }));
    EXPECT_EQ(item(a).notes, u"For Anna"_s);
    EXPECT_EQ(item(b).filename(), "b.png");
    EXPECT_FALSE(item(b).notes);

    inspect(a);
    // Empty notes are stored as no notes, not as an empty text.
    overview.setNotes(QString());
    EXPECT_TRUE(soon([&] { return !item(a).notes; })) << "saved without leaving the item";
    EXPECT_EQ(steps(), "Notes,Rename Item,Notes");
}

TEST_F(InspectedItem, KeepsWhatWasDoneElsewhere)
{
    const QUuid a = add("a.png"), b = add("b.png");
    inspect(a);
    overview.setNotes(u"No"_s);
    overview.commitNotes();
    waited(services.undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(overview.notes(), "");
    waited(services.projects.renameItem(a, u"c"_s));
    EXPECT_EQ(overview.name(), "c.png");

    // The name shown was changed elsewhere and not typed, so there is nothing to commit. Neither
    // this nor finish() may bring the undone "No" back; the rename is the one step left.
    overview.commitName();
    inspect(b);
    overview.finish();
    EXPECT_EQ(item(a).filename(), "c.png");
    EXPECT_FALSE(item(a).notes);
    EXPECT_EQ(steps(), "Rename Item");
}

TEST_F(InspectedItem, KeepsItsNameWhenThatCantChange)
{
    const QUuid a = add("a.png");
    add("taken.png");
    inspect(a);
    // Nothing, blanks and the old name in blanks change nothing. Neither does "a.jpg", as another
    // ending alone is no new name.
    for (const char *same : {"", "  ", " a.png ", "a.jpg"}) {
        overview.setName(QLatin1String(same));
        overview.commitName();
        EXPECT_TRUE(soon([&] { return !overview.busy(); }));
        EXPECT_EQ(overview.name(), "a.png") << same;
    }
    EXPECT_EQ(steps(), "");
    overview.setName(u"taken"_s);
    overview.commitName();
    EXPECT_TRUE(soon([&] { return services.alerts.asking(); }));
    EXPECT_EQ(services.alerts.question().message, "A file with this name already exists.");
    EXPECT_EQ(overview.name(), "a.png");

    // While this is held, the renaming can't get at the files. The typed "free" stays visible
    // until then, and "free.png" follows once it is let go.
    std::shared_ptr<void> hold = waited(store.library()->holdFiles());
    overview.setName(u"free"_s);
    overview.commitName();
    EXPECT_EQ(overview.name(), "free") << "until the disk has answered";
    hold.reset();
    EXPECT_TRUE(soon([&] { return overview.name() == u"free.png"; }));
}

TEST_F(InspectedItem, GetsWhatWasTypedEvenFromAnotherWorkspaceOrAtTheEnd)
{
    const QUuid a = add("a.png");
    inspect(a);
    overview.setName(u"b"_s);
    overview.setNotes(u"Left"_s);
    // Both drafts are still unsaved when the workspace changes. They belong to the first one,
    // which is opened again below to see them there.
    open("Other");
    EXPECT_EQ(overview.name(), "");
    overview.finish();
    open("Pelora");
    EXPECT_EQ(item(a).filename(), "b.png");
    EXPECT_EQ(item(a).notes, u"Left"_s);

    inspect(a);
    overview.setName(u"c"_s);
    overview.setNotes(u"Quit"_s);
    // The checks follow at once, so finish() must have written everything when it returns.
    overview.finish();
    EXPECT_EQ(item(a).filename(), "c.png");
    EXPECT_EQ(item(a).notes, u"Quit"_s);
}

TEST_F(InspectedItem, KeepsTypedNotesThatTheDiskRefuses)
{
    const QUuid a = add("a.png"), b = add("b.png");
    const auto leave = [&](const char *notes) {
        inspect(a);
        overview.setNotes(QString::fromLatin1(notes));
        // Writes fail as long as this lives, which is to the end of the lambda. Leaving the item
        // thus can't save the notes, and the alert tells so.
        const FullDisk full;
        inspect(b);
        EXPECT_TRUE(soon([&] { return services.alerts.asking(); }));
        services.alerts.answer();
        EXPECT_EQ(overview.notes(), "");
    };
    leave("For Anna");
    // The refused text comes back as a draft with its item, and is then saved without being typed
    // again.
    inspect(a);
    EXPECT_EQ(overview.notes(), "For Anna");
    EXPECT_TRUE(soon([&] { return item(a).notes == u"For Anna"; }));
    leave("For Ben");
    // The other item is shown now, yet the notes still waiting for the first one are written too.
    overview.finish();
    EXPECT_EQ(item(a).notes, u"For Ben"_s);
}

TEST_F(InspectedItem, IsNotToldOfAgainWhileAJobGoesOn)
{
    inspect(add("a.png"));
    const GenerationJob *job = store.library()->edit([](Edit &edit) { return edit.insert(GenerationJob(std::nullopt, {})); });
    // Watches from after the insertion, so only the new detail of the job could be counted.
    const QSignalSpy changes(&inspected, &Inspected::changed);
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::detail, u"Step 2"_s); });
    EXPECT_EQ(changes.size(), 0);
}

TEST_F(InspectedItem, ShowsItsFacts)
{
    const QUuid project = services.projects.createProject(u"Harbour"_s);
    inspect(add("a.png", [&](Asset &asset) {
        asset.width = 1024;
        asset.height = 1536;
        asset.mimeType = u"image/png"_s;
        asset.projectID = project;
    }));
    EXPECT_EQ(textOf(overview.facts()), "Dimensions 1024 × 1536\nType PNG image\nProject Harbour");
    // An Arabic keyboard turns a text round that doesn't say otherwise.
    EXPECT_EQ(DetailLine{.value = u"1024 × 1536"_s}.shown(Qt::RightToLeft), QChar(0x200E) + u"1024 × 1536"_s);
    inspect(add("a.mp3", [](Asset &asset) {
        asset.mediaType = u"audio"_s;
        // A sound shows no dimensions even when its record has some. The unknown MIME type and
        // status don't show up either: the type is told as MP3 and the status as Draft.
        asset.width = asset.height = 9;
        asset.mimeType = u"x/unknown"_s;
        asset.duration = 62.5;
        asset.statusRaw = u"lost"_s;
    }));
    EXPECT_EQ(textOf(overview.facts()), "Type MP3 audio\nDuration 1:02 (62 seconds)\nProject —");
    EXPECT_EQ(overview.status(), "Draft");

    // Below a minute there is one decimal, so 59.96 reads 60.0 seconds. From 60 on, the clock part
    // is cut off and the part in brackets is rounded: 119.6 gives 1:59 but 120 seconds. The 62.5
    // above gives 62 and not 63.
    const std::pair<double, const char *> lengths[] = {{0, "0.0 seconds"}, {59.96, "60.0 seconds"}, {60, "1:00 (60 seconds)"},
        {125.7, "2:05 (126 seconds)"}, {119.6, "1:59 (120 seconds)"}};
    for (const auto &[seconds, text] : lengths)
        EXPECT_EQ(lengthText(seconds).toStdString(), text);
}

TEST_F(InspectedItem, TellsWhereItsFileComesFrom)
{
    const QUuid id = add("a.png", [](Asset &asset) {
        asset.createdAt = Date::from(QDateTime({2026, 3, 5}, {15, 4}));
        asset.fileSize = 1'234'567;
        asset.checksum = u"abc"_s;
    });
    inspect(id);
    // The facts of the file stay empty until their section is opened.
    EXPECT_EQ(textOf(file.facts()), "");
    file.setOpen(true);
    // Only the start is compared, up to the date, as the time that follows is left out of the
    // check.
    EXPECT_TRUE(textOf(file.facts()).starts_with("Created Mar 5, 2026, "));
    EXPECT_TRUE(textOf(file.facts()).ends_with("\nSHA-256 abc\nSource Made on this computer\nSize 1.2 MB"));
    EXPECT_EQ(file.path(), folder.filePath(u"Pelora/Inbox/imported/a.png"_s));

    const QList<Choice> places = file.places();
    ASSERT_EQ(places.size(), 1);
    EXPECT_FALSE(places[0].enabled);

    file.askTrash();
    // The plain answer declines and the item stays; answer 1 is the one that moves it to the
    // Trash.
    services.alerts.answer();
    EXPECT_FALSE(file.isTrashed());
    file.askTrash();
    services.alerts.answer(1);
    EXPECT_TRUE(item(id).deletedAt);
    // The filter goes to the Trash first, so that the item is among those shown when it is
    // selected again.
    services.state.setFilter({.location = Place::trash});
    inspect(id);
    EXPECT_TRUE(file.isTrashed());
    file.restore();
    EXPECT_FALSE(item(id).deletedAt);
}

TEST_F(InspectedItem, CanBeCopiedAsAPicture)
{
    const QUuid broken = add("a.png"), whole = add("b.jpg");
    makePicture(folder.filePath(u"Pelora/Inbox/imported/b.jpg"_s));
    // Tells whether the clipboard was touched. The broken file must leave this text there, so it
    // has to come first; the real picture then replaces it, and no text is left.
    QGuiApplication::clipboard()->setText(u"before"_s);
    for (const QUuid &id : {broken, whole}) {
        inspect(id);
        file.copyPicture();
        EXPECT_TRUE(soon([&] { return !file.busy(); }));
        EXPECT_EQ(QGuiApplication::clipboard()->text(), id == broken ? "before" : "");
    }
    // The file is a JPEG by its name, but the clipboard has to offer it as PNG, with its four
    // quarters in the right colours.
    const QByteArray png = QGuiApplication::clipboard()->mimeData()->data(u"image/png"_s);
    EXPECT_EQ(quartersOf(QImage::fromData(png, "PNG")), "rgbw");
}

TEST_F(InspectedItem, IsMissedWhenItsFileIsGone)
{
    const QUuid a = add("a.png"), b = add("b.png");
    const QString file = item(b).localFilePath;
    store.library()->workspace().remove(file);
    inspect(b);
    EXPECT_TRUE(soon([&] { return preview.isMissing(); }));
    store.library()->workspace().write(file, "b");
    // A file that comes or goes on disk is looked for again on such occasions. The signals are
    // sent by hand here: the disk's return finds the file, and the return to the application
    // misses it.
    Q_EMIT store.library()->diskBack(false);
    EXPECT_TRUE(soon([&] { return !preview.isMissing(); }));
    store.library()->workspace().remove(file);
    Q_EMIT qGuiApp->applicationStateChanged(Qt::ApplicationActive);
    EXPECT_TRUE(soon([&] { return preview.isMissing(); }));
    inspect(a);
    EXPECT_FALSE(preview.isMissing());
    // A hidden inspector has no item. Asking for the inspector shows it again, with the item still
    // selected.
    inspected.setVisible(false);
    EXPECT_FALSE(preview.item().isThere());
    Q_EMIT services.itemActions.inspectorAsked();
    EXPECT_TRUE(preview.item().isThere());
}

TEST_F(InspectedItem, GetsItsFileBackOnlyInItsOwnWorkspace)
{
    inspect(add("a.png"));
    store.library()->workspace().removeAll(u"Inbox"_s);
    // The folder was removed behind the library's back, so the preview is made to look again.
    Q_EMIT inspected.changed();
    EXPECT_TRUE(soon([&] { return preview.isMissing(); }));
    preview.relinkOriginal();
    EXPECT_EQ(services.files.question().acceptLabel, u"Relink Original"_s);
    // The question was asked in one workspace and is answered in another. The answer must be
    // refused, and the preview must not stay busy over it.
    open("Other");
    services.files.answer({QUrl::fromLocalFile(folder.filePath(u"a.png"_s))});
    EXPECT_EQ(services.alerts.question().message, u"Another workspace has been opened meanwhile. Nothing was changed."_s);
    EXPECT_FALSE(preview.busy());
}
