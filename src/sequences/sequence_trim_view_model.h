#pragma once

#include "model/sequence.h"
#include "video/clip_trim_sheet.h"

// The sheet that chooses what a sequence plays of one of its clips. The clip stays as it is.
class SequenceTrimViewModel : public ClipTrimSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")

public:
    SequenceTrimViewModel(const Shell &shell, const QUuid &sequenceID, const SequenceClip &entry);

    QString keptText() const override; // "Plays 3.0 s of 5.0 s."
    Q_INVOKABLE void useWholeClip();

protected:
    bool isChanged() const override { return true; } // also the whole clip is a choice
    QString timeText(double seconds) const override { return playedClock(seconds); }
    void keepMarked() override;

private:
    const QUuid m_sequenceID;
    const QUuid m_entryID;
};
