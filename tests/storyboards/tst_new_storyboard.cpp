/*
 * Tests the sheet for a new storyboard, first through its view model and then through the keyboard
 * in a shown window. A test types a draft, starts the planning and waits until the store is idle,
 * then checks such things as the draft, the film made, the notices and the number of purchases. A
 * draft belongs to the place where it was begun, outlives a failure or a closed sheet, and gives
 * way once its film exists.
 */
#include "storyboards/new_storyboard_view_model.h"
#include "storyboards/storyboards_test.h"
#include "support/full_disk.h"
#include "ui/view_test.h"

namespace {

class NewStoryboard : public StoryboardsTest {
protected:
    NewStoryboard()
    {
        // Six shots come back whatever the sheet asks for, though write() chooses three, so a film
        // of three shows that the surplus is cut.
        answer = plannedShots(6);
        payment.billing().setPicked(Billing::ownKey);
        QObject::connect(&store, &LibraryStore::notice, [this](const QString &text) { notices.append(text); });
        QObject::connect(&store, &LibraryStore::failed, [this](const QString &text) { failures.append(text); });
    }

    void open(const Place &place = Place::inbox)
    {
        // The place has to be set before begin(), which takes up the draft of the place shown.
        services.state.setFilter({.location = place});
        sheet.begin();
    }
    void write()
    {
        open();
        sheet.setScript(u"A boat comes."_s);
        sheet.setStyle(u"ink"_s);
        sheet.counts()[1].choose();
        sheet.shapes()[6].choose();
    }
    std::string typed() const
    {
        return QStringList{sheet.title(), sheet.script(), sheet.style(), sheet.count(), sheet.shape()}.join(u'|').toStdString();
    }
    void await()
    {
        // A failed ASSERT leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(soon([this] { return !store.isBusy(); }));
    }
    const Rows<ClipSequence> &made() const { return store.tables().sequences.rows(); }

    const std::string nothing = "|||6|Widescreen · 16:9";
    const std::string written = "|A boat comes.|ink|3|Vertical · 9:16";
    QStringList notices;
    QStringList failures;
    NewStoryboardViewModel sheet{services.shell, plans};
};

// A base of its own, so that the sheet is built before ViewTest, the next base, is given its
// address.
struct SheetInUse : Planning {
    NewStoryboardViewModel sheet{services.shell, plans};
};

class NewStoryboardSheet : protected SheetInUse, public ViewTest {
protected:
    NewStoryboardSheet()
        : ViewTest(&sheet)
    {
        payment.billing().setPicked(Billing::ownKey);
        show("NewStoryboardSheet { view: window.notes as NewStoryboardViewModel }", "import Pelora.Storyboards");
    }
};

} // namespace

TEST_F(NewStoryboard, BecomesTheOneThatTheWindowShows)
{
    payment.billing().setPicked(Billing::credits);
    saveReference(u"Boat"_s, 1);
    write();
    sheet.setScript(u"A @boat comes."_s);
    sheet.plan();
    // The second press falls into the running planning and must buy nothing.
    sheet.plan();
    EXPECT_TRUE(sheet.isPlanning());
    await();
    EXPECT_FALSE(sheet.isOpen());
    EXPECT_EQ(purchases(), 1);
    ASSERT_EQ(made().size(), 1);
    const ClipSequence &sequence = *made().first();
    EXPECT_EQ(sequence.title, u"The Pier"_s);
    EXPECT_EQ(services.state.mode().id, sequence.id);
    EXPECT_EQ(notices, QStringList{u"“The Pier” is planned · 4 credits."_s});
    const Storyboard film = *sequence.storyboard();
    EXPECT_EQ(film.script, u"A @boat comes."_s);
    EXPECT_EQ(film.style, u"ink"_s);
    EXPECT_EQ(film.shape, u"9:16"_s);
    EXPECT_EQ(film.shots.size(), 3);
    EXPECT_EQ(film.referenceIDs, QList{store.tables().savedReferences.rows().first()->id});
    open();
    EXPECT_EQ(typed(), nothing);
}

TEST_F(NewStoryboard, KeepsWhatIsTypedForEachProject)
{
    const QUuid project = services.projects.createProject(u"Pier"_s);
    write();
    sheet.close();
    open(project);
    EXPECT_EQ(typed(), nothing);
    open(Place::favorites); // what is made there goes to the Inbox
    EXPECT_EQ(typed(), written);

    provider.refuse(QueueProvider::Step::Submit, u"User is locked."_s);
    sheet.plan();
    await();
    EXPECT_TRUE(sheet.isOpen());
    EXPECT_TRUE(sheet.error().contains(u"User is locked."_s)) << sheet.error().toStdString();
    EXPECT_EQ(typed(), written);
    EXPECT_TRUE(sheet.isReady());
    EXPECT_TRUE(failures.isEmpty());
    // Holds the provider's answer until the sheet is closed, so the failure can't arrive while it
    // is still open. It is shared because the handler stays with the provider after this scope
    // ends.
    const auto closed = std::make_shared<std::latch>(1);
    provider.onAnswer([closed](auto, auto &) { closed->wait(); });
    sheet.plan();
    sheet.close(); // nobody looks when it fails again
    closed->count_down();
    await();
    // With the sheet open, the reason was shown there and failed stayed silent; with it closed,
    // the failure goes through the store's signal.
    EXPECT_EQ(failures.size(), 1);
    open();
    EXPECT_EQ(typed(), written);
    EXPECT_EQ(sheet.error(), QString());
}

TEST_F(NewStoryboard, IsPaidOnceThoughTheDiskIsFull)
{
    write();
    {
        const FullDisk full;
        sheet.plan();
        // Waits inside the scope, so the disk is still full when the paid plan is to be saved.
        await();
    }
    EXPECT_FALSE(sheet.error().isEmpty());
    EXPECT_EQ(typed(), written);
    EXPECT_EQ(charges().size(), 1);
    sheet.plan();
    await();
    EXPECT_EQ(made().size(), 1);
    // The second press saves the answer already paid for, and the provider sees no new job.
    EXPECT_EQ(purchases(), 1);
}

TEST_F(NewStoryboard, IsPlannedWhileItsSheetIsClosed)
{
    provider.hold(true);
    write();
    const WorkspaceMode before = services.state.mode();
    sheet.plan();
    sheet.close();
    open(services.projects.createProject(u"Pier"_s));
    // The planning belongs to the Inbox, so the project's sheet is free, and the finished film
    // neither closes it nor changes what the window shows.
    EXPECT_FALSE(sheet.isPlanning());
    EXPECT_EQ(typed(), nothing);
    provider.hold(false);
    await();
    EXPECT_TRUE(sheet.isOpen());
    EXPECT_EQ(services.state.mode(), before);
    EXPECT_EQ(notices, QStringList{u"“The Pier” is planned · ≈ $0.0005. Find it under Sequences."_s});

    provider.hold(true);
    write();
    sheet.plan();
    sheet.close();
    open();
    EXPECT_TRUE(sheet.isPlanning());
    EXPECT_EQ(typed(), written);
    // A draft can't be changed while it is being planned.
    sheet.setScript({});
    EXPECT_EQ(typed(), written);
    provider.hold(false);
    await();
    EXPECT_FALSE(sheet.isOpen());
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::sequence);
    EXPECT_EQ(purchases(), 2);
    EXPECT_EQ(made().size(), 2);
}

TEST_F(NewStoryboard, IsAScriptAgainAfterUndo)
{
    write();
    sheet.plan();
    await();
    waited(services.undo.applyHistory(HistoryAction::undo));
    open();
    EXPECT_EQ(typed(), written);
    sheet.close();
    waited(services.undo.applyHistory(HistoryAction::redo));
    open();
    EXPECT_EQ(typed(), nothing);
    sheet.close();

    const QUuid id = made().first()->id;
    services.savedSequences.trashSequence(id);
    // Deleting the film isn't undoing it: the script must not come back.
    services.savedSequences.deletePermanently(id);
    open();
    EXPECT_EQ(typed(), nothing);
}

TEST_F(NewStoryboardSheet, NeedsOnlyTheKeyboard)
{
    saveReference(u"Anna"_s, 1);
    provider.hold(true);
    sheet.begin();
    hand().item(u"New Storyboard"_s);
    EXPECT_EQ(hand().tabFaults(), QStringList());
    hand().type(u"Pier"_s);
    hand().key(Qt::Key_Return); // there is no script yet
    hand().key(Qt::Key_Tab);
    hand().type(u"Here comes @"_s);
    hand().item(u"@Anna — 1 image"_s);
    // The first Return takes the suggestion, which writes “@Anna ” with a blank, and the second
    // breaks the line.
    hand().key(Qt::Key_Return);
    hand().key(Qt::Key_Return);
    hand().type(u"She waves."_s);
    EXPECT_EQ(sheet.script(), u"Here comes @Anna \nShe waves."_s);
    EXPECT_FALSE(sheet.isPlanning());
    // Back in the title, Return starts the planning, as there is a script now; in the script it
    // only breaks the line.
    hand().key(Qt::Key_Backtab, Qt::ShiftModifier);
    hand().key(Qt::Key_Return);
    hand().item(u"Planning…"_s);
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(hand().vanishes(u"New Storyboard"_s));
    EXPECT_FALSE(sheet.isOpen());
    sheet.begin();
    hand().item(u"Planning…"_s);
    hand().click(u"Close"_s);
    EXPECT_TRUE(hand().vanishes(u"New Storyboard"_s));
    provider.hold(false);
    EXPECT_TRUE(soon([this] { return !store.isBusy(); }));
    // Closing and reopening the sheet joined the same planning instead of starting another.
    EXPECT_EQ(purchases(), 1);
}
