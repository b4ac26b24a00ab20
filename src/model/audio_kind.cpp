/*
 * Sorts the built-in sound models by kind and answers in both directions, from a kind to its
 * models and from a model's id to its kind. The second answer is built from the first, so a model
 * added to a list below is also found by its id.
 */
#include "model/audio_kind.h"

#include "model/built_in_models.h"

#include <QHash>

// The order is kept apart from the one in addLists(): effects begin with stableEffect here, but
// with soundEffect there.
QList<FalModel> models(AudioKind kind)
{
    const BuiltInModels &all = builtIn();
    switch (kind) {
    case AudioKind::voice:
        return {all.speech, all.elevenV4, all.elevenDialogue, all.geminiSpeech, all.geminiLite, all.minimaxSpeech,
            all.inworldSpeech, all.grokSpeech, all.fishSpeech, all.sarvamSpeech, all.kokoroHindi, all.dia};
    case AudioKind::music:
        return {all.music, all.lyria, all.lyriaPro, all.minimaxMusic, all.murekaSong, all.murekaInstrumental, all.stableMusic,
            all.stableMusic3};
    case AudioKind::effect:
        return {all.stableEffect, all.soundEffect, all.mireloEffect, all.mmaudio, all.cassetteEffect};
    }
    // Reached only by a value outside the enum. Without a default case, compilers can warn of a
    // kind that was forgotten.
    return {};
}

QList<FalModel> models(ExtendKind kind)
{
    const BuiltInModels &all = builtIn();
    if (kind == ExtendKind::music)
        return {all.extendSound, all.extendMusicSmall};
    return {all.extendMirelo, all.extendEffectsSmall};
}

std::optional<AudioKind> audioKindOf(const QString &modelID)
{
    // Lists of sounds ask this for each of them.
    static const QHash<QString, AudioKind> kinds = [] {
        QHash<QString, AudioKind> found;
        // insert() replaces, so a model listed under two kinds would keep the later one, voice
        // being last.
        for (const AudioKind kind : {AudioKind::effect, AudioKind::music, AudioKind::voice}) {
            for (const FalModel &model : models(kind))
                found.insert(model.id, kind);
        }
        return found;
    }();
    const auto kind = kinds.constFind(modelID);
    return kind == kinds.cend() ? std::nullopt : std::optional(*kind);
}
