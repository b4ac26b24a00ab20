/*
 * Checks a list of saved prompts that has the newest first and is stored in a JSON file of the
 * workspace. save() changes the list at once or refuses the text, while the task from saved() ends
 * when the file is written or throws if that fails. The fixture joins both steps, and its load()
 * reads the file again as a new start would.
 */
#include "support/waited.h"
#include "workspace/prompt_library.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class Prompts : public testing::Test {
protected:
    Prompts()
    {
        workspace.makeFolder(".pelora");
        load();
    }

    void load() { prompts.load(prompts.reader()(workspace)); }
    QStringList texts() const
    {
        QStringList texts;
        for (const PromptLibrary::Entry &entry : prompts.entries)
            texts.append(entry.text);
        return texts;
    }
    // Gives the message of whichever step failed: the refusal by the list or the later failure to
    // write.
    std::string save(const QString &text)
    {
        try {
            prompts.save(text);
            waited(prompts.saved());
            return "saved";
        } catch (const PeloraError &error) {
            return error.message().toStdString();
        }
    }

    const QTemporaryDir folder;
    const Folder workspace{folder.path()};
    PromptLibrary prompts;
};

const QString file = u".pelora/prompts.json"_s;

} // namespace

TEST_F(Prompts, AreKeptOnceAndTheNewestComesFirst)
{
    // Text of nothing but white space counts as empty and must not even create the file.
    EXPECT_EQ(save(u" \n"_s), "Write a prompt first.");
    EXPECT_FALSE(workspace.exists(file));
    EXPECT_EQ(save(u"a fox"_s), "saved");
    EXPECT_EQ(save(u"a heron"_s), "saved");
    const PromptLibrary::Entry before = prompts.entries.last();
    // Trimmed, this equals the older prompt. That entry is replaced by a new one at the front,
    // which is why the id differs from the one noted before.
    EXPECT_EQ(save(u"\n a fox "_s), "saved");
    EXPECT_EQ(texts(), QStringList({"a fox", "a heron"}));
    EXPECT_NE(prompts.entries.first().id, before.id);

    prompts.remove(prompts.entries.last().id);
    prompts.flush();
    const QList<PromptLibrary::Entry> kept = prompts.entries;
    load();
    EXPECT_EQ(prompts.entries, kept);
    EXPECT_EQ(texts(), QStringList("a fox"));
}

TEST_F(Prompts, AreReadAsOtherCopiesOfTheApplicationWriteThem)
{
    // The order of the keys doesn't matter, and the unknown key "more" is passed over. It is
    // missing when the entry is encoded again below.
    workspace.write(file,
        R"([{"savedAt":791000000.25,"text":"a fox","title":"a fox","id":"0B5E7A3C-1C8E-4F6B-9C53-1B8E1D1B0A11","more":1}])");
    load();
    ASSERT_EQ(texts(), QStringList("a fox"));
    EXPECT_EQ(prompts.entries.first().savedAt, Date{791000000.25});
    EXPECT_EQ(encodeJson(prompts.entries),
        R"([{"id":"0B5E7A3C-1C8E-4F6B-9C53-1B8E1D1B0A11","savedAt":791000000.25,"text":"a fox","title":"a fox"}])");
}

TEST_F(Prompts, AreNamedByTheirFirstWords)
{
    // A title has at most seven words, joined by single spaces. The ellipsis can appear even if no
    // word is lost: "one  two" has 8 characters and its title 7. A line break that turns into a
    // space keeps the length, so the first case gets none.
    const std::pair<QString, QString> cases[] = {
        {u"one two\nthree"_s, u"one two three"_s},
        {u"one  two"_s, u"one two…"_s},
        {u"1 2 3 4 5 6 7"_s, u"1 2 3 4 5 6 7"_s},
        {u"1 2 3 4 5 6 7 8"_s, u"1 2 3 4 5 6 7…"_s},
    };
    for (const auto &[text, title] : cases)
        EXPECT_EQ(prompts.save(text).title, title);
}

TEST_F(Prompts, AreSavedOnlyOnceTheFileIsWritten)
{
    prompts.setPaused(true);
    prompts.save(u"a fox"_s);
    QCoro::Task<> saved = prompts.saved();
    // Gives a write that wrongly ignores the pause the chance to finish, or the next check would
    // prove little.
    QCoreApplication::processEvents();
    EXPECT_FALSE(saved.isReady());
    prompts.setPaused(false);
    waited(std::move(saved));
    EXPECT_TRUE(workspace.exists(file));

    workspace.remove(file);
    workspace.makeFolder(file); // nothing can take its place
    EXPECT_TRUE(save(u"a heron"_s).starts_with("Your saved prompts couldn’t be saved."));
    // The prompt stays in the list although its file couldn't be written.
    EXPECT_EQ(texts().size(), 2);
    prompts.load(prompts.reader()(std::nullopt));
    EXPECT_EQ(save(u"a fox"_s), "Choose a workspace before saving a prompt.");
}

TEST_F(Prompts, ChangeNothingThatCannotBeRead)
{
    // This is valid JSON but no list of prompts. Saving, removing and flushing must all leave the
    // file as it is, so that its content isn't lost.
    workspace.write(file, "[1]");
    load();
    EXPECT_TRUE(save(u"a fox"_s).starts_with("Pelora couldn’t open your saved prompts. Nothing has been replaced."));
    prompts.remove(QUuid::createUuid());
    prompts.flush();
    EXPECT_EQ(workspace.read(file), "[1]");
    EXPECT_TRUE(prompts.entries.isEmpty());
}
