/*
 * Keeps this month's amount in `m_usd` and words it for the tip and for speech. `update` is the
 * only place that sets the amount, and it emits `changed` just when it differs. Changes of mode or
 * billing emit `changed` directly, since they alter the highlight or the wording but not the sum.
 */
#include "reports/cost_button_view_model.h"

#include "billing/billing_state.h"
#include "model/spend.h"
#include "store/workspace_state.h"

CostButtonViewModel::CostButtonViewModel(const Shell &shell, const BillingState &billing, const Today &today)
    : m_shell(shell)
    , m_billing(billing)
    , m_today(today)
    , m_month(shell.store)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &CostButtonViewModel::changed);
    connect(&billing, &BillingState::changed, this, &CostButtonViewModel::changed);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &CostButtonViewModel::update);
    connect(&today, &Today::changed, this, &CostButtonViewModel::update);
    // A moment later, since it goes through all generations and charges, and the window may have much else to follow.
    const auto updateSoon = [this] { QMetaObject::invokeMethod(this, &CostButtonViewModel::update, Qt::QueuedConnection); };
    connect(&shell.store.extraCharges(), &SideFileOwner::changed, this, updateSoon);
    connect(&shell.store, &LibraryStore::changed, this, [updateSoon](const Changes &changes) {
        if (changes.tables() & LibraryTable::generations)
            updateSoon();
    });
}

void CostButtonViewModel::update()
{
    const double usd = m_month.usd(m_today.date());
    if (std::exchange(m_usd, usd) != usd)
        Q_EMIT changed();
}

bool CostButtonViewModel::lit() const
{
    return m_shell.state.mode().kind == WorkspaceMode::costs;
}

QString CostButtonViewModel::spent() const
{
    // With an own key allowed, 12.3 reads "$12.30"; otherwise `Spend` words the amount.
    return m_billing.ownKeyAllowed() ? u'$' + QString::number(m_usd, 'f', 2) : Spend::text(m_usd, false);
}

QString CostButtonViewModel::tip() const
{
    QString tip = u"Cost Report: what your generations have cost, with charts by day, model and project."_s;
    // Nothing spent leaves the plain description, without a sum of zero in front.
    if (m_usd > 0)
        tip.prepend(spent() + u" used this month. "_s);
    if (!m_billing.ownKeyAllowed())
        return tip;
    return tip
        + (m_billing.hasGateway()
                ? u" Credits spending is exact; spending on your own fal.ai key is estimated from list prices."_s
                : u" Spending on your own fal.ai key is estimated from list prices."_s);
}

QString CostButtonViewModel::spoken() const
{
    if (m_usd <= 0)
        return u"Cost Report"_s;
    if (m_billing.ownKeyAllowed())
        return u"Cost Report, "_s + spent() + u" this month"_s;
    // The plural goes first: taking out " credit" before " credits" would leave an "s" behind the
    // number.
    return u"Cost Report, "_s + spent().remove(u" credits"_s).remove(u" credit"_s) + u" used"_s;
}
