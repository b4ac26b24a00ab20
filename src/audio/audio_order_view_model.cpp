#include "audio/audio_order_view_model.h"

#include "billing/payment.h"
#include "jobs/jobs.h"
#include "model/sound_request.h"
#include "model/spend.h"
#include "shell/alerts.h"
#include "store/library_store.h"

#include <QGuiApplication>
#include <QStyleHints>

AudioOrderViewModel::AudioOrderViewModel(
    const Shell &shell, Payment &payment, Jobs &jobs, ComposerState &composer, const AudioDraft &draft)
    : m_shell(shell)
    , m_payment(payment)
    , m_jobs(jobs)
    , m_composer(composer)
    , m_draft(draft)
{
    m_priceCheck.setSingleShot(true);
    m_priceCheck.setInterval(250);
    connect(&m_priceCheck, &QTimer::timeout, this,
        [this] { m_payment.spending().askForPrices({m_draft.model().id}, ProviderID::credits); });
    const auto begin = [this] {
        update();
        if (m_shown)
            m_priceCheck.start();
    };
    connect(&draft, &AudioDraft::changed, this, begin);
    connect(&payment.billing(), &BillingState::changed, this, begin);
    connect(&payment.billing(), &BillingState::pricesChanged, this, &AudioOrderViewModel::update);
    connect(&payment.pricing(), &FalPricing::changed, this, &AudioOrderViewModel::update);
    connect(&composer, &ComposerState::projectChanged, this, &AudioOrderViewModel::forgetRefusal);
    connect(&composer, &ComposerState::messageChanged, this, [this] { m_refused.reset(); });
    composer.reportErrorsOf(*this);
    connect(this, &ViewModel::errorChanged, this, [this] {
        if (!error().isEmpty())
            m_refused = m_draft.request();
    });
    update();
}

void AudioOrderViewModel::setShown(bool shown)
{
    m_shown = shown;
    if (shown)
        m_priceCheck.start();
}

void AudioOrderViewModel::update()
{
    if (m_refused && *m_refused != m_draft.request())
        forgetRefusal();
    const OrderCost cost = this->cost();
    if (!m_draft.hasText())
        m_price.clear();
    else if (cost.dollars)
        m_price = Spend::estimate(*cost.dollars, true);
    else
        m_price = cost.allCredits() ? Spend::price(*cost.allCredits()) : QString();

    m_notices.clear();
    if (const QString note = paymentNote(); !note.isEmpty())
        m_notices.append(ComposerNotice::aboutPayment(note, m_shell.settingsTabs));
    if (const auto problem = promptTooLong(m_draft.liveText(), m_draft.model()))
        m_notices.append({.text = *problem, .warning = true});
    const std::optional<Shortfall> shortfall = m_draft.hasText() ? m_payment.spending().shortfall(cost) : std::nullopt;
    if (shortfall)
        m_notices.append(ComposerNotice::about(*shortfall, m_shell.settingsTabs));
    Q_EMIT changed();
}

// An error goes when its cause may have gone.
void AudioOrderViewModel::forgetRefusal()
{
    if (m_refused)
        m_composer.dismissMessage();
}

OrderCost AudioOrderViewModel::cost() const
{
    GenerationRequest request = m_draft.request();
    request.prompt = m_draft.liveText();
    return m_payment.spending().cost({request});
}

QString AudioOrderViewModel::paymentNote() const
{
    const BillingState &billing = m_payment.billing();
    const ProviderID payer = billing.payer(ProviderID::credits);
    if (billing.lacksKey(payer)) {
        return payer == ProviderID::credits ? u"Making sound uses Pelora Credits. Sign in under Settings → Account."_s
                                            : u"Add your fal.ai key under Settings → fal.ai Key."_s;
    }
    if (payer == ProviderID::credits && !billing.accepts(m_draft.model().id))
        return u"Credits cannot pay for %1 yet. Choose another model."_s.arg(m_draft.model().name);
    return {};
}

bool AudioOrderViewModel::isReady() const
{
    return m_draft.hasText() && !promptTooLong(m_draft.liveText(), m_draft.model()) && !m_draft.missing()
        && paymentNote().isEmpty();
}

QString AudioOrderViewModel::tip() const
{
    if (const FalModel::TextInput *missing = m_draft.missing())
        return u"%1 needs %2."_s.arg(m_draft.model().name, missing->label.toLower());
    if (m_payment.billing().payer(ProviderID::credits) == ProviderID::credits)
        return u"Paid from your Pelora Credits. A generation that fails costs nothing."_s;
    return u"Paid by your own fal.ai key. Estimated from fal.ai's list prices; your actual charge may differ."_s;
}

void AudioOrderViewModel::generate()
{
    if (busy() || m_shell.alerts.asking() || !isReady())
        return;
    const GenerationRequest request = m_draft.request();
    if (request == m_ordered && !m_pause.hasExpired())
        return;
    const OrderTerms seen = m_jobs.orders().terms({request});
    m_payment.spending().confirm(
        this, cost(), {.answer = u"Generate"_s, .subject = u"This sound"_s}, [=, this] { run(order(request, seen)); });
}

QCoro::Task<> AudioOrderViewModel::order(GenerationRequest request, OrderTerms seen)
{
    const QString model = m_draft.model().name;
    const QString things[]{u"the voice"_s, u"the music"_s, u"the sound effect"_s};
    const QString thing = things[int(m_draft.kind())];
    const std::optional<QUuid> projectID = m_composer.projectID();
    co_await m_whileAlive(m_jobs.orders().settled(seen));

    const Project *project = m_shell.store.tables().projects.record(projectID.value_or(QUuid()));
    m_jobs.orders().enqueueRequests({request}, project ? projectID : std::nullopt);
    m_ordered = request;
    m_pause.setRemainingTime(3 * QGuiApplication::styleHints()->mouseDoubleClickInterval());
    m_composer.report(
        u"Making %1 with %2. It will appear in %3 when it is ready."_s.arg(thing, model, project ? project->name : u"Inbox"_s));
}
