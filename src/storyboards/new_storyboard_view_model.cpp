/*
 * Runs the sheet that turns a script into a storyboard. Typed text goes through type() into a
 * draft for the project, and plan() hands copies of the project and the text to StoryPlans. The
 * result comes back in create() or fail(), by when the sheet may be closed or show another
 * project, so both compare the place they were given with the one on show before they touch the
 * sheet. m_made remembers which text each storyboard came from, and follow() uses it to move that
 * text back into the draft, or out again.
 */
#include "storyboards/new_storyboard_view_model.h"

#include "model/references.h"
#include "shell/pages.h"
#include "shell/shell.h"
#include "store/story_shots.h"
#include "store/workspace_state.h"
#include "storyboards/story_shapes.h"

static const auto panel = u"storyboard"_s;

NewStoryboardViewModel::NewStoryboardViewModel(const Shell &shell, StoryPlans &plans)
    : m_shell(shell)
    , m_plans(plans)
{
    connect(&plans, &StoryPlans::changed, this, &NewStoryboardViewModel::changed);
    connect(&shell.store, &LibraryStore::changed, this, &NewStoryboardViewModel::follow);
    // m_made holds ids of storyboards in the workspace that was open, so it is emptied with it.
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        m_made.clear();
        close();
    });
    m_mentions.saved = [this] { return savedReferenceSuggestions(m_shell, projectOf(m_place)); };
    m_mentions.attachSaved = [this](const QUuid &id) -> std::optional<QString> {
        const SavedReference *reference = m_shell.store.tables().savedReferences.record(id);
        return reference ? std::optional(ReferenceBinding::handle(reference->name)) : std::nullopt;
    };
}

void NewStoryboardViewModel::begin()
{
    // Without a project in the location a null id is looked up. No record leaves m_place null,
    // which stands for the Inbox.
    const Project *project =
        m_shell.store.tables().projects.record(m_shell.state.filter().location.projectID().value_or(QUuid()));
    m_place = project ? project->id : QUuid();
    m_typed = {{u"count"_s, u"6"_s}, {u"shape"_s, u"16:9"_s}};
    // The draft comes second because its values replace those of equal keys: a kept count of 8
    // wins over the 6, while 16:9 stays if the draft has no shape.
    m_typed.insert(m_drafts.get(panel, m_place));
    m_open = true;
    dismissError();
    Q_EMIT changed();
}

void NewStoryboardViewModel::close()
{
    if (std::exchange(m_open, false))
        Q_EMIT changed();
}

void NewStoryboardViewModel::type(const QString &field, const QString &text)
{
    // While a plan is being made the fields are locked. Equal text ends here too, so a field that
    // writes back its own value causes no further changed().
    if (!m_open || isPlanning() || m_typed[field] == text)
        return;
    m_typed[field] = text;
    m_drafts.keep(panel, m_place, m_typed);
    Q_EMIT changed();
}

QList<Choice> NewStoryboardViewModel::counts()
{
    QList<Choice> choices;
    for (int count = 2; count <= 12; ++count) {
        const QString text = QString::number(count);
        // The loop variable hides the method, hence this->count() for the number that is chosen
        // now.
        choices.append({.title = text, .action = [=, this] { type(u"count"_s, text); }, .selected = text == this->count()});
    }
    return choices;
}

QString NewStoryboardViewModel::shape() const
{
    return shapeTitle(m_typed[u"shape"_s]);
}

QList<Choice> NewStoryboardViewModel::shapes()
{
    return shapeChoices(m_typed[u"shape"_s], [this](const QString &ratio) { type(u"shape"_s, ratio); });
}

void NewStoryboardViewModel::plan()
{
    if (!isReady())
        return;
    dismissError();
    plan(m_place, m_typed);
}

// Takes its arguments by value, since m_place and m_typed may change while it waits.
QCoro::Task<> NewStoryboardViewModel::plan(QUuid place, Typed typed)
{
    const std::optional<QUuid> projectID = projectOf(place);
    Storyboard film{.script = typed[u"script"_s], .style = typed[u"style"_s], .shape = typed[u"shape"_s]};
    for (const SavedReference *reference :
        storyReferences(m_shell.store.tables(), film.script + u'\n' + film.style, {}, projectID))
        film.referenceIDs.append(reference->id);
    const QString title = typed[u"title"_s];
    const StoryPlans::Use use = [=, this](const StoryPlans::Plan &plan) {
        create(place, typed, film, plan);
        return true;
    };
    try {
        co_await m_whileAlive(m_plans.planShots(place, film, typed[u"count"_s].toInt(), projectID, use, title));
    } catch (const std::exception &) {
        fail(place, std::current_exception());
    }
}

void NewStoryboardViewModel::create(const QUuid &place, const Typed &typed, const Storyboard &film, const StoryPlans::Plan &plan)
{
    const bool isShown = m_open && m_place == place;
    const QUuid id = m_plans.createPlanned(film, typed[u"title"_s], projectOf(place), plan, isShown);
    m_made.insert(id, {place, typed});
    // Empties the draft of the project that was planned, which need not be the one the sheet shows
    // now.
    m_drafts.keep(panel, place, {});
    if (!isShown)
        return;
    close();
    m_shell.pages.openSequence(*m_shell.store.tables().sequences.record(id));
}

void NewStoryboardViewModel::fail(const QUuid &place, std::exception_ptr error)
{
    if (m_open && m_place == place)
        attempt([&] { std::rethrow_exception(error); });
    else
        Q_EMIT m_shell.store.failed(messageOf(error));
}

// A storyboard that Undo takes back is a script again.
void NewStoryboardViewModel::follow(const Changes &changes)
{
    const auto made = [this](const ClipSequence *sequence) { return m_made.value(sequence->id); };
    for (const ClipSequence *sequence : changes.removed<ClipSequence>()) {
        const bool isUndone = m_made.contains(sequence->id) && !sequence->deletedAt; // or else it went from the Trash for good
        // A script that has been typed since is kept; only a blank one gives way to the old text.
        if (isUndone && m_drafts.get(panel, made(sequence).place)[u"script"_s].trimmed().isEmpty())
            m_drafts.keep(panel, made(sequence).place, made(sequence).typed);
    }
    for (const ClipSequence *sequence : changes.inserted<ClipSequence>()) {
        // When the storyboard returns, the draft is cleared only if it is still exactly the text
        // that was put back. If the user has changed a word meanwhile, it stays.
        if (m_made.contains(sequence->id) && m_drafts.get(panel, made(sequence).place) == made(sequence).typed)
            m_drafts.keep(panel, made(sequence).place, {});
    }
}
