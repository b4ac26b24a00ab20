#pragma once

#include "model/fal_model.h"

// What a model that makes sound makes, and what one that carries a sound on is good for.
enum class AudioKind { voice, music, effect };
enum class ExtendKind { music, effect };
template<>
inline constexpr auto rawValues<AudioKind> = std::to_array<const char *>({"voice", "music", "effect"});
template<>
inline constexpr auto rawValues<ExtendKind> = std::to_array<const char *>({"music", "effect"});

// In the order in which they are offered; the first is the usual one.
QList<FalModel> models(AudioKind kind);
QList<FalModel> models(ExtendKind kind);

// None for models that the user added, and for those that extend a sound.
std::optional<AudioKind> audioKindOf(const QString &modelID);
