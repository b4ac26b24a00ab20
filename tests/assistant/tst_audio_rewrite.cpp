/*
 * Follows the texts of a sound prompt to a language model and back. audioQuestion() writes the
 * question, parseAudio() turns the reply into texts or an error, keepsWords() tells whether a
 * spoken text has kept its length, and sungLines() counts lines of lyrics. The functions are
 * tested apart, with plain values and no request.
 */
#include "assistant/audio_rewrite.h"
#include "base/error.h"
#include "model/built_in_models.h"

#include <gtest/gtest.h>

// They differ in the texts they take: plain has the text alone, music adds a negative prompt and
// song adds lyrics.
static const FalModel &plain = builtIn().stableEffect, &music = builtIn().stableMusic3, &song = builtIn().minimaxMusic;

TEST(AudioRewrite, AsksWithEveryText)
{
    // Lyrics are left out because this model takes none. The main text keeps its outer spaces,
    // while the further ones are trimmed; a missing one is still listed, with nothing under its
    // name.
    EXPECT_EQ(audioQuestion({u" Rain "_s, {{"lyrics", "la"}}}, plain), u"text:\n Rain "_s);
    EXPECT_EQ(
        audioQuestion({u"Rain"_s, {{"negative_prompt", " thunder\n"}}}, music), u"text:\nRain\n\nnegative_prompt:\nthunder"_s);
    EXPECT_EQ(audioQuestion({u"Rain"_s, {}}, music), u"text:\nRain\n\nnegative_prompt:\n"_s);
}

TEST(AudioRewrite, ReadsWhatModelsReply)
{
    const auto unreadable = u"! The rewrite came back in a form Pelora could not read. Try again."_s;
    const auto empty = u"! The rewrite came back empty. Try again."_s;
    // A reply without JSON is accepted only where the text is all that is asked for, and not if it
    // holds braces. Spaces are trimmed first and then one pair of quotes around the whole is taken
    // off, so “ Rain ” keeps its inner spaces, while "OPEN" and "CLOSED" keeps its quotes. A
    // further text that is null is left out, but a blank one comes back empty.
    const struct {
        const FalModel &model;
        QString reply, read;
    } cases[] = {
        {plain, u" “Rain” \n"_s, u"Rain"_s},
        {plain, u"\"OPEN\" and \"CLOSED\""_s, u"\"OPEN\" and \"CLOSED\""_s},
        {music, u"Rain"_s, unreadable},
        {plain, u" \n"_s, unreadable},
        {plain, u"} Rain {"_s, unreadable},
        {plain, uR"({"text": "a"} {"text": "b"})"_s, unreadable},
        {plain, uR"({"text": "Rain)"_s, unreadable},
        {plain, uR"(Here: {"text": " Rain ", "lyrics": "la"}. Enjoy!)"_s, u"Rain"_s},
        {plain, uR"({"text": "“ Rain ”"})"_s, u" Rain "_s},
        {plain, uR"({"text": "\" \""})"_s, u" "_s},
        {plain, uR"({"text": " \" "})"_s, empty},
        {plain, uR"({"text": "\"\""})"_s, empty},
        {plain, uR"({"text": 5})"_s, empty},
        {plain, uR"({"lyrics": "la"})"_s, empty},
        {music, uR"({"text": "Rain", "negative_prompt": " drums "})"_s, u"Rain|negative_prompt=drums"_s},
        {music, uR"({"text": "Rain", "negative_prompt": " "})"_s, u"Rain|negative_prompt="_s},
        {music, uR"({"text": "Rain", "negative_prompt": null})"_s, u"Rain"_s},
        {song, uR"({"text": "Folk", "lyrics": "[Verse]\nla \"la\"", "mood": "sad"})"_s, u"Folk|lyrics=[Verse]\nla \"la\""_s},
    };
    for (const auto &each : cases) {
        QString read;
        try {
            const AudioPromptImprovement texts = parseAudio(each.reply, each.model);
            read = texts.text;
            // Puts the text and the extras into one line, and an error behind "! ", so that one
            // comparison covers both outcomes.
            for (auto extra = texts.extras.begin(); extra != texts.extras.end(); ++extra)
                read += u'|' + extra.key() + u'=' + *extra;
        } catch (const PeloraError &error) {
            read = u"! "_s + error.message();
        }
        EXPECT_EQ(read, each.read) << each.reply.toStdString();
    }
}

TEST(AudioRewrite, KnowsWhenAVoiceWouldSayMoreOrLess)
{
    const auto letters = [](qsizetype count) { return QString(count, u'ä'); };
    // 100 letters may become 85 to 124, and 20 may become 17 to 33, so short texts have more room
    // in proportion. Directions in brackets are not spoken and don't count. Digits count for more
    // than one letter each, since a voice reads them as words: "42 9" leaves room for 46 letters,
    // though an empty text does not even for 11.
    const struct {
        QString before, after;
        bool keeps;
    } cases[] = {
        {letters(100), letters(85), true},
        {letters(100), letters(84), false},
        {letters(100), letters(124), true},
        {letters(100), letters(125), false},
        {letters(20), letters(17), true},
        {letters(20), letters(33), true},
        {letters(20), letters(34), false},
        {letters(20), u"[whispers, very softly] "_s + letters(20) + u" [laughs]"_s, true},
        {u"[laughs out loud]"_s, letters(10), true},
        {u""_s, letters(11), false},
        {u"42 9"_s, letters(46), true},
        {u"42 9"_s, letters(47), false},
        {u"की"_s, u"कि, की!"_s, true},
    };
    for (const auto &each : cases)
        EXPECT_EQ(keepsWords(each.before, each.after), each.keeps)
            << each.before.toStdString() << " > " << each.after.toStdString();
}

TEST(AudioRewrite, CountsWhatIsSung)
{
    // The three are "Hold on", "to me" and the last line, which has words behind its tag. Blank
    // lines and lines with a tag alone don't count, and U+2028 ends a line as well.
    EXPECT_EQ(sungLines(u"[Verse]\nHold on\r\nto me\n\n \t\n  [Chorus] \u2028[Verse] Hold on"_s), 3);
    EXPECT_EQ(sungLines(u""_s), 0);
}
