#pragma once

#include <QObject>
#include <QtQml/qqml.h>

class QQuickItem;

// How large the buttons inside a view are: set on any item, `PeloraButtonStyle.controlSize` holds for all that it contains.
class PeloraButtonStyle : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Attached to the items that hold buttons.")
    QML_ATTACHED(PeloraButtonStyle)
    Q_PROPERTY(ControlSize controlSize READ controlSize WRITE setControlSize NOTIFY changed)
    Q_PROPERTY(int fontSize READ fontSize NOTIFY changed)
    Q_PROPERTY(int padding READ padding NOTIFY changed)
    Q_PROPERTY(int height READ height NOTIFY changed)

public:
    enum ControlSize { Mini, Small, Regular, Large, ExtraLarge };
    Q_ENUM(ControlSize)

    explicit PeloraButtonStyle(QObject *item);
    static PeloraButtonStyle *qmlAttachedProperties(QObject *item) { return new PeloraButtonStyle(item); }

    ControlSize controlSize() const { return m_size; }
    void setControlSize(ControlSize size);

    int fontSize() const;
    int padding() const;
    int height() const;

Q_SIGNALS:
    void changed();

private:
    void inherit();
    void apply(ControlSize size);

    QQuickItem *m_item;
    ControlSize m_size = Regular;
    bool m_own = false; // the size was set on this item, not inherited
};
