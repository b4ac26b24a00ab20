/*
 * Drives the chips for length, shape, count and other settings and compares their texts, and those
 * of the notices, with expected ones. A test calls choose() to register and select its models,
 * picks values with pick() or mends a notice with repair(), and reads the result through shown(),
 * choices() and notices(). The view models catch up in the event loop, so a change to the state
 * needs follow() or a wait before the texts are read.
 */
#include "composer/composer_test.h"

namespace {

// The controls below the prompt and the notices above it, for models that the tests make up.
class OutputControls : public ComposerTest {
protected:
    OutputControls()
    {
        waited(studio.payment.account().refresh());
        // The own key is the base for these tests because credits take away lengths that aren't
        // fixed beforehand, such as auto; tests about credits switch over themselves.
        studio.payment.billing().setPicked(Billing::ownKey);
    }

    // The controls follow once in a turn of the event loop.
    static void follow() { QCoreApplication::processEvents(); }
    void choose(const QList<FalModel> &models)
    {
        for (FalModel each : models) {
            // The name is the ID, so notices can be compared by it. A model that brings no sizing
            // gets one by dimensions, except "shapeless", which is there to have none.
            each.name = each.id;
            if (each.sizing.field.isEmpty() && each.id != "shapeless")
                each.sizing = {FalModel::Sizing::Kind::dimensions, "image_size"};
            each.hasPrompt = true;
            addModel(each);
        }
        state.models().chooseOnly(model(models.first().id));
        for (const FalModel &each : models)
            state.models().selectModel(model(each.id), true);
        follow();
    }
    static void pick(const SettingChip &chip, const QString &value = {})
    {
        chip.choose(value);
        follow();
    }
    void repair(int repair = 0)
    {
        composer.notices()->notices().first().repairs[repair].choose();
        follow();
    }

    static FalModel::Setting setting(const QString &field, const QStringList &values, const std::optional<QString> &usual = {})
    {
        // A list with "true" in it makes a toggle, any other a choice. Without a usual value the
        // default stays unset, which the chip shows as "Model default".
        const bool toggles = values.contains(u"true"_s);
        return {.field = field,
            .label = field.at(0).toUpper() + field.mid(1),
            .kind = toggles ? FalModel::Setting::Kind::toggle : FalModel::Setting::Kind::choice,
            .values = values,
            .defaultValue = usual};
    }
    static FalModel clips(const QString &id, const QStringList &lengths, const std::optional<QString> &usual = {})
    {
        return {.id = id, .output = MediaType::video, .settings = {{setting("duration", lengths, usual)}}};
    }

    QString shown(bool compact = false)
    {
        QStringList texts;
        const auto add = [&](const SettingChip &chip) { texts.append(compact ? chip.shortText : chip.text); };
        // The length comes first and only for models that have one; the indices into others() in
        // the tests count neither it nor the shape.
        if (settings.hasLength())
            add(settings.length());
        add(settings.shape());
        std::ranges::for_each(settings.others(), add);
        return texts.join(" | ");
    }
    static QString choices(const SettingChip &chip)
    {
        QStringList labels;
        for (const ChipChoice &choice : chip.choices) {
            const QString label = choice.value == chip.value ? u'*' + choice.label : choice.label;
            labels.append(choice.enabled ? label : u'(' + label + u')');
        }
        return labels.join(" | ");
    }
    QString notices()
    {
        QStringList texts;
        for (const ComposerNotice &notice : composer.notices()->notices()) {
            texts.append(notice.text);
            for (const Choice &repair : notice.repairs)
                texts.append(u'[' + repair.title + u']');
        }
        return texts.join(" ");
    }

    SettingsViewModel &settings = *composer.settings();
    LengthsViewModel &lengths = *composer.lengths();
};

TEST_F(OutputControls, ShowWhatTheChosenModelsShare)
{
    const FalModel one{.id = "one",
        .settings = {{setting("resolution", {"720p", "1080p"}, "720p"), setting("audio", {"true", "false"}, "true"),
            setting("style", {"ink"})}},
        .maxCount = 4};
    const FalModel two{
        .id = "two", .settings = {{setting("resolution", {"1080p", "4k"}), setting("style", {"oil"})}}, .maxCount = 2};
    choose({one});
    EXPECT_EQ(shown(), "Ratio · 16:9 | Resolution · 720p | Audio on | Style · Model default | Images · 1");
    EXPECT_EQ(shown(true), "16:9 | 720p | On | Model default | × 1");
    // others() holds resolution, audio, style and images in this order, so this flips the audio.
    pick(settings.others()[1]);
    EXPECT_EQ(settings.others()[1].text, "Audio off");
    EXPECT_EQ(settings.others()[1].tip, "Audio is off. Click to turn it on.");
    EXPECT_EQ(settings.others()[1].symbol, "speaker.slash");

    choose({one, two});
    // Only what both take is left: 1080p of the resolutions, no audio, no style as ink and oil
    // differ, and at most two images, the smaller of 4 and 2. The second model can't do the 720p
    // of the first, so the resolution reads "Model default".
    EXPECT_EQ(shown(), "Ratio · 16:9 | Resolution · Model default | Images · 1 each");
    EXPECT_EQ(choices(settings.others()[0]), "*Model default | 1080p");
    EXPECT_EQ(choices(settings.others()[1]), "*1 image per model | 2 images per model");
    pick(settings.others()[0], "1080p");
    pick(settings.others()[1], "2");
    EXPECT_EQ(shown(true), "16:9 | 1080p | × 2");
    EXPECT_EQ(state.request().options->value("resolution"), "1080p");
    EXPECT_EQ(state.request().count, 2);
    settings.clear();
    follow();
    EXPECT_FALSE(settings.isClearable());
}

// Else they would show, and price, what isn't made.
TEST_F(OutputControls, KeepNoValueThatTheModelsDoNotTake)
{
    const auto filming = [](const QString &id, const QStringList &lengths, const QStringList &sizes) {
        return FalModel{.id = id,
            .output = MediaType::video,
            .settings = {{setting("duration", lengths, lengths[0]), setting("resolution", sizes, sizes[0])}}};
    };
    const FalModel sharp = filming("sharp", {"5", "10"}, {"720p", "4K"});
    const auto chooseMost = [&] {
        choose({sharp});
        pick(settings.length(), "10");
        pick(settings.others()[0], "4K");
        EXPECT_EQ(shown(true), "10 s | 16:9 | 4K");
    };
    // Picked are 10 s and 4K. The first model here takes neither and goes to its defaults; the one
    // after takes both, so they beat its defaults. Added to sharp, the last can't do 10, so each
    // clip has its own length, and the one resolution for both falls to 720p.
    const struct {
        const char *what;
        QList<FalModel> next;
        QString shown;
    } cases[] = {
        {"another model", {filming("other", {"8", "6"}, {"720p", "1080p"})}, "8 s | 16:9 | 720p"},
        {"one that takes the same", {filming("same", {"8", "10"}, {"1080p", "4K"})}, "10 s | 16:9 | 4K"},
        {"a second one", {sharp, filming("second", {"5", "8"}, {"720p", "1080p"})}, "10 s / 5 s | 16:9 | 720p"},
    };
    for (const auto &[what, next, expected] : cases) {
        chooseMost();
        choose(next);
        EXPECT_EQ(shown(true), expected) << what;
    }

    chooseMost();
    // The same ID registers a new description in place of the old one. It no longer lists 10, so
    // the length falls back to 5.
    addModel(filming("sharp", {"5", "8"}, {"720p"}));
    follow();
    EXPECT_EQ(settings.length().shortText, "5 s") << "its description was read again";
}

// Credits pay only for a length that is known beforehand.
TEST_F(OutputControls, OfferTheLengthsThatCanBePaidFor)
{
    choose({clips("clips", {"auto", "5", "10"}, "auto")});
    EXPECT_EQ(settings.length().text, "Length · Auto");
    EXPECT_EQ(choices(settings.length()), "*Auto | 5 s | 10 s");
    studio.payment.billing().setPicked(Billing::credits);
    follow();
    EXPECT_EQ(settings.length().text, "Length · 5 s");
    EXPECT_EQ(choices(settings.length()), "*5 s | 10 s");
}

TEST_F(OutputControls, GiveEachClipItsLength)
{
    choose({clips("short", {"5", "10"}), clips("long", {"8s", "10", "5"}), clips("other", {"5", "10"})});
    // Without a usual length a model starts at the first it lists. A value with its own unit, such
    // as 8s, is shown as it is; a bare number gets the unit.
    EXPECT_EQ(settings.length().text, "Length · 5 s / 8s");
    EXPECT_EQ(notices(), "Clips will differ in length: short 5 s · long 8s · other 5 s. [Choose Lengths…]");
    repair();
    EXPECT_TRUE(lengths.isOpen());

    // This hides the fixture's choose(), which is why the calls further down name OutputControls.
    // Menu 0 is for all the models together, the others for one model each.
    const auto choose = [&](int menu, int choice) {
        lengths.menus()[menu].menu()[choice].choose();
        follow();
    };
    EXPECT_EQ(lengths.menus()[0].shortText, "Different lengths");
    choose(1, 1);
    EXPECT_EQ(lengths.menus()[1].shortText, "10 s");
    // A length for a single model is kept apart from the options, which hold for all the chosen
    // models.
    EXPECT_FALSE(state.request().options);
    choose(0, 2);
    EXPECT_EQ(lengths.menus()[0].shortText, "10 s");
    EXPECT_EQ(lengths.menus()[0].choices.size(), 2);
    EXPECT_EQ(notices(), "Every model will make a 10 s clip. [Choose Lengths…]");
    EXPECT_FALSE(state.request().lengthByModel);
    // The article goes by how the number is spoken: "an" before 8, 11 and 18, but "a" before 110,
    // though it begins like 11.
    for (const auto &[length, said] : {std::pair("auto", "choose the length."), {"8", "make an 8 s clip."},
             {"11", "make an 11 s clip."}, {"18s", "make an 18s clip."}, {"110", "make a 110 s clip."}}) {
        OutputControls::choose({clips("one", {length}), clips("two", {length})});
        EXPECT_EQ(notices(), u"Every model will %1 [Choose Lengths…]"_s.arg(said));
    }

    OutputControls::choose({clips("short", {"5", "10"}), clips("odd", {"7"})});
    // 5 and 10 against 7 share nothing, so the menu for all is missing and two models make two
    // menus.
    EXPECT_FALSE(lengths.haveCommon());
    EXPECT_EQ(lengths.menus().size(), 2);
    OutputControls::choose({clips("short", {"5", "10"})});
    EXPECT_FALSE(lengths.isOpen());
}

TEST_F(OutputControls, KnowWhoChoosesTheShape)
{
    const auto shaped = [](const QString &id, const QStringList &ratios, MediaType output = MediaType::image) {
        const FalModel::Sizing sizing{FalModel::Sizing::Kind::aspect, "aspect_ratio", ratios};
        return FalModel{
            .id = id, .output = output, .sizing = sizing, .imageInput = {FalModel::ImageInput::Kind::single, "image"}};
    };
    choose({shaped("a", {"16:9", "9:16"}), shaped("b", {"16:9", "1:1"})});
    // Both take 16:9 alone; 9:16 and 1:1 each suit one model and stay disabled like those that
    // suit neither.
    EXPECT_EQ(choices(settings.shape()),
        "(Square · 1:1) | (Landscape · 3:2) | (Portrait · 2:3) | (Landscape · 4:3) | (Portrait · 3:4) | *Widescreen · 16:9 | "
        "(Vertical · 9:16) | (Social Portrait · 4:5)");
    // Edits the request itself, as the menu has 1:1 disabled and wouldn't lead there.
    state.edit([](GenerationRequest &request) { request.size = "1024x1024"; });
    follow();
    EXPECT_EQ(notices(), "Square · 1:1 isn’t supported by every selected model. Choose a compatible ratio below.");

    choose({{.id = "shapeless"}});
    EXPECT_TRUE(settings.shape().fixed);
    EXPECT_EQ(settings.shape().text, "Ratio · set by model");

    choose({shaped("animator", {"auto", "16:9"}, MediaType::video)});
    const QString before = settings.shape().text;
    attach({addItem()});
    follow();
    EXPECT_EQ(settings.shape().text, "Ratio · from image");
    pick(settings.shape(), "864x1536");
    EXPECT_EQ(settings.shape().text, "Ratio · 9:16");
    pick(settings.shape(), "image");
    EXPECT_EQ(settings.shape().text, "Ratio · from image");
    // The size picked last stays in the request while the image decides the shape. Divided by 96,
    // 864x1536 is 9:16.
    EXPECT_EQ(state.request().size, "864x1536");
}

TEST_F(OutputControls, MendWhatWouldNotWork)
{
    choose({clips("clips", {"5", "10"}, "10")});
    const struct {
        QString text;
        QString notice;
    } cases[] = {
        {"a 10 second clip", ""},
        {"0 seconds", ""},
        {"a 5s clip", "Your prompt mentions 5 seconds, but Length is 10 s. [Set Length to 5 s]"},
        {"for 7 seconds",
            "Your prompt mentions 7 seconds, but Length is 10 s. This model's closest length is 5 s. [Set Length to 5 s]"},
    };
    // 0 seconds is no length to mend. 7 lies 2 from 5 and 3 from 10, so 5 is offered. The notices
    // may lag behind the text, hence the wait.
    for (const auto &[text, notice] : cases) {
        state.setText(text);
        EXPECT_TRUE(soon([&] { return notices() == notice; })) << notices().toStdString();
    }
    repair();
    // The prompt still says 7 seconds, but the notice goes because the model can't come any
    // closer.
    EXPECT_EQ(notices(), "");
    EXPECT_EQ(settings.length().value, "5");

    attach({addItem()});
    follow();
    EXPECT_EQ(notices(), "References require models that accept images. Deselect text-only models in the model picker.");
    composer.notices()->notices().first().follow();
    EXPECT_TRUE(composer.models()->picker()->isOpen());
    EXPECT_EQ(composer.models()->picker()->category(), "image-to-image");
    state.setMode(ComposerMode::command);
    follow();
    EXPECT_EQ(notices(), "");
}

TEST_F(OutputControls, OfferTheKeyWhenCreditsRunOut)
{
    gateway.setPrice("dear", QJsonObject{{"credits", 1200}});
    studio.payment.billing().setPicked(Billing::credits);
    state.setText("a fox");
    choose({{.id = "dear"}});
    // The numbers go through QLocale since their separators depend on where the test runs.
    const QString notice = u"This needs %1 credits and you have %2. [Buy Credits…] [Pay with My fal.ai Key]"_s.arg(
        QLocale().toString(1200), QLocale().toString(1000));
    EXPECT_TRUE(soon([&] { return notices() == notice; })) << notices().toStdString();
    // The second repair pays with the own key, for which the credits left don't matter.
    repair(1);
    EXPECT_EQ(notices(), "");
    EXPECT_EQ(studio.payment.billing().current(), Billing::ownKey);
}

} // namespace
