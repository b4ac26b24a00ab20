/*
 * Connects the panel beside the film editor with the open storyboard. Typed texts go to StoryTexts
 * and are saved later, whereas settings and new shots are changed at once through OpenStoryboard.
 * Orders go to ShotOrders, and planning runs as a coroutine whose result replaces all shots. The
 * two order summaries are stored and worked out again in update(); the other properties are
 * calculated when they are read. One signal, changed, announces them all.
 */
#include "storyboards/storyboard_panel_view_model.h"

#include "model/references.h"
#include "store/saved_sequences.h"
#include "storyboards/story_shapes.h"

#include <algorithm>

StoryboardPanelViewModel::StoryboardPanelViewModel(const Shell &shell, const BillingState &billing, Jobs &jobs,
    SequencePicker &picker, OpenStoryboard &open, StoryPlans &plans, ShotOrders &orders)
    : m_shell(shell)
    , m_billing(billing)
    , m_jobs(jobs)
    , m_picker(picker)
    , m_open(open)
    , m_plans(plans)
    , m_orders(orders)
{
    connect(&open, &OpenStoryboard::opened, this, [this] { m_orders.models().prepare(m_open.id()); });
    // What the user does next clears the old planning and order problems of this film. Slots run
    // in the order they were connected, so this is done before the panel's own acted signal goes
    // out.
    connect(&open, &OpenStoryboard::acted, this, [this] {
        m_problems.remove(m_open.id());
        m_orders.dismissProblem(m_open.id());
        Q_EMIT changed();
    });
    connect(&open, &OpenStoryboard::acted, this, &StoryboardPanelViewModel::acted);
    connect(&open, &OpenStoryboard::changed, this, &StoryboardPanelViewModel::update);
    connect(&orders, &ShotOrders::changed, this, &StoryboardPanelViewModel::update);
    connect(&open.texts(), &StoryTexts::problemChanged, this, &StoryboardPanelViewModel::changed);
    m_mentions.saved = [this] {
        const ClipSequence *film = m_open.row();
        return savedReferenceSuggestions(m_shell, film ? film->projectID : std::nullopt);
    };
    // The handle is returned only once the mention is saved. A reference that is gone, or a save
    // that fails, gives nothing to insert.
    m_mentions.attachSaved = [this](const QUuid &id) -> std::optional<QString> {
        const SavedReference *reference = m_shell.store.tables().savedReferences.record(id);
        if (!reference || !m_open.texts().mention(id))
            return std::nullopt;
        return ReferenceBinding::handle(reference->name);
    };
}

void StoryboardPanelViewModel::update()
{
    // Both summaries must be renewed before the signal, because whoever hears it reads these
    // stored values.
    m_stills = orderFor(ShotPart::still);
    m_clips = orderFor(ShotPart::clip);
    Q_EMIT changed();
}

void StoryboardPanelViewModel::setScript(const QString &text)
{
    m_open.texts().type({m_open.id(), {}, StoryText::script}, text);
}

void StoryboardPanelViewModel::setStyle(const QString &text)
{
    m_open.texts().type({m_open.id(), {}, StoryText::style}, text);
}

bool StoryboardPanelViewModel::isPlannable() const
{
    const Tables &tables = m_shell.store.tables();
    const Storyboard plan = this->plan();
    // Planning replaces the whole list of shots, so a still or clip in the making for one of them
    // rules it out.
    const bool isWorking = std::ranges::any_of(plan.shots, [&](const StoryShot &shot) {
        return isBeingMade(tables, shot, ShotPart::still) || isBeingMade(tables, shot, ShotPart::clip);
    });
    return !plan.script.trimmed().isEmpty() && !isWorking && !isPlanning() && !m_orders.isBeginning(m_open.id());
}

QString StoryboardPanelViewModel::planTip() const
{
    return u"Divide the script into shots anew. What was made stays in your library, and Undo brings these shots back. "_s
        + m_plans.priceText();
}

void StoryboardPanelViewModel::planAgain()
{
    // Nothing is planned when act() returns false, and whether planning is possible is judged only
    // after it.
    if (m_open.act() && isPlannable())
        planShots(m_open.id());
}

QCoro::Task<> StoryboardPanelViewModel::planShots(QUuid filmID)
{
    // The plan is copied before the wait, so later edits don't alter what is being planned.
    const Storyboard film = plan();
    // A film with 5 shots is planned with a count of 5 again, one with none or a single shot with
    // 2.
    const qint64 count = std::max<qint64>(film.shots.size(), 2);
    // The film is captured by its ID, because another one may be open by the time the plan
    // arrives.
    const StoryPlans::Use use = [this, filmID](const StoryPlans::Plan &plan) { return replaceShots(filmID, plan); };
    try {
        co_await m_whileAlive(m_plans.planShots(filmID, film, count, m_open.row()->projectID, use));
    } catch (const std::exception &) {
        // The message is filed under the film that was planned, so it shows only while that film
        // is open.
        m_problems.insert(filmID, messageOf(std::current_exception()));
        Q_EMIT changed();
    }
}

// The user may have gone on typing into the old shots. Undo brings those texts back, too.
bool StoryboardPanelViewModel::replaceShots(const QUuid &filmID, const StoryPlans::Plan &plan)
{
    const auto replace = [&](Storyboard &film) { film.shots = plan.shots; };
    // The typed texts must reach the library before the old shots are replaced, or Undo couldn't
    // bring them back. If they can't be saved, the shots stay as they are.
    if (!m_open.texts().save() || !m_shell.savedSequences.changeStoryboard(filmID, u"Plan Shots"_s, replace))
        return false;
    Q_EMIT m_shell.store.notice(u"Shots planned%1."_s.arg(plan.costText ? u" · "_s + *plan.costText : QString()));
    return true;
}

void StoryboardPanelViewModel::set(QString Storyboard::*member, const QString &value)
{
    // The pointer to a member names the field, so shape, length and the model of either part all
    // take this one path and share the name of their undo step.
    m_open.change(u"Edit Storyboard"_s, [&](Storyboard &plan) { plan.*member = value; });
}

QString StoryboardPanelViewModel::shape() const
{
    return shapeTitle(plan().shape);
}

QList<Choice> StoryboardPanelViewModel::shapes()
{
    return shapeChoices(plan().shape, [this](const QString &ratio) { set(&Storyboard::shape, ratio); });
}

static QString titleOf(const ModelPickerRow &row)
{
    return row.badge.isEmpty() ? row.name : row.name + u"  ·  "_s + row.badge;
}

QString StoryboardPanelViewModel::modelTitle(ShotPart part) const
{
    const std::optional<ModelPickerRow> row = m_orders.models().row(part, plan());
    return row ? titleOf(*row) : QString();
}

QList<Choice> StoryboardPanelViewModel::models(ShotPart part)
{
    const std::optional<ModelPickerRow> chosen = m_orders.models().row(part, plan());
    QList<Choice> choices;
    for (const ModelPickerRow &row : m_orders.models().rows(part)) {
        // The action keeps its own copies of the part and the model's ID, as it runs long after
        // this loop. When no row is chosen, none is marked as selected.
        choices.append({.title = titleOf(row),
            .action = [=, this, id = row.modelID()] { set(ShotModels::field(part), id); },
            .selected = row == chosen});
    }
    return choices;
}

std::optional<VideoLength::Choice> StoryboardPanelViewModel::lengthChoice() const
{
    const std::optional<FalModel> model = m_orders.models().model(ShotPart::clip, plan());
    if (!model)
        return std::nullopt;
    // This request exists only to carry the length that the plan has stored. An empty length
    // leaves the duration out, and VideoLength settles the value without it. As just one model is
    // passed, the first choice is the one used.
    GenerationRequest request;
    if (!plan().length.isEmpty())
        request.options = {{u"duration"_s, plan().length}};
    const QList<VideoLength::Choice> choices = VideoLength::plan(request, {*model}, m_billing.creditsChosen());
    return choices.isEmpty() ? std::nullopt : std::optional(choices.first());
}

QString StoryboardPanelViewModel::length() const
{
    const std::optional<VideoLength::Choice> choice = lengthChoice();
    return choice ? VideoLength::label(choice->value) : QString();
}

QList<Choice> StoryboardPanelViewModel::lengths()
{
    const VideoLength::Choice choice = lengthChoice().value_or(VideoLength::Choice());
    QList<Choice> choices;
    for (const QString &value : choice.values) {
        choices.append({.title = VideoLength::label(value),
            .action = [=, this] { set(&Storyboard::length, value); },
            .selected = value == choice.value});
    }
    return choices;
}

StoryOrder StoryboardPanelViewModel::orderFor(ShotPart part) const
{
    const bool isStill = part == ShotPart::still;
    // With 5 open shots the title becomes "Draw 5 Stills", with one "Draw 1 Still". With none it
    // is "Draw Stills", and the order keeps its defaults: not ready and without a cost.
    const qsizetype count = m_orders.openShots(m_open.id(), part).size();
    const ShotSelection shots{m_open.id(), part};
    const QString verb = isStill ? u"Draw"_s : u"Animate"_s;
    const QString noun = isStill ? u"Still"_s : u"Shot"_s;
    if (count == 0)
        return {.title = verb + u' ' + noun + u's'};
    const bool isReady = m_orders.isReady(shots);
    return {.title = u"%1 %2 %3%4"_s.arg(verb, QString::number(count), noun, count == 1 ? QString() : u"s"_s),
        .ready = isReady,
        .cost = isReady ? m_orders.cost(shots) : QString()};
}

void StoryboardPanelViewModel::order(ShotPart part)
{
    // The title is worked out after act(), from the shots that are open then, and not taken from
    // the stored summary.
    if (m_open.act())
        m_orders.place({m_open.id(), part}, orderFor(part).title);
}

QString StoryboardPanelViewModel::problem() const
{
    // Only one problem is shown at a time: first a text that couldn't be saved, then a failed
    // planning, and last a failed order.
    for (const QString &problem : {m_open.texts().problem(), m_problems.value(m_open.id())}) {
        if (!problem.isEmpty())
            return problem;
    }
    return m_orders.problem(m_open.id());
}

bool StoryboardPanelViewModel::addShot()
{
    // The shot needs its ID from the start, since StoryText finds a shot by it and takes a null
    // one for the film itself.
    return m_open.change(u"Add Shot"_s, [](Storyboard &plan) { plan.shots.append({.id = QUuid::createUuid()}); });
}
