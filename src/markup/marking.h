#pragma once

#include "markup/marked_boxes.h"
#include "shell/part.h"
#include "shell/shell.h"

#include <optional>

class GalleryModel;
class Jobs;

// The areas of an item that its next edit should change. They wait until that is ordered, or the item is left. The user marks
// them on the picture at full size.
class Marking : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    Marking(const Shell &shell, Jobs &jobs, const GalleryModel &items);

    QList<MarkupBox> boxes(const QUuid &itemID) const { return itemID == m_itemID ? m_areas.boxes() : QList<MarkupBox>(); }
    void setBoxes(const QUuid &itemID, const QList<MarkupBox> &boxes); // those of any other item go

    const std::optional<QUuid> &markedItem() const { return m_markedItem; } // while the user marks
    void begin(const QUuid &itemID);                                        // shows the picture at full size
    Q_INVOKABLE void finish();                                              // the user is done, and goes back to the edit

    // The user works with this item now, or with none. What was marked on another one goes, but not while the user marks it.
    void turnTo(const QUuid &itemID);

Q_SIGNALS:
    void changed();
    void finished(const QUuid &itemID);

private:
    void follow();
    void stop();

    const Shell &m_shell;
    const GalleryModel &m_items;
    QUuid m_itemID;
    std::optional<QUuid> m_markedItem;
    PART(MarkedBoxes, areas)
};
