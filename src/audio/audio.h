#pragma once

#include "audio/sound_edits.h"
#include "audio/sound_orders.h"

class Assistant;
class Gallery;
class Payment;

// What people do with sounds beyond playing them.
class Audio {
public:
    Audio(const Shell &shell, Payment &payment, Assistant &assistant, Gallery &gallery, Jobs &jobs);

    SoundEdits &edits() { return m_edits; }

private:
    SoundEdits m_edits;
    SoundOrders m_orders;
};
