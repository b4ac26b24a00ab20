#include "shell/services.h"
#include "store/store_test.h"

namespace {

class ShellTest : public testing::Test {
protected:
    static std::string titles(const QList<Choice> &choices)
    {
        QStringList titles;
        for (const Choice &choice : choices)
            titles.append(choice.selected ? u'[' + choice.title + u']' : choice.title);
        return titles.join(u'|').toStdString();
    }

    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
};

} // namespace

TEST_F(ShellTest, MenusStandInTheOrderOfTheirRanksWithoutEmptyGroups)
{
    const auto add = [&](int rank, const QList<Choice> &choices) {
        services.commands.addForItems(rank, [=](const ItemTargets &) { return choices; });
    };
    add(410, {{.title = "last"}});
    add(5, {});
    add(120, {{.title = "second"}});
    add(300, {});
    add(110, {{.title = "first"}});
    EXPECT_EQ(titles(services.commands.itemMenu({Asset(), {}})), "first|second||last");
}

TEST_F(ShellTest, TheAnswerOfADialogGoesToWhoeverOpenedIt)
{
    QStringList answers;
    const auto ask = [&](const QString &who) {
        services.files.chooseFolder({}, [&answers, who](const QString &path) { answers.append(who + path); });
    };
    const QList<QUrl> chosen{QUrl::fromLocalFile("/disk")};
    ask("backup");
    ask("import");
    services.files.answer(chosen);
    services.files.answer(chosen);
    ask("cancelled");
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
    tabs.setOffered("Key", false);
    EXPECT_EQ(titles(tabs.tabs()), "[Account]");
}
