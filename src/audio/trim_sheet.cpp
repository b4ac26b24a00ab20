#include "audio/trim_sheet.h"

#include "store/library_store.h"
#include "store/lookups.h"

#include <algorithm>
#include <cmath>

static constexpr double shortest = 0.2;

TrimSheet::TrimSheet(const Shell &shell, const QUuid &id, double start, std::optional<double> end)
    : ToolSheet(shell)
    , m_id(id)
    , m_firstEnd(end)
    , m_start(start)
{
    connect(this, &TrimSheet::busyChanged, this, &TrimSheet::changed);
    connect(this, &TrimSheet::closed, &m_player, &Player::pause);
    connect(&m_player, &Player::changed, this, &TrimSheet::measure);
    const Library &library = shell.store.requireLibrary();
    m_player.setUrl(url(library, *library.tables().assets.record(id)));
    m_player.seek(m_start); // opens the file at once
}

void TrimSheet::measure()
{
    if (m_length > 0 || m_player.length() <= 0)
        return;
    m_length = m_player.length();
    m_start = std::clamp(m_start, 0., std::max(m_length - shortest, 0.));
    m_end = std::clamp(m_firstEnd.value_or(m_length), 0., m_length);
    Q_EMIT changed();
}

void TrimSheet::setStart(double time)
{
    m_start = std::clamp(time, 0., std::max(m_end - shortest, 0.));
    Q_EMIT changed();
}

void TrimSheet::setEnd(double time)
{
    m_end = std::clamp(time, std::min(m_start + shortest, m_length), m_length);
    Q_EMIT changed();
}

QString TrimSheet::clock(double seconds)
{
    const qint64 hundredths = std::isfinite(seconds) ? std::llround(std::clamp(seconds, 0., 1e15) * 100) : 0;
    return u"%1:%2.%3"_s.arg(hundredths / 6000)
        .arg(hundredths / 100 % 60, 2, 10, QLatin1Char('0'))
        .arg(hundredths % 100, 2, 10, QLatin1Char('0'));
}

QString TrimSheet::kept() const
{
    return u"%1 of %2"_s.arg(m_end - m_start, 0, 'f', 1).arg(m_length, 0, 'f', 1);
}

bool TrimSheet::isChanged() const
{
    constexpr double noticeable = 0.01;
    return m_start >= noticeable || m_end <= m_length - noticeable;
}

void TrimSheet::play()
{
    m_player.seek(m_start);
    m_player.setStop(m_end);
    m_player.play();
}

void TrimSheet::save()
{
    if (!isPossible())
        return;
    stop();
    keepMarked();
}
