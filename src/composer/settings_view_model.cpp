#include "composer/settings_view_model.h"

#include "base/text.h"
#include "model/image_format.h"

static const auto dot = QStringLiteral(" · ");

SettingsViewModel::SettingsViewModel(
    ComposerState &state, const OutputSettings &settings, const ComposerCosts &costs, LengthsViewModel &lengths)
    : m_state(state)
    , m_settings(settings)
    , m_costs(costs)
    , m_lengths(lengths)
{
    connect(&costs, &ComposerCosts::changed, this, &SettingsViewModel::update);
    connect(&state, &ComposerState::seedChanged, this, &SettingsViewModel::seedChanged);
    connect(&state, &ComposerState::seedChanged, this, &SettingsViewModel::changed);
    update();
}

void SettingsViewModel::update()
{
    m_length.reset();
    m_shape = findShape();
    m_others.clear();
    const QList<VideoLength::Choice> lengths = m_settings.lengths();
    if (lengths.size() > 1)
        m_length = lengthsChip(lengths);
    for (const OutputSettings::Offer &offer : m_settings.offers()) {
        if (offer.setting.field != OutputSettings::lengthField())
            m_others.append(offer.setting.kind == FalModel::Setting::Kind::toggle ? toggle(offer) : menu(offer));
        else if (!m_length)
            m_length = menu(offer);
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
    labels.removeDuplicates();
    const QString summary = labels.join(QStringLiteral(" / "));
    return {.symbol = QStringLiteral("timer"),
        .text = QStringLiteral("Length") + dot + summary,
        .shortText = summary,
        .tip = QStringLiteral("Length: how long each model's video will be. A longer video costs more."),
        .spoken = QStringLiteral("Length, ") + summary,
        .set = [this](const QString &) { m_lengths.setOpen(!m_lengths.isOpen()); }};
}

static QString symbolOf(const QString &field)
{
    static const QHash<QString, QString> symbols{
        {"duration", "timer"},
        {"resolution", "rectangle.expand.vertical"},
        {"quality", "dial.medium"},
        {"generate_audio", "speaker.wave.2"},
        {"audio", "speaker.wave.2"},
        {"draft", "bolt"},
    };
    return symbols.value(field, QStringLiteral("slider.horizontal.3"));
}

SettingChip SettingsViewModel::menu(const OutputSettings::Offer &offer) const
{
    const QString &field = offer.setting.field;
    const bool isLength = field == OutputSettings::lengthField();
    const QString title = isLength ? QStringLiteral("Length") : offer.setting.label;
    const QString value = OutputSettings::display(field, offer.value);
    QList<ChipChoice> choices;
    if (!offer.values.contains(offer.value))
        choices.append({offer.value, QStringLiteral("Model default")});
    for (const QString &each : offer.values)
        choices.append({each, OutputSettings::display(field, each)});
    return {.symbol = symbolOf(field),
        .text = title + dot + value,
        .shortText = value,
        .tip = isLength ? QStringLiteral("Length: how long the video will be. A longer video costs more.") : title,
        .spoken = title + QStringLiteral(", ") + value,
        .title = title,
        .choices = choices,
        .value = offer.value,
        .set = [this, field](const QString &chosen) { m_settings.set(field, chosen); }};
}

SettingChip SettingsViewModel::toggle(const OutputSettings::Offer &offer) const
{
    const QString &field = offer.setting.field;
    const QString &label = offer.setting.label;
    const bool on = offer.value == u"true";
    const QString state = on ? QStringLiteral("on") : QStringLiteral("off");
    const QString other = on ? QStringLiteral("off") : QStringLiteral("on");
    const QString symbol = symbolOf(field);
    const bool silent = !on && symbol == u"speaker.wave.2";
    return {.symbol = silent ? QStringLiteral("speaker.slash") : symbol,
        .text = label + u' ' + state,
        .shortText = on ? QStringLiteral("On") : QStringLiteral("Off"),
        .tip = QStringLiteral("%1 is %2. Click to turn it %3.").arg(label, state, other),
        .spoken = label + u' ' + state,
        .set = [this, field, on](
                   const QString &) { m_settings.set(field, on ? QStringLiteral("false") : QStringLiteral("true")); },
        .quiet = !on,
        .toggles = true};
}

static bool followsImage(const FalModel &model)
{
    const auto automatic = [](const QString &ratio) { return FalModel::automaticRatios().contains(ratio); };
    return model.output == MediaType::video && model.sizing.kind == FalModel::Sizing::Kind::aspect
        && std::ranges::any_of(model.sizing.values, automatic);
}

SettingChip SettingsViewModel::findShape() const
{
    const GenerationRequest &request = m_state.request();
    const QList<FalModel> models = m_state.catalogModels();
    const bool hasImage = !request.referenceIDs.isEmpty();
    const auto chooses = [](const FalModel &model) { return model.sizing.kind == FalModel::Sizing::Kind::none; };
    SettingChip chip{.symbol = QStringLiteral("aspectratio"), .title = QStringLiteral("Aspect ratio")};
    if (!models.isEmpty() && std::ranges::all_of(models, chooses)) {
        chip.text = hasImage ? QStringLiteral("Ratio · from image") : QStringLiteral("Ratio · set by model");
        chip.shortText = hasImage ? QStringLiteral("Image") : QStringLiteral("Model");
        chip.tip = hasImage ? QStringLiteral("This model keeps the shape of the image it starts from.")
                            : QStringLiteral("This model chooses the shape itself.");
        chip.spoken = chip.text;
        chip.fixed = true;
        return chip;
    }

    for (const ImageFormat &format : ImageFormat::all()) {
        chip.choices.append({format.size, OutputSettings::display(format), m_settings.allow(format)});
    }
    const ImageFormat *format = ImageFormat::find(request.size);
    const QString ratio = format ? format->ratio : request.size;
    const QString name = format ? OutputSettings::display(*format) : request.size;
    if (hasImage && !models.isEmpty() && std::ranges::all_of(models, followsImage)) {
        const QString image = QStringLiteral("image");
        const bool picked = request.shapeChosen == true;
        chip.choices.prepend({image, QStringLiteral("Same as the image")});
        chip.value = picked ? request.size : image;
        chip.text = QStringLiteral("Ratio · ") + (picked ? ratio : QStringLiteral("from image"));
        chip.shortText = picked ? ratio : QStringLiteral("Image");
        chip.tip = QStringLiteral("The clip keeps the shape of the image it starts from, unless you pick another here.");
        chip.spoken = QStringLiteral("Aspect ratio, ") + (picked ? name : QStringLiteral("same as the image"));
        chip.set = [this, image](const QString &size) {
            m_state.edit([&](GenerationRequest &request) {
                request.shapeChosen = size == image ? std::nullopt : std::optional(true);
                if (size != image)
                    request.size = size;
            });
        };
        return chip;
    }
    chip.value = request.size;
    chip.text = QStringLiteral("Ratio · ") + ratio;
    chip.shortText = ratio;
    chip.tip = QStringLiteral("Aspect ratio: %1. Ratios must be supported by every selected model.").arg(name);
    chip.spoken = QStringLiteral("Aspect ratio, ") + name;
    chip.set = [this](const QString &size) { m_state.edit([&](GenerationRequest &request) { request.size = size; }); };
    return chip;
}

// Clips are made one at a time.
bool SettingsViewModel::offersCount() const
{
    return std::ranges::all_of(m_state.availableModels(),
        [](const ComparisonModel &each) { return each.model.mediaType != MediaType::video && each.model.maxCount > 1; });
}

SettingChip SettingsViewModel::count() const
{
    qint64 most = 4;
    for (const ComparisonModel &each : m_state.availableModels())
        most = std::min(most, each.model.maxCount);
    const bool several = m_state.selectedModels().size() > 1;
    const auto images = [](qint64 count) { return counted(count, QStringLiteral("image")); };
    const QString perModel = several ? QStringLiteral(" per model") : QString();
    const qint64 count = m_costs.count();

    QList<ChipChoice> choices;
    for (qint64 each = 1; each <= most; ++each)
        choices.append({QString::number(each), images(each) + perModel});
    return {.symbol = QStringLiteral("square.on.square"),
        .text = QStringLiteral("Images · %1").arg(count) + (several ? QStringLiteral(" each") : QString()),
        .shortText = QStringLiteral("× %1").arg(count),
        .tip = images(count) + perModel + QStringLiteral(". A count written in your prompt takes precedence."),
        .spoken = images(count),
        .title = QStringLiteral("Images"),
        .choices = choices,
        .value = QString::number(m_state.request().count),
        .set = [this](const QString &chosen) {
            m_state.edit([&](GenerationRequest &request) { request.count = chosen.toLongLong(); });
        }};
}

SettingChip SettingsViewModel::seed() const
{
    const QString seed = QStringLiteral("Seed");
    const QString &text = m_state.seedText();
    return {.symbol = QStringLiteral("dice"),
        .text = text.isEmpty() ? seed : seed + dot + text,
        .shortText = text,
        .tip = QStringLiteral("Seed: makes a result repeatable. Leave it empty for a different result each time."),
        .spoken = text.isEmpty() ? seed : seed + u' ' + text,
        .quiet = text.isEmpty()};
}
