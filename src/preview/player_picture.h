#pragma once

#include "preview/player.h"

#include <QPointer>
#include <QQuickItem>

// Draws the picture of a player, whole and in the middle, and tells the player how large it is needed.
class PlayerPicture : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Player *player READ player WRITE setPlayer NOTIFY playerChanged)
    Q_PROPERTY(bool drawn READ isDrawn NOTIFY drawnChanged)

public:
    explicit PlayerPicture(QQuickItem *parent = nullptr);

    Player *player() const { return m_player; }
    void setPlayer(Player *player);
    bool isDrawn() const { return !m_picture.isNull(); }

Q_SIGNALS:
    void playerChanged();
    void drawnChanged();

protected:
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    void follow();

    QPointer<Player> m_player;
    QImage m_picture;
    bool m_pictureChanged = false;
};

// How the window reaches the large players that it doesn't know.
class Players : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

Q_SIGNALS:
    void peloraVideoFullScreen(); // each of them enters full screen, or leaves it
};
