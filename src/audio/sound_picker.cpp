/*
 * Lists the sounds that can be added to a join, and narrows them to one kind if asked. ItemPicker
 * finds the rows; read() notes the kind of each by its index, and found() filters by these notes.
 * setJoined() sets the project that counts as near and the sounds that are left out.
 */
#include "audio/sound_picker.h"

#include "audio/sound_details.h"
#include "base/text.h"
#include "shell/shell.h"

#include <algorithm>

SoundPicker::SoundPicker(const Shell &shell, const GalleryModel &items, const Measured &measured)
    : ItemPicker(shell, items)
    , m_measured(measured)
{
}

void SoundPicker::setJoined(const QList<QUuid> &ids)
{
    // An empty list gives a null id here. Without a record the range names no project.
    const Asset *first = m_shell.store.tables().assets.record(ids.value(0));
    setRange({MediaType::audio, first ? first->projectID : std::nullopt, ids});
}

QList<ChipChoice> SoundPicker::kinds()
{
    QList<ChipChoice> choices{{.value = {}, .label = u"Any"_s}};
    for (const auto &[kind, symbol] : {std::pair(AudioKind::voice, "person.wave.2"), std::pair(AudioKind::music, "music.note"),
             std::pair(AudioKind::effect, "sparkles")})
        choices.append({.value = rawText(kind), .label = title(kind), .symbol = QString::fromLatin1(symbol)});
    return choices;
}

void SoundPicker::setKind(const QString &kind)
{
    m_kind = fromRawText<AudioKind>(kind);
    ask();
}

QString SoundPicker::reason() const
{
    // Search and kind are blamed first, since either can empty the list even where there are other
    // sounds.
    if (!search().isEmpty() || m_kind)
        return u"No sounds match."_s;
    return isEverywhere() ? u"There are no other sounds in this workspace."_s
                          : u"There are no other sounds in this project. Choose All Sounds to look everywhere."_s;
}

std::vector<int> SoundPicker::found() const
{
    std::vector<int> sounds = ItemPicker::found();
    // Kinds are noted row by row in read(), so the filter waits until isRead(). After that, a row
    // without a known kind matches no chosen one.
    if (m_kind && isRead())
        std::erase_if(sounds, [this](int index) { return std::size_t(index) >= m_kinds.size() || m_kinds[index] != m_kind; });
    // Sounds of the join's own project come first; within both groups the order from ItemPicker
    // stays.
    if (isEverywhere())
        std::ranges::stable_partition(sounds, [this](int index) { return rows()[index].projectID == range().projectID; });
    return sounds;
}

QStringList SoundPicker::details(const Asset &sound) const
{
    // A recorded length wins; the measured one is asked for only where none is recorded.
    return soundDetails(m_shell.store.tables(), m_shell.catalog, sound, sound.duration ? sound.duration : m_measured(sound.id));
}

// "2nd"
static QString ordinal(qsizetype number)
{
    static constexpr auto endings = std::to_array<const char *>({"th", "st", "nd", "rd"});
    // 11, 12 and 13 take "th" although they end in 1, 2 and 3: 21 gives "21st", but 112 gives
    // "112th".
    const bool isTeen = number % 100 >= 10 && number % 100 < 20;
    const std::size_t last = number % 10;
    return grouped(number) + QLatin1String(endings[isTeen || last > 3 ? 0 : last]);
}

QString SoundPicker::tip(int place) const
{
    return place > 0 ? u"Plays %1 in the join"_s.arg(ordinal(place)) : u"Choose"_s;
}

void SoundPicker::read(int index)
{
    ItemPicker::read(index);
    // Only ever grows, so kinds noted earlier stay when rows are added, and this index has its
    // slot.
    m_kinds.resize(std::max<std::size_t>(m_kinds.size(), rows().size()));
    m_kinds[index] = kindOf(m_shell.store.tables(), *rows().asset(index));
}
