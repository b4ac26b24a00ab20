/*
 * Lets the user lay a sound under a clip, either one from the library or one made to order. The
 * clip is probed first, since its length and own sound shape what can be ordered and how the
 * sounds are joined. Both sources end in press(), which starts the edit at once for a library
 * sound, but asks for confirmation of the price before ordering a new one. One player serves the
 * list, and m_sounds keeps which sound it plays.
 */
#include "video/add_sound_view_model.h"

#include "billing/payment.h"
#include "media/engine.h"
#include "shell/alerts.h"
#include "shell/sheets.h"
#include "store/lookups.h"
#include "store/workspace_state.h"

AddSoundViewModel::AddSoundViewModel(const Shell &shell, Payment &payment, Assistant &assistant, const GalleryModel &items,
    ClipEdits &edits, SoundOrders &orders, const QUuid &clipID)
    : ToolSheet(shell)
    , m_payment(payment)
    , m_assistant(assistant)
    , m_items(items)
    , m_edits(edits)
    , m_orders(orders)
    , m_clipID(clipID)
    , m_clipName(shell.store.tables().assets.record(clipID)->filename())
    , m_sounds(shell.store, items, MediaType::audio, clipID)
{
    connect(this, &AddSoundViewModel::busyChanged, this, &AddSoundViewModel::changed);
    connect(&m_making, &MakeSoundViewModel::changed, this, &AddSoundViewModel::changed);
    // The making page submits through the same press() as the sheet's button, so the same
    // conditions hold for both.
    connect(&m_making, &MakeSoundViewModel::submitted, this, &AddSoundViewModel::press);
    connect(this, &AddSoundViewModel::closed, &m_player, &Player::pause);
    connect(&m_sounds, &CompanionList::modelReset, this, &AddSoundViewModel::follow);
    measure();
}

AddSoundViewModel::~AddSoundViewModel()
{
    // Lets the probe of the clip end early if it is still running.
    m_stop.request_stop();
}

QString AddSoundViewModel::message() const
{
    return u"Lay a sound under “%1”. It starts with the picture and stops where the clip ends. The result is a new clip; this "
           "one is left as it is."_s.arg(m_clipName);
}

// A failed probe leaves m_hasOwn and the clip's data in m_making as they were. The steps after it
// run either way, so the sheet stays usable.
QCoro::Task<> AddSoundViewModel::measure()
{
    const Library &library = m_shell.store.requireLibrary();
    const QString file = library.workspace().absolute(library.tables().assets.record(m_clipID)->localFilePath);
    const QFuture<MediaFacts> probing = Engine::probe(file, m_stop.get_token());
    try {
        const MediaFacts facts = co_await m_whileAlive(probing);
        m_hasOwn = facts.hasSound;
        m_making.setClip(secondsOf(facts.length), facts.hasSound);
    } catch (const std::exception &) {
        // A clip that can't be read counts as one without sound. Whoever works on it is told why that fails.
    }
    // With no sounds to choose from, the sheet turns to the making page.
    if (count() == 0)
        setSource(sources().last().value);
    m_making.askForPrices();
}

// A sound that goes to the Trash leaves the list.
void AddSoundViewModel::follow()
{
    // With nothing playing there is no live record either, and stopping again does no harm.
    if (!isLive(m_shell.store.tables().assets.record(m_sounds.playing())))
        play({});
    Q_EMIT changed();
}

QList<ChipChoice> AddSoundViewModel::sources()
{
    return {{.value = u"library"_s, .label = u"From Your Library"_s}, {.value = u"make"_s, .label = u"Make with AI"_s}};
}

void AddSoundViewModel::setSource(const QString &source)
{
    m_makes = source == sources().last().value;
    // Once the making page has been shown this stays true, also after switching back to the
    // library.
    m_hasMakingPage = m_hasMakingPage || m_makes;
    if (m_makes)
        play({}); // its button is out of sight
    Q_EMIT changed();
}

void AddSoundViewModel::choose(const QUuid &soundID)
{
    m_sounds.choose(soundID);
    Q_EMIT changed();
}

void AddSoundViewModel::listen(const QUuid &soundID)
{
    // A second press on the playing sound stops it, but leaves the choice as it was.
    if (soundID == m_sounds.playing())
        return play({});
    play(soundID);
    choose(soundID);
}

void AddSoundViewModel::play(const QUuid &soundID)
{
    const Asset *sound = m_shell.store.tables().assets.record(soundID);
    // An id without a record, such as the empty one, clears the player's source, which is how
    // playing is stopped.
    m_player.setUrl(sound ? url(m_shell.store.requireLibrary(), *sound) : QUrl());
    if (sound)
        m_player.play();
    m_sounds.setPlaying(soundID);
}

bool AddSoundViewModel::isPossible() const
{
    return isOpen() && !busy() && (m_makes ? m_making.isReady() : m_sounds.hasChosen());
}

void AddSoundViewModel::press()
{
    if (!isPossible() || m_shell.alerts.asking())
        return;
    // The clip's own sound is kept only if it has one and the user wants it: without own sound,
    // the setting has no effect.
    if (!m_makes)
        return make(m_edits.addSound(m_sounds.chosen(), m_clipID, m_hasOwn && m_keepOwn));
    m_payment.spending().confirm(this, m_making.price(), {.answer = action(), .subject = u"This sound"_s},
        [this, seen = m_making.terms()] { order(seen); });
}

void AddSoundViewModel::order(const OrderTerms &seen)
{
    // Put together before the order runs, so the notice names what was ordered, whatever is
    // changed on the page meanwhile.
    const QString notice =
        u"Making %1 for “%2”. It will be laid under the clip when it arrives."_s.arg(m_making.made(), m_clipName);
    run(m_making.order(seen), [this, notice] {
        Q_EMIT m_shell.store.notice(notice);
        // The notice is given even if the sheet was closed while ordering, but then the user isn't
        // taken to the clip.
        if (!isOpen())
            return;
        m_shell.sheets.setClipTool(std::nullopt);
        m_shell.state.openAsset(m_clipID, m_items.ids()); // where the work on it shows
    });
}
