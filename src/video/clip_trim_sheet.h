#pragma once

#include "audio/trim_sheet.h"

#include <QUrl>

// A sheet that marks a part of a clip, and shows the frame at the handle that was moved last.
class ClipTrimSheet : public TrimSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Clips and the entries of sequences have their own.")
    Q_PROPERTY(QUrl poster READ poster CONSTANT) // seen until the first frame is there
    Q_PROPERTY(QString keptText READ keptText NOTIFY changed)

public:
    const QUrl &poster() const { return m_poster; }
    virtual QString keptText() const = 0;

    Q_INVOKABLE void moveStart(double time);
    Q_INVOKABLE void moveEnd(double time);

protected:
    ClipTrimSheet(const Shell &shell, const QUuid &id, double start = 0, std::optional<double> end = {});

private:
    const QUrl m_poster;
};
