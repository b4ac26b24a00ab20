#pragma once

#include <QList>
#include <QString>
#include <QUuid>

// Names the sheet in which clips or sounds are edited, and what it works on.
struct ClipTool {
    enum Kind {
        join, // clips or sounds, in order
        trim,
        addSound, // to a clip
        layUnder, // this sound, under a clip that is still to be chosen
        soundTool // a paid model works on a sound
    };
    Kind kind = trim;
    QList<QUuid> assetIDs; // one, but for a join
    QString modelID = {};  // of a sound tool
    bool operator==(const ClipTool &) const = default;

    QString id() const; // tells one sheet from another
};
