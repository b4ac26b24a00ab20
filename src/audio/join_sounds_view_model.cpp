#include "audio/join_sounds_view_model.h"

#include "audio/sound_details.h"
#include "base/text.h"
#include "billing/free_text.h"
#include "store/clip_lookups.h"
#include "store/sound_lookups.h"

#include <QRegularExpression>

#include <algorithm>

JoinSoundsViewModel::JoinSoundsViewModel(
    const Shell &shell, const BillingState &billing, const GalleryModel &items, SoundEdits &edits, const QList<QUuid> &ids)
    : JoinSheet(shell, billing, MediaType::audio, 1)
    , m_items(items)
    , m_edits(edits)
{
    connect(this, &JoinSoundsViewModel::changed, this, &JoinSoundsViewModel::follow);
    connect(&m_picker, &SoundPicker::changed, this, &JoinSoundsViewModel::changed);
    connect(this, &JoinSoundsViewModel::closed, this, [this] { stop(); });
    append(ids);
    suggestGap();
    if (count() == 1) {
        m_picker.openForOne();
        setPicking(true);
    }
}

void JoinSoundsViewModel::follow()
{
    m_picker.setJoined(ids());
    if (!m_picker.playing().isNull() && !isLive(m_shell.store.tables().assets.record(m_picker.playing()), MediaType::audio))
        stop();
}

QString JoinSoundsViewModel::title() const
{
    if (!m_isPicking)
        return u"Join Sounds"_s;
    return count() == 1 ? u"Join with Other Sounds"_s : u"Add Sounds"_s;
}

// A long name without its end, for a sentence that quotes it.
static QString shortened(const QString &name)
{
    constexpr int most = 40;
    static const QRegularExpression edges(u"^\\p{P}+|\\p{P}+$"_s);
    if (characterCount(name) <= most)
        return name;
    const QString start = firstCharacters(name, most);
    const qsizetype end = start.lastIndexOf(u' ');
    return start.left(end < 0 ? start.size() : end).remove(edges) + u'…';
}

QString JoinSoundsViewModel::message() const
{
    if (!m_isPicking) {
        return freeText(m_billing,
            u"The sounds play one after another as one new sound, for a voiceover made in parts or one piece of "
            "music running into another. They are joined on this computer: nothing is sent and no credits are "
            "used. The sounds themselves are left as they are."_s);
    }
    const Tables &tables = m_shell.store.tables();
    const Asset *first = tables.assets.record(ids().value(0));
    return u"Choose the sounds to play after “%1”%2. They are added in the order you choose them, and can be "
           "reordered next."_s.arg(first ? shortened(listedName(tables, *first).simplified()) : QString(),
               count() > 1 ? u" and the others"_s : QString());
}

QString JoinSoundsViewModel::status() const
{
    if (!m_isPicking)
        return summary();
    const qsizetype picked = m_picker.picked().size();
    return picked == 0 ? u"Click sounds to choose them."_s : u"%1 chosen"_s.arg(picked);
}

QString JoinSoundsViewModel::cancelText() const
{
    return m_isPicking && (count() > 1 || !m_picker.picked().isEmpty()) ? u"Back"_s : u"Cancel"_s;
}

QString JoinSoundsViewModel::addText() const
{
    const qsizetype picked = m_picker.picked().size();
    return picked == 0 ? u"Add Sounds"_s : u"Add "_s + counted(picked, u"Sound"_s);
}

static QString label(SoundJoinGap gap)
{
    static constexpr auto labels = std::to_array<const char *>(
        {"Nothing, back to back", "A short pause (0.3 s)", "A pause (1 s)", "A crossfade (0.5 s)", "A long crossfade (2 s)"});
    return QString::fromLatin1(labels[std::size_t(gap)]);
}

QString JoinSoundsViewModel::gap() const
{
    return label(m_gap);
}

QList<Choice> JoinSoundsViewModel::gaps()
{
    QList<Choice> choices;
    for (std::size_t i = 0; i < rawValues<SoundJoinGap>.size(); ++i) {
        const auto gap = SoundJoinGap(i);
        const auto choose = [this, gap] {
            m_gap = gap;
            m_isGapChosen = true;
            Q_EMIT changed();
        };
        choices.append({.title = label(gap), .action = choose, .selected = gap == m_gap});
    }
    return choices;
}

// Parts of a voiceover need a breath between them.
void JoinSoundsViewModel::suggestGap()
{
    if (!isOpen()) // its items may be gone
        return;
    const Tables &tables = m_shell.store.tables();
    const bool isSpoken = count() > 0 && std::ranges::all_of(ids(), [&](const QUuid &id) {
        return kindOfModel(tables, *tables.assets.record(id)) == AudioKind::voice;
    });
    if (!m_isGapChosen)
        m_gap = isSpoken ? SoundJoinGap::shortPause : SoundJoinGap::none;
    Q_EMIT changed();
}

void JoinSoundsViewModel::toggle(const QUuid &id)
{
    m_picker.toggle(id);
    update();
}

void JoinSoundsViewModel::stop()
{
    m_picker.stop();
    update();
}

void JoinSoundsViewModel::setPicking(bool picking)
{
    m_isPicking = picking;
    Q_EMIT changed();
}

void JoinSoundsViewModel::choose()
{
    stop();
    dismissError();
    m_picker.open();
    setPicking(true);
}

void JoinSoundsViewModel::add()
{
    stop();
    append(m_picker.picked());
    m_picker.setPicked({});
    m_picker.setSearch({});
    suggestGap();
    setPicking(false);
}

void JoinSoundsViewModel::cancel()
{
    if (m_isPicking) {
        stop();
        m_picker.setPicked({});
    }
    if (!m_isPicking || count() < 2)
        return JoinSheet::cancel();
    setPicking(false);
}

void JoinSoundsViewModel::leaveOut(const QUuid &id)
{
    stop();
    JoinSheet::leaveOut(id);
}

void JoinSoundsViewModel::join()
{
    stop();
    if (isPossible())
        make(m_edits.joinSounds(ids(), m_gap, m_smooth));
}

double JoinSoundsViewModel::total() const
{
    return joinedLength(lengths(), m_gap);
}

void JoinSoundsViewModel::describe(JoinRow &row, const Asset &sound) const
{
    row.name = listedName(m_shell.store.tables(), sound).simplified();
    row.playing = sound.id == m_picker.playing();
}
