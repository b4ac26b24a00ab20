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

    // These lists have the models in the order in which they are offered.
    QList<FalModel> all;
    QList<FalModel> audio; // the models that make sounds, without the tools
    QList<FalModel> soundTools;
    QList<FalModel> extendModels;
    QList<FalModel> clipModels;
    QList<FalModel> clipEffectModels;
    QList<FalModel> clipMusicModels; // first the models made for clips, then those that take only a length
};

// The one set of built-in models, made on first use.
const BuiltInModels &builtIn();
