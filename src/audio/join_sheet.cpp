#include "audio/join_sheet.h"

#include "base/text.h"
#include "media/engine.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/lookups.h"

JoinSheet::JoinSheet(const Shell &shell, const BillingState &billing, MediaType type, int fewest)
    : ToolSheet(shell)
    , m_billing(billing)
    , m_type(type)
    , m_fewest(fewest)
{
    connect(this, &JoinSheet::busyChanged, this, &JoinSheet::changed);
    connect(&shell.store, &LibraryStore::changed, this, &JoinSheet::follow);
}

JoinSheet::~JoinSheet()
{
    m_stop.request_stop();
}

void JoinSheet::append(const QList<QUuid> &ids)
{
    const Library &library = m_shell.store.requireLibrary();
    for (const QUuid &id : ids) {
        const Asset *asset = library.tables().assets.record(id);
        if (!isLive(asset, m_type) || m_ids.contains(id))
            continue;
        m_ids.append(id);
        if (asset->duration)
            m_lengths.insert(id, *asset->duration);
        else
            measure(id, Engine::probe(library.workspace().absolute(asset->localFilePath), m_stop.get_token()));
    }
    update();
}

QCoro::Task<> JoinSheet::measure(QUuid id, QFuture<MediaFacts> probing)
{
    try {
        const MediaFacts facts = co_await m_whileAlive(probing);
        m_lengths.insert(id, secondsOf(facts.length));
        update();
    } catch (const std::exception &) {
        // A file that can't be read has no length, and the join tells why.
    }
}

std::optional<double> JoinSheet::length(const QUuid &id) const
{
    const auto known = m_lengths.constFind(id);
    return known == m_lengths.cend() ? std::nullopt : std::optional(*known);
}

QList<double> JoinSheet::lengths() const
{
    QList<double> all;
    for (const QUuid &id : m_ids)
        all.append(m_lengths.value(id));
    return all;
}

QString JoinSheet::summary() const
{
    const QString thing = m_type == MediaType::audio ? u"sound"_s : u"clip"_s;
    return u"%1 · about %2 seconds"_s.arg(counted(count(), thing)).arg(total(), 0, 'f', 1);
}

void JoinSheet::exchange(int first)
{
    if (first < 0 || first + 1 >= m_ids.size())
        return;
    m_ids.swapItemsAt(first, first + 1);
    update();
}

void JoinSheet::leaveOut(const QUuid &id)
{
    if (m_ids.size() > m_fewest && m_ids.removeOne(id))
        update();
}

void JoinSheet::follow(const Changes &changes)
{
    if (!isOpen() || !(changes.tables() & (LibraryTable::assets | LibraryTable::generations | LibraryTable::relationships)))
        return;
    const Tables &tables = m_shell.store.tables();
    m_ids.removeIf([&](const QUuid &id) { return !isLive(tables.assets.record(id), m_type); });
    update();
    if (m_ids.isEmpty())
        ToolSheet::cancel();
}

void JoinSheet::update()
{
    if (!isOpen()) // its items may be gone
        return;
    const Library &library = m_shell.store.requireLibrary();
    QList<JoinRow> rows;
    for (const QUuid &id : std::as_const(m_ids)) {
        const Asset &asset = *library.tables().assets.record(id);
        JoinRow row{.id = id,
            .place = int(rows.size()) + 1,
            .last = rows.size() + 1 == m_ids.size(),
            .mediaType = asset.mediaType,
            .thumbnail = thumbnailURL(library, asset)};
        if (const std::optional<double> seconds = length(id))
            row.length = u"%1 s"_s.arg(*seconds, 0, 'f', 1);
        describe(row, asset);
        rows.append(row);
    }
    m_rows.set(rows);
    Q_EMIT changed();
}
