#pragma once

#include "model/fal_model.h"

// The kind of sound that a model makes or extends.
enum class AudioKind { voice, music, effect };
enum class ExtendKind { music, effect };
template<>
inline constexpr auto rawValues<AudioKind> = std::to_array<const char *>({"voice", "music", "effect"});
template<>
inline constexpr auto rawValues<ExtendKind> = std::to_array<const char *>({"music", "effect"});

// The models in the order in which they are offered; the first is the usual one.
QList<FalModel> models(AudioKind kind);
QList<FalModel> models(ExtendKind kind);

// A model's kind of sound; none for models that the user added, and for those that extend a sound.
std::optional<AudioKind> audioKindOf(const QString &modelID);
