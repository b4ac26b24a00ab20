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
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this, count] {
        ++m_removals;
        count();
    });
    connect(&shell.store, &LibraryStore::changed, this, [this, count](const Changes &changes) {
        if (!changes.removed<Generation>().isEmpty())
            ++m_removals;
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

// What changes meanwhile is in the next reading. To begin anew each time would never end during an import.
QCoro::Task<ChargeReader::Reading> ChargeReader::read()
{
    for (;;) {
        const quint64 revision = this->revision();
        const std::shared_ptr<ChargeBook> book = newBook();
        for (const Project *project : m_shell.store.tables().projects.rows())
            book->projects.insert(project->id, project->name);
        const bool whole = co_await readCharges(*book);
        if (whole)
            co_return {book, revision};
    }
}

// Returns false if rows have gone meanwhile.
QCoro::Task<bool> ChargeReader::readCharges(ChargeBook &book)
{
    constexpr qint64 longestStep = 5; // ms
    const quint64 removals = m_removals;
    const Tables &tables = m_shell.store.tables();
    const Rows<Generation> rows = tables.generations.rows();
    const QList<ExtraCharge> extras = m_shell.store.extraCharges().entries;
    book.charges.reserve(rows.size() + extras.size());
    QElapsedTimer step;
    step.start();
    for (qsizetype at = 0; at < rows.size() + extras.size(); ++at) {
        if (at % 128 == 0 && step.elapsed() >= longestStep) {
            co_await m_whileAlive(pause(0ms));
            if (m_removals != removals)
                co_return false;
            step.start();
        }
        if (at < rows.size())
            add(book, tables, *rows[at]);
        else if (const ExtraCharge &extra = extras[at - rows.size()]; isBilled(tables, extra))
            add(book, Charge(tables, extra));
    }
    co_return true;
}

void ChargeReader::add(ChargeBook &book, const Tables &tables, const Generation &generation) const
{
    const Asset *asset = billedItem(tables, generation);
    if (!asset)
        return;
    Charge charge(generation, *asset);
    if (const QString *parameters = generation.parametersJSON.unsaved())
        charge.basis = costRecord(*parameters).value_or(GenerationCost()).basis;
    add(book, std::move(charge));
}

void ChargeReader::add(ChargeBook &book, Charge charge) const
{
    if (!book.models.contains(charge.model))
        book.models.insert(charge.model, m_shell.catalog.displayName(charge.model));
    book.charges.push_back(std::move(charge));
}
