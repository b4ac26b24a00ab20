/*
 * Builds a `ChargeBook` from the generations, their items and the extra charges, and tells when a
 * new reading would differ. Signals of the store and the catalog raise counters, from which
 * `revision` is made, and `follow` emits `changed` when that has moved. `read` has a worker go
 * through snapshots of the large tables, then adds the extra charges in short steps on its own
 * thread. A change of workspace during either part makes it start again; other changes only leave
 * the result with an older revision.
 */
#include "reports/charge_reader.h"

#include "base/task.h"
#include "model/generation_details.h"
#include "providers/fal_catalog.h"

#include <QElapsedTimer>

using namespace std::chrono_literals;

ChargeReader::ChargeReader(const Shell &shell)
    : m_shell(shell)
{
    const auto count = [this] {
        ++m_changes;
        follow();
    };
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this, count] {
        ++m_workspaces;
        count();
    });
    connect(&shell.store, &LibraryStore::changed, this, [count](const Changes &changes) {
        if (changes.tables() & (LibraryTable::generations | LibraryTable::assets | LibraryTable::projects))
            count();
    });
    connect(&shell.catalog, &FalCatalog::changed, this, count);
    // Not counted in `m_changes`, because the extra charges have a revision of their own that
    // `revision` adds.
    connect(&shell.store.extraCharges(), &SideFileOwner::changed, this, &ChargeReader::follow);
}

quint64 ChargeReader::revision() const
{
    return m_changes + m_shell.store.extraCharges().revision();
}

void ChargeReader::follow()
{
    // `m_told` is the revision last announced, so a signal that didn't move it stays silent.
    if (std::exchange(m_told, revision()) != revision())
        Q_EMIT changed();
}

// What many texts are part of takes long to free, so a worker does that.
static std::shared_ptr<ChargeBook> newBook()
{
    return {new ChargeBook, [](ChargeBook *book) { QThreadPool::globalInstance()->start([book] { delete book; }); }};
}

// What the outputs of models have cost, in the order in which they were made.
static void addOutputs(ChargeBook &book, const TableSnapshot<Generation> &generations, const TableSnapshot<Asset> &assets)
{
    // Several generations may share an item, hence the multi-hash. It holds indexes because
    // `charges` moves its elements as it grows.
    QMultiHash<QUuid, std::size_t> places; // by item
    generations.each([&](const Generation &generation) {
        if (!costsHere(generation))
            return;
        places.insert(generation.assetID, book.charges.size());
        Charge &charge = book.charges.emplace_back(generation);
        // Only parameters that `unsaved` returns are read here. For the others the basis stays as
        // it was, and `costCSV` can fill an empty one from its `bases`.
        if (const QString *parameters = generation.parametersJSON.unsaved())
            charge.basis = costRecord(*parameters).value_or(GenerationCost()).basis;
    });
    assets.each([&](const Asset &asset) {
        // Entries with equal keys lie next to each other in the hash, so this stops at the first
        // other key.
        for (auto place = places.constFind(asset.id); place != places.cend() && place.key() == asset.id; ++place)
            book.charges[*place].setItem(asset);
    });
    // Has to wait for the items above: what still has no `assetID` is dropped, and erasing shifts
    // the indexes in `places`.
    std::erase_if(book.charges, [](const Charge &charge) { return !charge.assetID; });
}

// What changes meanwhile is in the next reading. To begin anew each time would never end during an import.
QCoro::Task<ChargeReader::Reading> ChargeReader::read()
{
    for (;;) {
        // Taken before the snapshots. If something changes during the reading, the result carries
        // the older number and can be recognised as outdated.
        const quint64 revision = this->revision();
        const std::shared_ptr<ChargeBook> book = newBook();
        const Tables &tables = m_shell.store.tables();
        for (const Project *project : tables.projects.rows())
            book->projects.insert(project->id, project->name);
        const QFuture<void> reading =
            onWorker([book, generations = tables.generations.snapshot(), assets = tables.assets.snapshot(),
                         extras = m_shell.store.extraCharges().count()] {
                addOutputs(*book, generations, assets);
                book->charges.reserve(book->charges.size() + extras); // moves them all, for which the window has no time
            });
        const quint64 workspaces = m_workspaces;
        co_await m_whileAlive(reading);
        if (m_workspaces != workspaces)
            continue;
        const bool whole = co_await addExtras(*book);
        if (!whole)
            continue;
        // Last, so that models of extra charges are named as well. Each model is looked up once,
        // however many charges it has.
        for (const Charge &charge : book->charges) {
            if (!book->models.contains(charge.model))
                book->models.insert(charge.model, m_shell.catalog.displayName(charge.model));
        }
        co_return {book, revision};
    }
}

// Returns false if another workspace has come.
QCoro::Task<bool> ChargeReader::addExtras(ChargeBook &book)
{
    constexpr qint64 longestStep = 5; // ms
    const quint64 workspaces = m_workspaces;
    const Tables &tables = m_shell.store.tables();
    // A copy, since the entries may change during a pause. Qt shares the data until then, so it
    // costs little.
    const QList<ExtraCharge> extras = m_shell.store.extraCharges().entries;
    QElapsedTimer step;
    step.start();
    for (qsizetype at = 0; at < extras.size(); ++at) {
        // The clock is read only at every 128th entry. After 5 ms the pause lets the event loop
        // run, and a new step begins.
        if (at % 128 == 0 && step.elapsed() >= longestStep) {
            co_await m_whileAlive(pause(0ms));
            if (m_workspaces != workspaces)
                co_return false;
            step.start();
        }
        if (isBilled(tables, extras[at]))
            book.charges.emplace_back(tables, extras[at]);
    }
    co_return true;
}
