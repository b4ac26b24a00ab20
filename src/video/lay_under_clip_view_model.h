#pragma once

#include "shell/tool_sheet.h"
#include "video/clip_edits.h"
#include "video/companion_list.h"

class BillingState;

// The sheet in which a clip is chosen for a sound to be laid under.
class LayUnderClipViewModel : public ToolSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(QString message READ message CONSTANT)
    Q_PROPERTY(CompanionList *clips READ clips CONSTANT)
    Q_PROPERTY(bool empty READ isEmpty NOTIFY changed)       // there are no clips
    Q_PROPERTY(bool keepOwn MEMBER m_keepOwn NOTIFY changed) // the clip's own sound stays underneath
    Q_PROPERTY(bool possible READ isPossible NOTIFY changed)

public:
    LayUnderClipViewModel(
        const Shell &shell, const BillingState &billing, const GalleryModel &items, ClipEdits &edits, const QUuid &soundID);

    QString message() const;
    CompanionList *clips() { return &m_clips; }
    bool isEmpty() const { return m_clips.rowCount() == 0; }
    Q_INVOKABLE void choose(const QUuid &clipID);
    bool isPossible() const;
    Q_INVOKABLE void add();

Q_SIGNALS:
    void changed();

private:
    const BillingState &m_billing;
    ClipEdits &m_edits;
    const QUuid m_soundID;
    const QString m_soundName;
    CompanionList m_clips;
    bool m_keepOwn = false;
};
