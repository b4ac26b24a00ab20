#pragma once

#include "audio/trim_sheet.h"
#include "video/clip_edits.h"

class BillingState;

// The sheet in which a clip is trimmed. It shows the frame at the handle that was moved last.
class TrimClipViewModel : public TrimSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(QUrl poster READ poster CONSTANT) // seen until the first frame is there
    Q_PROPERTY(QString keptText READ keptText NOTIFY changed)

public:
    TrimClipViewModel(const Shell &shell, const BillingState &billing, ClipEdits &edits, const QUuid &id);

    const QUrl &poster() const { return m_poster; }
    QString keptText() const;

    Q_INVOKABLE void moveStart(double time);
    Q_INVOKABLE void moveEnd(double time);

protected:
    QCoro::Task<QUuid> trimmed() override;

private:
    const BillingState &m_billing;
    ClipEdits &m_edits;
    const QUrl m_poster;
};
