#include "media/ffmpeg.h"

int checked(int result, const char *sentence)
{
    if (result >= 0)
        return result;
    constexpr int lastSystemError = 4095;
    const int code = AVUNERROR(result);
    throw PeloraError(code <= lastSystemError && code != EINVAL ? qt_error_string(code) : QString::fromUtf8(sentence));
}
