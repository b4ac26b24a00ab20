/*
 * Has the language model divide a script into shots and brings the answer into a storyboard.
 * planShots() asks, unless m_unused already has a plan for the same rules and script, and gives
 * the plan to the function of the caller. If that fails, the plan goes back into m_unused. An
 * answer that reaches the late handler instead is matched by useLate(), which makes the new
 * storyboard from what the question carries. m_planning holds the owners whose planning is
 * running, one for each.
 */
#include "storyboards/story_plans.h"

#include "assistant/assistant.h"
#include "assistant/json_reply.h"
#include "assistant/rewrite_texts.h"
#include "billing/payment.h"
#include "references/attach_reference.h"
#include "shell/shell.h"
#include "store/saved_sequences.h"
#include "store/story_shots.h"

#include <QJsonArray>

// useLate() also knows its questions by this title, so asking and matching must share it.
static const auto questionTitle = u"Plan Storyboard"_s;

namespace {

// A storyboard that is made as soon as it is planned.
struct NewFilm {
    Storyboard film;
    // May be empty; then the plan names the film.
    QString title;
    // The limit is kept with the question, because planIn() needs it again for a late answer.
    qint64 count;
};

} // namespace
template<>
inline constexpr auto describe<NewFilm> = table(
    "NewFilm", field("film", &NewFilm::film), field("title", &NewFilm::title), field("count", &NewFilm::count));

StoryPlans::StoryPlans(const Shell &shell, Payment &payment, Assistant &assistant)
    : m_shell(shell)
    , m_payment(payment)
    , m_assistant(assistant)
{
    connect(&payment.billing(), &BillingState::changed, this, &StoryPlans::changed);
    // The handler is held by the assistant and could be called after this object is gone. The
    // witness is checked first, so useLate() isn't reached then.
    assistant.falAssistant().addLateUse([this, alive = m_whileAlive.witness()](const auto &question, const auto &reply) {
        return !alive.expired() && useLate(question, reply);
    });
}

// The model is asked in exactly these words. Throws PeloraError when a reference has lost its images.
QString StoryPlans::rulesFor(const Storyboard &film, qint64 count, const std::optional<QUuid> &projectID) const
{
    QString rules =
        u"You plan short films for AI models that draw a still image for each shot and then set it in motion. Divide the user's "
        "script into shots that tell it from beginning to end. Number of shots: %1. Reply with one JSON object and nothing else, "
        "with these keys: \"title\" (a short title for the film) and \"shots\" (an array with one object for each shot, in "
        "order). Each shot has the keys \"picture\" (who or what its still image shows, where, the framing and the light; under "
        "60 words) and \"motion\" (what moves from that moment on, and what the camera does; under 30 words). The model that "
        "draws a picture sees no other shot, so describe people, things and places in full each time, in the same words. The "
        "shape of the pictures is %2."_s.arg(QString::number(count), film.shape);
    // stillPrompt() adds the look to each picture, so it would be there twice if the model wrote
    // it too.
    if (!film.style.trimmed().isEmpty())
        rules += u" Every picture gets this look by itself, so leave it out: "_s + film.style;

    QStringList references;
    // The line break keeps a name at the end of the script apart from the style: "@Anna" and
    // "Noir" would otherwise read as "@AnnaNoir".
    const QString text = film.script + u'\n' + film.style;
    for (const SavedReference *reference : storyReferences(m_shell.store.tables(), text, film.referenceIDs, projectID)) {
        // This request is never sent. It is only there to get the name and the bindings of one
        // reference, so each reference starts with a fresh one.
        GenerationRequest request;
        const QString name = attachReference(m_shell, *reference, request);
        references.append(referenceLine(name, *request.referenceBindings));
    }
    // stillReferences() later looks for these names in the text of the picture, so the plan has to
    // contain them as they are written here.
    if (!references.isEmpty()) {
        rules += u"\n\nA word starting with @ names reference pictures that are shown to the model that draws. Wherever a shot "
                 "shows one of them, write its @name in \"picture\", beside a short plain noun, and do not describe how it "
                 "looks:\n"_s
            + references.join(u'\n');
    }
    return rules;
}

static StoryPlans::Plan planIn(const FalAssistant::Reply &reply, qint64 count)
{
    const std::optional<QJsonObject> answer = jsonIn(reply.text);
    if (!answer)
        throw PeloraError(u"The plan came back in a form Pelora could not read. Try again."_s);
    StoryPlans::Plan plan{textOf(answer->value(u"title")), {}, reply.costText()};
    // A shot without a picture is dropped and does not count. If three are wanted and five come,
    // the second without a picture, the first, third and fourth are kept. Fewer than wanted are
    // accepted, and a motion may be empty.
    for (const QJsonValue &shot : answer->value(u"shots").toArray()) {
        const QString picture = textOf(shot[u"picture"]);
        if (!picture.isEmpty() && plan.shots.size() < count)
            plan.shots.append({.id = QUuid::createUuid(), .picture = picture, .motion = textOf(shot[u"motion"])});
    }
    if (plan.shots.isEmpty())
        throw PeloraError(u"The plan came back empty. Try again."_s);
    return plan;
}

// The arguments are taken by value because the coroutine still needs them after it has waited for
// the answer, when those of the caller may be gone.
QCoro::Task<> StoryPlans::planShots(
    QUuid owner, Storyboard film, qint64 count, std::optional<QUuid> projectID, Use use, std::optional<QString> newTitle)
{
    // This comes before the owner is entered, so a second call can't remove the mark of the first
    // when it returns.
    if (m_planning.contains(owner))
        co_return;
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local); // until the plan is in its storyboard
    m_planning.insert(owner);
    Q_EMIT changed();
    // Clears the mark also when something below throws; otherwise the owner could not plan again.
    const auto end = m_whileAlive.atEnd([this, owner] {
        m_planning.remove(owner);
        Q_EMIT changed();
    });

    // The rules hold the number of shots, the shape, the look and the references, so a change to
    // one of these asks anew and does not find the old plan.
    const std::pair asked(rulesFor(film, count, projectID), film.script);
    if (!m_unused.contains(asked)) {
        // Only a question for a new storyboard carries its film in forLater. An empty title counts
        // as one, since newTitle is set then.
        const FalAssistant::Question question{.system = asked.first,
            .message = film.script,
            .feature = u"storyboard-plan"_s,
            .title = questionTitle,
            .detail = film.script,
            .projectID = projectID,
            .forLater = newTitle ? encodeJson(NewFilm{film, *newTitle, count}) : QByteArray()};
        const FalAssistant::Reply reply = co_await m_whileAlive(m_assistant.falAssistant().ask(question));
        // If the answer can't be read, planIn() throws before anything is stored, and the next try
        // asks the model again.
        m_unused.insert(asked, planIn(reply, count));
    }
    const Plan plan = m_unused.take(asked);
    bool used = false;
    // The plan was taken out above, and goes back in when use() returns false or throws. Only a
    // true result leaves it out for good.
    const auto keep = qScopeGuard([&] {
        if (!used)
            m_unused.insert(asked, plan);
    });
    used = use(plan);
}

// New shots for a storyboard wait until the user has them planned again: it may have changed since.
bool StoryPlans::useLate(const AssistantQuestion &question, const AssistantReply &reply)
{
    // Both must fit: the title says that the question is from here, and the film says that a new
    // storyboard was wanted.
    const auto asked = decodeJsonIfValid<NewFilm>(question.forLater);
    if (question.title != questionTitle || !asked)
        return false;
    createPlanned(asked->film, asked->title, question.projectID, planIn(reply, asked->count), false);
    return true;
}

QUuid StoryPlans::createPlanned(
    Storyboard film, const QString &title, const std::optional<QUuid> &projectID, const Plan &plan, bool isShown)
{
    film.shots = plan.shots;
    // A title of spaces counts as none. If that of the plan is blank too, createStoryboard()
    // leaves the naming to the library.
    const QUuid id = createStoryboard(film, title.trimmed().isEmpty() ? plan.title : title, projectID);
    // The title is read back from the table, because the storyboard may have been given one there.
    const QString made = m_shell.store.tables().sequences.record(id)->title;
    // With a cost of "1 credit", the notice for a film called Harbor begins “Harbor” is planned ·
    // 1 credit.
    const QString cost = plan.costText ? u" · "_s + *plan.costText : QString();
    Q_EMIT m_shell.store.notice(u"“%1” is planned%2.%3"_s.arg(made, cost, isShown ? QString() : u" Find it under Sequences."_s));
    return id;
}

QUuid StoryPlans::createStoryboard(const Storyboard &film, const QString &title, const std::optional<QUuid> &projectID)
{
    const Tables &tables = m_shell.store.tables();
    // The project may have been deleted while the plan was made. The storyboard is then created
    // without one, so that the plan isn't lost.
    const std::optional<QUuid> place = projectID && tables.projects.record(*projectID) ? projectID : std::nullopt;
    const QString given = title.trimmed();
    const QUuid id = m_shell.store.requireLibrary().edit({u"New Storyboard"_s, LibraryTable::sequences}, [&](Edit &edit) {
        const QUuid id = m_shell.savedSequences.createSequence({}, place, given.isEmpty() ? std::nullopt : std::optional(given));
        // The row exists only after createSequence(), so it is looked up here, inside the same
        // edit.
        m_shell.savedSequences.changeSequence(
            edit, *tables.sequences.record(id), [&](SequenceDraft &draft) { draft.storyboard = film; });
        return id;
    });
    Q_EMIT m_shell.store.used(u"storyboard.create"_s);
    return id;
}

QString StoryPlans::priceText() const
{
    const std::optional<ProviderID> payer = m_payment.billing().questionPayer();
    if (!payer)
        return {};
    // Any payer other than credits is described as the user's own key.
    return payer == ProviderID::credits ? u"Costs about 1 credit."_s : u"Costs about a cent, billed to your fal.ai key."_s;
}
