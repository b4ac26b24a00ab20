#pragma once

#include "store/library_store.h"

#include <QSizeF>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

// An item of the library as views show it large.
struct MediaItem {
    Q_GADGET
    QML_VALUE_TYPE(mediaItem)
    Q_PROPERTY(bool there READ isThere)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QUrl url MEMBER url)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(QString type MEMBER type)
    Q_PROPERTY(QSizeF pixels MEMBER pixels)

public:
    // Empty when there is no such item.
    static MediaItem of(const LibraryStore &store, const QUuid &id);

    bool isThere() const { return !id.isNull(); }
    bool operator==(const MediaItem &) const = default;

    QUuid id;
    QString name; // of the file
    QUrl url;
    QUrl thumbnail;
    QString type;  // "image", "video" or "audio"
    QSizeF pixels; // empty when it isn't known
};
