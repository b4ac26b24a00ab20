#pragma once

#include "model/generation_job.h"

class Library;
class LibraryStore;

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

// How an earlier try stands, `sending` or `ended`, that the own key may have paid before credits paid for this job. Such a job
// keeps it in the place of a remote handle, which credits don't need.
std::optional<RemoteState> ownKeyTry(const Library &library, const GenerationJob &job);

JobCharge jobCharge(const LibraryStore &store, const GenerationJob &job);

// Why a job has failed, and what that costs, in whole sentences.
QString failureText(const LibraryStore &store, const GenerationJob &job);
