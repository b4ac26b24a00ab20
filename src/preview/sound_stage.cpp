/*
 * Reads a sound file into levels and tells how much of it has been played. A new address goes to
 * the player, and once that has a length, its change signal starts one reading on a thread pool of
 * its own, which decodes only what isn't remembered yet. The levels come back to the view model,
 * and the painted bars take such a list as a property. Each reading has its own stop source, so
 * that a late result for an earlier file is dropped.
 */
#include "preview/sound_stage.h"

#include "base/task.h"
#include "media/waveform.h"
#include "preview/sound_transport.h"

#include <QCache>
#include <QFileInfo>
#include <QPainter>

#include <mutex>

namespace {

// Reading levels decodes the whole sound, so they are remembered until the file changes. Empty when there are none.
QList<float> levelsOf(const QString &path, int count, const std::stop_token &stop)
{
    static std::mutex mutex;
    static QCache<QString, QList<float>> known(500);
    const QFileInfo file(path);
    // The path is appended last, after the numbers are filled in, so a percent sign in it can't be
    // taken for a placeholder. The count belongs to the key because the same file is read at 64
    // and at 160 levels.
    const QString key = u"%1 %2 %3 "_s.arg(count).arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch()) + path;
    std::unique_lock lock(mutex);
    // The list is copied while the lock is held, since an insertion on another thread may delete
    // the cached one.
    if (const QList<float> *levels = known.object(key))
        return *levels;
    // Decoding runs without the lock, so other files aren't held up. Two threads may then decode
    // the same file, and the later insertion replaces the earlier.
    lock.unlock();
    try {
        const QList<float> levels = Waveform::levels(path, count, stop);
        lock.lock();
        known.insert(key, new QList<float>(levels));
        return levels;
    } catch (const std::exception &) {
        // Nothing was inserted, so a failed reading is tried again at the next request.
        return {};
    }
}

} // namespace

QCoro::Task<QList<float>> SoundStage::levels(QString path, int count, std::stop_token stop)
{
    // Somebody is looking at the stage, so its levels don't queue behind long work.
    static auto *const readers = new QThreadPool(QCoreApplication::instance());
    const auto reading = onWorker(std::bind(levelsOf, path, count, stop), readers);
    co_return co_await reading;
}

QColor SoundStage::colour(double fraction)
{
    static constexpr double stops[3][3] = {{0.953, 0.365, 0.537}, {0.545, 0.486, 0.965}, {1.0, 0.7, 0.36}};
    // Two spans lie between three stops: 0.25 gives place 0.5, halfway from the first to the
    // second, with red at 0.749. A negative fraction or NaN counts as 0. At 1 both indices are 2,
    // which keeps the lookup inside the table.
    const double place = fraction >= 0 ? 2 * std::min(fraction, 1.) : 0;
    const int from = int(place);
    const int to = std::min(from + 1, 2);
    const auto part = [&](int i) { return float(std::lerp(stops[from][i], stops[to][i], place - from)); };
    return QColor::fromRgbF(part(0), part(1), part(2));
}

SoundStageViewModel::SoundStageViewModel(QObject *parent)
    : ViewModel(parent)
    , m_player(this)
{
    connect(&m_player, &Player::changed, this, &SoundStageViewModel::loadLevels);
    connect(&m_player, &Player::ended, this, [this] { m_player.seek(0); });
    connect(&m_player, &Player::timeChanged, this, &SoundStageViewModel::playedChanged);
    connect(&m_player, &Player::playingChanged, this, &SoundStageViewModel::playedChanged);
}

SoundStageViewModel::~SoundStageViewModel()
{
    if (m_reading)
        m_reading->request_stop();
    // The transport outlives the stage and would go on naming it as playing.
    if (!m_id.isNull() && m_player.isPlaying())
        SoundTransport::shared().report(m_id, false);
}

void SoundStageViewModel::componentComplete()
{
    m_player.setOfItem(m_ofItem);
    m_id = QUuid(m_transportID);
    if (!m_id.isNull()) {
        SoundTransport *transport = &SoundTransport::shared();
        // Connected before autoplay below, so that this start is reported too.
        connect(&m_player, &Player::playingChanged, this, [=, this] { transport->report(m_id, m_player.isPlaying()); });
        connect(transport, &SoundTransport::commandChanged, this, [=, this] {
            // toggle() is called only if the state differs, or a repeated play command would pause
            // the sound.
            if (transport->command()->id == m_id && transport->command()->play != m_player.isPlaying())
                m_player.toggle();
        });
    }
    if (m_autoplay)
        m_player.play();
}

void SoundStageViewModel::setUrl(const QUrl &url)
{
    if (url == m_player.url())
        return;
    if (!m_player.keepsFile()) {
        // Emptied before the player gets the address, because loadLevels() returns at once while
        // m_reading is set.
        if (m_reading)
            std::exchange(m_reading, {})->request_stop();
        setLevels({}, true);
    }
    m_player.setUrl(url);
    Q_EMIT inputChanged();
}

// It waits for the player, which knows whether the file stays long enough to be worth decoding.
void SoundStageViewModel::loadLevels()
{
    // m_reading stays set after the reading has ended, so further changes of the player don't
    // decode the file again, even if it gave no levels.
    if (m_reading || m_player.length() <= 0)
        return;
    const std::stop_token stop = m_reading.emplace().get_token();
    run(SoundStage::levels(url().toLocalFile(), m_large ? 160 : 64, stop), [this, stop](const QList<float> &levels) {
        if (!stop.stop_requested())
            setLevels(levels, false);
    });
}

void SoundStageViewModel::setLevels(const QList<float> &levels, bool loading)
{
    m_levels = levels;
    m_loading = loading;
    Q_EMIT levelsChanged();
    // playedBars() depends on the number of levels as well as on the time.
    Q_EMIT playedChanged();
}

double SoundStageViewModel::playedBars() const
{
    const double bars = std::max(double(m_levels.size()), 1.);
    // The bar under the playhead counts as played: of 64 bars, progress 0 gives 1/64, 0.5 gives
    // 32/64 and 1 gives all. Without levels the result is 1.
    return (std::floor(m_player.progress() * (bars - 1)) + 1) / bars;
}

WaveformBars::WaveformBars(QQuickItem *parent)
    : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &WaveformBars::changed, this, [this] { update(); });
}

void WaveformBars::paint(QPainter *painter)
{
    const qreal bars = std::max(qreal(m_levels.size()), 1.);
    const qreal slot = width() / bars;
    const qreal middle = height() / 2;
    const qreal corner = std::min(0.3 * slot, 3.);
    painter->setPen(Qt::NoPen);
    for (int i = 0; i < m_levels.size(); ++i) {
        // At least 3 units high in all, so silence still shows as a row of dots; a full level
        // stays 2 units off the edges.
        const qreal half = std::max((middle - 2) * m_levels[i], 1.5);
        // The last bar gets fraction 1, and a single bar doesn't divide by zero.
        painter->setBrush(SoundStage::colour(i / std::max(bars - 1, 1.)));
        painter->drawRoundedRect(QRectF((i + 0.18) * slot, middle - half, std::max(0.64 * slot, 1.), 2 * half), corner, corner);
    }
}

RadialGlow::RadialGlow(QQuickItem *parent)
    : QQuickPaintedItem(parent)
{
    connect(this, &RadialGlow::changed, this, [this] { update(); });
}

void RadialGlow::paint(QPainter *painter)
{
    // The same colour without opacity, so that the light fades without shifting towards black.
    QColor clear = m_color;
    clear.setAlpha(0);
    QRadialGradient light(boundingRect().center(), width() / 2);
    light.setStops({{0, m_color}, {1, clear}});
    painter->fillRect(boundingRect(), light);
}
