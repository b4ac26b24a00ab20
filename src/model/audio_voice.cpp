/*
 * Holds the voices of the speech models and finds those that a given model offers. Each family of
 * models has its own table, built on first use and kept until the program ends, so the references
 * stay valid. The model definitions take their voice ids from these tables; offered() goes the
 * other way and looks up a model's ids in all the tables at once. An id that no table knows is
 * still offered, only without a description.
 */
#include "model/audio_voice.h"

#include "base/text.h"
#include "model/fal_model.h"

using enum AudioVoice::Group;

// These voices are known to the model by their names, so the id can be shown and no name is set.
// "Rachel" must stay in the table, as the Eleven models name it as their first choice.
const QList<AudioVoice> &AudioVoice::eleven()
{
    // A local static is built once, by the first caller, even when several threads ask at the same
    // time.
    static const QList<AudioVoice> list{
        {"Rachel", "Calm and clear, young American · narration", women},
        {"Aria", "Expressive, slightly husky American", women},
        {"Sarah", "Soft and reassuring, young American · news", women},
        {"Laura", "Upbeat and quirky, young American", women},
        {"Charlotte", "Smooth and low, Swedish accent · characters", women},
        {"Alice", "Confident, British · news and explainers", women},
        {"Matilda", "Friendly and warm, American · narration", women},
        {"Jessica", "Playful and bright, young American", women},
        {"Lily", "Warm and velvety, British · narration", women},
        {"Roger", "Confident and easy-going, American", men},
        {"Charlie", "Natural and laid-back, Australian", men},
        {"George", "Warm and mature, British · storytelling", men},
        {"Callum", "Intense and husky, transatlantic · characters", men},
        {"Liam", "Articulate, young American · narration", men},
        {"Will", "Friendly and relaxed, young American", men},
        {"Eric", "Smooth and friendly, American · conversation", men},
        {"Chris", "Casual and down-to-earth, American", men},
        {"Brian", "Deep and resonant, American · narration", men},
        {"Daniel", "Authoritative, British · news", men},
        {"Bill", "Trustworthy, older American · documentary", men},
        {"River", "Relaxed and even, American · gender-neutral", neutral},
    };
    return list;
}

// The id is also what people see here. "Kore" is the voice that the Gemini models start with.
const QList<AudioVoice> &AudioVoice::gemini()
{
    static const QList<AudioVoice> list{
        {"Kore", "Firm", women},
        {"Zephyr", "Bright", women},
        {"Aoede", "Breezy", women},
        {"Leda", "Youthful", women},
        {"Callirrhoe", "Easy-going", women},
        {"Autonoe", "Bright", women},
        {"Despina", "Smooth", women},
        {"Erinome", "Clear", women},
        {"Laomedeia", "Upbeat", women},
        {"Achernar", "Soft", women},
        {"Gacrux", "Mature", women},
        {"Pulcherrima", "Forward", women},
        {"Vindemiatrix", "Gentle", women},
        {"Sulafat", "Warm", women},
        {"Puck", "Upbeat", men},
        {"Charon", "Informative", men},
        {"Fenrir", "Excitable", men},
        {"Orus", "Firm", men},
        {"Enceladus", "Breathy", men},
        {"Iapetus", "Clear", men},
        {"Umbriel", "Easy-going", men},
        {"Algieba", "Smooth", men},
        {"Algenib", "Gravelly", men},
        {"Rasalgethi", "Informative", men},
        {"Alnilam", "Firm", men},
        {"Schedar", "Even", men},
        {"Achird", "Friendly", men},
        {"Zubenelgenubi", "Casual", men},
        {"Sadachbia", "Lively", men},
        {"Sadaltager", "Knowledgeable", men},
    };
    return list;
}

// The ids are written with underscores and uneven capitals, so the names for display are derived
// from them rather than typed out.
const QList<AudioVoice> &AudioVoice::minimax()
{
    // The lambda lets the list be changed while it is being built; afterwards it is const.
    static const QList<AudioVoice> list = [] {
        QList<AudioVoice> made{
            {"Wise_Woman", "Wise and mature", women},
            {"Calm_Woman", "Calm and even", women},
            {"Inspirational_girl", "Bright and inspiring, young", women},
            {"Lively_Girl", "Lively, young", women},
            {"Lovely_Girl", "Sweet and gentle, young", women},
            {"Sweet_Girl_2", "Sweet and soft, young", women},
            {"Exuberant_Girl", "Exuberant, young", women},
            {"Abbess", "Serene and measured, older", women},
            {"Deep_Voice_Man", "Deep and resonant", men},
            {"Casual_Guy", "Casual and relaxed", men},
            {"Patient_Man", "Patient and gentle", men},
            {"Young_Knight", "Young and heroic", men},
            {"Determined_Man", "Firm and determined", men},
            {"Decent_Boy", "Polite, young", men},
            {"Imposing_Manner", "Commanding and imposing", men},
            {"Elegant_Man", "Refined and elegant", men},
            {"Friendly_Person", "Friendly and warm · gender-neutral", neutral},
        };
        // "Sweet_Girl_2" becomes "sweet_girl_2", then "sweet_girl", then "sweet girl", which is
        // given to capitalizedWords(). Every "_2" is removed, also one inside an id, so a new id
        // with such a part needs a look. Lower case comes first because the ids differ in it, as
        // in "Lively_Girl" and "Inspirational_girl". The id itself stays untouched, since that is
        // what the model gets.
        for (AudioVoice &voice : made)
            voice.name = capitalizedWords(voice.id.toLower().remove(u"_2"_s).replace(u'_', u' '));
        return made;
    }();
    return list;
}

// The ids are codes, so each voice brings its own name. "hf_alpha" is written out twice in the
// definition of the Kokoro model and must match there.
const QList<AudioVoice> &AudioVoice::kokoroHindi()
{
    static const QList<AudioVoice> list{
        {"hf_alpha", "Hindi", women, "Alpha"},
        {"hf_beta", "Hindi", women, "Beta"},
        {"hm_omega", "Hindi", men, "Omega"},
        {"hm_psi", "Hindi", men, "Psi"},
    };
    return list;
}

// The ids mean nothing to people, so each entry has a name. The first entry is also the model's
// default, as its definition takes fish().first(): reordering the table changes the default, and
// the table must not be empty. Names such as "Sarah" occur in other tables too, which doesn't
// matter because voices are looked up by id.
const QList<AudioVoice> &AudioVoice::fish()
{
    static const QList<AudioVoice> list{
        {"933563129e564b19a115bedd57b7406a", "Soft and engaged, young · conversation", women, "Sarah"},
        {"b347db033a6549378b48d00acb0d06cd", "Calm and meditative · narration", women, "Selene"},
        {"9a9cf47702da476aa4629e2506d4a857", "Professional, conversational · explainers", women, "Hannah"},
        {"e3cd384158934cc9a01029cd7d278634", "Confident and low · narration", women, "Laura"},
        {"8abfa9ebd4c24a3399b68c3cdac8c7b5", "Natural, British", women, "Freya"},
        {"b121b91872f54f04ba9f6da08b8b6253", "Natural, Australian", women, "Chloe"},
        {"2f64e528a4f2406691925ab1e0ed5b7f", "Clear and confident, young · Hindi", women, "Ananya"},
        {"bf322df2096a46f18c579d0baa36f41d", "Deep, steady and slow · narration", men, "Adrian"},
        {"536d3a5e000945adb7038665781a4aca", "Clear and curious · explainers", men, "Ethan"},
        {"79d0bd3e4e5444b18f7b6d89b5927bf1", "Confident, older · motivational", men, "Jordan"},
        {"fbc1029c018041d4b17f2c1e57222dff", "British · storytelling", men, "Richard"},
        {"732ea755bd9e446eb31dc79966b50428", "Laid-back, American", men, "Beau"},
        {"b080019dc38545f39def724726386d30", "Clear and confident, young · Hindi", men, "Aarav"},
        {"cefd91a07b99468f9148e2580990082d", "Professional, young · Hindi", men, "Arjun"},
        {"e7c1eeb5267b45a2ac54780ad90f9243", "Natural, young · Bengali", men, "Rafi"},
    };
    return list;
}

const QList<AudioVoice> &AudioVoice::sarvam()
{
    static const QList<AudioVoice> list = [] {
        // One string split at its spaces. The space that ends the first two pieces is needed:
        // without it "manan" and "sumit" would join into one id.
        const QStringList ids =
            u"shubh aditya ritu priya neha rahul pooja rohan simran kavya amit dev ishita shreya ratan varun manan "
            "sumit roopa kabir aayan ashutosh advait anand tanya tarun sunny mani gokul vijay shruti suhani mohit "
            "kavitha rehan soham rupali"_s.split(u' ');
        // A voice that is missing here counts as a man's, so a new woman's voice has to be added
        // to both strings, spelt alike.
        const QStringList female = u"ritu priya neha pooja simran kavya ishita shreya roopa tanya shruti suhani "
                                   "kavitha rupali"_s.split(u' ');
        QList<AudioVoice> made;
        for (const QString &id : ids)
            made.append(
                {id, u"Speaks every language offered"_s, female.contains(id) ? women : men, capitalizedWords(id.toLower())});
        // Changes the entry for "shubh", which therefore has to stay first in the ids. It is also
        // the default in the definition of the Sarvam model.
        made.first().about = u"Sarvam's default · speaks every language offered"_s;
        return made;
    }();
    return list;
}

const QList<AudioVoice> &AudioVoice::inworld()
{
    // A speaker without a code is English, so only the other languages are written out in the
    // list.
    struct Speaker {
        QString name;
        AudioVoice::Group group;
        QString code = u"en"_s;
        QString language = u"English"_s;
    };
    static const QList<AudioVoice> list = [] {
        const QList<Speaker> speakers{
            {"Ashley", women},
            {"Sarah", women},
            {"Olivia", women},
            {"Julia", women},
            {"Deborah", women},
            {"Elizabeth", women},
            {"Wendy", women},
            {"Priya", women},
            {"Riya", women, "hi", "Hindi"},
            {"Hélène", women, "fr", "French"},
            {"Johanna", women, "de", "German"},
            {"Lupita", women, "es", "Spanish"},
            {"Orietta", women, "it", "Italian"},
            {"Minji", women, "ko", "Korean"},
            {"Xinyi", women, "zh", "Chinese"},
            {"Svetlana", women, "ru", "Russian"},
            {"Craig", men},
            {"Mark", men},
            {"Dennis", men},
            {"Edward", men},
            {"Theodore", men},
            {"Timothy", men},
            {"Ronald", men},
            {"Alex", men},
            {"Manoj", men, "hi", "Hindi"},
            {"Alain", men, "fr", "French"},
            {"Josef", men, "de", "German"},
            {"Diego", men, "es", "Spanish"},
            {"Gianni", men, "it", "Italian"},
            {"Satoshi", men, "ja", "Japanese"},
            {"Yichen", men, "zh", "Chinese"},
            {"Dmitry", men, "ru", "Russian"},
        };
        QList<AudioVoice> made;
        for (const Speaker &speaker : speakers) {
            // The id joins name and code: "Craig" with "en" gives "Craig (en)", the exact text
            // that the Inworld model has as its default. The bare name is what is shown, and the
            // language serves as the description.
            made.append({u"%1 (%2)"_s.arg(speaker.name, speaker.code), speaker.language, speaker.group, speaker.name});
        }
        return made;
    }();
    return list;
}

// The ids are in lower case, so the name is given with its capital. Lookups tell the two apart:
// "Eve" would not find "eve".
const QList<AudioVoice> &AudioVoice::grok()
{
    static const QList<AudioVoice> list{
        {"ara", "Warm", women, "Ara"},
        {"eve", "Energetic", women, "Eve"},
        {"leo", "Authoritative", men, "Leo"},
        {"rex", "Confident", men, "Rex"},
        {"sal", "Balanced · gender-neutral", neutral, "Sal"},
    };
    return list;
}

// Finds the setting by its label and kind, because the field differs from model to model: "voice",
// "speaker", "reference_id" or "voice_setting.voice_id". The label is the one that voice() gives
// in the built-in models. The pointer leads into the model, so it must not outlive it.
static const FalModel::Setting *voiceSetting(const FalModel &model)
{
    if (!model.settings)
        return nullptr;
    for (const FalModel::Setting &setting : *model.settings) {
        if (setting.label == QLatin1String("Voice") && setting.kind == FalModel::Setting::Kind::choice)
            return &setting;
    }
    return nullptr;
}

// None for a model without a voice setting, such as Dia, where the voices are marked in the text.
std::optional<QString> AudioVoice::field(const FalModel &model)
{
    const FalModel::Setting *setting = voiceSetting(model);
    return setting ? std::optional(setting->field) : std::nullopt;
}

// The model's setting decides which voices appear and in what order; the tables only add what is
// known about them.
QList<AudioVoice> AudioVoice::offered(const FalModel &model)
{
    // Gathers the voices of all the tables by id. A new table must be added to this loop, or its
    // voices show up without name and description. insert() replaces, so should two tables share
    // an id, the later one's entry would serve for both.
    static const QHash<QString, AudioVoice> known = [] {
        QHash<QString, AudioVoice> byId;
        for (const auto *table : {&eleven(), &gemini(), &minimax(), &kokoroHindi(), &fish(), &sarvam(), &inworld(), &grok()}) {
            for (const AudioVoice &voice : *table)
                byId.insert(voice.id, voice);
        }
        return byId;
    }();
    const FalModel::Setting *setting = voiceSetting(model);
    QList<AudioVoice> list;
    // A model without a voice setting gives an empty list. An id that isn't in the tables becomes
    // a voice with just that id, no description and the neutral group, so a model may offer voices
    // that nobody has described here.
    for (const QString &id : setting ? setting->values : QStringList())
        list.append(known.value(id, {.id = id}));
    return list;
}

// Holds both plain codes and codes with a region, since models differ: "hi" and "hi-IN" are
// separate keys. "auto", which some models offer as a language, has no entry, so callers must
// expect a miss. A language code added to a model's setting needs its name here as well.
const QHash<QString, QString> &AudioVoice::languageNames()
{
    static const QHash<QString, QString> names{
        {"hi-IN", "Hindi"},
        {"en-IN", "English (India)"},
        {"bn-IN", "Bengali"},
        {"gu-IN", "Gujarati"},
        {"kn-IN", "Kannada"},
        {"ml-IN", "Malayalam"},
        {"mr-IN", "Marathi"},
        {"od-IN", "Odia"},
        {"pa-IN", "Punjabi"},
        {"ta-IN", "Tamil"},
        {"te-IN", "Telugu"},
        {"en", "English"},
        {"hi", "Hindi"},
        {"bn", "Bengali"},
        {"ar-EG", "Arabic (Egypt)"},
        {"ar-SA", "Arabic (Saudi)"},
        {"ar-AE", "Arabic (UAE)"},
        {"zh", "Chinese"},
        {"fr", "French"},
        {"de", "German"},
        {"id", "Indonesian"},
        {"it", "Italian"},
        {"ja", "Japanese"},
        {"ko", "Korean"},
        {"pt-BR", "Portuguese (Brazil)"},
        {"pt-PT", "Portuguese (Portugal)"},
        {"ru", "Russian"},
        {"es-MX", "Spanish (Mexico)"},
        {"es-ES", "Spanish (Spain)"},
        {"tr", "Turkish"},
        {"vi", "Vietnamese"},
    };
    return names;
}
