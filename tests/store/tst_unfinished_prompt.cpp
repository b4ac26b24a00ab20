#include "store/store_test.h"
#include "store/unfinished_prompt.h"

namespace {

const QString file = QStringLiteral(".pelora/composer.json");

class UnfinishedPromptTest : public StoreTest {
protected:
    static SavedComposer saying(const char *text)
    {
        SavedComposer composer;
        composer.text = QString::fromUtf8(text);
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
        const auto found = prompt.reader()(store.library()->workspace()).entries;
        return found ? found->text.toStdString() : "none";
    }

    UnfinishedPrompt prompt{store};
};

} // namespace

TEST_F(UnfinishedPromptTest, BelongsToItsWorkspace)
{
    open(QStringLiteral("Other"));
    EXPECT_EQ(prompt.keptComposer(), std::nullopt);
    keep("A fox");
    EXPECT_EQ(store.library()->workspace().read(file),
        R"({"improvements":[],"request":"","seedText":"","selectedModels":[],"text":"A fox"})");
    open();
    EXPECT_EQ(prompt.keptComposer(), std::nullopt);
    open(QStringLiteral("Other"));
    EXPECT_EQ(prompt.keptComposer(), saying("A fox"));
}

TEST_F(UnfinishedPromptTest, ADamagedFileCostsOneStepAtMost)
{
    open(QStringLiteral("Other"));
    keep("A fox");
    keep("A fox jumps");
    writeFile(file, "{");
    EXPECT_EQ(kept(), "A fox");
    writeFile(file + QStringLiteral(".previous"), "{");
    EXPECT_EQ(kept(), "none");

    open();
    open(QStringLiteral("Other"));
    EXPECT_EQ(prompt.issue(), QString());
    keep("A hare");
    EXPECT_EQ(kept(), "A hare");
}

TEST_F(UnfinishedPromptTest, ForgetsAProjectThatIsGone)
{
    const Project *project = insert(Project(QStringLiteral("Rome"), QStringLiteral("Rome")));
    SavedComposer composer = saying("A fox");
    composer.projectID = project->id;
    prompt.keepComposer(composer);
    insert(Project(QStringLiteral("Bonn"), QStringLiteral("Bonn")));
    EXPECT_EQ(prompt.keptComposer(), composer);
    store.library()->edit([&](Edit &edit) { edit.remove(project); });
    EXPECT_EQ(prompt.keptComposer(), saying("A fox"));
}
