#pragma once

#include "model/markup.h"
#include "shell/shell.h"

#include <QRectF>
#include <QtQml/qqmlregistration.h>

#include <optional>

class Jobs;

// Where the boxes lie in the picture, as `MarkupOverlay` shows them.
QList<QRectF> areasOf(const QList<MarkupBox> &boxes);

// The areas of an item that its next edit should change. They wait until that is ordered, or the item is left. The user marks
// them on the picture at full size.
class Marking : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    Marking(const Shell &shell, Jobs &jobs);

    QList<MarkupBox> boxes(const QUuid &itemID) const { return itemID == m_itemID ? m_boxes : QList<MarkupBox>(); }
    void setBoxes(const QUuid &itemID, const QList<MarkupBox> &boxes); // those of any other item go

    const std::optional<QUuid> &markedItem() const { return m_markedItem; } // while the user marks
    void begin(const QUuid &itemID);                                        // shows it at full size
    void finish();                                                          // the user is done, and goes back to the edit
    void stop();                                                            // the item was left meanwhile

Q_SIGNALS:
    void changed();
    void finished(const QUuid &itemID);

private:
    const Shell &m_shell;
    QUuid m_itemID;
    QList<MarkupBox> m_boxes;
    std::optional<QUuid> m_markedItem;
};
