#include "media/decoder/ffmpeg.h"

#include "base/files.h"

#include <QThread>

// Failures reach the user as sentences. What FFmpeg would print beside them helps nobody.
[[maybe_unused]] static const bool quiet = (av_log_set_level(AV_LOG_QUIET), true);

int codecThreads()
{
    return std::min(QThread::idealThreadCount() * 3 / 2, 16);
}

int checked(int result, const char *sentence)
{
    if (result >= 0)
        return result;
    // FFmpeg borrows most of the system's numbers for faults in a file, "Input/output error" among them.
    if (result == AVERROR(ENOSPC) || result == AVERROR(EDQUOT))
        throw FileError(QString::fromUtf8(sentence), AVUNERROR(result));
    throw PeloraError(QString::fromUtf8(sentence));
}
