#include "sequences/sequence_preview.h"

#include "base/task.h"
#include "media/file_news.h"
#include "store/clip_lookups.h"
#include "ui/isolated.h"

#include <QFileInfo>
#include <QGuiApplication>

SequencePreview::SequencePreview(const LibraryStore &store, const LocalMedia &local, OpenSequence &open)
    : m_store(store)
    , m_local(local)
    , m_open(open)
{
    connect(&open, &OpenSequence::opened, this, [this] {
        m_content.reset();
        ++m_layout;
        finish({}, {}); // another one begins at its start
    });
    connect(&open, &OpenSequence::changed, this, &SequencePreview::follow);
    connect(&FileNews::shared(), &FileNews::renewed, this, &SequencePreview::tryAgain);
    connect(&FileNews::shared(), &FileNews::diskBack, this, &SequencePreview::tryAgain);
    // Whoever brings back a file does that in another window.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &SequencePreview::tryAgain);
    connect(&open, &OpenSequence::timeAsked, this, [this](double seconds) {
        if (m_player)
            m_player->seek(seconds);
    });
}

void SequencePreview::pause()
{
    if (m_player)
        m_player->pause();
}

SequencePreview::Content SequencePreview::content() const
{
    const ClipSequence &sequence = *m_open.row();
    Content content{m_open.clips(), m_open.sounds(), {}, sequence.transition, sequence.clipVolume};
    for (const SequenceClip &clip : std::as_const(content.clips))
        content.files.append(m_store.tables().assets.record(clip.assetID)->localFilePath);
    for (const SequenceSound &sound : std::as_const(content.sounds))
        content.files.append(m_store.tables().assets.record(sound.assetID)->localFilePath);
    return content;
}

void SequencePreview::follow()
{
    const bool isEmpty = !m_open.row() || m_open.row()->clips().isEmpty();
    std::optional<Content> now;
    if (!isEmpty)
        now = content();
    if (std::exchange(m_content, now) == now && now)
        return;
    ++m_layout;
    if (isEmpty)
        finish({}, {});
    else
        layOut(m_layout);
    advance();
}

void SequencePreview::tryAgain()
{
    if (m_failure.isEmpty())
        return;
    m_content.reset();
    follow();
}

static QFuture<QSet<QString>> findMissing(const Folder &workspace, const QStringList &files)
{
    return onWorker([workspace = workspace.path(), files] {
        QSet<QString> missing(files.begin(), files.end());
        missing.removeIf([&](const QString &file) { return QFileInfo::exists(workspace + u'/' + file); });
        return missing;
    });
}

QCoro::Task<> SequencePreview::layOut(int layout)
{
    std::optional<SequenceRender> render;
    QString failure;
    try {
        QCoro::Task<SequenceRender> rendering = renderSequence(m_local, m_store.tables(), *m_open.row());
        render = co_await m_whileAlive(std::move(rendering));
    } catch (const PeloraError &error) {
        failure = error.message();
    }
    QSet<QString> missing;
    if (!failure.isEmpty() && layout == m_layout) {
        const QFuture<QSet<QString>> search = findMissing(m_store.requireLibrary().workspace(), m_content->files);
        missing = co_await m_whileAlive(search);
    }
    if (layout == m_layout)
        finish(render, failure, missing);
}

void SequencePreview::finish(
    const std::optional<SequenceRender> &render, const QString &failure, const QSet<QString> &missingFiles)
{
    m_failure = sentence(failure);
    m_next.reset();
    std::unique_ptr<Player> before; // views may look at it until they have heard
    if (render)
        play(render->timeline);
    else
        before = std::move(m_player);
    Q_EMIT changed();
    advance();
    m_open.setRender(render, missingFiles);
}

std::unique_ptr<Player> SequencePreview::newPlayer() const
{
    auto player = std::make_unique<Player>();
    connect(player.get(), &Player::pictureChanged, this, &SequencePreview::advance, Qt::QueuedConnection);
    connect(player.get(), &Player::changed, this, &SequencePreview::advance, Qt::QueuedConnection);
    return player;
}

void SequencePreview::play(const Timeline &timeline)
{
    if (!m_player)
        m_player = newPlayer();
    const double time = m_player->time();
    if (m_player->picture().isNull()) {
        m_player->setTimeline(timeline);
        return m_player->seek(time);
    }
    m_player->pause();
    m_playsOn = false;
    m_next = newPlayer();
    m_next->setRoom(m_player->room());
    m_next->setTimeline(timeline);
    m_next->seek(time);
}

void SequencePreview::advance()
{
    if (m_next && (!m_next->picture().isNull() || !m_next->failure().isEmpty()))
        swap();
    const bool waits =
        m_content && m_failure.isEmpty() && (!m_player || (m_player->picture().isNull() && m_player->failure().isEmpty()));
    if (std::exchange(m_waiting, waits) != waits)
        Q_EMIT changed();
}

void SequencePreview::swap()
{
    m_playsOn = m_playsOn || m_player->isPlaying();
    m_player->pause();
    const double time = std::min(m_player->time(), m_next->length());
    if (m_next->failure().isEmpty() && std::abs(time - m_next->time()) > 0.001)
        return m_next->seek(time); // the user has gone on in the old one; its next picture is the right one
    m_next->setMuted(m_player->isMuted());
    const std::unique_ptr<Player> before = std::exchange(m_player, std::move(m_next));
    Q_EMIT changed();
    if (m_playsOn)
        m_player->play();
}
