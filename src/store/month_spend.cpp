#include "store/month_spend.h"

double MonthSpend::usd()
{
    const QDate today = QDate::currentDate();
    const QDate month(today.year(), today.month(), 1);
    const std::pair now(m_store.revision(LibraryTable::generations), month);
    if (m_countedAt == now)
        return m_usd;
    m_countedAt = now;
    m_usd = 0;
    const Date since = Date::from(month.startOfDay());
    for (const Generation *generation : m_store.tables().generations.rows()) {
        if (generation->createdAt >= since && !generation->isCopy())
            m_usd += generation->estimatedCost.value_or(0);
    }
    return m_usd;
}
