/*
 * Checks how a sound item or clip, a model and a text become a GenerationRequest, and the rules
 * about length and text around it. The clip's length passes through lengthOptions, which picks the
 * option to ask for, and through unsuitableLength, which tells whether the model refuses the clip.
 * Some tests go on to the request body, since a length in the options may still be left out there.
 */
#include "base/error.h"
#include "model/built_in_models.h"
#include "model/sound_request.h"

#include <gtest/gtest.h>

static const BuiltInModels &known = builtIn();
static const QUuid item = QUuid::createUuid();

TEST(SoundRequest, AToolWorksOnTheSound)
{
    // The text is trimmed but its @ stays as typed, with plainPrompt set. The options are an empty
    // map, which isn't the same as no options.
    const GenerationRequest expected{.provider = ProviderID::credits,
        .model = known.pullOut.id,
        .prompt = "@home, a man",
        .referenceIDs = {item},
        .relationship = RelationshipType::editedFrom,
        .options = QMap<QString, QString>(),
        .plainPrompt = true};
    EXPECT_EQ(soundToolRequest(known.pullOut, item, "\n @home, a man ", {}), expected);
    EXPECT_NO_THROW(expected.validate(&known.pullOut));
}

TEST(SoundRequest, OnlyModelsThatWatchTheClipGetIt)
{
    // The length follows the clip, not the caller: 7.2 is rounded up to 8 and replaces the given
    // 99. The other option is kept.
    GenerationRequest expected{.provider = ProviderID::credits,
        .model = known.clipMMAudio.id,
        .prompt = "Rain",
        .referenceIDs = {item},
        .relationship = RelationshipType::generatedFrom,
        .options = {{{"duration", "8"}, {"negative_prompt", "music"}}},
        .layUnder = item,
        .plainPrompt = true};
    EXPECT_EQ(soundRequest(item, known.clipMMAudio, " Rain ", 7.2, {{"duration", "99"}, {"negative_prompt", "music"}}), expected);

    // This model doesn't watch the clip, so the clip is no reference, but the result is still laid
    // under it.
    expected.model = known.music.id;
    expected.referenceIDs.clear();
    expected.options = {{"music_length_ms", "10000"}};
    EXPECT_EQ(soundRequest(item, known.music, "Rain", 7.2, {}), expected);
}

TEST(SoundRequest, AsksForALengthThatTheModelMakes)
{
    // One model without any length setting, and one whose values include a word that isn't a
    // number.
    FalModel free, automatic;
    automatic.settings = {{{.field = "duration", .values = {"5", "12", "auto"}}}};
    // Lengths are mostly rounded up, so that the sound covers the clip, and then kept within what
    // the model makes: 4.01 asks for 5, 99 for 30. clipMusic rounds down instead. A model without
    // a setting gets 10, and one with a list gets its largest number, 12, where "auto" is passed
    // over.
    const std::tuple<FalModel, double, const char *> cases[] = {
        {known.clipMMAudio, -5, "duration 1"},
        {known.clipMMAudio, 4.01, "duration 5"},
        {known.clipMMAudio, 99, "duration 30"},
        {known.clipMusic, 300.5, "duration 300"},
        {known.clipMusic, 299.5, "duration 299"},  // at 300 it would refuse the clip
        {known.stableMusic3, 340, "duration 340"}, // it makes more than it offers
        {known.music, 4, "music_length_ms 10000"},
        {known.music, 24.5, "music_length_ms 25000"},
        {free, 30, "duration 10"},
        {automatic, 30, "duration 12"},
    };
    for (const auto &[model, length, expected] : cases) {
        const QMap<QString, QString> options = lengthOptions(length, model);
        EXPECT_EQ(options.firstKey() + ' ' + options.first(), expected) << model.name.toStdString() << ' ' << length;
        EXPECT_EQ(options.size(), 1);
    }
}

TEST(SoundRequest, LeavesTheLengthOfMusicToTheClip)
{
    // Follows a clip from the request to the body. A key that the body lacks reads as undefined,
    // which is how the test sees that no length was sent.
    const auto sent = [](double clipLength) -> QJsonValue {
        const GenerationRequest request = soundRequest(item, known.clipMusic, {}, clipLength, {});
        return known.clipMusic.body({.imageURLs = {"https://files.example/clip.mp4"}, .options = *request.options})
            .value("duration");
    };
    EXPECT_TRUE(sent(11.2).isUndefined()) << "12 would be more than the clip has";
    EXPECT_TRUE(sent(299.5).isUndefined());
    // The clip is longer than the model's 300 seconds, so here the length is sent.
    EXPECT_EQ(sent(301), 300);
}

TEST(SoundRequest, TellsWhatAnExtensionAdds)
{
    using Options = QMap<QString, QString>;
    // The flag in ExtensionStep is true for an addition before the sound, which wins if both sides
    // are given. On a side, the first key that holds a number decides: "long" is passed over for
    // append_duration, but "0" is a number and ends the search with nothing added. A number with a
    // blank before it doesn't count.
    const std::pair<Options, std::optional<ExtensionStep>> cases[] = {
        {{{"extend_seconds_after", "5"}}, ExtensionStep{5, false}},
        {{{"extend_seconds_before", "3"}, {"extend_seconds_after", "5"}}, ExtensionStep{3, true}},
        {{{"extend_before_duration", "0"}, {"append_duration", "4.5"}}, ExtensionStep{4.5, false}},
        {{{"extend_seconds_after", "long"}, {"append_duration", "6"}}, ExtensionStep{6, false}},
        {{{"extend_seconds_after", "0"}, {"append_duration", "6"}}, {}},
        {{{"extend_seconds_after", " 6"}}, {}},
        {{}, {}},
    };
    for (const auto &[options, expected] : cases)
        EXPECT_EQ(extensionStep({.options = options}), expected) << options.keys().join(' ').toStdString();
}

TEST(SoundRequest, RefusesAClipThatTheModelDoesNotTake)
{
    // The third value is the length to name to the user, or none if the clip is fine. It is
    // rounded away from the range: 2.9 is named as 2 and 20.2 as 21, since 3 or 20 would seem to
    // fit.
    const std::tuple<FalModel, double, std::optional<qint64>> cases[] = {
        {known.clipKling, 2.9, 2}, {known.clipKling, 3, {}}, {known.clipKling, 20, {}}, {known.clipKling, 20.2, 21},
        {known.clipFoley, 0.4, {}}, {known.clipFoley, 61, 61}, {known.clipMMAudio, 99, {}}, // it is asked for a part
    };
    for (const auto &[model, length, named] : cases) {
        EXPECT_EQ(unsuitableLength(length, model), named) << model.name.toStdString() << ' ' << length;
        // soundRequest must throw exactly when unsuitableLength names a length, so both outcomes
        // are checked against it.
        try {
            soundRequest(item, model, {}, length, {});
            EXPECT_FALSE(named);
        } catch (const PeloraError &error) {
            EXPECT_TRUE(named);
            EXPECT_EQ(error.message(),
                model.name + " makes sound for a clip of " + (model == known.clipKling ? "3 to 20" : "1 to 60") + " seconds.");
        }
    }
}

TEST(SoundRequest, TellsWhenATextIsTooLong)
{
    EXPECT_FALSE(promptTooLong(QString(200, 'a'), known.clipKling));
    // A flag is two code points and four UTF-16 units, so this text has 800 units but 200
    // characters.
    EXPECT_FALSE(promptTooLong(QString("\U0001F1E9\U0001F1EA").repeated(200), known.clipKling)) << "people see 200 flags";
    EXPECT_EQ(promptTooLong(QString(201, 'a'), known.clipKling),
        "Kling Video to Audio takes up to 200 characters. Shorten the text, or make it in parts.");
    // value_or makes a missing message fail the check rather than throw.
    EXPECT_TRUE(promptTooLong(QString(5001, 'a'), known.speech).value_or("").contains(" 5,000 "));
    EXPECT_FALSE(promptTooLong(QString(9999, 'a'), known.splitParts));
}
