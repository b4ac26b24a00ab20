#pragma once

#include "media/picture_file.h"
#include "media/thumbnail_loader.h"

#include <QBasicTimer>
#include <QQuickItem>
#include <QUrl>

// Draws a picture file through the shared cache: in the first frame if the cache has it, else as soon as a worker has drawn it. A
// file that can't be read yet is tried again for a few seconds, since it may just be written.
class CachedPicture : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QUrl url READ url WRITE setUrl NOTIFY urlChanged)
    Q_PROPERTY(bool missing READ missing NOTIFY missingChanged) // there is no picture to wait for
    Q_PROPERTY(bool drawn READ isDrawn NOTIFY drawnChanged)
    // The picture will soon be gone again, so it isn't worth decoding.
    Q_PROPERTY(bool passing MEMBER m_passing NOTIFY lookChanged)
    Q_PROPERTY(Fill fill MEMBER m_fill NOTIFY lookChanged)
    Q_PROPERTY(qreal topRadius MEMBER m_topRadius NOTIFY lookChanged)
    Q_PROPERTY(qreal bottomRadius MEMBER m_bottomRadius NOTIFY lookChanged)

public:
    enum Fill { Cropped = PicturePlace::Cropped, Fitted = PicturePlace::Fitted, Mounted = PicturePlace::Mounted };
    Q_ENUM(Fill)

    explicit CachedPicture(QQuickItem *parent = nullptr);

    QUrl url() const { return m_url; }
    void setUrl(const QUrl &url);
    bool missing() const { return m_missing; }
    bool isDrawn() const { return !m_picture.isNull(); }

Q_SIGNALS:
    void urlChanged();
    void missingChanged();
    void drawnChanged();
    void lookChanged();

protected:
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void timerEvent(QTimerEvent *) override;

private:
    PicturePlace place() const;
    bool isInSight() const;
    void begin();
    void load(const PicturePlace &place);
    void show(const QImage &picture, const PicturePlace &place);
    void setMissing(bool missing);
    QRectF pictureRect() const;

    QUrl m_url;
    bool m_passing = false;
    Fill m_fill = Cropped;
    qreal m_topRadius = 0;
    qreal m_bottomRadius = 0;

    QImage m_picture;
    PicturePlace m_picturePlace; // the place for which m_picture was drawn
    bool m_pictureChanged = false;
    bool m_missing = true;

    std::shared_ptr<PictureFile> m_file; // keeps what was decoded for the next size or the next try
    ThumbnailLoader::Request m_request;
    PicturePlace m_wanted; // the place that the running request, or the next one, asks for
    int m_failures = 0;
    QBasicTimer m_pause; // delays the next request
};
