#include "app/session.h"
#include "support/window_driver.h"

#include <QFile>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

TEST(Session, TellsWhatHappenedToDamagedSettings)
{
    const QTemporaryDir folder;
    QFile file(folder.filePath(QStringLiteral("settings.json")));
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("{") == 1);
    file.close();

    Session session(folder.path());
    session.showWindow();
    const WindowDriver hand(*session.window());
    const QString message = QStringLiteral("The settings file could not be read and was kept as “settings.json.damaged”.");
    hand.item(message);
    hand.key(Qt::Key_Return);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !hand.shows(message); }));
}

TEST(Session, SaysWhyTheLastWorkspaceIsNotOpen)
{
    const QTemporaryDir folder;
    Settings(folder.path()).set(QStringLiteral("workspaceBookmark"), QStringLiteral("/media/disk/Pelora"));
    Session session(folder.path());
    session.showWindow();
    const WindowDriver hand(*session.window());
    hand.item(QStringLiteral("Could not open your workspace: “Pelora” is no longer where it was (/media/disk)."));
}
