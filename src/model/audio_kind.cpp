#include "model/audio_kind.h"

#include "model/built_in_models.h"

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
    for (const AudioKind kind : {AudioKind::voice, AudioKind::music, AudioKind::effect}) {
        for (const FalModel &model : models(kind)) {
            if (model.id == modelID)
                return kind;
        }
    }
    return std::nullopt;
}
