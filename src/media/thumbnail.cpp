/*
 * Leaves the drawing to a helper process and sorts failures by comparing their exact message
 * texts.
 */
#include "media/thumbnail.h"

#include "media/media_process.h"

QByteArray thumbnail(const QString &source, MediaType type, std::stop_token stop)
{
    return MediaProcess::run<Operations::thumbnail>(stop, source, type);
}

bool isUndrawable(const PeloraError &error)
{
    return error.message() == nothingDrawn || error.message() == MediaProcess::unreadable();
}
