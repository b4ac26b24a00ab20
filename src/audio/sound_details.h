#pragma once

#include "library/library_tables.h"
#include "model/audio_kind.h"

class FalCatalog;

// What lists of sounds tell of each.

QString title(AudioKind kind); // "Sound Effect"

// What kind of model has made the sound, or the longer one from which it was cut.
std::optional<AudioKind> kindOfModel(const Tables &tables, const Asset &sound);
// The same, but an extended piece of music is music, too.
std::optional<AudioKind> kindOf(const Tables &tables, const Asset &sound);

// "Music", "Lyria 3", "1:05". The length is in seconds, if it is known.
QStringList soundDetails(const Tables &tables, const FalCatalog &catalog, const Asset &sound, std::optional<double> length);
