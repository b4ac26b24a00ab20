#pragma once

#include "shell/shell.h"
#include "store/library_store.h"

#include <QSizeF>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

// An item of the library as views show it large.
struct MediaItem {
    Q_GADGET
    QML_VALUE_TYPE(mediaItem)
    Q_PROPERTY(bool there READ isThere)
    Q_PROPERTY(QString itemID READ itemID)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QUrl url MEMBER url)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(QString type MEMBER type)
    Q_PROPERTY(QSizeF pixels MEMBER pixels)
    Q_PROPERTY(QString caption MEMBER caption)
    Q_PROPERTY(QString detail MEMBER detail)

public:
    // Returns an empty item when the library has none with this id.
    static MediaItem of(const Shell &shell, const QUuid &id);

    double aspect() const { return pixels.isEmpty() ? 0 : pixels.width() / pixels.height(); } // 0 when it isn't known
    bool isThere() const { return !id.isNull(); }
    QString itemID() const { return id.toString(); }
    bool operator==(const MediaItem &) const = default;

    QUuid id;
    QString name; // the name of its file
    QUrl url;
    QUrl thumbnail;
    QString type;  // "image", "video" or "audio"
    QSizeF pixels; // the size of the picture; empty when it isn't known
    // What a sound was made from, and by which model.
    QString caption;
    QString detail;
};
