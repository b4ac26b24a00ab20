/*
 * Sums up what a job's outputs cost and words it as one line.
 */
#include "history/history_cost.h"

#include "model/spend.h"

#include <algorithm>

QString historyCost(const QList<std::optional<double>> &dollars, const QList<std::optional<double>> &credits, bool ownKeyAllowed)
{
    const auto isKnown = [](const std::optional<double> &amount) { return amount.has_value(); };
    const auto sum = [](const QList<std::optional<double>> &amounts) {
        double sum = 0;
        for (const std::optional<double> &amount : amounts)
            sum += amount.value_or(0);
        return sum;
    };
    if (std::ranges::none_of(dollars, isKnown))
        return u"Not recorded"_s;
    const double usd = sum(dollars);
    // Credits are shown only if each output has them, since a partial sum would be too low.
    // Dollars {0.04, absent} with credits {4, absent} give an estimate of 0.04 for 2 outputs.
    const QString amount = std::ranges::all_of(credits, isKnown) ? Spend::credits(sum(credits)) + Spend::aside(usd, ownKeyAllowed)
                                                                 : Spend::estimate(usd, ownKeyAllowed);
    return dollars.size() == 1 ? amount : amount + u" for %1 outputs"_s.arg(dollars.size());
}
