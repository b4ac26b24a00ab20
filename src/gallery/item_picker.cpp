#include "gallery/item_picker.h"

#include "base/date.h"
#include "base/task.h"
#include "base/text.h"
#include "providers/fal_catalog.h"
#include "shell/shell.h"
#include "store/lookups.h"
#include "store/place_lookups.h"
#include "store/sound_lookups.h"

#include <QElapsedTimer>

#include <algorithm>

ItemPicker::ItemPicker(const Shell &shell, const GalleryModel &items)
    : ItemList(items)
    , m_shell(shell)
{
    connect(&shell.store, &LibraryStore::changed, this, &ItemPicker::follow);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &ItemPicker::forget);
    connect(&shell.catalog, &FalCatalog::changed, this, &ItemPicker::readAll);
    connect(this, &ItemPicker::modelReset, this, &ItemPicker::changed);
}

QString ItemPicker::things() const
{
    return m_range.kind == MediaType::video ? u"Clips"_s : m_range.kind == MediaType::audio ? u"Sounds"_s : u"Images"_s;
}

void ItemPicker::setRange(const Range &range)
{
    if (m_range == range)
        return;
    m_range = range;
    refresh();
}

void ItemPicker::list()
{
    if (!std::exchange(m_isListing, true))
        readAll();
    ask();
}

void ItemPicker::listSomewhere()
{
    m_everywhere = false;
    list();
    if (rowCount() == 0)
        setWhere(wheres().last().value);
}

void ItemPicker::forget()
{
    m_isListing = false;
    m_read = nullptr;
    m_unread.clear();
    m_texts = {};
    m_placeTexts = {};
    refresh();
}

void ItemPicker::ask()
{
    refresh();
    focus(0);
    Q_EMIT changed();
}

void ItemPicker::setSearch(const QString &search)
{
    if (std::exchange(m_search, search) != search)
        ask();
}

QList<ChipChoice> ItemPicker::wheres() const
{
    return {{.value = u"project"_s, .label = u"This Project"_s}, {.value = u"all"_s, .label = u"All "_s + things()}};
}

QString ItemPicker::where() const
{
    return wheres()[m_everywhere].value;
}

void ItemPicker::setWhere(const QString &where)
{
    m_everywhere = where == wheres()[true].value;
    ask();
}

QString ItemPicker::emptyNote() const
{
    return rowCount() > 0 ? QString() : reason();
}

void ItemPicker::setPicked(const QList<QUuid> &ids)
{
    m_picked = ids;
    updateAll();
    Q_EMIT changed();
}

void ItemPicker::pick(const QUuid &id)
{
    QList<QUuid> ids = m_picked;
    if (ids.removeAll(id) == 0)
        ids.append(id);
    focusClicked(id);
    setPicked(ids);
}

void ItemPicker::toggle(const QUuid &id)
{
    const Asset *sound = id == m_playing ? nullptr : m_shell.store.tables().assets.record(id);
    stop();
    if (!sound)
        return;
    m_player.setUrl(url(m_shell.store.requireLibrary(), *sound));
    m_player.play();
    m_playing = id;
    updateAll();
}

void ItemPicker::stop()
{
    m_player.setUrl({});
    m_playing = QUuid();
    updateAll();
}

std::vector<int> ItemPicker::found() const
{
    if (!m_isListing)
        return {};
    const GalleryRows &rows = this->rows();
    const std::vector<bool> isOfKind =
        rows.names().where([this](const QString &type) { return Asset::typeOf(type) == m_range.kind; });

    // Until the texts are read, everything stays listed.
    const QByteArray needle = lowered(m_search.trimmed());
    std::vector<bool> suits(rows.size(), !isRead());
    m_texts.find(needle, suits);
    if (m_everywhere)
        m_placeTexts.find(needle, suits);
    for (const QUuid &id : m_range.excluded) {
        if (const int index = rows.find(id); index >= 0)
            suits[index] = false;
    }

    std::vector<int> items;
    std::ranges::copy_if(rows.newestFirst(), std::back_inserter(items), [&](int index) {
        const AssetRow &row = rows[index];
        return suits[index] && isOfKind[row.mediaType] && !row.trashed && (m_everywhere || row.projectID == m_range.projectID);
    });
    return items;
}

// "Mar 14". Formatting a date takes longer than all the rest, and many items are of the same few days.
static QString dayText(Date date)
{
    static QHash<QDate, QString> texts;
    QString &text = texts[date.toDateTime().toLocalTime().date()];
    if (text.isEmpty())
        text = dateText(date, u"MMMd"_s);
    return text;
}

// "Lyria 3 · 1:05 · Inbox · Mar 14"
QString ItemPicker::detail(const Asset &item, bool withPlace) const
{
    QStringList parts = details(item);
    if (withPlace)
        parts.append(placeName(m_shell.store.tables(), item.projectID));
    parts.append(dayText(item.createdAt));
    return parts.join(u" · "_s);
}

QVariant ItemPicker::data(const QModelIndex &index, int role) const
{
    const Asset *item = at(index);
    if (!item || role != Qt::UserRole)
        return {};
    const qsizetype choice = m_picked.indexOf(item->id);
    const int place = choice < 0 ? 0 : firstPlace() + int(choice);
    return QVariant::fromValue(PickerRow{.id = item->id,
        .name = listedName(m_shell.store.tables(), *item),
        .detail = detail(*item, m_everywhere),
        .mediaType = item->mediaType,
        .thumbnail = thumbnailURL(m_shell.store.requireLibrary(), *item),
        .playing = item->id == m_playing,
        .place = place,
        .tip = tip(place)});
}

void ItemPicker::follow(const Changes &changes)
{
    if (!m_isListing)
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
        readUnread();
}

void ItemPicker::readAll()
{
    if (!m_isListing)
        return;
    m_unread.clear();
    for (int index = 0; index < rows().size(); ++index) {
        if (!rows()[index].id.isNull())
            m_unread.push_back(rows()[index].id);
    }
    readUnread();
}

QCoro::Task<> ItemPicker::readUnread()
{
    if (std::exchange(m_isReading, true))
        co_return;
    do
        co_await m_whileAlive(pause(std::chrono::milliseconds(1)));
    while (!readSome());
    m_isReading = false;
    if (m_isListing) {
        m_read = &rows();
        refresh();
    }
}

bool ItemPicker::readSome()
{
    constexpr int mostMilliseconds = 4;
    QElapsedTimer time;
    time.start();
    for (; !m_unread.empty() && time.elapsed() < mostMilliseconds; m_unread.pop_back()) {
        const int index = rows().find(m_unread.back());
        if (index >= 0 && rows().asset(index)->type() == m_range.kind)
            read(index);
    }
    return m_unread.empty();
}

void ItemPicker::read(int index)
{
    const Asset &item = *rows().asset(index);
    const QStringList texts{listedName(m_shell.store.tables(), item), item.filename(), detail(item, false)};
    m_texts.set(index, lowered(texts.join(u'\n')));
    m_placeTexts.set(index, lowered(detail(item, true)));
}
