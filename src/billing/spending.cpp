#include "billing/spending.h"

#include "billing/payment.h"
#include "model/spend.h"
#include "providers/fal_catalog.h"
#include "shell/alerts.h"

#include <QGuiApplication>
#include <QPointer>
#include <QStyleHints>

Spending::Spending(Alerts &alerts, const FalCatalog &catalog, Payment &payment)
    : m_alerts(alerts)
    , m_catalog(catalog)
    , m_payment(payment)
{
}

void Spending::askForPrices(const QStringList &modelIDs, ProviderID named)
{
    BillingState &billing = m_payment.billing();
    if (billing.payer(named) == ProviderID::credits)
        billing.refresh(modelIDs);
    if (billing.hasFalKey())
        m_payment.pricing().refresh(modelIDs, *billing.key(ProviderID::fal), m_payment.providerSession());
}

Billing Spending::payer(const QList<GenerationRequest> &requests) const
{
    const ProviderID named = requests.isEmpty() ? ProviderID::fal : requests.first().provider;
    return m_payment.billing().payer(named) == ProviderID::credits ? Billing::credits : Billing::ownKey;
}

bool Spending::canPay(const QList<GenerationRequest> &requests) const
{
    const auto isAccepted = [&](const GenerationRequest &request) { return m_payment.billing().accepts(request.model); };
    return payer(requests) == Billing::ownKey || std::ranges::all_of(requests, isAccepted);
}

OrderCost Spending::cost(const QList<GenerationRequest> &requests) const
{
    OrderCost cost;
    if (requests.isEmpty())
        return cost;
    const BillingState &billing = m_payment.billing();
    if (payer(requests) == Billing::credits)
        cost.credits = OrderCost::Credits();
    else
        cost.dollars = 0;
    for (const GenerationRequest &request : requests) {
        const std::optional<FalModel> model = m_catalog.model(request.model);
        if (!cost.credits) {
            const auto dollars = model ? m_payment.pricing().estimate(request, *model) : std::nullopt;
            cost.dollars = cost.dollars && dollars ? std::optional(*cost.dollars + *dollars) : std::nullopt;
            continue;
        }
        if (const auto credits = billing.estimate(request, model ? &*model : nullptr))
            cost.credits->total += *credits;
        else
            cost.credits->missing.append(model ? model->name : request.model);
        const auto price = billing.price(request.model);
        cost.held = cost.held || (price && price->upTo == true);
    }
    return cost;
}

std::optional<Shortfall> Spending::shortfall(const OrderCost &cost) const
{
    constexpr qint64 microcredits = 1'000'000;
    const AccountStore &account = m_payment.account();
    const std::optional<qint64> needed = cost.allCredits();
    if (!needed || !account.signedIn() || !account.info())
        return std::nullopt;
    const AccountInfo::Credits &balance = account.info()->credits;
    if ((balance.available + std::max<qint64>(balance.reserved, 0)) / microcredits >= *needed)
        return std::nullopt;
    return Shortfall{*needed, CreditsClient::display(balance.available)};
}

QCoro::Task<> Spending::holdPrice(QList<GenerationRequest> requests, std::optional<qint64> known)
{
    QStringList models;
    for (const GenerationRequest &request : std::as_const(requests))
        models.append(request.model);
    const bool isUnread = models == m_refused && !m_unread.hasExpired();
    if (payer(requests) == Billing::credits)
        co_await m_whileAlive(m_payment.billing().refreshForOrder(models));
    const std::optional<qint64> credits = cost(requests).allCredits();
    const bool isDearer = credits > known.value_or(creditsWithoutAsking);
    if (isDearer) { // a press in the pause doesn't begin it anew, or who goes on pressing would never get it
        m_refused = models;
        m_unread.setRemainingTime(3 * QGuiApplication::styleHints()->mouseDoubleClickInterval());
    }
    if (isDearer || (credits && isUnread))
        throw PeloraError(u"This takes %1 now. Order it again if that is all right."_s.arg(Spend::price(*credits)));
}

void Spending::confirm(
    const QObject *asker, const OrderCost &cost, const SpendingQuestion &question, const std::function<void()> &order) const
{
    const qint64 credits = cost.allCredits().value_or(0);
    if (credits <= creditsWithoutAsking)
        return order();
    QString message = question.subject + u" costs more than %1 credits. "_s.arg(creditsWithoutAsking);
    if (question.tellsBalance) {
        const std::optional<AccountInfo> &account = m_payment.account().info();
        message += u"You have %1 credits. "_s.arg(
            account ? CreditsClient::display(account->credits.available) : u"an unknown number of"_s);
    }
    const auto agree = [asker = QPointer(asker), order] {
        if (asker)
            order();
    };
    m_alerts.ask({.title = u"Use %1 credits?"_s.arg(QLocale().toString(credits)),
        .message = message + u"A generation that fails costs nothing."_s,
        .answers = {{.title = u"Cancel"_s, .action = [] {}}, {.title = question.answer, .action = agree}},
        .returnWaits = true}); // it may still be down from the press that led here
}
