/*
 * Shows the current picture of a player, centred and in the shape of its timeline. Data goes both
 * ways: the polish step tells the player how many pixels there are, and the player's signal brings
 * pictures back through `follow()`. That only keeps the image and marks it as changed, and the
 * texture is made when the scene graph next asks for the node.
 */
#include "preview/player_picture.h"

#include <QQuickWindow>
#include <QSGImageNode>

#include <cmath>

PlayerPicture::PlayerPicture(QQuickItem *parent)
    : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void PlayerPicture::setPlayer(Player *player)
{
    if (player == m_player)
        return;
    if (m_player)
        m_player->disconnect(this);
    m_player = player;
    if (player)
        connect(player, &Player::pictureChanged, this, &PlayerPicture::follow);
    follow();
    // The new player hasn't heard of the room yet.
    polish();
    Q_EMIT playerChanged();
}

void PlayerPicture::follow()
{
    const bool wasDrawn = isDrawn();
    m_picture = m_player ? m_player->picture() : QImage();
    m_pictureChanged = true;
    update();
    if (isDrawn() != wasDrawn)
        Q_EMIT drawnChanged();
}

void PlayerPicture::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    polish();
    update();
}

void PlayerPicture::itemChange(ItemChange change, const ItemChangeData &data)
{
    QQuickItem::itemChange(change, data);
    if (change == ItemDevicePixelRatioHasChanged || change == ItemVisibleHasChanged || change == ItemSceneChange)
        polish();
}

void PlayerPicture::updatePolish()
{
    // In device pixels: 400 by 300 at a ratio of 2 asks for 800 by 600. A hidden item leaves the
    // player's last room as it is.
    if (m_player && isVisible() && window())
        m_player->setRoom((size() * window()->effectiveDevicePixelRatio()).toSize());
}

QSGNode *PlayerPicture::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    if (m_picture.isNull() || !m_player) {
        delete old;
        return nullptr;
    }
    auto *node = static_cast<QSGImageNode *>(old);
    if (!node) {
        node = window()->createImageNode();
        // The node then deletes the old texture whenever it gets a new one.
        node->setOwnsTexture(true);
        m_pictureChanged = true;
    }
    if (std::exchange(m_pictureChanged, false))
        node->setTexture(window()->createTextureFromImage(m_picture));
    const qreal scale = window()->effectiveDevicePixelRatio();
    const QSize room = (size() * scale).toSize();
    // In a room of 800 by 600, a shape of 1920 by 1080 gives 800 by 450 with the corner at (0,
    // 75). Whole device pixels are computed first and divided by the scale last, so the edges
    // don't fall between pixels.
    const QSize shown = QSizeF(m_player->pictureShape()).scaled(room, Qt::KeepAspectRatio).toSize();
    const QPoint corner((room.width() - shown.width()) / 2, (room.height() - shown.height()) / 2);
    // Pixel by pixel where it can be, which spares computers without a graphics card most of the work.
    node->setFiltering(shown == m_picture.size() && scale == std::round(scale) ? QSGTexture::Nearest : QSGTexture::Linear);
    node->setRect(QRectF(QPointF(corner) / scale, QSizeF(shown) / scale));
    return node;
}
