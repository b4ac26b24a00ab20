#include "audio/sound_picker.h"

#include "audio/sound_details.h"
#include "base/task.h"
#include "base/text.h"
#include "providers/fal_catalog.h"
#include "shell/shell.h"
#include "store/lookups.h"

#include <QElapsedTimer>

#include <algorithm>

SoundPicker::SoundPicker(const Shell &shell, const GalleryModel &items, const Measured &measured)
    : ItemList(items)
    , m_shell(shell)
    , m_measured(measured)
{
    connect(&shell.store, &LibraryStore::changed, this, &SoundPicker::follow);
    connect(&shell.catalog, &FalCatalog::changed, this, &SoundPicker::readAll);
    connect(this, &SoundPicker::modelReset, this, &SoundPicker::changed);
}

void SoundPicker::setJoined(const QList<QUuid> &ids)
{
    if (std::exchange(m_joined, ids) != ids)
        refresh();
}

void SoundPicker::open()
{
    if (!std::exchange(m_isOpened, true))
        readAll();
    ask();
}

void SoundPicker::openForOne()
{
    open();
    if (rowCount() == 0)
        setWhere(u"all"_s);
}

void SoundPicker::ask()
{
    refresh();
    focus(0);
    Q_EMIT changed();
}

void SoundPicker::setSearch(const QString &search)
{
    if (std::exchange(m_search, search) != search)
        ask();
}

QList<ChipChoice> SoundPicker::wheres()
{
    return {{.value = u"project"_s, .label = u"This Project"_s}, {.value = u"all"_s, .label = u"All Sounds"_s}};
}

QString SoundPicker::where() const
{
    return wheres()[m_everywhere].value;
}

void SoundPicker::setWhere(const QString &where)
{
    m_everywhere = where == wheres()[true].value;
    ask();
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

QString SoundPicker::emptyNote() const
{
    if (rowCount() > 0)
        return {};
    if (!m_search.isEmpty() || m_kind)
        return u"No sounds match."_s;
    return m_everywhere ? u"There are no other sounds in this workspace."_s
                        : u"There are no other sounds in this project. Choose All Sounds to look everywhere."_s;
}

void SoundPicker::setPicked(const QList<QUuid> &ids)
{
    m_picked = ids;
    updateAll();
    Q_EMIT changed();
}

void SoundPicker::pick(const QUuid &id)
{
    QList<QUuid> ids = m_picked;
    if (ids.removeAll(id) == 0)
        ids.append(id);
    setPicked(ids);
}

void SoundPicker::setPlaying(const QUuid &id)
{
    m_playing = id;
    updateAll();
}

std::vector<int> SoundPicker::found() const
{
    if (!m_isOpened)
        return {};
    const GalleryRows &rows = this->rows();
    const std::vector<bool> isSound = rows.names().where([](const QString &type) { return type == rawText(MediaType::audio); });
    const Asset *first = m_shell.store.tables().assets.record(m_joined.value(0));
    const std::optional<QUuid> home = first ? first->projectID : std::nullopt;

    // Until the texts are read, all sounds stay listed.
    std::vector<bool> suits(rows.size(), true);
    if (const QByteArray needle = lowered(m_search.trimmed()); m_isPrepared && !needle.isEmpty())
        suits = m_texts.find(needle, rows.size(), m_everywhere ? GalleryTexts::In::Texts : GalleryTexts::In::Names);
    const bool anyKind = !m_isPrepared || !m_kind;
    for (int index = 0; index < rows.size(); ++index) {
        const AssetRow &row = rows[index];
        suits[index] = suits[index] && isSound[row.mediaType] && !row.trashed && (m_everywhere || row.projectID == home)
            && (anyKind || (std::size_t(index) < m_kinds.size() && m_kinds[index] == m_kind));
    }
    for (const QUuid &id : m_joined) {
        if (const int index = rows.find(id); index >= 0)
            suits[index] = false;
    }

    std::vector<int> sounds;
    std::ranges::copy_if(rows.newestFirst(), std::back_inserter(sounds), [&](int index) { return suits[index]; });
    if (m_everywhere)
        std::ranges::stable_partition(sounds, [&](int index) { return rows[index].projectID == home; });
    return sounds;
}

std::optional<double> SoundPicker::length(const Asset &sound) const
{
    return sound.duration ? sound.duration : m_measured(sound.id);
}

// "2nd"
static QString ordinal(qsizetype number)
{
    static constexpr auto endings = std::to_array<const char *>({"th", "st", "nd", "rd"});
    const bool isTeen = number % 100 >= 10 && number % 100 < 20;
    const std::size_t last = number % 10;
    return grouped(number) + QLatin1String(endings[isTeen || last > 3 ? 0 : last]);
}

QVariant SoundPicker::data(const QModelIndex &index, int role) const
{
    const Asset *sound = at(index);
    if (!sound || role != Qt::UserRole)
        return {};
    const Tables &tables = m_shell.store.tables();
    const QString detail = soundDetail(tables, m_shell.catalog, *sound, length(*sound));
    const qsizetype choice = m_picked.indexOf(sound->id);
    const qsizetype place = choice < 0 ? 0 : m_joined.size() + choice + 1;
    return QVariant::fromValue(SoundChoice{.id = sound->id,
        .name = soundName(tables, *sound),
        .detail = m_everywhere ? withPlace(tables, *sound, detail) : detail,
        .thumbnail = thumbnailURL(m_shell.store.requireLibrary(), *sound),
        .playing = sound->id == m_playing,
        .place = int(place),
        .tip = place > 0 ? u"Plays %1 in the join"_s.arg(ordinal(place)) : u"Choose"_s});
}

void SoundPicker::follow(const Changes &changes)
{
    if (!m_isOpened)
        return;
    if (changes.tables() & LibraryTable::projects)
        return readAll();
    for (const RowChange &change : changes.rows) {
        if (const auto *asset = change.as<Asset>())
            m_unread.push_back(asset->id);
        else if (const auto *generation = change.as<Generation>())
            m_unread.push_back(generation->assetID);
        else if (const auto *link = change.as<AssetRelationship>())
            m_unread.push_back(link->childAssetID);
    }
    if (!m_unread.empty())
        read();
}

void SoundPicker::readAll()
{
    if (!m_isOpened)
        return;
    m_unread.clear();
    const std::vector<bool> isSound = rows().names().where([](const QString &type) { return type == rawText(MediaType::audio); });
    for (int index = 0; index < rows().size(); ++index) {
        if (isSound[rows()[index].mediaType])
            m_unread.push_back(rows()[index].id);
    }
    read();
}

QCoro::Task<> SoundPicker::read()
{
    if (std::exchange(m_isReading, true))
        co_return;
    do
        co_await m_whileAlive(pause(std::chrono::milliseconds(1)));
    while (!readSome());
    m_isReading = false;
    m_isPrepared = true;
    refresh();
}

bool SoundPicker::readSome()
{
    constexpr int mostMilliseconds = 4;
    QElapsedTimer time;
    time.start();
    for (; !m_unread.empty() && time.elapsed() < mostMilliseconds; m_unread.pop_back()) {
        if (const int index = rows().find(m_unread.back()); index >= 0)
            readTexts(index);
    }
    return m_unread.empty();
}

void SoundPicker::readTexts(int index)
{
    const Asset &sound = *rows()[index].asset;
    if (sound.type() != MediaType::audio)
        return;
    const Tables &tables = m_shell.store.tables();
    const QString detail = soundDetail(tables, m_shell.catalog, sound, length(sound));
    const QByteArray texts = lowered(QStringList{soundName(tables, sound), sound.filename(), detail}.join(u'\n'));
    m_texts.set(index, texts + '\n' + lowered(withPlace(tables, sound, detail)), texts.size());
    m_kinds.resize(std::max<std::size_t>(m_kinds.size(), rows().size()));
    m_kinds[index] = kindOf(tables, sound);
}
