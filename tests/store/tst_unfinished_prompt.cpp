/*
 * Checks that what stands in the composer is kept in a file of the workspace it was written in,
 * comes back there and nowhere else, and survives a damaged file, a save that fails and the loss
 * of its project. The tests hand over a composer, wait for its write to end, and then ask either
 * the prompt's memory or the file itself. Without that wait a check of the file could come before
 * the write.
 */
#include "store/store_test.h"
#include "store/unfinished_prompt.h"

#include <QSignalSpy>

namespace {

const QString file = u".pelora/composer.json"_s;

class UnfinishedPromptTest : public StoreTest {
protected:
    static SavedComposer saying(const char *text)
    {
        SavedComposer composer;
        composer.text = QString::fromUtf8(text);
        composer.request = encodeJson(GenerationRequest());
        return composer;
    }
    void keep(const char *text)
    {
        prompt.keepComposer(saying(text));
        waited(prompt.written());
    }
    // As another start of the application finds it.
    std::string kept() const
    {
        // Goes through the file, not keptComposer(), so that what is still in memory can't hide
        // what was saved.
        const auto found = prompt.reader()(store.library()->workspace()).entries;
        return found ? found->text.toStdString() : "none";
    }

    UnfinishedPrompt prompt{store};
};

} // namespace

TEST_F(UnfinishedPromptTest, BelongsToItsWorkspace)
{
    open(u"Other"_s);
    EXPECT_EQ(prompt.keptComposer(), std::nullopt);
    keep("A fox");
    EXPECT_EQ(store.library()->workspace().read(file),
        R"({"improvements":[],"request":")" + encodeJson(GenerationRequest()).toBase64()
            + R"(","seedText":"","selectedModels":[],"text":"A fox"})");
    open();
    EXPECT_EQ(prompt.keptComposer(), std::nullopt);
    open(u"Other"_s);
    EXPECT_EQ(prompt.keptComposer(), saying("A fox"));
}

TEST_F(UnfinishedPromptTest, ADamagedFileIsNoPromptAndStaysBeside)
{
    open(u"Other"_s);
    keep("A fox");
    keep("A fox jumps");
    writeFile(file, "{");
    EXPECT_EQ(kept(), "none");
    open();
    open(u"Other"_s);
    EXPECT_EQ(prompt.issue(), QString());
    keep("A hare");
    EXPECT_EQ(kept(), "A hare");
    const Folder &workspace = store.library()->workspace();
    const QStringList damaged = workspace.names(u".pelora"_s).filter(u"composer.json.damaged "_s);
    ASSERT_EQ(damaged.size(), 1);
    EXPECT_EQ(workspace.read(u".pelora/"_s + damaged.first()), "{");
    // Both texts saved before the damage contain "A fox", so this holds whichever of them the copy
    // has.
    const QStringList copies = workspace.names(u".pelora"_s).filter(u"composer.json.previous"_s);
    ASSERT_EQ(copies.size(), 1);
    EXPECT_TRUE(workspace.read(u".pelora/"_s + copies.first()).contains("A fox"));
}

TEST_F(UnfinishedPromptTest, TellsOnceThatItCannotBeSaved)
{
    open(u"Other"_s);
    const QSignalSpy told(&store, &LibraryStore::failed);
    const QString inTheWay = file + u".previous"_s;
    // The save that opens the second round works, and so makes the next failure news again. Each
    // round fails twice but tells once, which gives counts of 1 and then 2.
    for (const int times : {1, 2}) {
        keep("A fox");
        store.library()->workspace().removeAll(inTheWay);
        store.library()->workspace().makeFolder(inTheWay + u"/x"_s);
        keep("A fox jumps");
        keep("A fox jumps over");
        EXPECT_EQ(told.count(), times);
        EXPECT_TRUE(prompt.pendingWrite());
        store.library()->workspace().removeAll(inTheWay);
    }
}

TEST_F(UnfinishedPromptTest, ForgetsAProjectThatIsGone)
{
    const Project *project = insert(Project(u"Rome"_s, u"Rome"_s));
    SavedComposer composer = saying("A fox");
    composer.projectID = project->id;
    prompt.keepComposer(composer);
    // Another project's arrival must not touch the prompt. Only the removal of its own project
    // clears the ID, and the text stays.
    insert(Project(u"Bonn"_s, u"Bonn"_s));
    EXPECT_EQ(prompt.keptComposer(), composer);
    store.library()->edit([&](Edit &edit) { edit.remove(project); });
    EXPECT_EQ(prompt.keptComposer(), saying("A fox"));
}
