#include "media/file_news.h"

#include "media/thumbnail_cache.h"

FileNews &FileNews::shared()
{
    static FileNews news;
    return news;
}

void FileNews::tell(const QString &file)
{
    ThumbnailCache::shared().forget(file);
    Q_EMIT renewed(file);
}
