#pragma once

#include "markup/marked_boxes.h"
#include "shell/media_item.h"
#include "shell/part.h"

#include <functional>

// The sheet in which the user marks areas of one picture.
class MarkupEditorViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Whoever marks pictures in a sheet has one.")
    Q_PROPERTY(bool open READ isOpen NOTIFY changed)
    Q_PROPERTY(QUrl url READ url NOTIFY changed)
    Q_PROPERTY(double aspect READ aspect NOTIFY changed) // 0 when it isn't known

public:
    using Apply = std::function<void(const QList<MarkupBox> &boxes)>;

    explicit MarkupEditorViewModel(const Shell &shell);

    void edit(const QUuid &itemID, const QList<MarkupBox> &boxes, const Apply &apply);
    Q_INVOKABLE void apply();
    Q_INVOKABLE void cancel();

    bool isOpen() const { return bool(m_apply); }
    const QUrl &url() const { return m_item.url; }
    double aspect() const { return m_item.aspect(); }

Q_SIGNALS:
    void changed();

private:
    const Shell &m_shell;
    MediaItem m_item; // still seen while the sheet fades
    Apply m_apply;
    PART(MarkedBoxes, areas)
};
