/*
 * Turns an intent into work that can be run later, and runs it. route() picks the overload of
 * carryOut() by the intent's type and wraps it in told(), which puts the success or the error into
 * the composer. A generation is read from the composer and checked in route() already, while the
 * other commands look at the selection only when they run. Within told() the command comes first
 * and the text is removed after it, because clearSent() still compares that text.
 */
#include "composer/pelora_command_router.h"

#include "composer/composer_state.h"
#include "gallery/gallery_cells.h"
#include "jobs/jobs.h"
#include "providers/fal_catalog.h"
#include "shell/pages.h"
#include "store/curation.h"
#include "store/lookups.h"
#include "store/projects.h"
#include "store/saved_sheets.h"
#include "store/workspace_state.h"
#include "ui/edit_focus.h"

#include <QLocale>

using namespace Intent;

// What one press of Generate stands for. Whatever changes before it is sent, while a question or the keyring is open, belongs to
// the next one.
struct GenerationOrder {
    GenerationRequest request;
    QList<ComparisonModel> models;
    std::optional<QUuid> projectID;
    QString text;          // of the prompt bar,
    QList<QUuid> attached; // and its references
    // Worked out from the finished request and settled before anything is queued.
    OrderTerms terms = {};
};

PeloraCommandRouter::PeloraCommandRouter(const Shell &shell, Jobs &jobs, GalleryCells &cells, ComposerState &composer)
    : m_shell(shell)
    , m_jobs(jobs)
    , m_cells(cells)
    , m_composer(composer)
{
}

PeloraCommandRouter::Work PeloraCommandRouter::route(const PeloraIntent &intent)
{
    const auto workFor = [this](const auto &wanted) -> Work {
        // Both captures are evaluated now, not when the work runs. So prepared() throws out of
        // route() itself, and what is typed later doesn't change the order. The work also holds
        // this router's address, so it must not run after the router is gone.
        return [this, text = m_composer.text(), ready = prepared(wanted)] {
            return told(text, [this, ready] { return carryOut(ready); });
        };
    };
    return std::visit(workFor, intent);
}

// Both parameters are taken by value, so that they live in the coroutine while it waits. Only a
// PeloraError becomes a message and false; other exceptions pass on to whoever awaits this.
QCoro::Task<bool> PeloraCommandRouter::told(QString text, std::function<QCoro::Task<QString>()> work)
{
    try {
        const QString success = co_await work();
        m_composer.report(success);
        // What was typed behind it meanwhile is the beginning of the next prompt.
        const QString now = m_composer.text();
        // If “a red fox” was sent and the bar now reads “a red fox at night”, “ at night” stays.
        // Text that no longer begins with what was sent is left whole.
        m_composer.setText(now.startsWith(text) ? now.mid(text.size()) : now);
        co_return true;
    } catch (const PeloraError &error) {
        m_composer.reportError(error.message());
    }
    co_return false;
}

static std::optional<qint64> seedFrom(const QString &text)
{
    const std::optional<qint64> seed = wholeNumber(text);
    // An empty field is accepted. “12” and “0” pass, “-5” and “abc” are refused.
    if (!text.isEmpty() && (!seed || *seed < 0))
        throw PeloraError(u"The seed must be a non-negative whole number."_s);
    return seed;
}

// Works on a copy of the composer's request, so a refusal halfway leaves the prompt bar as it was.
// The checks throw before the terms are asked for.
GenerationOrder PeloraCommandRouter::prepared(const GenerateMedia &instruction) const
{
    GenerationOrder order{.request = m_composer.request(),
        .models = m_composer.models().chosenModels(),
        .projectID = m_composer.projectID(),
        .text = m_composer.text(),
        .attached = m_composer.request().referenceIDs};
    // The composer holds only an id, whose record may be gone by now. No id at all means the Inbox
    // and needs no check.
    if (order.projectID && !m_shell.store.tables().projects.record(*order.projectID))
        throw PeloraError(u"Destination project is unavailable."_s);
    // The sizes differ when a selected model isn't among the chosen ones. With three selected and
    // two of them found, the order is refused rather than made with two.
    if (order.models.isEmpty() || order.models.size() != m_composer.models().selectedModels().size())
        throw PeloraError(u"Select at least one available model."_s);

    GenerationRequest &request = order.request;
    request.prompt = instruction.prompt;
    request.improvements = m_composer.improvements().isEmpty() ? std::nullopt : std::optional(m_composer.improvements());
    request.count = instruction.count.value_or(request.count);
    if (instruction.usesSelection) {
        const QString refusal = u"Select one or more image assets to use for this generation."_s;
        // Gives a null id if nothing is attached, where first() would need an element. Below,
        // first() can be used because selectedIDs() throws rather than return an empty list.
        const QUuid marked = request.referenceIDs.value(0);
        request.referenceIDs = selectedIDs(refusal);
        if (request.referenceIDs.first() != marked)
            request.markup.reset(); // its areas are those of another picture
        request.relationship = instruction.relationship;
        // One item of another type refuses the whole order; it isn't just left out.
        if (!std::ranges::all_of(selected(), [](const Asset *asset) { return asset->type() == MediaType::image; }))
            throw PeloraError(refusal);
    }
    // The selection already leaves out what is in the Trash, but a reference attached earlier may
    // have been moved there since.
    for (const QUuid &id : std::as_const(request.referenceIDs)) {
        if (const Asset *asset = m_shell.store.tables().assets.record(id); isTrashed(asset))
            throw PeloraError(u"“%1” is in the Trash. Restore it there, or remove it from the prompt."_s.arg(asset->filename()));
    }
    request.seed = seedFrom(m_composer.seedText());
    request.storyShot.reset();     // with the settings of a film's still comes its shot, which this isn't for
    if (order.models.size() > 1) { // each model's own request is made from this one
        // The terms are for the requests of all models together. The steps below are for a single
        // model, so this branch must return before them.
        order.terms = m_jobs.orders().terms(m_jobs.orders().comparison(request, order.models));
        return order;
    }

    const ComparisonModel &only = order.models.first();
    // The catalog may not have this model; forModel() is then given a null pointer.
    const std::optional<FalModel> offered = m_shell.catalog.model(only.model.id);
    request.provider = only.provider;
    request.model = only.model.id;
    request.quality = u"default"_s;
    request.lengthByModel.reset();
    // Who pays is asked with the request as it stands so far. If it is credits, the request is
    // rewritten, which is why the terms are worked out again below instead of reusing these.
    if (m_jobs.orders().terms({request}).payer == ProviderID::credits)
        request = request.forModel(only.model.id, offered ? &*offered : nullptr, true); // they were priced for a set length
    order.terms = m_jobs.orders().terms({request});
    return order;
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(GenerationOrder order)
{
    // This may take a while, and the user can go on working meanwhile. If it throws, nothing has
    // been queued and the prompt, its references and its markup are all still there.
    co_await m_whileAlive(m_jobs.orders().settled(order.terms));
    const Place place = order.projectID ? Place(*order.projectID) : Place(Place::inbox);
    if (order.models.size() > 1) {
        const QUuid comparisonID = m_jobs.orders().enqueueComparison(order.request, order.models, order.projectID);
        goTo(place);
        openLate([&] { m_shell.state.openContactSheet({ContactSheetSource::batch, {comparisonID}}); });
    } else {
        const QList<QUuid> jobIDs = m_jobs.orders().enqueueRequests({order.request}, order.projectID);
        showGallery(place);
        // The new card gets the focus only if nothing is selected, so that a selection made by the
        // user isn't disturbed.
        if (m_shell.state.selection().isEmpty())
            m_cells.focusCard(JobSlot{jobIDs.first()});
    }
    // Comes after the queueing, so that an error there keeps the references for another try.
    clearSent(order);
    // The record is looked up again by its id, as a pointer from before the wait may no longer
    // hold.
    const Project *project = order.projectID ? m_shell.store.tables().projects.record(*order.projectID) : nullptr;
    co_return u"Queued · outputs will be saved in %1."_s.arg(project ? project->name : u"Inbox"_s);
}

// What was attached while the order waited belongs to the next prompt.
void PeloraCommandRouter::clearSent(const GenerationOrder &order)
{
    if (!m_composer.text().startsWith(order.text))
        return; // another prompt has taken its place already
    const auto isSent = [&](const QUuid &id) { return order.attached.contains(id); };
    const QList<QUuid> &attached = m_composer.request().referenceIDs;
    // Markup belongs to the first reference. It goes if that one was sent or if none is left, and
    // stays if the first was attached during the wait. This has to be asked before the edit below
    // takes the sent ids out.
    if (attached.isEmpty() || isSent(attached.first()))
        m_composer.setMarkup({}, {});
    m_composer.setImprovements({});
    m_composer.edit([&](GenerationRequest &next) {
        // With A and B sent and C added since, C remains, and so do the bindings; they go only
        // with the last reference.
        next.referenceIDs.removeIf(isSent);
        if (next.referenceIDs.isEmpty())
            next.referenceBindings.reset();
        next.relationship = GenerationRequest().relationship;
        next.shapeChosen.reset();
    });
}

// Items in the Trash can't be worked on.
Rows<Asset> PeloraCommandRouter::selected() const
{
    // Looked up at each call, so the rows are as current as the selection. Commands that wait
    // should hold ids instead of these pointers.
    Rows<Asset> selected = assets(m_shell.store.tables(), m_shell.state.selection());
    selected.removeIf(isTrashed<Asset>);
    return selected;
}

QList<QUuid> PeloraCommandRouter::selectedIDs(const QString &refusal) const
{
    QList<QUuid> ids;
    for (const Asset *asset : selected())
        ids.append(asset->id);
    if (ids.isEmpty())
        throw PeloraError(refusal);
    return ids;
}

void PeloraCommandRouter::goTo(const Place &place)
{
    GalleryFilter filter = m_shell.state.filter().cleared();
    filter.location = place;
    m_shell.state.setFilter(filter);
}

void PeloraCommandRouter::showGallery(const Place &place)
{
    goTo(place);
    m_shell.state.setMode({WorkspaceMode::gallery});
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(SearchAssets wanted)
{
    // A search is a filter with nothing but a query, so it also drops the restrictions that were
    // set before.
    showResults({.query = wanted.query});
    co_return u"Searching your workspace for “%1”."_s.arg(wanted.query);
}

// The calendar week before this one, as the user's country counts weeks.
static DateInterval lastWeek()
{
    const QDate day = QDate::currentDate().addDays(-7);
    // Counts the days since the week began; adding 7 keeps the result from being negative. For a
    // Wednesday (3) it is (3 - 1 + 7) % 7 = 2 where weeks begin on Monday, and (3 - 7 + 7) % 7 = 3
    // where they begin on Sunday.
    const int daysIntoWeek = (day.dayOfWeek() - QLocale::system().firstDayOfWeek() + 7) % 7;
    const QDate first = day.addDays(-daysIntoWeek);
    // The end is the start of the following week's first day. Asking for each day's own start
    // keeps both ends right when the clocks change in between.
    return {Date::from(first.startOfDay()), Date::from(first.addDays(7).startOfDay())};
}

void PeloraCommandRouter::showResults(const FilterAssets &wanted)
{
    // Starts from a fresh filter and keeps only the order of sorting, so nothing from the earlier
    // filter narrows the results unseen.
    GalleryFilter filter{.location = Place::all, .sort = m_shell.state.filter().sort};
    filter.search = wanted.query.value_or(QString());
    filter.model = wanted.model.value_or(GalleryFilter::all);
    filter.status = wanted.status ? rawText(*wanted.status) : GalleryFilter::all;
    filter.type = wanted.media ? rawText(*wanted.media) : GalleryFilter::all;
    filter.orientation = wanted.orientation.value_or(GalleryFilter::all);
    filter.favoritesOnly = wanted.favorites;
    filter.days = int(wanted.days.value_or(0));
    if (wanted.generatedLastWeek)
        filter.generatedInterval = lastWeek();
    m_shell.state.setFilter(filter);
    m_shell.state.setMode({WorkspaceMode::searchResults});
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(FilterAssets wanted)
{
    showResults(wanted);
    co_return wanted.compound ? u"Library filters applied."_s : u"Library filter applied."_s;
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(MoveAssets move)
{
    const QList<QUuid> ids = selectedIDs(u"Select the media you want to move first."_s);
    // Names match regardless of case and of how accents are stored: an “é” of one code point
    // equals an “e” with a combining accent.
    const auto key = [](const QString &name) { return name.normalized(QString::NormalizationForm_C).toCaseFolded(); };
    Rows<Project> named = m_shell.store.tables().projects.rows();
    named.removeIf([&](const Project *project) { return key(project->name) != key(move.project); });
    if (named.isEmpty())
        throw PeloraError(u"No project named “%1”."_s.arg(move.project));
    if (named.size() > 1)
        throw PeloraError(u"Several projects have that name. Use Move to Project in the inspector."_s);

    // The id and the name are copied before the wait, since the record may change or go while the
    // items are moved.
    const QUuid projectID = named.first()->id;
    const QString name = named.first()->name;
    co_await m_whileAlive(m_shell.projects.moveItems(ids, projectID));
    showGallery(projectID);
    // What is generated next is saved to this project too.
    m_composer.setProjectID(projectID);
    co_return u"Moved selected media to %1."_s.arg(name);
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(FavoriteAssets change)
{
    // Called only to throw when nothing is selected; the ids aren't needed. Nothing waits between
    // this and the edit, so both see the same selection.
    selectedIDs(u"Select the media you want to favorite first."_s);
    m_shell.store.requireLibrary().edit([&](Edit &edit) {
        for (const Asset *asset : selected())
            edit.set(asset, &Asset::favorite, change.favorite);
    });
    co_return change.favorite ? u"Selected media added to Favorites."_s : u"Selected media removed from Favorites."_s;
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(SetAssetStatus change)
{
    const QList<QUuid> ids = selectedIDs(u"Select media to change its status."_s);
    co_await m_whileAlive(m_shell.curation.setStatus(ids, change.status));
    co_return u"Marked selected media as %1."_s.arg(label(change.status));
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(CreateProject wanted)
{
    const QUuid projectID = m_shell.projects.createProject(wanted.name);
    m_shell.pages.changeLocation(projectID);
    m_shell.state.setMode({WorkspaceMode::gallery});
    // Read back from the record, so the message shows the name as it was stored.
    co_return u"Created %1."_s.arg(m_shell.store.tables().projects.record(projectID)->name);
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(CompareAssets)
{
    const QString refusal = u"Select 2–8 assets to open a contact sheet."_s;
    const QList<QUuid> ids = selectedIDs(refusal);
    // Counts what remains once items in the Trash are left out, which may be fewer than the user
    // has selected.
    if (!SavedSheets::canCompare(ids.size()))
        throw PeloraError(refusal);
    const ContactSheet &sheet = m_shell.savedSheets.createContactSheet(ids, m_shell.state.filter().location.projectID());
    m_shell.state.openContactSheet({ContactSheetSource::saved, {sheet.id}});
    co_return u"Comparing %1 assets."_s.arg(ids.size());
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(ShowLineage)
{
    const Rows<Asset> chosen = selected();
    // Two selected items pass if one of them is in the Trash.
    if (chosen.size() != 1)
        throw PeloraError(u"Select a single asset to view its lineage."_s);
    m_shell.state.openLineage(chosen.first()->id);
    co_return u"Showing generation history."_s;
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(ShowGallery)
{
    m_shell.state.clearFilters();
    m_shell.state.setMode({WorkspaceMode::gallery});
    co_return u"Back to the gallery."_s;
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(Unsupported refused)
{
    // Without co_await or co_return this is a plain function that throws as soon as it is called.
    // told() makes that call inside its try block, so the message still reaches the prompt bar and
    // the text stays.
    throw PeloraError(refused.message);
}

QCoro::Task<QString> PeloraCommandRouter::carryOut(Unknown refused)
{
    throw PeloraError(refused.message);
}
