#include "app/window_test.h"
#include "support/stand_ins.h"

#include <QSignalSpy>

TEST_F(WindowTest, ANewLibraryOffersTheFirstSteps)
{
    session.root().inspector()->setVisible(false);
    hand().item("Welcome to Pelora Studio");
    hand().click("Import a Folder…");
    EXPECT_EQ(services.files.asking(), FileChooser::ForFolder);
    services.files.answer({});
    QSignalSpy settings(&services.settingsTabs, &SettingsTabs::asked);
    hand().click("Watched Folders…");
    hand().click("Add a Key…");
    EXPECT_EQ(settings.size(), 2);

    hand().click("Trash");
    EXPECT_TRUE(vanishes("Welcome to Pelora Studio"));
    hand().click("Inbox");
    hand().item("Welcome to Pelora Studio");
    const QUuid id = addItem();
    EXPECT_TRUE(vanishes("Welcome to Pelora Studio"));
    services.curation.trash({id});
    EXPECT_FALSE(hand().shows("Welcome to Pelora Studio"));
}

TEST(GettingStartedWithAKey, LeadsToThePrompt)
{
    const WorkspaceFolder folder;
    Session session(folder.filePath("settings"), standIns({}, {}));
    waited(session.root().payment()->billing().keysReady());
    waited(session.services().workspaces.openWorkspace(folder.filePath("Pelora")));
    session.root().inspector()->setVisible(false);
    session.showWindow();
    QSignalSpy asked(&session.services().bus, &AppBus::peloraWritePrompt);
    const WindowDriver hand(*session.window());
    hand.item("Describe an image below and press Return.");
    hand.click("Write a Prompt");
    EXPECT_EQ(asked.size(), 1);
}
