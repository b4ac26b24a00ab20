#include "reports/charge_reader.h"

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
    connect(&shell.store, &LibraryStore::workspaceChanged, this, count);
    connect(&shell.store, &LibraryStore::changed, this, [count](const Changes &changes) {
        if (changes.tables() & (LibraryTable::generations | LibraryTable::assets | LibraryTable::projects))
            count();
    });
    connect(&shell.catalog, &FalCatalog::changed, this, count);
    connect(&shell.store.extraCharges(), &SideFileOwner::changed, this, &ChargeReader::follow);
}

quint64 ChargeReader::revision() const
{
    return m_changes + m_shell.store.extraCharges().revision();
}

void ChargeReader::follow()
{
    if (std::exchange(m_told, revision()) != revision())
        Q_EMIT changed();
}

// What many texts are part of takes long to free, so a worker does that.
static std::shared_ptr<ChargeBook> newBook()
{
    return {new ChargeBook, [](ChargeBook *book) { QThreadPool::globalInstance()->start([book] { delete book; }); }};
}

QCoro::Task<ChargeReader::Reading> ChargeReader::read()
{
    const LibraryStore &store = m_shell.store;
    for (;;) {
        const quint64 revision = this->revision();
        const std::shared_ptr<ChargeBook> book = newBook();
        for (const Project *project : store.tables().projects.rows())
            book->projects.insert(project->id, project->name);
        const bool whole = co_await readGenerations(*book, revision);
        if (!whole)
            continue;
        for (const ExtraCharge &extra : store.extraCharges().entries) {
            if (isBilled(store.tables(), extra))
                addName(*book, book->charges.emplace_back(store.tables(), extra).model);
        }
        co_return {book, revision};
    }
}

void ChargeReader::addName(ChargeBook &book, const QString &model) const
{
    if (!book.models.contains(model))
        book.models.insert(model, m_shell.catalog.displayName(model));
}

// Returns false if something has changed meanwhile: then the rows that were read belong to no one moment.
QCoro::Task<bool> ChargeReader::readGenerations(ChargeBook &book, quint64 revision)
{
    constexpr qint64 longestStep = 5; // ms
    const Tables &tables = m_shell.store.tables();
    const Rows<Generation> rows = tables.generations.rows();
    book.charges.reserve(rows.size());
    QElapsedTimer step;
    step.start();
    for (qsizetype at = 0; at < rows.size(); ++at) {
        if (at % 128 == 0 && step.elapsed() >= longestStep) {
            co_await m_whileAlive(pause(0ms));
            if (this->revision() != revision)
                co_return false;
            step.start();
        }
        const Generation &generation = *rows[at];
        const Asset *asset = billedItem(tables, generation);
        if (!asset)
            continue;
        Charge &charge = book.charges.emplace_back(generation, *asset);
        if (const QString *parameters = generation.parametersJSON.unsaved())
            charge.basis = costRecord(*parameters).value_or(GenerationCost()).basis;
        addName(book, charge.model);
    }
    co_return true;
}
