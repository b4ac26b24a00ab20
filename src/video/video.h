/*
 * Brings together the media of the library, the edits on them and the orders for sounds, with
 * coroutines that lay a sound under a clip.
 */
#pragma once

#include "audio/sound_orders.h"
#include "shell/shell.h"
#include "video/clip_edits.h"

class Assistant;
class Gallery;
class Jobs;
class Payment;
struct GenerationRequest;

// What people do with clips beyond playing them.
class Video : public QObject {
    Q_OBJECT

public:
    Video(const Shell &shell, Payment &payment, Assistant &assistant, Gallery &gallery, Jobs &jobs);

    LocalMedia &local() { return m_local; }
    ClipEdits &edits() { return m_edits; }

private:
    QCoro::Task<> layUnderIfAsked(GenerationRequest request, QList<QUuid> outputs);
    QCoro::Task<> layUnder(QUuid soundID, QUuid clipID, bool keepOwnSound);

    // Members are built in this order: m_local takes m_store and m_edits takes m_local, so neither
    // may move above what it takes.
    LibraryStore &m_store;
    LocalMedia m_local{m_store};
    ClipEdits m_edits{m_local};
    SoundOrders m_orders;
    Lifetime m_whileAlive;
};
