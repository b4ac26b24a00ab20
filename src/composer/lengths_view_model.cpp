/*
 * Fills the panel's menus from the lengths of the selected models, and writes what is picked there
 * back to the output settings or the request. Each change of the costs rebuilds the menus, so
 * before the first such signal there are none.
 */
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
    // With fewer than two models the panel only closes. The old menus stay as they are, and
    // `changed` isn't sent.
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

SettingChip LengthsViewModel::menuForAll(const QList<VideoLength::Choice> &lengths, const QStringList &common) const
{
    // Needs at least one length, which `update` has made sure of.
    const QString value = lengths.first().value;
    const bool same = std::ranges::all_of(lengths, [&](const VideoLength::Choice &each) { return each.value == value; });
    const QString different = u"Different lengths"_s;
    SettingChip menu{.shortText = same ? VideoLength::label(value) : different,
        .title = u"All models"_s,
        .value = same ? value : different,
        .set = [this, different](const QString &chosen) {
            // This entry only describes the present state and is no length, so picking it must not
            // reach the settings.
            if (chosen == different)
                return;
            m_settings.set(OutputSettings::lengthField(), chosen);
            // Without this, models would keep the lengths chosen for them one by one, beside the
            // common one.
            m_state.edit([](GenerationRequest &request) { request.lengthByModel.reset(); });
        }};
    if (!same)
        menu.choices.append({different, different});
    for (const QString &each : common)
        menu.choices.append({each, VideoLength::label(each)});
    return menu;
}

SettingChip LengthsViewModel::menuFor(const VideoLength::Choice &length) const
{
    SettingChip menu{.shortText = VideoLength::label(length.value),
        .title = length.name,
        .value = length.value,
        .set = [this, id = length.id](const QString &chosen) {
            m_state.edit([&](GenerationRequest &request) {
                // After a common length was set there is no map, so an empty one is made first. An
                // existing map keeps the other models' entries: with 5 for one model, choosing 8
                // for another leaves both in it.
                request.lengthByModel = request.lengthByModel.value_or(QMap<QString, QString>());
                request.lengthByModel->insert(id, chosen);
            });
        }};
    for (const QString &each : length.values)
        menu.choices.append({each, VideoLength::label(each)});
    return menu;
}
