/*
 * Keeps a table of the jobs whose status is neither completed nor cancelled, and makes from it the
 * list of cards. The table is read in full when a library opens and is then patched job by job
 * from the store's changes. Each row holds what a filter asks for, search text already folded, so
 * a new filter is answered from the table without reading requests again. Filtering, sorting and
 * spreading jobs over cards happen in one place, which also decides whether anyone is told.
 */
#include "gallery/gallery_jobs.h"

#include "base/text.h"
#include "jobs/job_record.h"

#include <algorithm>

GalleryJobs::GalleryJobs(LibraryStore &store, const WorkspaceState &state)
    : m_store(store)
    , m_state(state)
{
    // The outer function reads the given library into a table of its own; m_unfinished is replaced
    // only when the returned function runs. choose() then follows with workspaceChanged.
    store.addReader([this](const Library &library) -> std::function<void()> {
        return [this, table = readAll(library)] { m_unfinished = table; };
    });
    connect(&store, &LibraryStore::workspaceChanged, this, &GalleryJobs::choose);
    connect(&store, &LibraryStore::changed, this, &GalleryJobs::follow);
    connect(&state, &WorkspaceState::filterChanged, this, &GalleryJobs::choose);
    m_minute.setInterval(60'000);
    connect(&m_minute, &QTimer::timeout, this, &GalleryJobs::choose);
    if (store.library())
        m_unfinished = readAll(*store.library());
    choose();
}

// Tests for what is excluded, so a failed job, or one with a status not known here, counts as
// unfinished.
static bool isUnfinished(const QString &status)
{
    return status != JobStatus::completed && status != JobStatus::cancelled;
}

// Adds a row or leaves the table as it is. It never takes out an old row of a job that has since
// finished, so follow() removes that row before calling this.
void GalleryJobs::read(Table &table, const Library &library, const GenerationJob &job)
{
    if (!isUnfinished(job.status))
        return;
    const std::optional<GenerationRequest> request = requestOf(library, job);
    if (!request)
        return;
    constexpr qint64 mostOutputs = 4; // a request for more is refused when it runs
    // An active job gets a place for each output it asks for, within 1 to 4: a count of 0 gives 1,
    // 3 gives 3, and 7 gives 4. A job that isn't active gets a single place.
    table.insert(job.id,
        {.status = job.status,
            .projectID = job.projectID,
            .createdAt = job.createdAt,
            .number = RecordTable<GenerationJob>::rowOf(&job)->number,
            .places = job.isActive() ? int(std::clamp<qint64>(request->count, 1, mostOutputs)) : 1,
            .provider = rawText(request->provider),
            .model = request->model,
            .searched = folded(request->prompt + u' ' + request->model)});
}

GalleryJobs::Table GalleryJobs::readAll(const Library &library)
{
    Table table;
    for (const GenerationJob *job : library.tables().jobs.where<&GenerationJob::status>(isUnfinished))
        read(table, library, *job);
    return table;
}

void GalleryJobs::follow(const Changes &changes)
{
    bool differs = changes.tables().testFlag(LibraryTable::projects);
    for (const RowChange &change : changes.rows) {
        const GenerationJob *touched = change.as<GenerationJob>();
        if (!touched)
            continue;
        const GenerationJob *job = m_store.tables().jobs.record(touched->id);
        const auto known = m_unfinished.constFind(touched->id);
        // Progress touches a job's record often but leaves status and project alone, so such
        // changes stop here, before the request is read and the cards are made again.
        if (job && known != m_unfinished.cend() && known->status == job->status && known->projectID == job->projectID)
            continue;
        // Either end of the exchange counts as a difference: a row that was there, or one that is
        // there now. A job that was unknown and is already completed gives neither, and choose()
        // isn't called for it.
        differs |= m_unfinished.remove(touched->id);
        if (job)
            read(m_unfinished, m_store.requireLibrary(), *job);
        differs |= m_unfinished.contains(touched->id);
    }
    if (differs)
        choose();
}

// A job has no status, rating or shape yet, and is nobody's favourite.
static bool admitsJobs(const GalleryFilter &filter)
{
    const bool byType = filter.type == GalleryFilter::all || filter.type == u"image" || filter.type == u"visual";
    return filter.location != Place::trash && filter.location != Place::favorites && !filter.favoritesOnly && byType
        && filter.status == GalleryFilter::all && filter.minimumRating == 0 && filter.orientation == GalleryFilter::all;
}

void GalleryJobs::choose()
{
    constexpr double day = 86'400;
    const GalleryFilter &filter = m_state.filter();
    const Date now = Date::now();
    const QString needle = folded(filter.search);
    const Project *project = m_store.tables().projects.record(filter.location.projectID().value_or(QUuid()));
    const auto passes = [&](const Unfinished &job) {
        // The tests add up. In the recent place with filter.days at 30, a job 10 days old passes
        // the 30 days but not the 7, and gets no card. An empty search is contained in every text
        // and so excludes nothing.
        return !(filter.location == Place::inbox && job.projectID) && (!project || job.projectID == project->id)
            && (!filter.generatedInterval || filter.generatedInterval->contains(job.createdAt))
            && (filter.days <= 0 || now - job.createdAt <= filter.days * day)
            && (filter.location != Place::recent || now - job.createdAt <= 7 * day)
            && (filter.provider == GalleryFilter::all || job.provider == filter.provider)
            && (filter.model == GalleryFilter::all || job.model.contains(filter.model, Qt::CaseInsensitive))
            && job.searched.contains(needle);
    };

    // Iterators spare copies of the rows. They stay valid because nothing changes m_unfinished
    // before the cards are made.
    std::vector<Table::const_iterator> chosen;
    if (admitsJobs(filter)) {
        for (auto job = m_unfinished.cbegin(); job != m_unfinished.cend(); ++job) {
            if (passes(*job))
                chosen.push_back(job);
        }
    }
    // A hash has no order to rely on. The number settles ties between jobs of one moment; without
    // it equal contents could come out in another order and count as a change below.
    std::ranges::sort(chosen, std::greater(), [](Table::const_iterator job) { return std::pair(job->createdAt, job->number); });
    std::vector<Card> cards;
    for (const Table::const_iterator job : chosen) {
        for (int index = 0; index < job->places; ++index)
            cards.push_back({{job.key(), index}, job->createdAt});
    }

    // Cards can drop out merely because time passes, so the choice is repeated each minute, but
    // only while there are cards that could do so.
    if (filter.followsTime() && !cards.empty())
        m_minute.start();
    else
        m_minute.stop();
    // The new cards are in place before the signal, so whoever hears it can read cards() at once.
    if (std::exchange(m_cards, cards) != cards)
        Q_EMIT changed();
}
