#include "audio/trim_sound_view_model.h"

#include "billing/free_text.h"
#include "preview/sound_stage.h"

#include <algorithm>
#include <cmath>

TrimSoundViewModel::TrimSoundViewModel(const Shell &shell, const BillingState &billing, SoundEdits &edits, const QUuid &id)
    : TrimSheet(shell, id)
    , m_billing(billing)
    , m_edits(edits)
{
    load();
}

TrimSoundViewModel::~TrimSoundViewModel()
{
    m_reading.request_stop();
}

QCoro::Task<> TrimSoundViewModel::load()
{
    constexpr int bars = 180;
    auto reading = SoundStage::levels(m_player.url().toLocalFile(), bars, m_reading.get_token());
    const QList<float> levels = co_await m_whileAlive(std::move(reading));
    m_levels = levels;
    m_loading = false;
    Q_EMIT levelsChanged();
    Q_EMIT changed();
}

QString TrimSoundViewModel::message() const
{
    return freeText(m_billing,
        u"Drag the handles to the part to keep. It is cut on this computer: nothing is sent and no credits are used. "
        "The sound itself is left as it is."_s);
}

QString TrimSoundViewModel::keptText() const
{
    return u"Keeps %1 s"_s.arg(kept());
}

QString TrimSoundViewModel::fadeText(double seconds)
{
    return seconds > 0 ? QString::number(seconds) + u" s"_s : u"None"_s;
}

QList<Choice> TrimSoundViewModel::fades(double &chosen)
{
    QList<Choice> choices;
    for (const double seconds : {0., 0.5, 1., 2., 3.}) {
        const auto choose = [this, &chosen, seconds] {
            chosen = seconds;
            Q_EMIT changed();
        };
        choices.append({.title = fadeText(seconds), .action = choose, .selected = seconds == chosen});
    }
    return choices;
}

void TrimSoundViewModel::setSmooth(bool smooth)
{
    m_smooth = smooth;
    Q_EMIT changed();
}

// The place of a time among the bars, of which the first stands for the start and the last for the end.
double TrimSoundViewModel::barAt(double time) const
{
    return length() > 0 ? time / length() * std::max(double(m_levels.size()) - 1, 0.) : 0;
}

double TrimSoundViewModel::firstKept() const
{
    return std::min(std::ceil(barAt(start())) / std::max(double(m_levels.size()), 1.), 1.);
}

double TrimSoundViewModel::lastKept() const
{
    return std::clamp((std::floor(barAt(end())) + 1) / std::max(double(m_levels.size()), 1.), firstKept(), 1.);
}

bool TrimSoundViewModel::isChanged() const
{
    return TrimSheet::isChanged() || m_fadeIn > 0 || m_fadeOut > 0 || m_smooth;
}

void TrimSoundViewModel::keepMarked()
{
    make(m_edits.trimSound(m_id, start(), end(), m_fadeIn, m_fadeOut, m_smooth));
}
