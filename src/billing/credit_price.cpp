/*
 * Puts a CreditPrice into words and works out what a whole request comes to. Both start from the
 * flat `credits` or the rate, and let the table of option values take their place where it
 * applies. The labels need the price alone; the estimate also asks the request, and the model
 * where known, for the chosen options and the number of units.
 */
#include "billing/credit_price.h"

#include "model/fal_model.h"
#include "model/ordered_units.h"
#include "model/request.h"
#include "model/spend.h"

// Rounded up, but not for the error of a double: 0.07 × 100 is 7.
static qint64 wholeCredits(double credits)
{
    // The lower bound makes a price of 0 come out as 1 credit. The upper one keeps the cast within
    // the range of qint64.
    return qint64(std::clamp(std::ceil(credits - 1e-9), 1.0, 1e15));
}

// How many seconds, characters or bytes are paid for; none when the request doesn't tell.
static std::optional<double> unitsOf(const QString &unit, const GenerationRequest &request, const FalModel *model)
{
    if (unit == u"second")
        return orderedSeconds(request, model);
    return unit == u"byte" ? orderedBytes(request, model) : orderedCharacters(request, model);
}

QString CreditPrice::label() const
{
    const bool bySecond = per == u"second"_s && rate;
    const double base = bySecond ? *rate : double(credits);
    double cheapest = base;
    for (const auto &byValue : rates.value_or(decltype(rates)::value_type())) {
        // The base competes too, so "from" appears only when some option is below it: a rate of 10
        // per second with options at 5 and 20 gives "from 5 credits / s".
        for (const double option : byValue)
            cheapest = std::min(cheapest, option);
    }
    const QString before = upTo == true ? u"up to "_s : cheapest < base ? u"from "_s : QString();
    return before + Spend::price(wholeCredits(cheapest)) + (bySecond ? u" / s"_s : QString());
}

// Rounded up to tenths, and from 10 on to whole credits.
static QString smallAmount(double credits)
{
    // 1.41 becomes 1.5 and 12.3 becomes 13. 9.95 rounds up to 10, which is whole and so loses its
    // decimal.
    const double parts = credits < 10 ? 10 : 1;
    const double amount = std::clamp(std::ceil(credits * parts - 1e-9) / parts, 0.0, 1e15);
    const QString number = QString::number(amount, 'f', amount == std::floor(amount) ? 0 : 1);
    return number + (amount == 1 ? u" credit"_s : u" credits"_s);
}

QString CreditPrice::soundLabel() const
{
    if (rate && per == u"character"_s)
        return smallAmount(*rate * 1000) + u" / 1,000 chars"_s;
    if (rate && per == u"byte"_s)
        return smallAmount(*rate * 1000) + u" / 1,000 chars, ×3 in Indian scripts"_s;
    if (rate && per == u"second"_s)
        return smallAmount(*rate * 60) + u" / min"_s;
    return Spend::price(credits);
}

qint64 CreditPrice::estimate(const GenerationRequest &request, const FalModel *model) const
{
    std::optional<double> chosen; // the dearest, where several options have one
    const auto byOption = rates.value_or(decltype(rates)::value_type());
    for (auto option = byOption.begin(); option != byOption.end(); ++option) {
        if (const auto found = option->find(orderedValue(option.key(), request, model)); found != option->end())
            chosen = std::max(chosen.value_or(0), *found);
    }
    const QStringList units{u"second"_s, u"character"_s, u"byte"_s};
    double each = chosen.value_or(double(credits));
    if (rate && per && units.contains(*per)) {
        const std::optional<double> paidFor = unitsOf(*per, request, model);
        // With 20 a second for the chosen resolution, 5 seconds and a count of 2, this is 20 × 5
        // and the result 200. When the number of units is unknown, the flat `credits` count
        // instead, and the chosen option is left out.
        each = paidFor ? chosen.value_or(*rate) * *paidFor : double(credits);
    }
    return wholeCredits(each * double(std::max<qint64>(request.count, 1)));
}
