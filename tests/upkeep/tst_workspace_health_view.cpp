/*
 * Works the health view by its buttons and keys and compares what it says with what is then on
 * disk. The fixture opens a workspace before it shows the view; a test damages some files, opens
 * the report through `health` and presses the button for each repair. Repairs end in a message
 * within the view, and alerts are for questions. The last test needs no window and checks the
 * wording and limits of the sections directly.
 */
#include "shell/services.h"
#include "store/store_test.h"
#include "ui/view_test.h"
#include "upkeep/workspace_health_view_model.h"
#include "workspace/purge_journal.h"

#include <QImage>

namespace {

class WorkspaceHealthViewTest : public ViewTest {
protected:
    WorkspaceHealthViewTest()
        : ViewTest(&health)
    {
        open(u"Pelora"_s);
        show("WorkspaceHealthView { view: window.notes as WorkspaceHealthViewModel }", "import Pelora.Upkeep");
        window->resize(1000, 1000);
    }
    // `health` is destroyed before the base class with its window, so the QML bound to it has to
    // go first.
    ~WorkspaceHealthViewTest() override { window.reset(); }

    void open(const QString &name) { waited(services.workspaces.openWorkspace(folder.filePath(name))); }
    const Folder &workspace() { return services.store.library()->workspace(); }

    // A picture as another generator has written it.
    QUuid importPicture()
    {
        const QString file = u"Inbox/imported/fox.png"_s;
        // `QImage::save` makes no folders, so the file is first written through the workspace.
        workspace().write(file, {});
        QImage picture(8, 8, QImage::Format_RGB32);
        picture.fill(Qt::darkCyan);
        picture.setText(u"parameters"_s, u"A fox\nSteps: 20, Sampler: Euler a, CFG scale: 7, Seed: 5, Size: 8x8"_s);
        EXPECT_TRUE(picture.save(workspace().path() + u'/' + file, "PNG"));
        Asset asset(std::nullopt, MediaType::image, file, u"fox.png"_s, {});
        asset.importedAt = Date::now();
        return services.store.library()->edit([&](Edit &edit) { return edit.insert(asset); })->id;
    }
    // By the keyboard, which scrolls to the button.
    void press(const char *button)
    {
        QQuickItem &item = hand().item(QString::fromUtf8(button));
        // A button may be disabled while an earlier repair or check is running. The assertion
        // leaves only this function, and the test itself goes on.
        ASSERT_TRUE(soon([&] { return item.isEnabled(); }));
        item.forceActiveFocus(Qt::TabFocusReason);
        hand().key(Qt::Key_Space);
    }
    void savePrompt()
    {
        services.store.prompts().save(u"A fox"_s);
        waited(services.store.prompts().saved());
    }

    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    WorkspaceHealthViewModel health{services.shell};
    const QString prompts = u".pelora/prompts.json"_s;
};

} // namespace

TEST_F(WorkspaceHealthViewTest, MendsEachThingByItsButton)
{
    // A copy, since `workspace()` refers to whichever workspace is open, and this one is written
    // to while the other is.
    const Folder ill = workspace();
    open(u"Other"_s);
    for (const QString &file : {u".pelora/charges.json"_s, u".pelora/charges.json.previous"_s})
        ill.write(file, "[{");
    open(u"Pelora"_s);
    // Opening a workspace with damaged files may raise alerts, which would otherwise stand in the
    // way of the questions below.
    while (services.alerts.asking())
        services.alerts.answer();
    savePrompt();
    ill.remove(prompts);
    const QUuid picture = importPicture();
    ill.write(u"Inbox/generated/left.png"_s, "x");
    PurgeJournal(ill).stagePurge({u"Inbox/generated/left.png"_s});

    health.open();
    // The three are the spending history, the lost prompts file and the leftover picture. The
    // imported picture without a prompt is an offer and isn't counted.
    hand().item(u"3 areas to review"_s);
    press("Recover Prompts from Imported Files");
    hand().item(u"Recovered prompts for 1 imported image."_s);
    // The prompt is the first line of the text inside the picture; the settings that follow it
    // aren't part of it.
    EXPECT_EQ(services.store.tables().generationIndex.first(picture)->prompt, "A fox");

    press("Retry File Cleanup");
    const QQuickItem &outcome = hand().item(u"The leftover files have been removed."_s);
    EXPECT_GT(outcome.mapToScene({}).y(), hand().item(u"Workspace Health"_s).mapToScene({}).y()); // it is in sight
    EXPECT_FALSE(ill.exists(u"Inbox/generated/left.png"_s));

    press("Start New File…");
    EXPECT_EQ(services.alerts.question().title, "Start a new file for “Additional spending records”?");
    // Picks the choice that starts the new file, after which the history is an empty list and both
    // damaged files are kept under other names.
    services.alerts.answer(1);
    hand().item(u"A new file has been started. The damaged files are still in this workspace’s folder."_s);
    EXPECT_EQ(ill.read(u".pelora/charges.json"_s), "[]");
    EXPECT_EQ(ill.names(u".pelora"_s).filter(u".damaged "_s).size(), 2);

    press("Try Saving Again");
    hand().item(u"Your pending changes have been saved."_s);
    EXPECT_TRUE(ill.read(prompts).contains("A fox"));

    hand().item(u"No repairs needed"_s);
    EXPECT_FALSE(services.alerts.asking());
}

TEST_F(WorkspaceHealthViewTest, SaysSavedOnlyWhenItIs)
{
    savePrompt();
    workspace().remove(prompts);
    workspace().makeFolder(prompts); // no file can take its place
    workspace().write(prompts + u"/a"_s, "x");
    health.open();
    press("Try Saving Again");
    // The folder in the file's place makes the write fail although the prompts are in memory, so
    // the view must not claim success.
    hand().item(u"Some changes still couldn’t be saved. Check the details below before closing Pelora."_s);
    EXPECT_TRUE(health.failed());
    EXPECT_FALSE(services.alerts.asking()); // one message is enough

    workspace().removeAll(prompts);
    press("Try Saving Again");
    hand().item(u"Your pending changes have been saved."_s);
    press("Check Again");
    // A new check takes away the message of the last repair, which might no longer be true.
    EXPECT_TRUE(hand().vanishes(u"Your pending changes have been saved."_s));
}

TEST_F(WorkspaceHealthViewTest, TheKeyboardReachesEverything)
{
    window->resize(700, 400);
    // Filled so that the sections have their lists and buttons, which gives the keyboard something
    // to reach in each. The window is small, so much of it has to be scrolled to.
    WorkspaceHealthReport report{.itemCount = 31, .liveCount = 31, .withoutPrompts = {u"a.png"_s}, .cleanupCount = 1};
    for (int i = 0; i < 31; ++i)
        report.missingFiles.append({QUuid::createUuid(), u"%1.png"_s.arg(i)});
    report.recoverablePrompts.insert(QUuid::createUuid(), {});
    report.savedInfo.append({u"spending"_s, u"Additional spending records"_s, 0, u"Damaged"_s, true});
    health.open(report);
    hand().click(u"View missing files"_s);
    // 31 files are missing and the list names 30, which leaves one.
    hand().item(u"And 1 more"_s);
    EXPECT_EQ(hand().tabFaults(), QStringList());

    hand().item(u"View items without prompts"_s).forceActiveFocus(Qt::TabFocusReason);
    hand().key(Qt::Key_Return); // opens the list, and isn't "Done"
    hand().item(u"a.png"_s);
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(hand().vanishes(u"Workspace Health"_s));
    EXPECT_FALSE(health.isShown());

    health.open(report);
    hand().item(u"View missing files"_s);
    EXPECT_FALSE(hand().shows(u"And 1 more"_s)); // folded again
    // No button has been focused since the report was opened again, so Return closes the view.
    // Earlier, with the focus on a list's button, the same key opened the list.
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(hand().vanishes(u"Workspace Health"_s));
}

TEST_F(WorkspaceHealthViewTest, BelongsToOneWorkspace)
{
    health.open();
    open(u"Other"_s);
    EXPECT_TRUE(hand().vanishes(u"Workspace Health"_s));
    // The view closed with its workspace and doesn't follow to the next one by itself; opened
    // again, it reports on the new one.
    health.open();
    hand().item(u"Other · 0 items, including Trash"_s);
}

TEST(HealthSectionTest, CountsInWords)
{
    WorkspaceHealthReport report{.liveCount = 1, .promptScanDeferred = false};
    EXPECT_EQ(details(report).status, "1 items checked");
    for (const char *text : {"1 imported image has a prompt saved inside the file that can be added to your library.",
             "2 imported images have prompts saved inside the file that can be added to your library."}) {
        // One more picture at each pass, so the first text is for one and the second for two, with
        // the verb and noun to match.
        report.recoverablePrompts.insert(QUuid::createUuid(), {});
        EXPECT_EQ(details(report).offer, text);
    }
    report.promptScanDeferred = true;
    // The two pictures are still in the report, but no offer is made while the scan is deferred.
    EXPECT_EQ(details(report).offer, "");
    for (int count = 1; count <= 31; ++count) {
        report.missingFiles.append({QUuid::createUuid(), u"a.png"_s});
        // The list grows with the files up to 30. At 31 it stays at 30 and the remainder, 31 - 30
        // = 1, goes into the text.
        EXPECT_EQ(originals(report).list.size(), std::min(count, 30));
        EXPECT_EQ(originals(report).more, count == 31 ? "And 1 more" : "");
    }
}
