#include "app/workspace_view_model.h"
#include "support/waited.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

namespace {

class WorkspaceChooserTest : public testing::Test {
protected:
    ~WorkspaceChooserTest() override { QThreadPool::globalInstance()->waitForDone(); }

    void finish()
    {
        ASSERT_TRUE(QTest::qWaitFor([&] { return !chooser.busy(); }));
    }
    QString openFolder() const { return services.store.workspacePath(); }

    const QTemporaryDir settings;
    Services services{settings.path()};
    Alerts &alerts = services.alerts;
    WorkspaceViewModel chooser{services};
    const QString pictures = Workspaces::defaultWorkspace();
};

class Notes : public SideFile<QList<QString>> {
public:
    explicit Notes(LibraryStore &store)
        : SideFile(QStringLiteral("notes.json"), QStringLiteral("notes"), {})
    {
        store.addSideFile(*this);
    }
};

} // namespace

TEST_F(WorkspaceChooserTest, StartsInPicturesAndComesBackThere)
{
    chooser.restoreLastWorkspace();
    finish();
    EXPECT_FALSE(chooser.restoring() || chooser.hasWorkspace() || alerts.asking()) << "the first start";

    chooser.startInPictures();
    finish();
    EXPECT_EQ(openFolder(), pictures);

    services.settings.flush();
    Services next(settings.path());
    WorkspaceViewModel later(next);
    later.restoreLastWorkspace();
    EXPECT_TRUE(QTest::qWaitFor([&] { return later.hasWorkspace() && !later.restoring(); }));
    EXPECT_EQ(later.workspacePath(), pictures);
}

TEST_F(WorkspaceChooserTest, TellsWhyAFolderIsNotOpened)
{
    chooser.chooseWorkspace();
    EXPECT_EQ(services.files.question().start.toLocalFile(), QFileInfo(pictures).path());

    services.files.answer({QUrl::fromLocalFile(settings.path())});
    finish();
    EXPECT_FALSE(chooser.hasWorkspace());
    EXPECT_TRUE(alerts.question().message.startsWith(QStringLiteral("The system clears that folder"))) << "a temporary folder";
    alerts.answer(0);
    EXPECT_FALSE(alerts.asking());
}

TEST_F(WorkspaceChooserTest, OffersTheOtherRecentWorkspaces)
{
    const auto titles = [&] {
        QStringList titles;
        for (const Choice &choice : chooser.openRecent().choices)
            titles.append(choice.title + u'|' + choice.detail);
        return titles;
    };
    EXPECT_EQ(titles(), QStringList(QStringLiteral("No other workspaces yet|")));

    for (const char *name : {"Films", "Music"})
        waited(services.workspaces.openWorkspace(QDir::home().filePath(QLatin1String(name))));
    EXPECT_EQ(titles(), QStringList({QStringLiteral("Films|~"), QStringLiteral("|"), QStringLiteral("Clear Menu|")}));
    chooser.openRecent().choices[0].choose();
    finish();
    EXPECT_EQ(openFolder(), QDir::home().filePath(QStringLiteral("Films")));

    const auto import = services.store.begin(LibraryStore::Work::Import);
    EXPECT_FALSE(chooser.openRecent().enabled || chooser.openAnother().enabled);
}

TEST_F(WorkspaceChooserTest, AsksBeforeChangesAreLost)
{
    Notes notes(services.store);
    const QString first = QDir::home().filePath(QStringLiteral("Damaged"));
    Folder(first, true).makeFolder(QStringLiteral(".pelora"));
    Folder(first).write(QStringLiteral(".pelora/notes.json"), "{"); // is never overwritten
    waited(services.workspaces.openWorkspace(first));
    notes.entries.append(QStringLiteral("lost"));
    notes.persist();

    const auto tryToLeave = [&](int answer) {
        chooser.startInPictures();
        finish();
        EXPECT_EQ(alerts.question().title, QStringLiteral("Some changes haven’t been saved"));
        alerts.answer(answer);
        finish();
        return openFolder();
    };
    EXPECT_EQ(tryToLeave(1), first);
    EXPECT_EQ(tryToLeave(0), pictures);
}

TEST_F(WorkspaceChooserTest, AsksBeforeALostLibraryIsReplacedByAnEmptyOne)
{
    const Folder lost(QDir::home().filePath(QStringLiteral("Lost/.pelora")), true);
    lost.write(QStringLiteral("schema-version"), "7");
    services.settings.set(QStringLiteral("workspaceBookmark"), QFileInfo(lost.path()).path());

    const auto start = [&](int answer) {
        chooser.restoreLastWorkspace();
        finish();
        EXPECT_EQ(alerts.question().title, QStringLiteral("This workspace’s library is missing"));
        alerts.answer(answer);
        finish();
        EXPECT_FALSE(alerts.asking());
        return lost.exists(QStringLiteral("library.store"));
    };
    EXPECT_FALSE(start(1));
    EXPECT_TRUE(start(0));
    EXPECT_EQ(chooser.workspaceName(), QStringLiteral("Lost"));
}
