/*
 * Feeds the full-size view of a generation job. The workspace's mode chooses job and output; the
 * base class holds them, and the properties are worked out anew from request, tables and catalog
 * when they are read. Source, work and aspect all come from presentation().
 */
#include "jobs/generation_full_view_model.h"

#include "jobs/job_record.h"
#include "store/library_store.h"
#include "store/lookups.h"
#include "store/workspace_state.h"

void GenerationFullViewModel::setJobs(Jobs *jobs)
{
    JobViewModel::setJobs(jobs);
    connect(&jobs->shell().state, &WorkspaceState::modeChanged, this, &GenerationFullViewModel::followMode);
    // The signal tells only of later changes, so the present mode is taken up here.
    followMode();
}

// While the result fades in, the job stays.
void GenerationFullViewModel::followMode()
{
    const WorkspaceMode &mode = jobs()->shell().state.mode();
    if (mode.kind == WorkspaceMode::generation)
        show(mode.id, mode.outputIndex);
}

void GenerationFullViewModel::follow(const Changes &changes)
{
    JobViewModel::follow(changes);
    if (changes.tables() & LibraryTable::assets) // the source may have gone
        Q_EMIT changed();
}

QString GenerationFullViewModel::title() const
{
    return request() ? modelName() : u"Generation"_s;
}

QString GenerationFullViewModel::outputLabel() const
{
    // The index counts from zero: of three outputs, index 1 is "Output 2". A single output needs
    // no label.
    return request() && request()->count >= 2 ? u"Output %1"_s.arg(outputIndex() + 1) : QString();
}

GenerationPresentation GenerationFullViewModel::presentation() const
{
    if (!jobs())
        return {};
    if (makesSound())
        return {.aspect = 16. / 9};
    return GenerationPresentation::of(jobs()->shell().store.tables(), jobs()->shell().catalog, request());
}

MediaItem GenerationFullViewModel::source() const
{
    const Asset *source = presentation().source;
    return source ? MediaItem::of(jobs()->shell(), source->id) : MediaItem();
}

double GenerationFullViewModel::aspect() const
{
    return presentation().aspect;
}

bool GenerationFullViewModel::isWorking() const
{
    if (isActive())
        return true;
    // A completed job still counts as working while the output at this index is live in the
    // library. An index without an asset yields null.
    const Rows<Asset> made =
        status() == JobStatus::completed && job() ? outputs(jobs()->shell().store.tables(), *job()) : Rows<Asset>();
    const Asset *result = made.value(outputIndex());
    return isLive(result);
}
