#include "composer/reference_chips.h"

#include "store/lookups.h"

ReferenceChips::ReferenceChips(const LibraryStore &store, ComposerState &state)
    : m_store(store)
    , m_state(state)
{
    connect(&state, &ComposerState::requestChanged, this, &ReferenceChips::refresh);
    connect(&store, &LibraryStore::workspaceChanged, this, &ReferenceChips::refresh);
    connect(&store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::assets)
            refresh();
    });
}

QList<ReferenceChips::Chip> ReferenceChips::chips() const
{
    QList<Chip> chips;
    int position = 0;
    for (const ReferenceBinding &reference : m_state.request().orderedReferences()) {
        ++position;
        const Asset *asset = m_store.tables().assets.record(reference.assetID);
        if (!asset)
            continue;
        chips.append({.assetID = asset->id,
            .thumbnail = thumbnailURL(m_store.requireLibrary(), *asset),
            .title = u"%1 · @%2"_s.arg(QString::number(position), ReferenceBinding::handle(reference.label)),
            .detail = reference.role.value_or(u"Name / role…"_s)});
    }
    return chips;
}

// Chips that stay keep their places on the screen, so that a panel can point at one of them.
void ReferenceChips::refresh()
{
    const QList<Chip> wanted = chips();
    const auto find = [](const QList<Chip> &list, const QUuid &id, int from) {
        const auto found = std::find_if(list.begin() + from, list.end(), [&](const Chip &chip) { return chip.assetID == id; });
        return found == list.end() ? -1 : int(found - list.begin());
    };
    for (int row = rowCount() - 1; row >= 0; --row) {
        if (find(wanted, m_chips[row].assetID, 0) >= 0)
            continue;
        beginRemoveRows({}, row, row);
        m_chips.removeAt(row);
        endRemoveRows();
    }
    for (int row = 0; row < wanted.size(); ++row) {
        const int from = row < rowCount() ? find(m_chips, wanted[row].assetID, row) : -1;
        if (from < 0) {
            beginInsertRows({}, row, row);
            m_chips.insert(row, wanted[row]);
            endInsertRows();
        } else if (from > row) {
            beginMoveRows({}, from, from, {}, row);
            m_chips.move(from, row);
            endMoveRows();
        }
        if (std::exchange(m_chips[row], wanted[row]) != wanted[row])
            Q_EMIT dataChanged(index(row), index(row));
    }
    if (rowCount() > wanted.size()) { // one image that was attached twice
        beginRemoveRows({}, int(wanted.size()), rowCount() - 1);
        m_chips.resize(wanted.size());
        endRemoveRows();
    }
}

void ReferenceChips::move(const QUuid &assetID, int places)
{
    m_state.edit([&](GenerationRequest &request) {
        const qsizetype from = request.referenceIDs.indexOf(assetID);
        const qsizetype to = from + places;
        if (from >= 0 && to >= 0 && to < request.referenceIDs.size())
            request.referenceIDs.swapItemsAt(from, to);
    });
}

void ReferenceChips::remove(const QUuid &assetID)
{
    m_state.edit([&](GenerationRequest &request) { request.referenceIDs.removeAll(assetID); });
}

QList<Choice> ReferenceChips::menu(const QUuid &assetID)
{
    const QList<QUuid> &ids = m_state.request().referenceIDs;
    return {{.title = u"Move Earlier"_s, .action = [=, this] { move(assetID, -1); }, .enabled = ids.indexOf(assetID) > 0},
        {.title = u"Move Later"_s, .action = [=, this] { move(assetID, 1); }, .enabled = ids.indexOf(assetID) < ids.size() - 1},
        {.title = u"Remove Reference"_s, .action = [=, this] { remove(assetID); }}};
}

QVariant ReferenceChips::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Chip &chip = m_chips[index.row()];
    switch (role) {
    case AssetID:
        return chip.assetID;
    case Thumbnail:
        return chip.thumbnail;
    case Title:
        return chip.title;
    case Detail:
        return chip.detail;
    }
    return {};
}

QHash<int, QByteArray> ReferenceChips::roleNames() const
{
    return {{AssetID, "assetID"}, {Thumbnail, "thumbnail"}, {Title, "title"}, {Detail, "detail"}};
}
