/*
 * Checks how the shell's services behave from a user's point of view: the order of an item's
 * actions, who gets the answer of a dialog, which settings tab is selected, when a tool sheet
 * opens and closes, and which questions outlive a workspace. The tests register entries or ask
 * something first, then read back what the service offers. Services keep their settings in a
 * temporary folder that belongs to the test.
 */
#include "shell/services.h"
#include "store/store_test.h"

namespace {

class ShellTest : public testing::Test {
protected:
    // Puts the selected choice in brackets. A choice with an empty title leaves two bars side by
    // side, which is how the break between two groups appears in an expected string.
    static std::string titles(const QList<Choice> &choices)
    {
        QStringList titles;
        for (const Choice &choice : choices)
            titles.append(choice.selected ? u'[' + choice.title + u']' : choice.title);
        return titles.join(u'|').toStdString();
    }

    // Declared before the services, so it is destroyed after them and their settings folder
    // outlives them.
    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
};

} // namespace

TEST_F(ShellTest, ActionsStandInTheOrderOfTheMenuWithoutEmptyGroups)
{
    const auto add = [&](ItemMenu name, ActionPlaces places, const QString &title) {
        services.itemActions.add(name, places,
            [=](const ItemTargets &items) { return items.ids.isEmpty() ? std::optional(Choice{.title = title}) : std::nullopt; });
    };
    // Offers nothing, so neither a title nor a break may be left of it.
    services.itemActions.add(ItemMenu::useAsReference, ActionPlace::menu, [](const ItemTargets &) { return std::nullopt; });
    add(ItemMenu::trim, ActionPlace::menu | ActionPlace::tool, "last");
    add(ItemMenu::status, ActionPlace::menu, "second");
    add(ItemMenu::status, ActionPlace::tool, "tool");
    add(ItemMenu::status, ActionPlace::menu, "third");
    add(ItemMenu::favorite, ActionPlace::menu, "first");
    // The order follows ItemMenu and not the order of adding, which began with "last". Within
    // status the order of adding decides, so "second" comes before "third".
    EXPECT_EQ(titles(services.itemActions.menu({Asset(), {}})), "first|second|third||last");
    QStringList tools;
    for (const ActionButton &button : services.itemActions.buttons({Asset(), {}, ActionPlace::tool}))
        tools.append(button.title);
    EXPECT_EQ(tools, QStringList({"tool", "last"}));
}

TEST_F(ShellTest, TheAnswerOfADialogGoesToWhoeverOpenedIt)
{
    QStringList answers;
    const auto ask = [&](const QString &who) {
        services.files.chooseFolder({}, [&answers, who](const QString &path) { answers.append(who + path); });
    };
    const QList<QUrl> chosen{QUrl::fromLocalFile("/disk")};
    ask("backup");
    // This comes while the request of "backup" is still open and is dropped: the first answer goes
    // to "backup", and the second finds nobody waiting.
    ask("import");
    services.files.answer(chosen);
    services.files.answer(chosen);
    ask("cancelled");
    // An empty answer means cancelled. The callback doesn't run, but the request is used up, so
    // "workspace" can ask next.
    services.files.answer({});
    ask("workspace");
    services.files.answer(chosen);
    EXPECT_EQ(answers, QStringList({"backup/disk", "workspace/disk"}));
}

TEST_F(ShellTest, SettingsLeaveATabThatIsNoLongerOffered)
{
    SettingsTabs &tabs = services.settingsTabs;
    tabs.add({.rank = 20, .title = "Key"});
    tabs.add({.rank = 10, .title = "Account"});
    EXPECT_EQ(titles(tabs.tabs()), "[Account]|Key");
    tabs.show("Key");
    EXPECT_EQ(titles(tabs.tabs()), "Account|[Key]");
    // Key is the selected tab here, so the selection has to move to one that remains.
    tabs.setOffered("Key", false);
    EXPECT_EQ(titles(tabs.tabs()), "[Account]");
}

TEST_F(ShellTest, AToolOpensTheSheetThatIsMeantUntilItsItemIsGone)
{
    waited(services.store.openWorkspace(folder.filePath("Pelora")));
    Library &library = services.store.requireLibrary();
    const Asset *sound =
        library.edit([](Edit &edit) { return edit.insert(Asset({}, MediaType::audio, "Inbox/a.wav", "a.wav", {})); });
    const QUuid id = sound->id;
    Sheets &sheets = services.sheets;
    QStringList made;
    for (const char *model : {"extend", "separate"}) {
        // Both makers stand for the same tool and media type; one that returns null passes, so the
        // model decides. The model is captured by value because the loop variable is gone when the
        // maker runs.
        sheets.add(ClipTool::soundTool, MediaType::audio, model, [&, model](const ClipTool &opened) {
            if (opened.modelID == model)
                made.append(opened.modelID);
            return opened.modelID == model ? std::make_unique<ToolSheet>(services.shell) : nullptr;
        });
    }
    sheets.setClipTool(ClipTool{ClipTool::soundTool, {id}, "separate"});
    EXPECT_EQ(made, QStringList("separate"));
    EXPECT_STREQ(sheets.tool().file, "separate");
    // No maker takes this model, so the tool that was set before is cleared too.
    sheets.setClipTool(ClipTool{ClipTool::soundTool, {id}, "unknown"});
    EXPECT_FALSE(sheets.clipTool());

    sheets.setClipTool(ClipTool{ClipTool::soundTool, {id}, "extend"});
    EXPECT_TRUE(qobject_cast<ToolSheet *>(sheets.tool().view)->isOpen());
    // Removing the item clears the tool and closes its sheet, but the view remains and can still
    // be asked.
    library.edit([&](Edit &edit) { edit.remove(sound); });
    EXPECT_FALSE(sheets.clipTool());
    EXPECT_FALSE(qobject_cast<ToolSheet *>(sheets.tool().view)->isOpen());
}

TEST_F(ShellTest, AQuestionGoesWithItsWorkspace)
{
    Alerts &alerts = services.alerts;
    waited(services.store.openWorkspace(folder.filePath(u"One"_s)));
    alerts.ask({.title = u"Sign in?"_s, .message = u"of the program"_s, .ofProgram = true});
    alerts.ask({.title = u"Empty Trash?"_s, .message = u"of the workspace"_s});
    alerts.tell(u"A file is missing."_s);
    waited(services.store.openWorkspace(folder.filePath(u"Other"_s)));
    // The question of the first workspace stood between these two and went with it. The others
    // keep their order, and what was told stays without being marked as the program's.
    for (const char *message : {"of the program", "A file is missing."}) {
        EXPECT_TRUE(alerts.asking());
        EXPECT_EQ(alerts.question().message, message);
        alerts.answer();
    }
    EXPECT_FALSE(alerts.asking());
}
