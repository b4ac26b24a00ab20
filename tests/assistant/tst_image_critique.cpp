/*
 * Checks both directions of a critique: the question built from a picture and its prompt, and the
 * reading of a free-form reply, which gives either a Critique or an error worth showing. The
 * reader is lenient about what surrounds or pads the JSON, but refuses a reply that says nothing.
 */
#include "assistant/image_critique.h"
#include "base/json.h"

#include <QCryptographicHash>

#include <gtest/gtest.h>

TEST(ImageCritique, AsksInTheAgreedWords)
{
    const FalAssistant::Question question = critiqueQuestion(u"/a.png"_s, u" "_s);
    // Any changed letter in the instructions fails here, so new wording needs a new hash.
    EXPECT_EQ(QCryptographicHash::hash(question.system.toUtf8(), QCryptographicHash::Sha256).toHex(),
        "4b7ab455223bea1005026edbad7896effa4f764942113c51308889862c2ceb54");
    // A blank prompt still counts as recorded. Only an empty one gets the other message.
    EXPECT_EQ(question.message, u"The prompt was:\n "_s);
    EXPECT_EQ(critiqueQuestion(u"/a.png"_s, {}).message, u"No prompt is recorded for this image. Review it on its own merits."_s);
}

TEST(ImageCritique, ReadsWhatTheModelAnswers)
{
    // The first reply shows most rules together: text around the JSON is ignored, strings are
    // trimmed, blank or non-string issues are dropped, and of a to f only five are kept.
    const std::pair<QString, Critique> answers[] = {
        {u"Sure!\n```json\n{\"verdict\": \" Nearly. \\n\", \"issues\": [\" \", 7, {}, \"a\", \" b\\n\", \"c\", \"d\", \"e\", "
         u"\"f\"],"
         " \"edit_instruction\": \"Mend it.\", \"improved_prompt\": \"A <b>fox</b>\", \"more\": 1}\n``` Bye"_s,
            {u"Nearly."_s, {u"a"_s, u"b"_s, u"c"_s, u"d"_s, u"e"_s}, u"Mend it."_s, u"A <b>fox</b>"_s}},
        {u"{\"issues\": [\"Six fingers\"]}"_s, {.issues = {u"Six fingers"_s}}},
        {u"{\"verdict\": \"Good\", \"issues\": \"none\", \"edit_instruction\": null}"_s, {.verdict = u"Good"_s}},
    };
    for (const auto &[text, critique] : answers)
        EXPECT_EQ(parseCritique(text), critique) << text.toStdString();

    // A reply that is far too long is cut, and what is left of it can be saved and read again.
    const Critique cut = parseCritique(u"{\"verdict\": \"a%1\"}"_s.arg(u"🦊"_s.repeated(500'000)));
    // Each fox takes two UTF-16 units. After the leading "a", 4,999 of them end at 9,999, so a
    // plain cut at 10,000 would split the next one.
    EXPECT_LE(cut.verdict.size(), 10'000);
    EXPECT_EQ(decodeJson<Critique>(encodeJson(cut)).issues, cut.issues);
}

TEST(ImageCritique, SaysWhatIsWrongWithAnAnswer)
{
    const QString unreadable = u"The analysis came back in a form Pelora could not read. Try again."_s;
    const QString empty = u"The analysis came back empty. Try again."_s;
    // An edit instruction alone isn't enough: with a blank verdict and no usable issue, the reply
    // counts as empty.
    const std::pair<QString, QString> answers[] = {{QString(), unreadable}, {u"It looks good."_s, unreadable},
        {u"} {"_s, unreadable}, {u"{"_s, unreadable}, {u"}"_s, unreadable}, {u"{\"verdict\": }"_s, unreadable}, {u"{}"_s, empty},
        {u"{\"verdict\": \" \", \"issues\": [\"\"], \"edit_instruction\": \"Mend it.\"}"_s, empty}};
    for (const auto &[text, message] : answers) {
        try {
            parseCritique(text);
            ADD_FAILURE() << text.toStdString();
        } catch (const PeloraError &error) {
            EXPECT_EQ(error.message(), message) << text.toStdString();
        }
    }
}
