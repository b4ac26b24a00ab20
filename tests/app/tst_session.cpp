/*
 * Starts whole sessions on temporary folders and checks what the user meets at the start, in
 * between and at quitting: messages about settings or a workspace that cannot be read, the splash,
 * the appearance, and the question that holds back a close. Closing the window returns false while
 * something could be lost, and the question then appears in the window or in the alerts. What a
 * session finds on disk has to be written before it is constructed.
 */
#include "app/window_test.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QFile>
#include <QSignalSpy>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(Session, TellsWhatHappenedToDamagedSettings)
{
    const QTemporaryDir folder;
    QFile file(folder.filePath(u"settings.json"_s));
    // A lone brace is JSON cut short, which cannot be parsed.
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("{") == 1);
    file.close();

    Session session(folder.path());
    session.showWindow();
    const WindowDriver hand(*session.window());
    const QString message = u"The settings file could not be read and was kept as “settings.json.damaged”."_s;
    hand.item(message);
    hand.key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return !hand.shows(message); }));
}

TEST(Session, SaysWhyTheLastWorkspaceIsNotOpen)
{
    const QTemporaryDir folder;
    // Has to be stored before the session below is constructed, since that reads the same folder.
    Settings(folder.path()).set(u"workspaceBookmark"_s, u"/media/disk/Pelora"_s);
    Session session(folder.path());
    session.showWindow();
    const WindowDriver hand(*session.window());
    hand.item(u"Could not open your workspace: “Pelora” is no longer where it was (/media/disk)."_s);
}

TEST(Session, AsksBeforeQuittingStopsWork)
{
    const QTemporaryDir folder;
    Session session(folder.path());
    session.showWindow();
    const WindowDriver hand(*session.window());
    const QString question = u"Work is still in progress"_s;
    // The work lasts as long as this value is held; assigning to it further down puts another kind
    // of work in its place.
    auto import = session.services().store.begin(LibraryStore::Work::Import);

    EXPECT_FALSE(session.window()->close());
    hand.item(question);
    // Return takes the answer that does no harm: the question goes and the window stays.
    hand.key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return !hand.shows(question); }));
    EXPECT_TRUE(session.window()->isVisible()) << "Return keeps working";

    import = session.services().store.begin(LibraryStore::Work::Local); // an edit of a clip
    EXPECT_FALSE(session.window()->close());
    // The click has to happen inside exec(), because quitting only ends an event loop that is
    // running. A timer of zero fires as soon as the loop starts.
    QTimer::singleShot(0, session.window(), [&] { hand.click(u"Quit"_s); });
    // Should Quit not work, the loop ends with 1 after ten seconds and the test fails instead of
    // hanging.
    QTimer::singleShot(10'000, session.window(), [] { QCoreApplication::exit(1); });
    EXPECT_EQ(QCoreApplication::exec(), 0);
}

TEST_F(WindowTest, AsksBeforeQuittingLosesAHeldEditOrACancel)
{
    // True if closing is refused with a question that also outlasts leaving the workspace. The
    // state is noted before answer(), which clears the question so that the next call starts
    // afresh.
    const auto asks = [&] {
        const bool stays = !session.window()->close() && soon([&] { return services.alerts.asking(); });
        services.alerts.leaveWorkspace(); // another one may open by itself, once its disk is there
        const bool stillAsks = services.alerts.asking();
        services.alerts.answer();
        return stays && stillAsks;
    };
    {
        // The block ends this work, so that the second question can only be about the held edit.
        const auto stoppingARemoteJob = services.store.begin(LibraryStore::Work::Job);
        EXPECT_TRUE(asks());
    }
    const QUuid id = addItem();
    Library &library = services.store.requireLibrary();
    // During a backup editOrHold() keeps the edit back, so closing now would lose it.
    library.setBackingUp(true);
    library.editOrHold([&](Edit &edit) { edit.set(&item(id), &Asset::favorite, true); });
    EXPECT_TRUE(asks());
    EXPECT_TRUE(services.alerts.question().message.contains(u"hasn’t been saved"));
    library.setBackingUp(false);
}

TEST_F(WindowTest, AtQuittingOffersToSaveAgainOnlyWhatCanBeSaved)
{
    services.store.library()->workspace().write(u".pelora/charges.json"_s, "[{");
    // Going to another workspace and back makes the store read the broken file anew.
    for (const QString &name : {u"Other"_s, u"Pelora"_s})
        waited(services.workspaces.openWorkspace(folder.filePath(name)));
    services.alerts.answer(); // that the spending history can't be opened
    // A charge that cannot be written over the unreadable history: the question at closing has to
    // point to Workspace Health.
    services.store.extraCharges().add({{.usd = 1}});
    EXPECT_FALSE(session.window()->close());
    EXPECT_TRUE(soon([&] { return services.alerts.question().message.contains(u"then open Workspace Health before"); }))
        << services.alerts.question().message.toStdString();
}

TEST(Session, KeepsTheUnfinishedPromptAtQuitting)
{
    const WorkspaceFolder folder;
    const QString workspace = folder.filePath(u"Pelora"_s);
    {
        // The inner block ends the session, so the file is read only once everything that writes
        // at quitting is done.
        Session session(folder.filePath(u"settings"_s));
        waited(session.services().store.openWorkspace(workspace));
        session.root().composer()->state().setText(u"A fox"_s);
    }
    EXPECT_TRUE(Folder(workspace).read(u".pelora/composer.json"_s).contains("A fox"));
}

TEST(Session, ClosesWithoutAQuestionWhenNothingWouldBeLost)
{
    const QTemporaryDir folder;
    Session session(folder.path());
    session.showWindow();
    // An open settings window is no reason to ask.
    session.showSettings();
    EXPECT_TRUE(session.window()->close());
}

TEST(Session, ChangesTheAppearanceAtOnce)
{
    const QTemporaryDir folder;
    Session session(folder.path());
    AppearanceViewModel &appearance = *session.root().appearance();
    // No events are processed between the steps: the theme has to follow the setting directly.
    session.services().settings.set(u"appearance"_s, u"dark"_s);
    EXPECT_TRUE(session.theme().dark());
    EXPECT_EQ(appearance.switchTitle(), u"Switch to Light Mode"_s);
    appearance.switchOver();
    EXPECT_FALSE(session.theme().dark());
    EXPECT_EQ(appearance.choice(), u"light"_s);
    // A value that is not known counts as following the system.
    session.services().settings.set(u"appearance"_s, u"sepia"_s);
    EXPECT_EQ(appearance.choice(), u"system"_s);
}

TEST(Session, HidesTheWindowBehindTheSplashForTwoSeconds)
{
    const QTemporaryDir folder;
    Session session(folder.path());
    QElapsedTimer time;
    // Runs from before start(), so the time measured cannot come out shorter than the splash.
    time.start();
    session.start();
    session.showWindow(); // as a second start asks
    EXPECT_FALSE(session.window()->isVisible());
    EXPECT_TRUE(soon([&] { return session.window()->isVisible(); }));
    EXPECT_GE(time.elapsed(), 2000);
}

TEST(Session, NothingMovesInAnUntouchedApplication)
{
    const QTemporaryDir folder;
    Session session(folder.path());
    waited(session.services().workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
    session.start();
    // At rest means that the main window is the only one left, so the splash is gone, and that
    // nothing in it is animated. An animation that never ends would fail this.
    const auto rests = [&] {
        const QWindowList windows = QGuiApplication::topLevelWindows();
        return windows == QWindowList{session.window()} && session.window()->isVisible()
            && runningAnimations(*session.window()).isEmpty();
    };
    EXPECT_TRUE(soon(rests));
}

TEST(Session, ClosesMenusWithEscape)
{
    const QTemporaryDir folder;
    Session session(folder.path());
    session.showWindow();
    const WindowDriver hand(*session.window());
    hand.click(u"Edit"_s);
    // Waits until the menu is open, or Escape would have nothing to close.
    hand.item(u"Cut"_s);
    hand.key(Qt::Key_Escape);
    EXPECT_TRUE(soon([&] { return !hand.shows(u"Cut"_s); }));
}
