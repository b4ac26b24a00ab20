#include "composer/lengths_view_model.h"

LengthsViewModel::LengthsViewModel(ComposerState &state, const OutputSettings &settings, const ComposerCosts &costs)
    : m_state(state)
    , m_settings(settings)
{
    connect(&costs, &ComposerCosts::changed, this, &LengthsViewModel::update);
}

void LengthsViewModel::setOpen(bool open)
{
    if (std::exchange(m_open, open) != open)
        Q_EMIT openChanged();
}

void LengthsViewModel::update()
{
    const QList<VideoLength::Choice> lengths = m_settings.lengths();
    if (lengths.size() < 2)
        return setOpen(false);
    const QStringList common = VideoLength::shared(lengths);
    m_common = !common.isEmpty();
    m_menus.clear();
    if (m_common)
        m_menus.append(menuForAll(lengths, common));
    for (const VideoLength::Choice &length : lengths)
        m_menus.append(menuFor(length));
    Q_EMIT changed();
}

LengthMenu LengthsViewModel::menuForAll(const QList<VideoLength::Choice> &lengths, const QStringList &common)
{
    const QString value = lengths.first().value;
    const bool same = std::ranges::all_of(lengths, [&](const VideoLength::Choice &each) { return each.value == value; });
    const QString different = u"Different lengths"_s;
    LengthMenu menu{u"All models"_s, same ? VideoLength::label(value) : different, {}};
    if (!same)
        menu.choices.append({.title = different, .action = [] {}, .selected = true});
    for (const QString &each : common) {
        const auto choose = [this, each] {
            m_settings.set(OutputSettings::lengthField(), each);
            m_state.edit([](GenerationRequest &request) { request.lengthByModel.reset(); });
        };
        menu.choices.append({.title = VideoLength::label(each), .action = choose, .selected = same && each == value});
    }
    return menu;
}

LengthMenu LengthsViewModel::menuFor(const VideoLength::Choice &length)
{
    LengthMenu menu{length.name, VideoLength::label(length.value), {}};
    for (const QString &each : length.values) {
        const auto choose = [this, id = length.id, each] {
            m_state.edit([&](GenerationRequest &request) {
                request.lengthByModel = request.lengthByModel.value_or(QMap<QString, QString>());
                request.lengthByModel->insert(id, each);
            });
        };
        menu.choices.append({.title = VideoLength::label(each), .action = choose, .selected = each == length.value});
    }
    return menu;
}
