/*
 * Takes a workspace backup through its view model with the QML view attached, from the choice of a
 * destination to the folder that is opened at the end. `BackupPanelTest` opens a workspace before
 * it shows the view; `disk` is the destination, and `Desktop` records the folder it is asked to
 * open. A backup runs on while the test continues, so its outcome is read after `ends` or `soon`.
 */
#include "model/request.h"
#include "shell/services.h"
#include "store/store_test.h"
#include "ui/view_test.h"
#include "upkeep/backup_view_model.h"

#include <QDesktopServices>
#include <QSignalSpy>

namespace {

// Stands in for the desktop, which is asked to open a folder where no file manager answers.
class Desktop : public QObject {
    Q_OBJECT

public:
    Desktop() { QDesktopServices::setUrlHandler(u"file"_s, this, "open"); }
    ~Desktop() override { QDesktopServices::unsetUrlHandler(u"file"_s); }
    Q_INVOKABLE void open(const QUrl &url) { opened = url; }

    QUrl opened;
};

class BackupPanelTest : public ViewTest {
protected:
    BackupPanelTest()
        : ViewTest(&panel)
    {
        waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
        show("BackupView { view: window.notes as BackupViewModel }", "import Pelora.Upkeep");
    }
    // `panel` is destroyed before the base class with its window, so the QML that refers to it has
    // to go first.
    ~BackupPanelTest() override { window.reset(); }

    bool ends()
    {
        return soon([&] { return !panel.busy(); });
    }

    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    BackupViewModel panel{services.shell, services.backup};
    const Folder disk{folder.filePath(u"Disk"_s), true};
    const QUrl destination = QUrl::fromLocalFile(disk.path());
    Desktop desktop;
};

} // namespace

TEST_F(BackupPanelTest, CopiesTheWorkspaceAndShowsWhereTo)
{
    services.store.library()->workspace().write(u"Inbox/a.png"_s, "x");
    panel.backUpPanel();
    services.files.answer({destination});
    EXPECT_TRUE(panel.busy());
    EXPECT_FALSE(panel.isPossible());
    ASSERT_TRUE(ends());
    EXPECT_TRUE(panel.isPossible());
    EXPECT_TRUE(hand().vanishes("Backing up your workspace…"));
    // The backup adds a single entry to the destination, and the files lie below it under their
    // workspace paths. Its name is read from the disk, not assumed.
    ASSERT_EQ(disk.names({}).size(), 1);
    EXPECT_TRUE(disk.isFile(disk.names({}).first() + u'/' + u"Inbox/a.png"_s));
    EXPECT_TRUE(soon([&] { return desktop.opened == destination; }));
}

TEST_F(BackupPanelTest, TellsWhyItFailedButNotThatItWasCancelled)
{
    panel.backUp(disk.path());
    panel.cancel();
    ASSERT_TRUE(ends());
    EXPECT_FALSE(services.alerts.asking());

    // The workspace's own folder is refused as a destination, and this time with an alert, where
    // the cancelled run raised none.
    panel.backUp(services.store.workspacePath());
    ASSERT_TRUE(soon([&] { return services.alerts.asking(); }));
    EXPECT_EQ(services.alerts.question().message, "Choose a destination outside the workspace folder.");
    EXPECT_TRUE(desktop.opened.isEmpty());
}

TEST_F(BackupPanelTest, WaitsForJobs)
{
    const QSignalSpy changed(&panel, &BackupViewModel::possibleChanged);
    services.store.library()->edit([&](Edit &edit) { edit.insert(GenerationJob(std::nullopt, GenerationRequest())); });
    // Fails if either part is true: the signal must have come, and the panel must no longer be
    // possible.
    EXPECT_FALSE(changed.isEmpty() || panel.isPossible());
}

#include "tst_backup_panel.moc"
