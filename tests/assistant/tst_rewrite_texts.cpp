/*
 * Guards the instructions sent along with a rewrite: their exact wording by checksum, how the
 * description of a source is worked in, and what is said about each name that a prompt mentions.
 */
#include "assistant/rewrite_texts.h"

#include <QCryptographicHash>

#include <gtest/gtest.h>

static std::string checksum(const QString &text)
{
    // 16 hex digits are the first 64 bits of the hash, ample for noticing a change.
    return QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256).toHex().first(16).toStdString();
}

// A change of a single letter may change what the language model does, so it has to be meant.
TEST(RewriteTexts, StayAsTheyWereTried)
{
    const QString description = u" \nA fox\n"_s;
    EXPECT_EQ(checksum(PromptSource{PromptSource::animate, description}.rules()), "fa3223fe12243801");
    EXPECT_EQ(checksum(PromptSource{PromptSource::extend, description}.rules()), "198351394308d327");
    EXPECT_EQ(checksum(PromptSource{PromptSource::edit, description}.rules()), "79de894aca92c9ef");
    EXPECT_EQ(checksum(rulesForNew(false)), "a27e169e07dbcc48");
    EXPECT_EQ(checksum(rulesForNew(true)), "bdc79ba71a602410");
    EXPECT_EQ(checksum(referenceRules(u"the @Tin"_s, {})), "874c6bec35066823");
}

TEST(RewriteTexts, TellWhatASourceWasMadeFrom)
{
    const auto rules = [](const std::optional<QString> &description) {
        return PromptSource{PromptSource::edit, description}.rules();
    };
    // A blank description counts as none.
    EXPECT_EQ(rules({}), rules(u" \n"_s));
    EXPECT_FALSE(rules({}).contains(u"description: “"_s));
    // 700 letters are cut to 600. The limit counts characters, as 600 of these take 1,200 bytes in
    // UTF-8.
    EXPECT_TRUE(rules(QString(700, u'é')).contains(u'“' + QString(600, u'é') + u"”. Keep"_s));
}

TEST(RewriteTexts, ListWhatIsKnownOfEachName)
{
    const QList<ReferenceBinding> references{
        {.label = u"Anna Lee"_s, .group = u"Crew"_s},
        {.label = u"Tin"_s, .role = u"Edit source"_s, .group = u"Crew"_s, .subject = u"a coffee tin"_s},
        {.label = u"Hero"_s, .role = u"Character"_s, .group = u"Crew"_s, .subject = u"a fox"_s},
    };
    // Names match without regard to case or blanks, so @annalee finds "Anna Lee". A repeated name
    // is listed once, and an unknown one stands bare. A group counts its pictures and takes role
    // and subject from its first member that has them, here Tin.
    const std::pair<QString, QString> cases[] = {
        {u"a fox, me@home"_s, u""_s},
        {u"@Tin beside the @tin"_s, u"@Tin: Edit source; it shows a coffee tin"_s},
        {u"@annalee and @Nobody"_s, u"@annalee\n@Nobody"_s},
        {u"@HERO"_s, u"@HERO: Character (the same person: keep the face, build and identity); it shows a fox"_s},
        {u"@crew"_s, u"@crew: Edit source; it shows a coffee tin, 3 pictures"_s},
    };
    for (const auto &[text, expected] : cases)
        EXPECT_EQ(referenceRules(text, references).section(u"References in this prompt:\n"_s, 1), expected);
}
