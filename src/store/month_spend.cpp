#include "store/month_spend.h"

double MonthSpend::usd(QDate today)
{
    // An item comes and goes with its generations, so nothing else changes the sum.
    const std::tuple now(m_store.revision(LibraryTable::generations), m_store.extraCharges().revision(), today);
    if (std::exchange(m_countedAt, now) == now)
        return m_usd;
    m_usd = 0;
    const DateInterval month = calendarMonth(today);
    const Tables &tables = m_store.tables();
    QList<QUuid> made;
    tables.generations.each<&Generation::id, &Generation::createdAt>([&](const QUuid &id, Date createdAt) {
        if (month.contains(createdAt))
            made.append(id);
    });
    for (const QUuid &id : std::as_const(made)) {
        const auto generation = tables.generations.copy(id); // none if an edit that hasn't ended yet has removed it
        if (generation && costsHere(*generation) && tables.assets.contains(generation->assetID))
            m_usd += generation->estimatedCost.value_or(0);
    }
    for (const ExtraCharge &charge : m_store.extraCharges().entries) {
        if (month.contains(charge.date) && isBilled(tables, charge))
            m_usd += charge.usd.value_or(0);
    }
    return m_usd;
}
