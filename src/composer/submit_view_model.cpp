/*
 * Takes a press of the submit button from the text to finished work. run() parses the text here,
 * or has it interpreted and stops so that the user can review the reading; the next press carries
 * that reading out through the router, the spending confirmation and follow(). Two things are
 * remembered between presses: the reading, dropped when the text or mode changes, and the
 * situation in which an error arose, against which later changes are compared to tell when the
 * error can go.
 */
#include "composer/submit_view_model.h"

#include "billing/payment.h"
#include "composer/composer_costs.h"
#include "composer/local_intent_parser.h"
#include "shell/alerts.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

SubmitViewModel::SubmitViewModel(const Shell &shell, Payment &payment, FalAssistant &assistant, Jobs &jobs, GalleryCells &cells,
    ComposerState &composer, const IntentPreview &preview, const ComposerCosts &costs)
    : m_shell(shell)
    , m_payment(payment)
    , m_composer(composer)
    , m_preview(preview)
    , m_costs(costs)
    , m_router(shell, jobs, cells, composer)
    , m_interpreter(shell, payment, assistant, composer)
{
    connect(&costs, &ComposerCosts::changed, this, &SubmitViewModel::changed); // it also follows the text, models and mode
    connect(&costs, &ComposerCosts::changed, this, &SubmitViewModel::forgetRefusal);
    connect(&composer, &ComposerState::importingReferencesChanged, this, &SubmitViewModel::changed);
    connect(&composer, &ComposerState::projectChanged, this, &SubmitViewModel::forgetRefusal);
    connect(&composer, &ComposerState::seedChanged, this, &SubmitViewModel::forgetRefusal);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::assets)
            forgetRefusal();
    });
    connect(&composer, &ComposerState::messageChanged, this, [this] {
        // Emptied before the signal, so listeners already see the new state, and nothing is
        // emitted if there was no refusal.
        if (std::exchange(m_refused, std::nullopt))
            Q_EMIT changed();
    });
    connect(&composer, &ComposerState::textChanged, this, &SubmitViewModel::forgetReading);
    connect(&composer, &ComposerState::modeChanged, this, [this] {
        forgetReading();
        m_composer.dismissMessage();
    });
    connect(this, &ViewModel::busyChanged, this, [this] {
        // Can end the interpreting state but not begin it. interpret() sets the flag before the
        // work starts, so the change to busy keeps it and the change back clears it.
        m_interpreting = m_interpreting && busy();
        Q_EMIT changed();
    });
    // Slots run in the order of their connection, and a new message clears m_refused above. The
    // composer is therefore linked to the errors first, and the refusal is kept afterwards.
    composer.reportErrorsOf(*this);
    connect(this, &ViewModel::errorChanged, this, [this] {
        if (!error().isEmpty())
            keepRefusal();
    });
}

QString SubmitViewModel::title() const
{
    if (m_interpreting)
        return u"Interpreting…"_s;
    if (needsInterpretation())
        return u"Interpret"_s;
    if (m_composer.mode() == ComposerMode::command)
        return u"Run"_s;
    // None or one model gives "Generate", two or more "Generate & Compare".
    return m_composer.models().selectedModels().size() < 2 ? u"Generate"_s : u"Generate & Compare"_s;
}

QString SubmitViewModel::cost() const
{
    return m_costs.label();
}

QString SubmitViewModel::spokenTitle() const
{
    return cost().isEmpty() ? title() : title() + u", "_s + m_costs.spokenLabel();
}

QString SubmitViewModel::tip() const
{
    return m_reading ? label(m_reading->intent) + u" · Return"_s : m_costs.tip();
}

QString SubmitViewModel::review() const
{
    return m_reading ? u"Review: "_s + m_reading->summary : QString();
}

void SubmitViewModel::forgetReading()
{
    if (std::exchange(m_reading, std::nullopt))
        Q_EMIT changed();
}

// A snapshot of what may have caused a refusal. The trashed references are listed apart, because
// restoring an image leaves the ids in the request as they were and would otherwise go unnoticed.
SubmitViewModel::Situation SubmitViewModel::situation() const
{
    const BillingState &billing = m_payment.billing();
    QList<QUuid> trashed = m_composer.request().referenceIDs;
    trashed.removeIf([this](const QUuid &id) { return !isTrashed(m_shell.store.tables().assets.record(id)); });
    return {m_composer.request(), trashed, m_composer.models().selectedModels(), m_composer.projectID(), m_composer.seedText(),
        billing.current(), billing.hasFalKey(), m_payment.account().signedIn()};
}

void SubmitViewModel::keepRefusal()
{
    m_refused = situation();
    Q_EMIT changed();
}

// An error goes when its cause may have gone.
void SubmitViewModel::forgetRefusal()
{
    // m_refused isn't cleared here; the handler of messageChanged does that.
    if (m_refused && *m_refused != situation())
        m_composer.dismissMessage();
}

bool SubmitViewModel::needsInterpretation(const PeloraIntent &intent) const
{
    // In command mode a request to generate also goes to the interpreter, not just text that the
    // parser couldn't place. An existing reading ends this, so a reading that is itself unknown
    // isn't interpreted again and again.
    const bool unclear = std::holds_alternative<Intent::Unknown>(intent) || std::holds_alternative<Intent::GenerateMedia>(intent);
    return unclear && !m_reading && m_composer.mode() == ComposerMode::command && m_interpreter.isOn();
}

void SubmitViewModel::press()
{
    if (m_composer.hasPrompt())
        run();
    else
        m_composer.focus();
}

void SubmitViewModel::run()
{
    if (busy() || isWaiting() || m_shell.alerts.asking() || !m_composer.hasPrompt())
        return;
    if (m_refused)
        m_composer.dismissMessage();
    // Read anew: what the button shows may be older than the text.
    const PeloraIntent intent = m_reading ? m_reading->intent : LocalIntentParser::parse(m_composer.text(), m_composer.mode());
    if (needsInterpretation(intent))
        return interpret();
    // A reading is tied to the items selected when it was made; carrying it out on others would
    // change items that the user didn't review.
    if (m_reading && m_reading->selection != m_shell.state.selection()) {
        m_composer.reportError(u"The selection changed. Re-enter the instruction to review it for this selection."_s);
        return;
    }
    // Other intents are confirmed with an empty cost.
    const OrderCost cost = std::holds_alternative<Intent::GenerateMedia>(intent) ? m_costs.cost() : OrderCost();
    PeloraCommandRouter::Work work;
    // When routing throws, nothing is confirmed or started. Otherwise the work starts in the
    // callback, which holds a copy because run() may have returned by then.
    if (attempt([&] { work = m_router.route(intent); })) {
        m_payment.spending().confirm(this, cost, {.answer = u"Generate"_s, .subject = u"This request"_s, .tellsBalance = true},
            [this, work] { follow(work()); });
    }
}

void SubmitViewModel::interpret()
{
    m_interpreting = true;
    // The qualifier is needed because this class's own run() hides the base's. Nothing is carried
    // out here: the reading is stored and waits for the next press.
    ViewModel::run(m_interpreter.read(), [this](const CommandInterpreter::Reading &reading) {
        m_reading = reading;
        // The amount is passed in whole millionths of a credit: 0.25 becomes 250000. The plural
        // below goes by the displayed text, so whatever doesn't read exactly "1" gets an s.
        const QString credits = CreditsClient::display(std::llround(reading.credits * 1e6));
        m_composer.report(u"Interpreted · %1 credit%2. Review the action, then press Run or Generate."_s.arg(
            credits, credits == u"1" ? QString() : u"s"_s));
    });
}

void SubmitViewModel::follow(QCoro::Task<bool> work)
{
    // Work can fail by returning false as well as by an error, and both keep the refusal. After a
    // success carriedOut is emitted if the prompt is empty by then; text still standing there
    // holds it back.
    ViewModel::run(std::move(work), [this](bool done) {
        if (!done)
            keepRefusal();
        else if (!m_composer.hasPrompt())
            Q_EMIT carriedOut();
    });
}
