#pragma once

#include "model/fal_model.h"

#include <QList>

// The models that the application knows without asking the provider.
struct BuiltInModels {
    FalModel nanoBanana2, fluxSchnell;

    // Speech
    FalModel elevenV4, speech, elevenDialogue, geminiSpeech, geminiLite, minimaxSpeech, inworldSpeech, grokSpeech, fishSpeech,
        sarvamSpeech, kokoroHindi, dia;
    // Music
    FalModel music, lyria, lyriaPro, minimaxMusic, murekaSong, murekaInstrumental, stableMusic, stableMusic3;
    // Sound effects
    FalModel soundEffect, mireloEffect, stableEffect, cassetteEffect, mmaudio;
    // Sound for a clip
    FalModel clipSound, clipKling, clipFoley, clipSoniloEffects, clipMMAudio, clipMusic;
    // Work on a sound
    FalModel cleanUp, splitParts, pullOut;
    FalModel extendSound, extendMusicSmall, extendMirelo, extendEffectsSmall;

    // In the order in which they are offered.
    QList<FalModel> all;
    QList<FalModel> audio; // all but the images' and the tools
    QList<FalModel> soundTools;
    QList<FalModel> extendModels;
    QList<FalModel> clipModels;
    QList<FalModel> clipEffectModels;
    QList<FalModel> clipMusicModels; // made for clips, then those that know only a length
};

// Made on first use.
const BuiltInModels &builtIn();
