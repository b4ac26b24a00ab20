#pragma once

#include <QList>
#include <QString>
#include <QUuid>

// Names the sheet in which clips or sounds are edited, and what it works on.
struct ClipTool {
    enum Kind {
        join, // joins clips or sounds in order
        trim,
        addSound,  // adds a sound to this clip
        layUnder,  // lays this sound under a clip that is still to be chosen
        soundTool, // a paid model works on a sound
        trimEntry  // chooses what the open sequence plays of a clip
    };
    Kind kind = trim;
    QList<QUuid> assetIDs; // the one item to work on, or several for a join
    QString modelID = {};  // the model that a sound tool uses
    QUuid entryID = {};    // the entry of the sequence that is trimmed
    bool operator==(const ClipTool &) const = default;

    QString id() const; // tells one sheet from another
};
