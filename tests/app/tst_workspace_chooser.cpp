/*
 * Drives the chooser that opens, restores and changes workspaces, while the tests answer the file
 * dialog and the alerts in the user's place. The chooser works in the background, so finish()
 * comes after each request and again after an answer that starts more work. A question is looked
 * at only once the chooser is idle. Alerts are answered by the position of a button, which makes
 * the order of the buttons part of what is checked.
 */
#include "app/workspace_chooser_view_model.h"
#include "shell/services.h"
#include "support/waited.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class WorkspaceChooserTest : public testing::Test {
protected:
    // The body runs before the members are destroyed, so work left in the global pool ends while
    // the services and the chooser still exist.
    ~WorkspaceChooserTest() override { QThreadPool::globalInstance()->waitForDone(); }

    void finish()
    {
        // ASSERT_TRUE may stand only in a function that returns nothing. If the wait fails, it
        // leaves finish() but not the test that called it.
        ASSERT_TRUE(soon([&] { return !chooser.busy(); }));
    }
    QString openFolder() const { return services.store.workspacePath(); }

    // The order of these members counts: the services are built from this folder, and the chooser
    // from the services.
    const QTemporaryDir settings;
    Services services{settings.path()};
    Alerts &alerts = services.alerts;
    WorkspaceChooserViewModel chooser{services.shell, services.workspaces};
    const QString pictures = Workspaces::defaultWorkspace();
};

// A small side file that adds itself to the store, so that a test can leave changes in it unsaved.
class Notes : public SideFile<QList<QString>> {
public:
    explicit Notes(LibraryStore &store)
        : SideFile({.file = u"notes.json"_s, .subject = u"notes"_s})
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

    // The next services read the same folder, so the settings must be on disk before they are
    // built.
    services.settings.flush();
    Services next(settings.path());
    WorkspaceChooserViewModel later(next.shell, next.workspaces);
    later.restoreLastWorkspace();
    EXPECT_TRUE(soon([&] { return later.hasWorkspace() && !later.restoring(); }));
    EXPECT_EQ(later.workspacePath(), pictures);
}

TEST_F(WorkspaceChooserTest, TellsWhyAFolderIsNotOpened)
{
    chooser.chooseWorkspace();
    EXPECT_EQ(services.files.question().start.toLocalFile(), QFileInfo(pictures).path());

    services.files.answer({QUrl::fromLocalFile(settings.path())});
    finish();
    EXPECT_FALSE(chooser.hasWorkspace());
    EXPECT_TRUE(alerts.question().message.startsWith(u"The system clears that folder"_s)) << "a temporary folder";
    alerts.answer(0);
    EXPECT_FALSE(alerts.asking());
}

TEST_F(WorkspaceChooserTest, OffersTheOtherRecentWorkspaces)
{
    // Writes each choice as its title, a bar and its detail; a lone bar is therefore a separator
    // without texts.
    const auto titles = [&] {
        QStringList titles;
        for (const Choice &choice : chooser.openRecent().choices)
            titles.append(choice.title + u'|' + choice.detail);
        return titles;
    };
    EXPECT_EQ(titles(), QStringList(u"No other workspaces yet|"_s));

    for (const char *name : {"Films", "Music"})
        waited(services.workspaces.openWorkspace(QDir::home().filePath(QLatin1String(name))));
    // Music was opened last and is the current workspace, so Films is the only other one, lying
    // directly in the home folder, "~".
    EXPECT_EQ(titles(), QStringList({u"Films|~"_s, u"|"_s, u"Clear Menu|"_s}));
    chooser.openRecent().choices[0].choose();
    finish();
    EXPECT_EQ(openFolder(), QDir::home().filePath(u"Films"_s));

    // While the store is importing, neither way of changing the workspace may be used.
    const auto import = services.store.begin(LibraryStore::Work::Import);
    EXPECT_FALSE(chooser.openRecent().enabled || chooser.openAnother().enabled);
}

TEST_F(WorkspaceChooserTest, AsksBeforeChangesAreLost)
{
    Notes notes(services.store);
    const QString first = QDir::home().filePath(u"Damaged"_s);
    Folder(first, true).makeFolder(u".pelora"_s);
    // A lone brace is not valid JSON, so the notes can't be read. As such a file is kept as it is,
    // the entry added below stays unsaved and leaving has to ask.
    Folder(first).write(u".pelora/notes.json"_s, "{"); // is never overwritten
    waited(services.workspaces.openWorkspace(first));
    notes.entries.append(u"lost"_s);
    notes.persist();

    const auto tryToLeave = [&](int answer) {
        chooser.startInPictures();
        finish();
        EXPECT_EQ(alerts.question().title, u"Some changes haven’t been saved"_s);
        alerts.answer(answer);
        finish();
        return openFolder();
    };
    // Staying is tried first, because answer 0 gives up the unsaved note and leaves the folder.
    EXPECT_EQ(tryToLeave(1), first);
    EXPECT_EQ(tryToLeave(0), pictures);
}

TEST_F(WorkspaceChooserTest, AsksBeforeALostLibraryIsReplacedByAnEmptyOne)
{
    const Folder lost(QDir::home().filePath(u"Lost/.pelora"_s), true);
    // The folder has a schema version but no library.store, which tells a lost library from a
    // folder that never had one.
    lost.write(u"schema-version"_s, "7");
    services.settings.set(u"workspaceBookmark"_s, QFileInfo(lost.path()).path());

    const auto start = [&](int answer) {
        chooser.restoreLastWorkspace();
        finish();
        EXPECT_EQ(alerts.question().title, u"This workspace’s library is missing"_s);
        alerts.answer(answer);
        finish();
        EXPECT_FALSE(alerts.asking());
        return lost.exists(u"library.store"_s);
    };
    // Answer 1 creates nothing and leaves the bookmark, so the second start asks again; answer 0
    // makes the empty library.
    EXPECT_FALSE(start(1));
    EXPECT_TRUE(start(0));
    EXPECT_EQ(chooser.workspaceName(), u"Lost"_s);
}

TEST_F(WorkspaceChooserTest, OffersTheWorkspaceAroundAFolder)
{
    services.workspaces.asksIfTemporary = [](const QString &) { return false; }; // this test's folder lasts long enough
    const QTemporaryDir folder;
    const QString outer = folder.filePath(u"Outer"_s), inner = outer + u"/Inbox/generated"_s;
    const QString link = folder.filePath(u"Link"_s);
    waited(services.workspaces.openWorkspace(outer));
    QFile::link(inner, link);
    // Goes back to Pictures before each choice, so the returned folder shows what the answer did.
    // A negative answer means that no question is expected.
    const auto choose = [&](const QString &folder, int answer) {
        chooser.startInPictures();
        finish();
        chooser.chooseWorkspace();
        services.files.answer({QUrl::fromLocalFile(folder)});
        finish();
        EXPECT_EQ(alerts.asking(), answer >= 0);
        alerts.answer(answer);
        finish();
        return openFolder();
    };
    EXPECT_EQ(choose(inner, 0), pictures);
    EXPECT_EQ(choose(inner, 2), outer);
    EXPECT_EQ(choose(link, 2), outer);
    // Has to come after the other answers: 1 opens the inner folder itself and gives it a library,
    // after which nothing is asked about the workspace around it.
    EXPECT_EQ(choose(inner, 1), inner);
    EXPECT_EQ(choose(inner, -1), inner) << "it has a library of its own now";
}
