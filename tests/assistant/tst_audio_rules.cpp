/*
 * Checks the instructions that audioRules() writes for a language model, from the sound model to
 * be used and the options known so far. The first test holds the whole wording fixed for groups of
 * models without options. The second gives options and looks for a phrase that has to appear or
 * stay away, so it shows which option changes what.
 */
#include "assistant/audio_rules.h"
#include "model/built_in_models.h"

#include <QCryptographicHash>

#include <gtest/gtest.h>

static const BuiltInModels &all = builtIn();

// A change of a single letter may change what the language model does, so it has to be meant.
TEST(AudioRules, StayAsTheyWereTried)
{
    // Each digest covers the rules of a whole group, joined in the order of the list. A model that
    // is added, removed or moved therefore changes it just as a new wording does.
    const std::tuple<QList<FalModel>, const char *> cases[] = {
        {{all.elevenV4, all.speech, all.elevenDialogue, all.geminiSpeech, all.geminiLite, all.minimaxSpeech, all.inworldSpeech,
             all.grokSpeech, all.fishSpeech, all.sarvamSpeech, all.kokoroHindi, all.dia},
            "696053984eee9ee3"},
        {{all.music, all.lyria, all.lyriaPro, all.minimaxMusic, all.murekaSong, all.murekaInstrumental, all.stableMusic,
             all.stableMusic3},
            "5df4694bdcf82ff5"},
        {{all.soundEffect, all.mireloEffect, all.stableEffect, all.cassetteEffect, all.mmaudio}, "00231dae6ec07f3c"},
        {all.clipModels, "3ad0e474891b39aa"},
        {all.soundTools, "b7e5d1f2ed98a90b"},
    };
    for (const auto &[models, expected] : cases) {
        QCryptographicHash hash(QCryptographicHash::Sha256);
        for (const FalModel &model : models)
            hash.addData(audioRules(model, {}).toUtf8());
        // The first 16 hex digits stand for the hash, which is enough to notice a change; the
        // message then shows the new value to put in the table.
        EXPECT_EQ(hash.result().toHex().first(16).toStdString(), expected);
    }
}

TEST(AudioRules, FollowWhatIsKnown)
{
    // Takes the model by value, so the limit is set on a copy and the built-in model stays as it
    // is for the other cases.
    const auto limited = [](FalModel model) {
        model.promptLimit = 12'000;
        return model;
    };
    // Phrases often run over the end of a sentence, which also proves that nothing stands between
    // the two. Text from the user is put in literally: "a %1 gong" must come out with its "%1". A
    // scene is trimmed and cut, so a space and 500 letters give 400 letters, and a blank scene is
    // not mentioned. For songs, 17 seconds leave room for 2 sung lines and 59 for 8; without a
    // duration it is 9, and for 30.5 no number is given.
    const struct {
        FalModel model;
        // Values are text, as in a model's input, and case counts: "true" asks for a seamless
        // loop, "True" does not. A language of "auto" says nothing for grokSpeech, while
        // kokoroHindi speaks Hindi anyway. For sarvamSpeech language_code wins over language, and
        // for grokSpeech language wins over language_boost. An extension of "90" is written as 1
        // min 30 s.
        QMap<QString, QString> options;
        QString said; // in these words, or not at all if they begin with "!"
    } cases[] = {
        {all.pullOut, {{"scene", "a dog"}, {"language", "hi"}}, u"the key \"text\". No markdown."_s},
        {all.pullOut, {}, u"!300"_s},
        {limited(all.mmaudio), {}, u"not looped. Keep it short, under 15 words"_s},
        {limited(all.mmaudio), {}, u" Keep \"text\" under 12,000 characters. Reply with one JSON"_s},
        {{.id = u"somebody/else"_s}, {}, u"You write prompts for an AI sound-effect model."_s},

        {all.extendMirelo, {}, u"natural tail. Keep the user's intent."_s},
        {all.extendMirelo, {{"source", "a %1 gong"}}, u" from this description: \"a %1 gong\". Keep"_s},
        {all.extendSound, {}, u"develops or resolves over the added 10 s. Under 50 words."_s},
        {all.extendSound, {{"extend_seconds_after", "90"}}, u" over the added 1 min 30 s. Under"_s},
        {all.clipKling, {{"source", "rain"}}, u"!rain"_s},

        {all.kokoroHindi, {}, u"The voice speaks Hindi: keep the text in Devanagari"_s},
        {all.kokoroHindi, {{"language", "auto"}}, u"The voice speaks Hindi: keep the text in Devanagari"_s},
        {all.kokoroHindi, {{"language", "hi"}}, u"The voice speaks Hindi: keep the text in that language"_s},
        {all.grokSpeech, {{"language", "auto"}}, u"!The voice speaks"_s},
        {all.grokSpeech, {{"language", "xx"}, {"language_boost", "hi"}}, u"The voice speaks xx: "_s},
        {all.sarvamSpeech, {{"language", "hi"}, {"language_code", "od-IN"}}, u"The voice speaks Odia: "_s},
        {all.minimaxSpeech, {{"language_boost", "auto"}}, u"The emotion is chosen separately, so do not"_s},
        {all.minimaxSpeech, {{"voice_setting.emotion", "happy"}}, u"The emotion is chosen separately (happy), so do not"_s},

        {all.music, {}, u"how the piece is structured over its 30 s, and the production"_s},
        {all.lyria, {{"scene", "a dog"}}, u"!a dog"_s},
        {all.music, {{"scene", " \n"}}, u"!video clip"_s},
        {all.music, {{"scene", u' ' + QString(500, u'é')}}, u"shows: \""_s + QString(400, u'é') + u"\". Suit"_s},
        {all.music, {{"force_instrumental", "false"}}, u" If vocals suit the piece"_s},
        {all.music, {{"force_instrumental", "true"}}, u" Instrumental only"_s},
        {all.stableMusic, {{"force_instrumental", "false"}}, u" Instrumental only"_s},
        {all.murekaSong, {{"gender", "female"}}, u" sung by a female voice;"_s},
        {all.murekaSong, {}, u" leave \"lyrics\" empty: the model writes its own. Keep"_s},
        {all.minimaxMusic, {{"duration", "17"}}, u"17 seconds long, which has room for about 2 sung lines"_s},
        {all.minimaxMusic, {{"duration", "59"}}, u"about 8 sung lines: write no more than that, and describe no long"_s},
        {all.minimaxMusic, {}, u"about 9 sung lines: write no more than that, and keep any"_s},
        {all.minimaxMusic, {{"duration", "30.5"}},
            u"fit the style and length. Reply with one JSON object and nothing else, "
            "with the keys \"text\", \"lyrics\". No markdown."_s},

        {all.soundEffect, {{"loop", "True"}}, u" Describe no loop"_s},
        {all.soundEffect, {{"loop", "true"}}, u" seamless loop"_s},
    };
    for (const auto &each : cases) {
        const QString rules = audioRules(each.model, each.options);
        // The mark is cut off before the search, since the rules would never contain it and the
        // check would pass for nothing.
        if (each.said.startsWith(u'!'))
            EXPECT_FALSE(rules.contains(each.said.mid(1))) << rules.toStdString();
        else
            EXPECT_TRUE(rules.contains(each.said)) << each.said.toStdString() << "\n" << rules.toStdString();
    }
}
