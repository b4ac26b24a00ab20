/*
 * Orders the stills and clips of a film, from the price on show to the jobs in the queue. place()
 * makes an Item of each chosen shot, has the cost confirmed and passes the Order to begin(), which
 * waits for cancelled jobs to settle, may ask about doubtful charges, and ends in buy(). Time
 * passes on the way, so buy() compares each Item with the library once more. An earlier job for
 * the same picture or clip is looked up for each shot, so that what has been paid is taken up
 * instead of bought twice.
 */
#include "storyboards/shot_orders.h"

#include "base/text.h"
#include "billing/payment.h"
#include "jobs/jobs.h"
#include "shell/alerts.h"
#include "store/saved_sequences.h"
#include "storyboards/shot_requests.h"

#include <algorithm>

// One shot of an order, as it stood when the button was pressed.
struct ShotOrders::Item {
    GenerationRequest request;
    QUuid shown;              // what the shot shows until then; null for nothing
    QUuid earlier = {};       // a job that ended without a result and was for the same, or null
    bool isRetryable = false; // it had this very request; else only what it has paid for is of use
};

struct ShotOrders::Order {
    ShotSelection shots;
    QList<Item> items;
    OrderTerms terms;
    QSet<QUuid> agreed = {}; // earlier jobs that may have been paid, and are bought again all the same
};

ShotOrders::ShotOrders(const Shell &shell, Payment &payment, Jobs &jobs, const IsPlanning &isPlanning)
    : m_shell(shell)
    , m_payment(payment)
    , m_jobs(jobs)
    , m_isPlanning(isPlanning)
{
    // Undo brings back the clips that a film played before, without those that its shots have got since.
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        // Queued, so that the film is changed after the store has finished telling of this change
        // and not in its midst. The id is captured because the row may be gone by then.
        for (const ClipSequence *film : changes.changed<ClipSequence>()) {
            const auto follow = [this, id = film->id] { m_shell.savedSequences.followShots(id); };
            QMetaObject::invokeMethod(this, follow, Qt::QueuedConnection);
        }
    });
    connect(&m_models, &ShotModels::changed, this, &ShotOrders::changed);
    connect(&payment.billing(), &BillingState::changed, this, &ShotOrders::changed);
    connect(&payment.billing(), &BillingState::pricesChanged, this, &ShotOrders::changed);
    connect(&payment.pricing(), &FalPricing::changed, this, &ShotOrders::changed);
    // Unlike a connection, this hook isn't cut when the object goes, so the witness is asked
    // before anything of it is touched.
    jobs.steps().afterSaving.push_back([this, alive = m_whileAlive.witness()](JobRun run, QList<QUuid>) -> QCoro::Task<> {
        if (!alive.expired())
            followClip(run.request);
        co_return;
    });
}

// A film plays a new clip as soon as that is there, whether its editor is open or not.
void ShotOrders::followClip(const GenerationRequest &request)
{
    // Stills end here, as do videos that weren't made for a shot.
    if (!request.storyShot || request.relationship != RelationshipType::imageToVideo)
        return;
    QUuid filmID;
    // The film is found by the shot that the request names. If several plans hold that shot, the
    // last one counts.
    for (const ClipSequence *film : m_shell.store.tables().sequences.rows()) {
        const std::optional<Storyboard> plan = film->storyboard();
        if (plan && std::ranges::find(plan->shots, *request.storyShot, &StoryShot::id) != plan->shots.end())
            filmID = film->id;
    }
    m_shell.savedSequences.followShots(filmID);
}

std::optional<Storyboard> ShotOrders::plan(const QUuid &filmID) const
{
    const ClipSequence *film = m_shell.store.tables().sequences.record(filmID);
    if (!isLive(film))
        return std::nullopt;
    // Reads the plan again only when the stored data differs from that of the last call. As the
    // data itself is the key, neither an edit nor a question about another film can get an old
    // plan.
    if (m_plan.first != film->storyboardData)
        m_plan = {film->storyboardData, film->storyboard()};
    return m_plan.second;
}

static bool isBlank(const QString &text)
{
    return QStringView(text).trimmed().isEmpty();
}

// Null for nothing.
static QUuid shown(const Tables &tables, const StoryShot &shot, ShotPart part)
{
    const Asset *asset = part == ShotPart::still ? still(tables, shot) : clip(tables, shot);
    return asset ? asset->id : QUuid();
}

// Whether the shot has what this is made from, and it isn't being made already.
bool ShotOrders::isPossible(const Storyboard &plan, const StoryShot &shot, ShotPart part) const
{
    const Tables &tables = m_shell.store.tables();
    if (isBeingMade(tables, shot, part))
        return false;
    if (part == ShotPart::still)
        return !isBlank(shot.picture);
    const std::optional<FalModel> model = m_models.model(part, plan);
    // A clip starts from the still, so that must be there. A blank motion is accepted only from a
    // model that is known to need no prompt; one that hasn't been read yet doesn't count as such.
    return still(tables, shot) && (!isBlank(shot.motion) || (model && !model->option().needsPrompt));
}

QList<StoryShot> ShotOrders::chosen(const ShotSelection &shots) const
{
    const Tables &tables = m_shell.store.tables();
    const std::optional<Storyboard> plan = this->plan(shots.filmID);
    QList<StoryShot> chosen = plan ? plan->shots : QList<StoryShot>();
    chosen.removeIf([&](const StoryShot &shot) {
        // A shot that is named is taken even if it shows something already, which makes it anew.
        // Without a name only untouched shots are meant: of five shots, one with a still and one
        // with only a clip, three are left to draw, provided that each has a picture described.
        const bool isMeant = shots.shotID ? shot.id == shots.shotID
                                          : shown(tables, shot, shots.part).isNull() && !clip(tables, shot)
                && !isBeingMade(tables, shot, ShotPart::still) && !isBeingMade(tables, shot, ShotPart::clip);
        return !isMeant || !isPossible(*plan, shot, shots.part);
    });
    return chosen;
}

QList<QUuid> ShotOrders::openShots(const QUuid &filmID, ShotPart part) const
{
    QList<QUuid> ids;
    for (const StoryShot &shot : chosen({filmID, part}))
        ids.append(shot.id);
    return ids;
}

// None until it has been read.
std::optional<FalModel> ShotOrders::modelFor(
    const ClipSequence &film, const Storyboard &plan, const StoryShot &shot, ShotPart part) const
{
    // Only stills take references; a clip uses the model of the plan in any case.
    const bool refers = part == ShotPart::still && !stillReferences(m_shell.store.tables(), film, plan, shot).isEmpty();
    return refers ? m_models.modelWithReferences(plan) : m_models.model(part, plan);
}

// Callers rely on this before they use the film, its plan and its models without a check: a true
// result means that the film is live, its plan can be read, at least one shot is chosen, and each
// chosen shot has a model that has been read.
bool ShotOrders::isReady(const ShotSelection &shots) const
{
    const QList<StoryShot> chosen = this->chosen(shots);
    if (chosen.isEmpty() || isBeginning(shots.filmID) || m_isPlanning(shots.filmID))
        return false;
    // Some shot was chosen, so plan() has found the film, and neither of these can be empty.
    const ClipSequence &film = *m_shell.store.tables().sequences.record(shots.filmID);
    const Storyboard plan = *this->plan(film.id);
    return std::ranges::all_of(chosen, [&](const StoryShot &shot) { return modelFor(film, plan, shot, shots.part).has_value(); });
}

// Call it only for shots that isReady() has let through, since the model, and for a clip the
// still, are used unchecked.
ShotOrders::Item ShotOrders::item(const ClipSequence &film, const Storyboard &plan, const StoryShot &shot, ShotPart part) const
{
    const Tables &tables = m_shell.store.tables();
    const bool creditsPay = m_payment.billing().creditsChosen();
    const auto requestFor = [&](const FalModel &model) {
        return part == ShotPart::still ? stillRequest(m_shell, film, plan, shot, model, creditsPay)
                                       : clipRequest(*still(tables, shot), plan, shot, model, creditsPay);
    };
    const FalModel model = *modelFor(film, plan, shot, part);
    Item item{.request = requestFor(model), .shown = shown(tables, shot, part)};

    const GenerationJob *job = newerJob(tables, shot, part);
    if (!job || jobOffer(m_shell.store, *job, false) == JobOffer::none)
        return item;
    std::optional<GenerationRequest> before = requestOf(*m_shell.store.library(), *job);
    // Looked up only if the earlier job used another model. If the catalog doesn't have that one,
    // the comparison below is made with the new request.
    const std::optional<FalModel> modelBefore =
        before && before->model != model.id ? m_shell.catalog.model(before->model) : std::nullopt;
    // Another model may make the same shape in another size.
    const GenerationRequest same = modelBefore ? requestFor(*modelBefore) : item.request;
    // Prompt, size and references decide whether the job was for the same. Say it ran on a model
    // that makes 1024 pixels of this shape, and the film now uses one that makes 1280: the request
    // is built again for the old model, gives 1024, and matches. A changed prompt doesn't, and the
    // shot is ordered as new.
    if (!before || before->prompt != same.prompt || before->size != same.size || before->referenceIDs != same.referenceIDs)
        return item;
    item.earlier = job->id;
    // Who pays may have changed since, and that doesn't make it another request, so both fields
    // are levelled before the comparison. The model still counts: after a change of model the
    // earlier job is remembered, but isn't retryable.
    before->provider = item.request.provider;
    before->creditRequestID.reset();
    item.isRetryable = *before == item.request;
    return item;
}

// Throws PeloraError with the reason why they can't be ordered.
QList<ShotOrders::Item> ShotOrders::items(const ShotSelection &shots) const
{
    QList<Item> items;
    // An empty list stands for an order that isn't ready, so callers needn't ask first.
    if (!isReady(shots))
        return items;
    const ClipSequence &film = *m_shell.store.tables().sequences.record(shots.filmID);
    const Storyboard plan = *this->plan(film.id);
    for (const StoryShot &shot : chosen(shots))
        items.append(item(film, plan, shot, shots.part));
    return items;
}

RetryBuys ShotOrders::buys(const Item &item) const
{
    return item.earlier.isNull() ? RetryBuys::anew : m_jobs.queue().retryBuys(item.earlier);
}

// The requests that are still to be paid: of three items, one of which has a job with nothing left
// to buy, two are returned.
QList<GenerationRequest> ShotOrders::unpaid(const QList<Item> &items) const
{
    QList<GenerationRequest> requests;
    for (const Item &item : items) {
        if (buys(item) != RetryBuys::nothing)
            requests.append(item.request);
    }
    return requests;
}

QString ShotOrders::cost(const ShotSelection &shots) const
{
    QList<Item> items;
    try {
        items = this->items(shots);
    } catch (const PeloraError &) {
        // Why they can't be ordered is said when the user tries to.
    }
    // Nothing to order gives no text at all, unlike an order whose every item is paid already.
    if (items.isEmpty())
        return {};
    const QList<GenerationRequest> unpaid = this->unpaid(items);
    if (unpaid.isEmpty())
        return u"Nothing more to pay."_s;
    const Spending &spending = m_payment.spending();
    // If the means don't suffice, the user reads what is missing in place of the price.
    const std::optional<Shortfall> shortfall = spending.shortfall(spending.cost(unpaid));
    return shortfall ? shortfall->text() : payingWithText({.requests = unpaid}, m_payment);
}

void ShotOrders::place(const ShotSelection &shots, const QString &button)
{
    // While a question is open, a second press does nothing, so an order can't be confirmed twice
    // over.
    if (!isReady(shots) || m_shell.alerts.asking())
        return;
    setProblem(shots.filmID, {});
    try {
        const QList<Item> items = this->items(shots);
        const QList<GenerationRequest> unpaid = this->unpaid(items);
        // The terms are fixed before the user is asked, and begin() checks them after the answer.
        // The order is copied into the callback, since this call has returned by then.
        const Order order{shots, items, m_jobs.orders().terms(unpaid)};
        const Spending &spending = m_payment.spending();
        spending.confirm(this, spending.cost(unpaid), {.answer = button}, [=, this] { begin(order); });
    } catch (const PeloraError &error) {
        setProblem(shots.filmID, error.message());
    }
}

QCoro::Task<> ShotOrders::begin(Order order)
{
    const QUuid filmID = order.shots.filmID;
    // Asked again, because the user may have taken time to confirm, and because the answers in
    // asksToBuyAgain() lead here as well.
    if (isBeginning(filmID) || m_isPlanning(filmID))
        co_return;
    // Marked before the first wait, so that the film can't be ordered again meanwhile.
    m_beginning.insert(filmID);
    Q_EMIT changed();
    // Takes the mark off on each way out, whether the order was bought, failed or ended in a
    // question.
    const auto end = m_whileAlive.atEnd([this, filmID] {
        m_beginning.remove(filmID);
        Q_EMIT changed();
    });
    try {
        co_await m_whileAlive(m_jobs.orders().settled(order.terms));
        // From here on the order holds only the shots whose earlier job is known to have stopped,
        // or that had none.
        order.items = co_await m_whileAlive(stopped(order));
        co_await m_whileAlive(m_jobs.orders().settled(order.terms)); // another workspace may be open
        // If there is something to ask, this run ends without buying, and the user's answer begins
        // a new one.
        if (!asksToBuyAgain(order))
            buy(order);
    } catch (const PeloraError &error) {
        setProblem(filmID, error.message());
    }
}

// What was cancelled may still finish, and be charged then. Those shots wait until that is known.
QCoro::Task<QList<ShotOrders::Item>> ShotOrders::stopped(Order order)
{
    QList<Item> items;
    for (const Item &item : std::as_const(order.items)) {
        // Caught for each shot, so that one whose job is still in doubt drops out alone and the
        // others are ordered.
        try {
            const JobRecord earlier{m_shell.store.library(), item.earlier};
            if (!item.earlier.isNull())
                co_await m_whileAlive(m_jobs.queue().cancelled().checkStopped(earlier));
            items.append(item);
        } catch (const PeloraError &error) {
            setProblem(order.shots.filmID, error.message());
        }
    }
    co_return items;
}

// Whoever agrees, or leaves those shots out, begins the order again.
bool ShotOrders::asksToBuyAgain(const Order &order)
{
    // Two orders come of one. With four items, one of them doubtful, "Leave Out" goes on with
    // three, and "Pay Again" with all four and the doubtful job marked as agreed. That mark keeps
    // the next run from asking about the same job; another that has become doubtful since is asked
    // about by itself.
    Order agreed = order, rest = order;
    rest.items.removeIf([&](const Item &item) {
        const bool isDoubtful = buys(item) == RetryBuys::again && !order.agreed.contains(item.earlier);
        if (isDoubtful)
            agreed.agreed.insert(item.earlier);
        return isDoubtful;
    });
    const qsizetype count = order.items.size() - rest.items.size();
    if (count == 0)
        return false;
    const auto goOn = [this](const Order &order) { return [this, order] { begin(order); }; };
    // If all items are doubtful, nothing would remain to order, so the choice is to cancel.
    const Choice without = rest.items.isEmpty() ? Choice{.title = u"Cancel"_s, .action = [] {}}
                                                : Choice{.title = u"Leave Out"_s, .action = goOn(rest)};
    m_shell.alerts.ask({.title = u"Pay for this again?"_s,
        .message = u"%1 may have been charged before, and the result can’t be found. To order it again is a new purchase. Check "
                   "the requests in your fal.ai account first."_s.arg(
                       counted(count, order.shots.part == ShotPart::still ? u"still"_s : u"clip"_s)),
        .answers = {without, {.title = u"Pay Again"_s, .action = goOn(agreed)}},
        .returnWaits = true});
    return true;
}

// Nothing waits in here, so that what is bought is what the library lacks at this moment.
void ShotOrders::buy(const Order &order)
{
    const Tables &tables = m_shell.store.tables();
    const auto &[filmID, part, shotID] = order.shots;
    // Read again, as the film may have gone to the Trash, or its shots been changed, since the
    // button was pressed.
    const std::optional<Storyboard> plan = this->plan(filmID);
    if (!plan)
        return;
    QList<GenerationRequest> anew;
    QList<QUuid> takenUp;
    for (const Item &item : order.items) {
        const auto shot = std::ranges::find(plan->shots, *item.request.storyShot, &StoryShot::id);
        // Leaves out a shot that was deleted, that is being made by now, or that shows something
        // other than when the button was pressed, since its result may have arrived in the
        // meantime.
        if (shot == plan->shots.end() || isBeingMade(tables, *shot, part) || shown(tables, *shot, part) != item.shown)
            continue;
        const RetryBuys buys = this->buys(item);
        if (buys == RetryBuys::again && !order.agreed.contains(item.earlier))
            continue;
        // The earlier job is taken up when it had this very request, or when buys() finds nothing
        // or once, even if the film has changed its model since. The rest become new jobs.
        if (item.isRetryable || buys == RetryBuys::nothing || buys == RetryBuys::once)
            takenUp.append(item.earlier);
        else
            anew.append(item.request);
    }
    if (anew.isEmpty() && takenUp.isEmpty())
        return;
    // The film is there: plan() has just found it, and nothing has waited since.
    if (!anew.isEmpty())
        m_jobs.orders().enqueueRequests(anew, tables.sequences.record(filmID)->projectID);
    for (const QUuid &jobID : std::as_const(takenUp)) {
        // Caught for each job, so that one that can't be queued doesn't hold up the next.
        try {
            m_jobs.queue().requeue(jobID);
        } catch (const PeloraError &error) {
            setProblem(filmID, error.message());
        }
    }
    // The film keeps its model, whichever will be the preferred one.
    if (const std::optional<ModelPickerRow> row = m_models.row(part, *plan); row && (*plan.*ShotModels::field(part)).isEmpty()) {
        // Stores the model of the plain row, even if stills with references were drawn by its
        // editing counterpart, because that is derived from this one each time.
        m_shell.savedSequences.changeStoryboard(
            filmID, {}, [&](Storyboard &plan) { plan.*ShotModels::field(part) = row->modelID(); });
    }
    Q_EMIT m_shell.store.used(part == ShotPart::still ? u"storyboard.stills"_s : u"storyboard.clips"_s);
}

QString ShotOrders::problem(const QUuid &filmID) const
{
    // The film's own problem goes first. The other concerns the models of the film that was
    // prepared last.
    const QString problem = m_problems.value(filmID);
    return problem.isEmpty() ? m_models.problem() : problem;
}

void ShotOrders::setProblem(const QUuid &filmID, const QString &problem)
{
    // A film without an entry counts as having an empty problem, so clearing it before each order
    // emits nothing unless there was one.
    if (m_problems.value(filmID) == problem)
        return;
    m_problems.insert(filmID, problem);
    Q_EMIT changed();
}
