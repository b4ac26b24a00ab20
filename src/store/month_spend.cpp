#include "store/month_spend.h"

double MonthSpend::usd()
{
    const QDate today = QDate::currentDate();
    const QDate month(today.year(), today.month(), 1);
    const Date since = Date::from(month.startOfDay());
    const Tables &tables = m_store.tables();
    const std::pair now(m_store.revision(LibraryTable::generations), month);
    if (std::exchange(m_countedAt, now) != now) {
        m_usd = 0;
        for (const Generation *generation : tables.generations.rows()) {
            if (generation->createdAt >= since && !generation->isCopy())
                m_usd += generation->estimatedCost.value_or(0);
        }
    }
    double usd = m_usd;
    for (const ExtraCharge &charge : m_store.extraCharges().entries) {
        // The ledger keeps a charge until its result is safely saved, and gets that of an item just before the item is deleted
        // for good. Meanwhile the library has the same cost, and it must not count twice.
        if (charge.date >= since && !tables.jobGenerations.first(charge.id) && !tables.generations.record(charge.id))
            usd += charge.usd.value_or(0);
    }
    return usd;
}
