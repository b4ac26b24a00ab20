/*
 * Puts the value of a length setting into minutes and seconds for display.
 */
#include "model/audio_length.h"

#include "base/text.h"

QString audioLength(const QString &field, const QString &value)
{
    const std::optional<qint64> number = wholeNumber(value);
    if (!number)
        return value;
    // Whole division drops the rest: 90500 in "music_length_ms" becomes 90, shown as "1 min 30 s".
    const qint64 seconds = field.endsWith(u"_ms") ? *number / 1000 : *number;
    if (seconds < 60)
        return u"%1 s"_s.arg(seconds);
    const QString minutes = u"%1 min"_s.arg(seconds / 60);
    return seconds % 60 == 0 ? minutes : minutes + u" %1 s"_s.arg(seconds % 60);
}
