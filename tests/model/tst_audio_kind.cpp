/*
 * Checks that the models listed for voice, music and effects add up to 25, and that an id leads to
 * its kind, or to nothing if it is empty or belongs to a model that extends music.
 */
#include "model/audio_kind.h"

#include <gtest/gtest.h>

TEST(AudioKind, EveryModelThatMakesSoundFromTextHasOne)
{
    EXPECT_EQ(models(AudioKind::voice).size() + models(AudioKind::music).size() + models(AudioKind::effect).size(), 25);
    EXPECT_EQ(audioKindOf("fal-ai/stable-audio-3/small/sfx/text-to-audio"), AudioKind::effect);
    EXPECT_EQ(audioKindOf("fal-ai/stable-audio-3/medium/text-to-audio"), AudioKind::music);
    EXPECT_EQ(audioKindOf("sarvam/bulbul-v3"), AudioKind::voice);
    EXPECT_EQ(audioKindOf(models(ExtendKind::music).first().id), std::nullopt);
    EXPECT_EQ(audioKindOf({}), std::nullopt);
}
