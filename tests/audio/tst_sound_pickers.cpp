#include "../billing/payment_test.h"
#include "audio/audio_model_picker_view_model.h"
#include "audio/voice_picker_view_model.h"
#include "model/built_in_models.h"
#include "support/queue_provider.h"

static const BuiltInModels &m = builtIn();

TEST(VoicePicker, OpensWhereTheChosenVoiceIs)
{
    VoicePickerViewModel picker;
    // Model, chosen voice, then the expected tab, its number of rows and the row of the voice,
    // counted from 0. An unknown voice, or a model without voices, ends on the women's tab at row
    // 0.
    const std::tuple<FalModel, QString, QString, int, int> cases[] = {
        {m.grokSpeech, u"rex"_s, u"men"_s, 2, 1},
        {m.grokSpeech, u"sal"_s, u"women"_s, 3, 2}, // neither, so not among the men
        {m.grokSpeech, u"somebody"_s, u"women"_s, 3, 0},
        {m.speech, u"Bill"_s, u"men"_s, 11, 10},
        {m.dia, u""_s, u"women"_s, 0, 0},
    };
    // One picker serves all cases, so each choice has to replace the model, tab and rows of the
    // one before.
    for (const auto &[model, voice, tab, count, place] : cases) {
        picker.setChosen(model, voice);
        picker.showChosen();
        EXPECT_EQ(picker.tab(), tab);
        EXPECT_EQ(picker.rows()->rowCount(), count);
        EXPECT_EQ(picker.firstChosen(), place) << voice.toStdString();
    }
}

namespace {

class AudioModelPickerTest : public PaymentTest {
protected:
    // The keys are loaded asynchronously; the tests change and use them, so they wait for that
    // first.
    AudioModelPickerTest() { waited(billing.keysReady()); }

    void open(AudioModelPickerViewModel &picker)
    {
        picker.setOpen(true);
        runUntil([&] { return !picker.busy(); });
    }
    // "Dia | 4 credits | its note", and "!" before what can't be chosen
    static QString row(AudioModelPickerViewModel &picker, const FalModel &model)
    {
        // The text has no name in it: it is the price, preceded by "!" if the model can't be
        // chosen, and the note only if it differs from the model's summary. A model that isn't
        // listed gives a null string.
        QAbstractItemModel *rows = picker.rows();
        for (int i = 0; i < rows->rowCount(); ++i) {
            const auto item = rows->data(rows->index(i, 0)).value<ModelPickerItem>();
            if (item.id == model.id)
                return (item.available ? u""_s : u"!"_s) + item.price
                    + (item.note == model.summary ? u""_s : u" | "_s + item.note);
        }
        return {};
    }
};

} // namespace

TEST_F(AudioModelPickerTest, TellsPricesInCredits)
{
    // A rate is told for 1,000 characters or for a minute: 0.0257 × 1,000 = 25.7 becomes 26, and
    // 0.2142 × 60 = 12.852 becomes 13, while 4.1 and 2.4 keep their decimal. Bytes count as
    // characters, with ×3 for scripts that take three bytes each in UTF-8. Without a rate, or per
    // image, the plain number of credits is shown. A null price makes a model unavailable.
    const std::tuple<FalModel, QJsonValue, QString> cases[] = {
        {m.speech, QJsonObject{{"credits", 9}, {"per", "character"}, {"rate", 0.0257}}, u"26 credits / 1,000 chars"_s},
        {m.elevenV4, QJsonObject{{"credits", 9}, {"per", "character"}, {"rate", 0.0041}}, u"4.1 credits / 1,000 chars"_s},
        {m.geminiSpeech, QJsonObject{{"credits", 9}, {"per", "byte"}, {"rate", 0.001}},
            u"1 credit / 1,000 chars, ×3 in Indian scripts"_s},
        {m.geminiLite, QJsonObject{{"credits", 9}, {"per", "second"}, {"rate", 0.04}}, u"2.4 credits / min"_s},
        {m.inworldSpeech, QJsonObject{{"credits", 9}, {"per", "second"}, {"rate", 0.05}}, u"3 credits / min"_s},
        {m.grokSpeech, QJsonObject{{"credits", 9}, {"per", "second"}, {"rate", 0.2142}}, u"13 credits / min"_s},
        {m.fishSpeech, QJsonObject{{"credits", 1}}, u"1 credit"_s},
        {m.sarvamSpeech, QJsonObject{{"credits", 4}, {"per", "image"}, {"rate", 0.1}}, u"4 credits"_s},
        {m.kokoroHindi, QJsonValue(), u"!Unavailable | Not available with credits yet"_s},
        {m.dia, QJsonValue(), u"Unavailable | Not available with credits yet"_s}, // it is chosen
    };
    for (const auto &[model, price, text] : cases)
        gateway.setPrice(model.id, price);
    billing.setPicked(Billing::ownKey); // which isn't asked for sounds

    AudioModelPickerViewModel picker(payment);
    picker.setChosen(AudioKind::voice, m.dia.id);
    // Nothing has been fetched before the picker opens, and that alone doesn't bar a model: there
    // is no "!".
    EXPECT_EQ(row(picker, m.kokoroHindi), u"Price unavailable"_s);
    open(picker);
    for (const auto &[model, price, text] : cases)
        EXPECT_EQ(row(picker, model), text);
    EXPECT_EQ(picker.firstChosen(), 11);
    EXPECT_EQ(picker.note(), u"Paid from your Pelora Credits. A generation that fails costs nothing."_s);

    // The new price can only be seen if the picker asks again, which the loss of the key has to
    // cause.
    gateway.setPrice(m.fishSpeech.id, QJsonObject{{"credits", 2}});
    // Saving an empty secret is what signs out here.
    waited(payment.secrets().save(rawText(ProviderID::credits), {}));
    runUntil([&] { return row(picker, m.fishSpeech) == u"2 credits"_s; }); // signed out while it is open

    QStringList chosen;
    QObject::connect(
        &picker, &AudioModelPickerViewModel::chosen, &picker, [&](const FalModel &model) { chosen.append(model.name); });
    // The first has no price and the last is no voice, so neither is reported. The second has no
    // price either but passes, as it is the model already chosen.
    for (const FalModel &model : {m.kokoroHindi, m.dia, m.speech, m.music})
        picker.choose(model.id);
    EXPECT_EQ(chosen, QStringList({m.dia.name, m.speech.name}));
    picker.setChosen(AudioKind::effect, {});
    EXPECT_EQ(picker.title(), u"Sound Effect model"_s);
    EXPECT_EQ(picker.rows()->rowCount(), 5);
}

// Without anybody who sells credits the own key pays, and nothing speaks of them.
TEST_F(AudioModelPickerTest, TellsListPricesOfTheOwnKey)
{
    // Both spellings of a thousand characters are understood, and seconds are told per minute:
    // 0.002 × 60 = 0.12. A price for a whole generation needs no unit, and a unit that can't be
    // read leaves the price out.
    const std::tuple<FalModel, ModelPrice, QString> cases[] = {
        {m.speech, {0.05, u"1000 characters"_s}, u"$0.050 / 1,000 chars"_s},
        {m.kokoroHindi, {0.02, u"1,000 characters"_s}, u"$0.020 / 1,000 chars"_s},
        {m.dia, {0.002, u"seconds"_s}, u"$0.12 / min"_s},
        {m.grokSpeech, {0.04, u"generation"_s}, u"$0.040"_s},
        {m.fishSpeech, {1, u"units"_s}, u""_s},
    };
    QMap<QString, ModelPrice> prices;
    for (const auto &[model, price, text] : cases)
        prices.insert(model.id, price);
    Services plain(folder.filePath(u"plain"_s));
    // The prices are saved before the picker is made and it is never opened here, so it shows them
    // without fetching.
    plain.settings.set("falPrices", prices);
    Payment alone(plain.shell, standIns({}, {}));
    AudioModelPickerViewModel picker(alone);
    for (const auto &[model, price, text] : cases)
        EXPECT_EQ(row(picker, model), text);
    EXPECT_EQ(row(picker, m.sarvamSpeech), u""_s);
    EXPECT_EQ(picker.note(), QString());
}
