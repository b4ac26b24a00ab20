#pragma once

#include "actions/panel_drafts.h"
#include "actions/picture_tools.h"
#include "actions/shot_sets.h"
#include "shell/shell.h"

class Assistant;
class Composer;
class Marking;
class Payment;

// What models make of one item: a panel for each, which the inspector and the item's menu open.
class Actions : public QObject {
    Q_OBJECT

public:
    // Saves the last frame of a clip as a picture, and returns its id. Clips are edited in a folder that builds on this one.
    using LastFrame = std::function<QCoro::Task<QUuid>(const QUuid &clipID)>;

    Actions(const Shell &shell, Payment &payment, Assistant &assistant, Composer &composer, Jobs &jobs, Marking &marking,
        const LastFrame &lastFrame);

private:
    PanelDrafts m_drafts;
    PictureTools m_pictureTools;
    ShotSets m_shotSets;
};
