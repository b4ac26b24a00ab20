#pragma once

#include "library/library_tables.h"
#include "model/audio_kind.h"

class FalCatalog;
class Library;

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
// What lists call an item of any kind: the title of a separated part, else its prompt, else the name of its file.
QString listedName(const Tables &tables, const Asset &asset);

// How the name of a part's file begins: "song-Everything-Else". The two above read the part's name from there.
QString partStem(const Asset &source, const QString &part);

const Asset &untrimmed(const Tables &tables, const Asset &sound); // the sound from which this one was cut, or itself
bool isMusic(const Tables &tables, const Asset &sound);
bool isSung(const Library &library, const Asset &sound);
const Asset &originalSound(const Tables &tables, const Asset &sound); // the sound that others have made longer, or itself

// With what to extend a sound first.
struct ExtendStart {
    ExtendKind kind = ExtendKind::music;
    FalModel model;
    bool sameMaker = false; // as that of the model that made the sound
};
std::optional<ExtendStart> extendStart(const Tables &tables, const Asset &sound); // none for a voice, which no model carries on
// The model that can make the original sound again with another length, if there is one.
std::optional<FalModel> longerVersion(const Tables &tables, const Asset &sound, const FalCatalog &catalog);
