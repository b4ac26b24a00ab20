#pragma once

#include "actions/generate_panels.h"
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
    using LastFrame = GenerateOrders::LastFrame;

    Actions(const Shell &shell, Payment &payment, Assistant &assistant, Composer &composer, Jobs &jobs, Marking &marking,
        const LastFrame &lastFrame);

private:
    PanelDrafts m_drafts;
    GeneratePanels m_generatePanels;
    PictureTools m_pictureTools;
    ShotSets m_shotSets;
};
