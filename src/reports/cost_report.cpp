/*
 * Picks charges from a book and adds them up, as totals by origin and as breakdowns for charts and
 * lists. chargesOf() comes first: its result points into the book, so the book has to outlive it
 * and must not move its charges. CostReport groups them by provider, model and media type, and
 * CostBreakdown goes through the same charges again for sums over time and by model, project and
 * payer. A charge without a price adds 0 to a sum but still counts as an output.
 */
#include "reports/cost_report.h"

#include "model/request.h"
#include "model/spend.h"

#include <algorithm>
#include <map>

Charges chargesOf(const ChargeBook &book, const Place &scope, const std::optional<DateInterval> &period)
{
    Charges charges;
    for (const Charge &charge : book.charges) {
        if ((scope == Place::all || charge.projectID == scope.projectID()) && (!period || period->contains(charge.date)))
            charges.push_back(&charge);
    }
    // Stable, so charges of the same date keep their order in the book. CostBreakdown relies on
    // the rising dates.
    std::ranges::stable_sort(charges, {}, [](const Charge *charge) { return charge->date; });
    return charges;
}

CostReport::CostReport(const Charges &charges)
{
    std::map<std::tuple<QString, QString, MediaType>, Line> byOrigin;
    for (const Charge *charge : charges) {
        // Without a media type a charge belongs to the assistant. It gets no line, so total(type)
        // leaves it out while total() includes it.
        if (!charge->mediaType) {
            ++assistantCount;
            assistant += charge->usd.value_or(0);
            continue;
        }
        Line &line = byOrigin
                         .try_emplace({charge->provider, charge->model, *charge->mediaType},
                             Line{charge->provider, charge->model, *charge->mediaType})
                         .first->second;
        ++line.outputs;
        line.unpriced += !charge->usd;
        line.total += charge->usd.value_or(0);
    }
    for (const auto &[origin, line] : byOrigin)
        lines.append(line);
    // Equal totals are ordered by id, so the same charges give the same order each time.
    std::ranges::sort(
        lines, [](const Line &a, const Line &b) { return a.total != b.total ? a.total > b.total : a.id() < b.id(); });
}

double CostReport::total(MediaType type) const
{
    double total = 0;
    for (const Line &line : lines)
        total += line.mediaType == type ? line.total : 0;
    return total;
}

double CostReport::total() const
{
    double total = assistant;
    for (const Line &line : lines)
        total += line.total;
    return total;
}

namespace {

// Finds the day or month of dates that rise. Asking the calendar for each of many takes long.
class Buckets {
public:
    explicit Buckets(bool byMonth)
        : m_byMonth(byMonth)
    {
    }
    QDate of(Date date)
    {
        // The last bucket is kept with its range, from m_start up to but not including m_end, and
        // a date within it needs no calendar. m_first starts out invalid, so the first call fills
        // all three.
        if (!m_first.isValid() || date < m_start || date >= m_end) {
            const QDate day = date.toDateTime().toLocalTime().date();
            m_first = m_byMonth ? QDate(day.year(), day.month(), 1) : day;
            m_start = Date::from(m_first.startOfDay());
            m_end = Date::from((m_byMonth ? m_first.addMonths(1) : m_first.addDays(1)).startOfDay());
        }
        return m_first;
    }

private:
    const bool m_byMonth;
    QDate m_first;
    Date m_start;
    Date m_end;
};

class Slices {
public:
    void add(const QString &name, double amount)
    {
        CostBreakdown::Slice &slice = m_byName[name];
        slice.total += amount;
        ++slice.outputs;
    }
    QList<CostBreakdown::Slice> sorted() const
    {
        QList<CostBreakdown::Slice> slices;
        for (const auto &[name, slice] : m_byName)
            slices.append({name, slice.total, slice.outputs});
        // The map yields the names in order, and a stable sort leaves them so where totals are
        // equal.
        std::ranges::stable_sort(slices, std::ranges::greater(), &CostBreakdown::Slice::total);
        return slices;
    }

private:
    std::map<QString, CostBreakdown::Slice> m_byName;
};

QString paymentName(const QString &provider)
{
    return provider == rawText(ProviderID::fal) ? Spend::payer(provider) : provider;
}

} // namespace

CostBreakdown::CostBreakdown(const ChargeBook &book, const Charges &charges, const std::optional<DateInterval> &period)
    : report(charges)
{
    // front() and back() below need at least one charge.
    if (charges.empty())
        return;
    constexpr double mostDays = 8'640'000; // 100 days
    // The span runs to the last charge from the period's start, or from the first charge if there
    // is no period. A span of 90 days stays by day; a year goes by month.
    byMonth = charges.back()->date - (period ? period->start : charges.front()->date) > mostDays;

    Buckets buckets(byMonth);
    std::map<std::pair<QDate, Kind>, double> points;
    Slices byModel, byProject, byPayment;
    for (const Charge *charge : charges) {
        const double amount = charge->usd.value_or(0);
        const Kind kind = !charge->mediaType ? assistant : charge->mediaType == MediaType::video ? video : images;
        // The map orders the points by date and then by the order of Kind. A day without charges
        // gets no point.
        points[{buckets.of(charge->date), kind}] += amount;
        byModel.add(charge->mediaType ? book.models.value(charge->model, charge->model) : charge->title, amount);
        byProject.add(book.projectName(charge->projectID), amount);
        byPayment.add(paymentName(charge->provider), amount);
    }
    for (const auto &[place, total] : points)
        series.append({place.first, place.second, total});
    models = byModel.sorted();
    projects = byProject.sorted();
    payment = byPayment.sorted();
}
