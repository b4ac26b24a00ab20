#include "media/inspect.h"

#include "media/media_process.h"

MediaMetadata inspect(const QString &path, std::stop_token stop)
{
    return MediaProcess::run<Operations::inspect>(stop, path);
}
