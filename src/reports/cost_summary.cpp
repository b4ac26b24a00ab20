/*
 * Turns the sums of a CostBreakdown into the texts and bar lengths that the page shows. The
 * constructor does it in one pass: tiles from the report's lines, then ranked lists of models and
 * projects, then ways of payment and the notes. Whether the own key is allowed decides the unit of
 * the amounts and whether payment is listed at all.
 */
#include "reports/cost_summary.h"

#include "base/text.h"
#include "billing/billing_state.h"
#include "model/spend.h"

#include <numeric>

using Slice = CostBreakdown::Slice;

static double totalOf(const QList<Slice> &slices)
{
    return std::accumulate(slices.begin(), slices.end(), 0., [](double sum, const Slice &slice) { return sum + slice.total; });
}

static CostShare costShare(const Slice &slice, double share, bool ownKeyAllowed)
{
    return {slice.name, QString::number(slice.outputs) + u" × "_s, Spend::text(slice.total, ownKeyAllowed), share};
}

// The dearest, beside the first of them, and a line for the others.
static std::pair<QList<CostShare>, QString> ranked(const QList<Slice> &slices, bool ownKeyAllowed)
{
    constexpr qsizetype most = 8;
    QList<CostShare> shares;
    // Bars are measured against the dearest slice: totals of 4, 2 and 1 give 1, 0.5 and 0.25. If
    // the dearest is 0, all bars are 0, which avoids a division by zero. With an empty list the
    // loop never runs, so first() is not asked for a missing element.
    for (const Slice &slice : slices.first(std::min(most, slices.size())))
        shares.append(costShare(slice, slices.first().total > 0 ? slice.total / slices.first().total : 0, ownKeyAllowed));
    // Of ten slices, the last two end up here and make one line with their number and sum.
    const QList<Slice> others = slices.mid(most);
    return {shares,
        others.isEmpty() ? QString() : u"%1 more · %2"_s.arg(others.size()).arg(Spend::text(totalOf(others), ownKeyAllowed))};
}

CostSummary::CostSummary(const CostBreakdown &breakdown, const Place &scope, const BillingState &billing)
    : overTime(breakdown.byMonth ? u"By month"_s : u"By day"_s)
    , chart(breakdown, billing.ownKeyAllowed())
{
    const CostReport &report = breakdown.report;
    const bool ownKey = billing.ownKeyAllowed();
    const auto amount = [ownKey](double usd) { return Spend::text(usd, ownKey); };
    qint64 outputs = 0, images = 0, clips = 0, withoutPrice = 0;
    for (const CostReport::Line &line : report.lines) {
        // Counts all media types, so outputs that are neither images nor videos appear in the
        // first tile only.
        outputs += line.outputs;
        images += line.mediaType == MediaType::image ? line.outputs : 0;
        clips += line.mediaType == MediaType::video ? line.outputs : 0;
        withoutPrice += line.unpriced;
    }
    tiles = {{u"Total"_s, amount(report.total()), counted(outputs, u"output"_s)},
        {u"Images"_s, amount(report.total(MediaType::image)), counted(images, u"image"_s)},
        {u"Video"_s, amount(report.total(MediaType::video)), counted(clips, u"clip"_s)}};
    if (report.assistantCount > 0) {
        tiles.append({u"AI Assistance"_s, amount(report.assistant), counted(report.assistantCount, u"request"_s)});
    } else {
        // Unpriced outputs added 0 to the total, so they must not lower the average: 5 outputs,
        // one of them unpriced, and a total of 2 give 2 / 4 = 0.5. The total holds no assistant
        // costs here, as there were no requests.
        const qint64 priced = outputs - withoutPrice;
        tiles.append({u"Average"_s, amount(priced > 0 ? report.total() / double(priced) : 0), u"per output"_s});
    }

    byModel = ownKey ? u"Where the money went"_s : u"Where the credits went"_s;
    std::tie(models, moreModels) = ranked(breakdown.models, ownKey);
    // With a single project the list would only repeat the total.
    if (scope == Place::all && breakdown.projects.size() > 1)
        std::tie(projects, moreProjects) = ranked(breakdown.projects, ownKey);
    if (ownKey) {
        for (const Slice &slice : breakdown.payment) {
            // Unlike in ranked(), this is the part of the whole, so the shares add up to 1. If
            // nothing has cost anything, all get equal parts, such as a third each for three.
            const double share = report.total() > 0 ? slice.total / report.total() : 1. / double(breakdown.payment.size());
            payment.append(costShare(slice, share, ownKey));
            payment.last().badge = slice.name == rawText(ProviderID::credits) ? u"exact"_s : u"estimate"_s;
        }
    }

    if (withoutPrice > 0) {
        // The second and third arguments fit the number: "1 output has … is", but "3 outputs have
        // … are".
        unpriced = u"%1 output%2 no recorded price and %3 not in these totals."_s.arg(withoutPrice)
                       .arg(withoutPrice == 1 ? u" has"_s : u"s have"_s, withoutPrice == 1 ? u"is"_s : u"are"_s);
    }
    if (ownKey) {
        explanation =
            (billing.hasGateway() ? u"Pelora Credits: the exact number of credits taken, at $0.01 a credit. "_s : QString())
            + u"My fal.ai key: an estimate from fal.ai's list price when each one ran; your fal.ai invoice is the record of what "
              "you paid. OpenAI: estimates for images made before OpenAI keys were retired."_s;
    } else {
        explanation = u"The exact number of credits each one took. A generation that failed took none."_s;
    }
}
