/*
 * Makes the shared trimming sheet save the marked part of a clip as a new clip.
 */
#pragma once

#include "video/clip_edits.h"
#include "video/clip_trim_sheet.h"

class BillingState;

// The sheet in which a clip is trimmed.
class TrimClipViewModel : public ClipTrimSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")

public:
    TrimClipViewModel(const Shell &shell, const BillingState &billing, ClipEdits &edits, const QUuid &id);

    QString keptText() const override;

protected:
    void keepMarked() override;

private:
    // Held by reference, as is m_edits, so both must outlive the sheet.
    const BillingState &m_billing;
    ClipEdits &m_edits;
};
