#pragma once

#include <QString>

class LibraryStore;
struct GenerationJob;

// What a job that didn't complete has cost. Every sentence about its money comes from here, so that none promises more than is
// known.
struct JobCharge {
    enum Kind { none, possible, paid };
    Kind kind;
    QString note;       // under the reason of a failure, on the card and in the inspector
    QString sentence;   // after "The edit did not finish: …"
    QString brief;      // in the place of an amount
    bool again = false; // a new request would buy what may have been bought already
};

JobCharge jobCharge(const LibraryStore &store, const GenerationJob &job);
