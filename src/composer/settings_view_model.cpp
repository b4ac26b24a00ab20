/*
 * Builds the chips below the prompt from the composer's request, its chosen models, the offered
 * settings and the costs. update() makes the length, the shape and the others anew each time the
 * costs change, stores them and emits changed; the seed chip is made on each read. Choosing on a
 * chip calls its set function, which edits the request, passes the value to the output settings or
 * toggles the list of lengths. These functions capture this, so a copied chip must not be used
 * after the view model is gone.
 */
#include "composer/settings_view_model.h"

#include "base/text.h"
#include "model/image_format.h"

static const auto dot = u" · "_s;

SettingsViewModel::SettingsViewModel(
    ComposerState &state, const OutputSettings &settings, const ComposerCosts &costs, LengthsViewModel &lengths)
    : m_state(state)
    , m_settings(settings)
    , m_costs(costs)
    , m_lengths(lengths)
{
    connect(&costs, &ComposerCosts::changed, this, &SettingsViewModel::update);
    // The seed and the importing state are in none of the stored chips, so these signals need no
    // rebuild. They emit changed as well because clearable is read from the state and announced by
    // that signal.
    connect(&state, &ComposerState::seedChanged, this, &SettingsViewModel::seedChanged);
    connect(&state, &ComposerState::seedChanged, this, &SettingsViewModel::changed);
    connect(&state, &ComposerState::importingReferencesChanged, this, &SettingsViewModel::changed);
    // Fills the chips once, so that they can be read before the first signal comes.
    update();
}

void SettingsViewModel::update()
{
    m_length.reset();
    m_shape = findShape();
    m_others.clear();
    // The length and the others are already empty here, so while waiting just the shape and the
    // seed are shown.
    if (m_state.models().isWaiting()) // what can be set is known only of the models before
        return Q_EMIT changed();
    const QList<VideoLength::Choice> lengths = m_settings.lengths();
    // With two or more lengths, one chip sums them up and the length among the offers is skipped
    // below. Otherwise the first offer for the length field, if there is one, makes the chip.
    if (lengths.size() > 1)
        m_length = lengthsChip(lengths);
    for (const OutputSettings::Offer &offer : m_settings.offers()) {
        if (offer.setting.field != OutputSettings::lengthField())
            m_others.append(chip(offer));
        else if (!m_length)
            m_length = chip(offer);
    }
    if (offersCount())
        m_others.append(count());
    Q_EMIT changed();
}

SettingChip SettingsViewModel::lengthsChip(const QList<VideoLength::Choice> &lengths)
{
    QStringList labels;
    for (const VideoLength::Choice &length : lengths)
        labels.append(VideoLength::label(length.value));
    // Models of equal length count once: the labels A, A and B give "A / B".
    labels.removeDuplicates();
    const QString summary = labels.join(u" / "_s);
    // It has no choices, so a click calls set, which ignores its argument and opens or closes the
    // list of lengths.
    return {.symbol = u"timer"_s,
        .text = u"Length"_s + dot + summary,
        .shortText = summary,
        .tip = u"Length: how long each model's video will be. A longer video costs more."_s,
        .spoken = u"Length, "_s + summary,
        .set = [this](const QString &) { m_lengths.setOpen(!m_lengths.isOpen()); }};
}

SettingChip SettingsViewModel::chip(const OutputSettings::Offer &offer) const
{
    // The field is captured by value, so the chip doesn't depend on the offer once this call is
    // over.
    return SettingChip::of(offer.setting, offer.value,
        [this, field = offer.setting.field](const QString &chosen) { m_settings.set(field, chosen); });
}

// True for a video model sized by aspect ratio that lists at least one automatic ratio.
static bool followsImage(const FalModel &model)
{
    const auto automatic = [](const QString &ratio) { return FalModel::automaticRatios().contains(ratio); };
    return model.output == MediaType::video && model.sizing.kind == FalModel::Sizing::Kind::aspect
        && std::ranges::any_of(model.sizing.values, automatic);
}

// Takes the first case that fits: a fixed chip when no model lets the shape be set, a list headed
// by the image when all of them can follow it, else the plain list of formats.
SettingChip SettingsViewModel::findShape() const
{
    const GenerationRequest &request = m_state.request();
    const QList<FalModel> models = m_state.models().catalogModels();
    const bool hasImage = !request.referenceIDs.isEmpty();
    const auto chooses = [](const FalModel &model) { return model.sizing.kind == FalModel::Sizing::Kind::none; };
    SettingChip chip{.symbol = u"aspectratio"_s, .title = u"Aspect ratio"_s};
    // all_of is true for an empty list, so without the first test a composer with no models would
    // claim that the model sets the shape.
    if (!models.isEmpty() && std::ranges::all_of(models, chooses)) {
        chip.text = hasImage ? u"Ratio · from image"_s : u"Ratio · set by model"_s;
        chip.shortText = hasImage ? u"Image"_s : u"Model"_s;
        chip.tip =
            hasImage ? u"This model keeps the shape of the image it starts from."_s : u"This model chooses the shape itself."_s;
        chip.spoken = chip.text;
        chip.fixed = true;
        return chip;
    }

    // No format is left out; each carries what the settings say about allowing it.
    for (const ImageFormat &format : ImageFormat::all()) {
        chip.choices.append({format.size, OutputSettings::display(format), m_settings.allow(format)});
    }
    // A size that matches no known format is shown as its own raw text.
    const ImageFormat *format = ImageFormat::find(request.size);
    const QString ratio = format ? format->ratio : request.size;
    const QString name = format ? OutputSettings::display(*format) : request.size;
    if (hasImage && !models.isEmpty() && std::ranges::all_of(models, followsImage)) {
        const QString image = u"image"_s;
        const bool picked = request.shapeChosen == true;
        chip.choices.prepend({image, u"Same as the image"_s});
        chip.value = picked ? request.size : image;
        chip.text = u"Ratio · "_s + (picked ? ratio : u"from image"_s);
        chip.shortText = picked ? ratio : u"Image"_s;
        chip.tip = u"The clip keeps the shape of the image it starts from, unless you pick another here."_s;
        chip.spoken = u"Aspect ratio, "_s + (picked ? name : u"same as the image"_s);
        chip.set = [this, image](const QString &size) {
            m_state.edit([&](GenerationRequest &request) {
                // An absent shapeChosen means that the clip follows the image. Picking a format
                // sets it to true and stores the size. Going back to the image clears it and
                // leaves the size alone, as "image" is no size that a request could hold.
                request.shapeChosen = size == image ? std::nullopt : std::optional(true);
                if (size != image)
                    request.size = size;
            });
        };
        return chip;
    }
    chip.value = request.size;
    chip.text = u"Ratio · "_s + ratio;
    chip.shortText = ratio;
    chip.tip = u"Aspect ratio: %1. Ratios must be supported by every selected model."_s.arg(name);
    chip.spoken = u"Aspect ratio, "_s + name;
    chip.set = [this](const QString &size) { m_state.edit([&](GenerationRequest &request) { request.size = size; }); };
    return chip;
}

// Clips are made one at a time.
bool SettingsViewModel::offersCount() const
{
    // One video model, or one model that makes a single image, takes the chip away for all.
    return std::ranges::all_of(m_state.models().chosenModels(),
        [](const ComparisonModel &each) { return each.model.mediaType != MediaType::video && each.model.maxCount > 1; });
}

SettingChip SettingsViewModel::count() const
{
    // Four is the ceiling, and the model with the lowest maximum lowers it: maximums of 10 and 3
    // give the choices 1 to 3.
    qint64 most = 4;
    for (const ComparisonModel &each : m_state.models().chosenModels())
        most = std::min(most, each.model.maxCount);
    const bool several = m_state.models().selectedModels().size() > 1;
    const auto images = [](qint64 count) { return counted(count, u"image"_s); };
    const QString perModel = several ? u" per model"_s : QString();
    // This is the count that the costs reckon with, while the chosen value below is the request's
    // own. They can differ, since a count written in the prompt takes precedence.
    const qint64 count = m_costs.count();

    QList<ChipChoice> choices;
    for (qint64 each = 1; each <= most; ++each)
        choices.append({QString::number(each), images(each) + perModel});
    return {.symbol = u"square.on.square"_s,
        .text = u"Images · %1"_s.arg(count) + (several ? u" each"_s : QString()),
        .shortText = u"× %1"_s.arg(count),
        .tip = images(count) + perModel + u". A count written in your prompt takes precedence."_s,
        .spoken = images(count),
        .title = u"Images"_s,
        .choices = choices,
        .value = QString::number(m_state.request().count),
        .set = [this](const QString &chosen) {
            m_state.edit([&](GenerationRequest &request) { request.count = chosen.toLongLong(); });
        }};
}

// It has no choices and no set function; the seed is typed and arrives through setSeedText().
SettingChip SettingsViewModel::seed() const
{
    const QString seed = u"Seed"_s;
    const QString &text = m_state.seedText();
    return {.symbol = u"dice"_s,
        .text = text.isEmpty() ? seed : seed + dot + text,
        .shortText = text,
        .tip = u"Seed: makes a result repeatable. Leave it empty for a different result each time."_s,
        .spoken = text.isEmpty() ? seed : seed + u' ' + text,
        .quiet = text.isEmpty()};
}
