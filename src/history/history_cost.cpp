#include "history/history_cost.h"

#include "jobs/job_record.h"
#include "model/spend.h"

#include <algorithm>

QString historyCost(const QList<std::optional<double>> &dollars, const QList<std::optional<double>> &credits,
    const QString &status, std::optional<ProviderID> provider, bool ownKeyAllowed)
{
    const auto isKnown = [](const std::optional<double> &amount) { return amount.has_value(); };
    const auto sum = [](const QList<std::optional<double>> &amounts) {
        double sum = 0;
        for (const std::optional<double> &amount : amounts)
            sum += amount.value_or(0);
        return sum;
    };
    if (dollars.isEmpty()) {
        if (status == JobStatus::queued || status == JobStatus::generating)
            return QStringLiteral("Pending");
        if (status == JobStatus::completed)
            return QStringLiteral("Not recorded");
        return provider == ProviderID::credits ? QStringLiteral("Nothing charged") : QStringLiteral("None recorded");
    }
    if (std::ranges::none_of(dollars, isKnown))
        return QStringLiteral("Not recorded");
    const double usd = sum(dollars);
    const QString amount = std::ranges::all_of(credits, isKnown) ? Spend::credits(sum(credits)) + Spend::aside(usd, ownKeyAllowed)
                                                                 : Spend::estimate(usd, ownKeyAllowed);
    return dollars.size() == 1 ? amount : amount + QStringLiteral(" for %1 outputs").arg(dollars.size());
}
