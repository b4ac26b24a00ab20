#pragma once

#include <QImage>
#include <QQuickItem>
#include <QUrl>

#include <array>

// A picture that resolves from coarse blocks to finer ones and to itself, and back, for as long as it is sharpened.
class Mosaic : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QUrl url READ url WRITE setUrl NOTIFY urlChanged)
    Q_PROPERTY(qreal phase MEMBER m_phase NOTIFY phaseChanged) // how far the cycle is, from 0 to 1

public:
    explicit Mosaic(QQuickItem *parent = nullptr);

    QUrl url() const { return m_url; }
    void setUrl(const QUrl &url);

Q_SIGNALS:
    void urlChanged();
    void phaseChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;

private:
    using Looks = std::array<QImage, 3>;
    void show(const Looks &looks);

    QUrl m_url;
    qreal m_phase = 0;
    Looks m_looks; // the block pictures, coarsest first; null while the file hasn't been read
    bool m_changed = false;
};
