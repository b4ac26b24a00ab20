#pragma once

#include "library/library_tables.h"
#include "model/fal_model.h"

class FalCatalog;

// What views and tools ask about a sound's past. A lineage that loops ends the search.

// The parts into which a model has separated a sound, say its vocals and its instruments, by one job.
struct SoundPartRun {
    QUuid id; // the job's
    FalModel tool;
    const Asset *source = nullptr; // null when the sound is gone
    Date date;
    Rows<Asset> parts; // oldest first, without those in the Trash

    QString name(const Asset &part) const; // "Everything Else"
};

// The runs that separated a sound, newest first; for a part, the run that made it.
QList<SoundPartRun> partRuns(const Tables &tables, const Asset &asset, const FalCatalog &catalog);
// "Vocals · warm jazz trio"; empty for an item that is no separated part.
QString partTitle(const Tables &tables, const Asset &asset);

const Asset &untrimmed(const Tables &tables, const Asset &sound); // the sound from which this one was cut, or itself
bool isMusic(const Tables &tables, const Asset &sound);
