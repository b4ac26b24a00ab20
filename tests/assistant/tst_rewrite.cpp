/*
 * Checks what happens to a rewritten prompt: quotation marks around the whole are removed, a
 * rewrite that loses a name is refused, and the chain of rewrites behind a prompt follows the text
 * as the user edits, undoes and redoes.
 */
#include "assistant/rewrite.h"
#include "base/error.h"

#include <gtest/gtest.h>

TEST(Rewrite, LosesOnlyMarksThatEncloseItAll)
{
    // Marks go only if the first is closed by the last. A single mark can't be its own partner,
    // and among a million opening marks the one closing mark belongs to the innermost, so that
    // text stays whole.
    const std::pair<QString, QString> cases[] = {
        {u"\n\"A fox.\"\n"_s, u"A fox."_s},
        {u"“\nA “shy” fox. ”"_s, u"A “shy” fox."_s},
        {u"\"OPEN\" in red neon"_s, u"\"OPEN\" in red neon"_s},
        {u"\"OPEN\" and \"CLOSED\""_s, u"\"OPEN\" and \"CLOSED\""_s},
        {u"“OPEN” and “CLOSED”"_s, u"“OPEN” and “CLOSED”"_s},
        {u"“A sign that says \"OPEN\"”"_s, u"A sign that says \"OPEN\""_s},
        {u"\""_s, u"\""_s},
        {u"\"\""_s, u""_s},
        {u'“' + QString(1'000'000, u'“') + u'”', u'“' + QString(1'000'000, u'“') + u'”'},
    };
    for (const auto &[answer, text] : cases)
        EXPECT_EQ(Rewrite::clean(answer), text);
}

TEST(Rewrite, NeedsEveryName)
{
    // Names match whatever their case, and may be followed by "'s". @Tin and @tin are one name,
    // reported once in its first spelling.
    const auto problem = [](const QString &text) -> QString {
        try {
            Rewrite{text, {.from = u"@Tin, @tin and @Anna by @Quay"_s}, {}}.requireNames();
            return {};
        } catch (const PeloraError &error) {
            return error.message();
        }
    };
    EXPECT_EQ(problem(u"@TIN on @anna's table at @Quay"_s), QString());
    EXPECT_EQ(problem(u"A tin at @Quay"_s),
        u"The rewrite left out @Tin, @Anna, so your prompt was kept as it was. Try Improve again."_s);
}

TEST(Rewrites, CountWhileTheirTextStands)
{
    const Rewrite first{u"a red fox"_s, {.from = u"fox"_s}, {}}, second{u"a red fox at dawn"_s, {.from = u"a red fox"_s}, {}};
    Rewrites rewrites;
    // Gives the starting texts of the rewrites still in force, then the text before the latest
    // one, or "-" if there is none.
    const auto behind = [&](const QString &text) {
        rewrites.follow(text);
        QStringList texts;
        for (const PromptImprovement &each : rewrites.list())
            texts.append(each.from);
        return texts.join(u'|') + u" < "_s + rewrites.before(text).value_or(u"-"_s);
    };
    rewrites.add(first);
    rewrites.add(second);
    // Typing after a rewrite keeps the list but leaves no text to go back to. Returning to a
    // rewrite's starting text drops that rewrite, and its result brings it back.
    const std::pair<QString, QString> steps[] = {
        {second.text, u"fox|a red fox < a red fox"_s},
        {second.text + u'!', u"fox|a red fox < -"_s},
        {second.text, u"fox|a red fox < a red fox"_s},
        {first.text, u"fox < -"_s}, // one step back, and then another
        {u"fox"_s, u" < -"_s},
        {u"fox!"_s, u" < -"_s},
        {second.text, u"fox|a red fox < a red fox"_s}, // Redo
        {QString(), u" < -"_s},
    };
    for (const auto &[text, expected] : steps)
        EXPECT_EQ(behind(text), expected);

    // Replaces the chain built above, so only "fox" is left behind the second text.
    rewrites.begin({{.from = u"fox"_s}});
    EXPECT_EQ(behind(second.text), u"fox < -"_s);
    EXPECT_EQ(behind(u"fox"_s), u" < -"_s);
    rewrites.add({u"fox"_s, {.from = u"fox"_s}, {}}); // an answer that changes nothing
    EXPECT_EQ(behind(u"fox"_s), u" < -"_s);
}
