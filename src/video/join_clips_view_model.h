#pragma once

#include "audio/join_sheet.h"
#include "video/clip_edits.h"

// The sheet in which clips are joined.
class JoinClipsViewModel : public JoinSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(QString message READ message CONSTANT)
    Q_PROPERTY(bool continuing READ isContinuing NOTIFY changed)
    Q_PROPERTY(bool smooth MEMBER m_smooth NOTIFY smoothChanged)

public:
    JoinClipsViewModel(const Shell &shell, const BillingState &billing, ClipEdits &edits, const QList<QUuid> &ids);

    QString message() const;
    bool isContinuing() const; // whether a clip continues the one before it

    void join() override;

Q_SIGNALS:
    void smoothChanged();

protected:
    double total() const override;
    void describe(JoinRow &row, const Asset &clip) const override;

private:
    ClipEdits &m_edits;
    bool m_smooth = true;
};
