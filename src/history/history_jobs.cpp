/*
 * Keeps a searchable digest of the library's jobs and answers which of them fit a query. The
 * constructor notes the IDs in table order, prepare reads the jobs bit by bit, and follow carries
 * later changes over to the same list. Reading gives a job a number, under which its prompt is
 * stored, while models and outcomes are numbered by their texts. A query is split into words that
 * are tested against those texts beforehand, so that most of the work per job is looking up flags.
 */
#include "history/history_jobs.h"

#include "jobs/job_record.h"
#include "providers/fal_catalog.h"

#include <QElapsedTimer>
#include <QRegularExpression>

#include <algorithm>

HistoryJobs::HistoryJobs(std::shared_ptr<Library> library)
    : m_library(std::move(library))
{
    const RecordTable<GenerationJob> &jobs = m_library->tables().jobs;
    m_jobs.reserve(jobs.size());
    jobs.each<&GenerationJob::id>([this](const QUuid &id) { m_jobs.push_back({.id = id}); });
}

// The first generation tells the facts if its provider can be read; otherwise they come from the
// job's own request. That result is kept in m_read even if it is empty, so an unreadable request
// isn't tried again each time.
JobFacts HistoryJobs::facts(const GenerationJob &job)
{
    if (const auto made = m_library->tables().jobGenerations.copyOfFirst(job.id)) {
        if (const auto provider = fromRawText<ProviderID>(made->provider))
            return {provider, made->model, made->prompt};
    }
    const auto known = m_read.constFind(job.id);
    if (known != m_read.cend())
        return *known;
    const std::optional<GenerationRequest> request = requestOf(*m_library, job);
    return *m_read.insert(job.id, request ? JobFacts{request->provider, request->model, request->prompt} : JobFacts());
}

void HistoryJobs::readRequest(Job &job)
{
    const auto row = m_library->tables().jobs.copy(job.id);
    if (!row)
        return;
    // A job keeps its number when it is read again, so the new prompt replaces the old one.
    if (job.number < 0)
        job.number = m_numbers++;
    const JobFacts facts = this->facts(*row);
    m_prompts.set(job.number, lowered(facts.prompt));
    job.model = facts.model.isEmpty() ? 0 : m_models.number(facts.model);
    job.paidWithCredits = facts.provider == ProviderID::credits;
    readOutcome(job, *row);
}

static QString outcomeTexts(const GenerationJob &row)
{
    return row.status + u' ' + row.errorMessage.value_or(QString()) + u' ' + row.detail;
}

void HistoryJobs::readOutcome(Job &job, const GenerationJob &row)
{
    // An active job's texts can still change, so -1 sends hasOutcome to the row itself. A job
    // without a number is left until readRequest reads its outcome too.
    if (job.number >= 0)
        job.outcome = row.isActive() ? -1 : m_outcomes.number(outcomeTexts(row));
}

bool HistoryJobs::prepare()
{
    constexpr int mostMilliseconds = 4;
    QElapsedTimer time;
    time.start();
    // Each call works for about 4 milliseconds and goes on at m_next; jobs that follow has read
    // already are passed over.
    for (; m_next < m_jobs.size() && time.elapsed() < mostMilliseconds; ++m_next) {
        if (m_jobs[m_next].number < 0)
            readRequest(m_jobs[m_next]);
    }
    if (m_next < m_jobs.size())
        return false;
    m_prompts.squeeze();
    return true;
}

void HistoryJobs::follow(const Changes &changes)
{
    const auto find = [this](const QUuid &id) { return std::ranges::find(m_jobs, id, &Job::id); };
    for (const GenerationJob *gone : changes.removed<GenerationJob>()) {
        const auto job = find(gone->id);
        if (job == m_jobs.end())
            continue;
        if (job->number >= 0)
            m_prompts.set(job->number, {});
        // m_next stays at the same job: from 5 it goes to 4 if the job at 2 is removed, and stays
        // at 5 if the one at 7 is.
        m_next -= std::size_t(job - m_jobs.begin()) < m_next;
        m_jobs.erase(job);
        m_read.remove(gone->id);
    }

    std::vector<std::pair<qsizetype, QUuid>> places;
    for (const GenerationJob *job : changes.inserted<GenerationJob>())
        places.emplace_back(m_library->tables().jobs.indexOf(job), job->id);
    // In rising order each job goes straight to its final index, since new ones that belong before
    // it are there already.
    std::ranges::sort(places);
    for (const auto &[place, id] : places) {
        Job job{.id = id};
        readRequest(job);
        m_jobs.insert(m_jobs.begin() + std::clamp<qsizetype>(place, 0, qsizetype(m_jobs.size())), job);
        // The new job has just been read, so m_next passes it: with m_next at 5, place 5 makes it
        // 6.
        m_next += std::size_t(place) <= m_next;
    }

    static const int request = columnOf(&GenerationJob::requestData);
    for (const RowChange &change : changes.rows) {
        const GenerationJob *row = change.kind == RowChange::Changed ? change.as<GenerationJob>() : nullptr;
        const auto job = row ? find(row->id) : m_jobs.end();
        if (job == m_jobs.end())
            continue;
        if (std::ranges::any_of(change.before, [](const auto &column) { return column.first == request; })) {
            // Without this, facts could answer with the old request. A job that has no number yet
            // is left to prepare.
            m_read.remove(row->id);
            if (job->number >= 0)
                readRequest(*job);
        } else {
            readOutcome(*job, *row);
        }
    }
}

std::vector<HistoryJobs::Word> HistoryJobs::words(const QString &query, const FalCatalog &catalog) const
{
    static const QRegularExpression blanks(u"\\s+"_s, QRegularExpression::UseUnicodePropertiesOption);
    std::vector<Word> words;
    for (const QString &part : query.split(blanks, Qt::SkipEmptyParts)) {
        const QByteArray word = lowered(part);
        // The last two look the other way round, for the word within a fixed text: "cred" fits
        // credits, and "key" fits the own key.
        words.push_back({.text = word,
            .models = m_models.where(
                [&](const QString &id) { return lowered(id).contains(word) || lowered(catalog.displayName(id)).contains(word); }),
            .outcomes = m_outcomes.where([&](const QString &outcome) { return lowered(outcome).contains(word); }),
            .credits = QByteArray("credits").contains(word),
            .ownKey = QByteArray("fal key").contains(word)});
    }
    return words;
}

bool HistoryJobs::hasOutcome(const Job &job, const Word &word) const
{
    if (job.outcome >= 0)
        return word.outcomes[job.outcome];
    const GenerationJob *row = m_library->tables().jobs.record(job.id);
    return row && lowered(outcomeTexts(*row)).contains(word.text);
}

std::vector<QUuid> HistoryJobs::find(const QString &query, const FalCatalog &catalog) const
{
    // A job stays found unless some word is met by nothing it has. Jobs not read yet are listed
    // too, so none is hidden before its texts are known.
    std::vector<bool> found(m_numbers, true);
    for (const Word &word : words(query, catalog)) {
        std::vector<bool> inPrompts(m_numbers);
        m_prompts.find(word.text, inPrompts);
        for (const Job &job : m_jobs) {
            if (job.number >= 0 && !inPrompts[job.number] && !word.suits(job) && !hasOutcome(job, word))
                found[job.number] = false;
        }
    }
    std::vector<QUuid> ids;
    ids.reserve(m_jobs.size());
    for (const Job &job : m_jobs) {
        if (job.number < 0 || found[job.number])
            ids.push_back(job.id);
    }
    return ids;
}

bool HistoryJobs::finds(const QUuid &id, const QString &query, const FalCatalog &catalog) const
{
    const auto job = std::ranges::find(m_jobs, id, &Job::id);
    // An ID that isn't in the list is not found, whatever the query.
    return job != m_jobs.end() && std::ranges::all_of(words(query, catalog), [&](const Word &word) {
        return m_prompts.contains(job->number, word.text) || word.suits(*job) || hasOutcome(*job, word);
    });
}
