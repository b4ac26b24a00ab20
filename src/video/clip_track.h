#pragma once

#include "media/timeline.h"

// Clips one after the other, as a join and a sequence have them.
class ClipTrack {
public:
    // Every clip that was chosen counts for the frame rate, also one of which nothing is left to add.
    void countRate(const MediaFacts &facts);
    void add(const QString &file, const MediaFacts &facts, MediaTime from, MediaTime to);
    bool isEmpty() const { return m_pieces.isEmpty(); }

    // At the size of the first piece, and with the clips' own sound at a volume from 0 to 1. The crossfade is in seconds.
    Timeline timeline(double crossfade = 0, double volume = 1) const;

    // Where a clip begins that continues the one before it: its first frame repeats the last one of that.
    static MediaTime afterRepeatedFrame(const MediaFacts &facts);

private:
    struct Piece {
        QString file;
        MediaFacts facts;
        MediaTime from;
        MediaTime to;
    };
    QList<Piece> m_pieces;
    int m_frameRate = 24;
};
