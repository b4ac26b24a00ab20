/*
 * Checks how a length is worded for a field and its value. Text that isn't a whole number, such as
 * "12.5" or " 30", comes back unchanged.
 */
#include "model/audio_length.h"

#include <gtest/gtest.h>

TEST(AudioLength, IsToldInMinutesAndSeconds)
{
    // Fields in milliseconds are cut to whole seconds first: 999 gives 0 s, and 150000 gives 150
    // s, so 2 min 30 s.
    const std::tuple<const char *, QString, QString> cases[] = {
        {"duration", u""_s, u""_s},
        {"duration", u"auto"_s, u"auto"_s},
        {"duration", u"12.5"_s, u"12.5"_s},
        {"duration", u" 30"_s, u" 30"_s},
        {"duration", u"0"_s, u"0 s"_s},
        {"duration", u"+45"_s, u"45 s"_s},
        {"duration", u"-5"_s, u"-5 s"_s},
        {"duration", u"59"_s, u"59 s"_s},
        {"duration", u"60"_s, u"1 min"_s},
        {"duration", u"380"_s, u"6 min 20 s"_s},
        {"duration", u"120000"_s, u"2000 min"_s},
        {"music_length_ms", u"999"_s, u"0 s"_s},
        {"music_length_ms", u"150000"_s, u"2 min 30 s"_s},
    };
    for (const auto &[field, value, expected] : cases)
        EXPECT_EQ(audioLength(field, value), expected);
}
