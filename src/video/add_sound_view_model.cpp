#include "video/add_sound_view_model.h"

#include "media/engine.h"
#include "store/lookups.h"

AddSoundViewModel::AddSoundViewModel(const Shell &shell, const GalleryModel &items, ClipEdits &edits, const QUuid &clipID)
    : ToolSheet(shell)
    , m_edits(edits)
    , m_clipID(clipID)
    , m_clipName(shell.store.tables().assets.record(clipID)->filename())
    , m_sounds(shell.store, items, MediaType::audio, clipID)
{
    connect(this, &AddSoundViewModel::busyChanged, this, &AddSoundViewModel::changed);
    connect(this, &AddSoundViewModel::closed, &m_player, &Player::pause);
    connect(&m_sounds, &CompanionList::modelReset, this, &AddSoundViewModel::follow);
    measure();
}

AddSoundViewModel::~AddSoundViewModel()
{
    m_stop.request_stop();
}

QString AddSoundViewModel::message() const
{
    return u"Lay a sound under “%1”. It starts with the picture and stops where the clip ends. The result is a new clip; this "
           u"one "
           "is left as it is."_s.arg(m_clipName);
}

QCoro::Task<> AddSoundViewModel::measure()
{
    const Library &library = m_shell.store.requireLibrary();
    const QString file = library.workspace().absolute(library.tables().assets.record(m_clipID)->localFilePath);
    try {
        const MediaFacts facts = co_await m_whileAlive(Engine::probe(file, m_stop.get_token()));
        m_hasOwn = facts.hasSound;
        Q_EMIT changed();
    } catch (const std::exception &) {
        // A clip that can't be read counts as one without sound. Whoever works on it is told why that fails.
    }
}

// A sound that goes to the Trash leaves the list.
void AddSoundViewModel::follow()
{
    if (!isLive(m_shell.store.tables().assets.record(m_sounds.playing())))
        play({});
    Q_EMIT changed();
}

void AddSoundViewModel::choose(const QUuid &soundID)
{
    m_sounds.choose(soundID);
    Q_EMIT changed();
}

void AddSoundViewModel::listen(const QUuid &soundID)
{
    if (soundID == m_sounds.playing())
        return play({});
    play(soundID);
    choose(soundID);
}

void AddSoundViewModel::play(const QUuid &soundID)
{
    const Asset *sound = m_shell.store.tables().assets.record(soundID);
    m_player.setUrl(sound ? url(m_shell.store.requireLibrary(), *sound) : QUrl());
    if (sound)
        m_player.play();
    m_sounds.setPlaying(soundID);
}

void AddSoundViewModel::add()
{
    if (isPossible())
        make(m_edits.addSound(m_sounds.chosen(), m_clipID, m_hasOwn && m_keepOwn));
}
