/*
 * Tests the tables of voices and how a model's voice setting is matched with them. The tables are
 * compared by size, by the uniqueness of their ids and by sample entries. The last test builds a
 * model by hand to see which setting counts as the voice and what is offered for it.
 */
#include "model/audio_voice.h"
#include "model/fal_model.h"

#include <QSet>

#include <gtest/gtest.h>

// The result points into the given list, so that list must outlive it; an unknown id gives null.
static const AudioVoice *find(const QList<AudioVoice> &list, const QString &id)
{
    const auto found = std::find_if(list.begin(), list.end(), [&](const AudioVoice &voice) { return voice.id == id; });
    return found == list.end() ? nullptr : &*found;
}

TEST(Voices, EveryIdStandsInOneTable)
{
    QSet<QString> ids;
    QList<qsizetype> sizes;
    for (const auto *list : {&AudioVoice::eleven(), &AudioVoice::gemini(), &AudioVoice::minimax(), &AudioVoice::kokoroHindi(),
             &AudioVoice::fish(), &AudioVoice::sarvam(), &AudioVoice::inworld(), &AudioVoice::grok()}) {
        sizes.append(list->size());
        for (const AudioVoice &voice : *list)
            ids.insert(voice.id);
    }
    // The sizes add up to 161, the number of distinct ids expected below, so an id that stood in
    // two tables would make the set smaller. A voice added to a table changes both numbers.
    EXPECT_EQ(sizes, (QList<qsizetype>{21, 30, 17, 4, 15, 37, 32, 5}));
    EXPECT_EQ(ids.size(), 161);
    EXPECT_EQ(AudioVoice::languageNames().size(), 31);
}

TEST(Voices, NamesAndGroupsMadeFromIds)
{
    using enum AudioVoice::Group;
    // The pairs refer to the tables without copying them, so the pointers from find() stay valid.
    const std::pair<const QList<AudioVoice> &, AudioVoice> expected[] = {
        {AudioVoice::minimax(), {"Sweet_Girl_2", "Sweet and soft, young", women, "Sweet Girl"}},
        {AudioVoice::minimax(), {"Inspirational_girl", "Bright and inspiring, young", women, "Inspirational Girl"}},
        {AudioVoice::sarvam(), {"shubh", "Sarvam's default · speaks every language offered", men, "Shubh"}},
        {AudioVoice::sarvam(), {"rupali", "Speaks every language offered", women, "Rupali"}},
        {AudioVoice::inworld(), {"Craig (en)", "English", men, "Craig"}},
        {AudioVoice::inworld(), {"Hélène (fr)", "French", women, "Hélène"}},
    };
    for (const auto &[list, voice] : expected) {
        const AudioVoice *found = find(list, voice.id);
        // Stops here for an unknown id, since the next line dereferences the pointer.
        ASSERT_TRUE(found) << voice.id.toStdString();
        EXPECT_EQ(*found, voice) << voice.id.toStdString();
    }
    EXPECT_EQ(std::count_if(AudioVoice::sarvam().begin(), AudioVoice::sarvam().end(),
                  [](const AudioVoice &voice) { return voice.group == women; }),
        14);
}

TEST(Voices, OfferedAreTheChoicesOfTheVoiceSetting)
{
    FalModel model;
    EXPECT_EQ(AudioVoice::field(model), std::nullopt);
    EXPECT_TRUE(AudioVoice::offered(model).isEmpty());

    using Kind = FalModel::Setting::Kind;
    // Only the third setting qualifies: the first has the right label but is a number, and the
    // second is a choice whose label begins with a small letter.
    model.settings = {
        {.field = "pitch", .label = "Voice", .kind = Kind::number, .values = {"1"}},
        {.field = "tone", .label = "voice", .kind = Kind::choice, .values = {"low"}},
        {.field = "speaker", .label = "Voice", .kind = Kind::choice, .values = {"narrator_1", "eve"}},
    };
    EXPECT_EQ(AudioVoice::field(model), "speaker");
    // A value that no table knows is still offered, with nothing but its id. A known one such as
    // "eve" brings its description, group and name along.
    EXPECT_EQ(AudioVoice::offered(model),
        (QList<AudioVoice>{{.id = "narrator_1"}, {"eve", "Energetic", AudioVoice::Group::women, "Eve"}}));
}
