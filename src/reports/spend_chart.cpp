/*
 * Turns a cost breakdown into bars and labels for a chart. The constructor places days or months
 * from the left, finds the highest total, rounds the top of the scale up to a whole step and
 * stacks the pieces as shares of it. dates() is left for later, since the labels that fit depend
 * on width and font.
 */
#include "reports/spend_chart.h"

#include "model/spend.h"

#include <QFontMetricsF>

#include <cmath>

// The distance between round amounts, of which about four stand below each other.
static double roundStep(double highest)
{
    // The lower bound keeps log10 away from zero. For a highest total of 12, least is 2.4 and
    // power is 1, so 5 is the first digit that reaches it and the step is 5.
    const double least = std::max(highest / 5, 0.001);
    const double power = std::pow(10, std::floor(std::log10(least)));
    for (const double digit : {1, 2, 5}) {
        if (digit * power >= least * (1 - 1e-9))
            return digit * power;
    }
    // Reached when least lies above 5 * power: 35 gives 7, and so a step of 10.
    return 10 * power;
}

static int monthsBetween(QDate from, QDate to)
{
    return 12 * (to.year() - from.year()) + to.month() - from.month();
}

SpendChart::SpendChart(const CostBreakdown &breakdown, bool ownKeyAllowed)
    : m_byMonth(breakdown.byMonth)
{
    const QList<CostBreakdown::Point> &series = breakdown.series;
    if (series.isEmpty())
        return;
    m_first = series.first().bucket;
    const auto placeOf = [this](QDate day) { return m_byMonth ? monthsBetween(m_first, day) : int(m_first.daysTo(day)); };
    // Days without spending get a place too: from the 1st to the 5th there are 5. The series must
    // begin with its earliest bucket and end with its latest.
    m_places = placeOf(series.last().bucket) + 1;

    QMap<QDate, double> totals;
    for (const CostBreakdown::Point &point : series)
        totals[point.bucket] += point.total;
    m_step = int(totals.size()) / 10 + 1;
    const double highest = *std::ranges::max_element(totals);
    const double step = roundStep(highest);
    // At least one line, so that top isn't zero when all totals are, since the bars are divided by
    // it.
    const int lines = std::max(1, int(std::ceil(highest / step - 1e-9)));
    const double top = lines * step;
    for (int line = 0; line <= lines; ++line)
        m_amounts.append({double(line) / lines, Spend::text(line * step, ownKeyAllowed)});

    static constexpr const char *kinds[] = {"Assistant", "Images", "Video"};
    totals.clear();
    for (const CostBreakdown::Point &point : series) {
        // Starts at 0 for a new bucket and then holds where the last piece ended. With a top of
        // 10, pieces of 3 and 6 reach from 0 to 0.3 and from 0.3 to 0.9.
        double &height = totals[point.bucket];
        const double from = height;
        height += point.total;
        const int place = placeOf(point.bucket);
        m_bars.append({{place, point.kind}, place, point.kind, from / top, height / top,
            label(place) + u", "_s + QLatin1String(kinds[point.kind]) + u": "_s + Spend::text(point.total, ownKeyAllowed)});
    }
}

QString SpendChart::label(int place) const
{
    const QDate day = m_byMonth ? m_first.addMonths(place) : m_first.addDays(place);
    return dateText(Date::from(day.startOfDay()), m_byMonth ? u"MMM"_s : u"MMMd"_s);
}

QList<ChartMark> SpendChart::dates(qreal width, const QFont &font) const
{
    if (m_places == 0 || width <= 0)
        return {};
    const QFontMetricsF metrics(font);
    constexpr qreal gap = 10;
    qreal widest = 0;
    for (int place = 0; place < std::min(m_places, 12); ++place)
        widest = std::max(widest, metrics.horizontalAdvance(label(place)));
    const qreal room = width / m_places;
    // With 30 places on a width of 300, a place has 10. Labels 40 wide need 50 with the gap, so at
    // least every fifth is labelled.
    const int step = std::max(m_step, int(std::ceil((widest + gap) / room)));
    QList<ChartMark> marks;
    for (int place = 0; place < m_places; place += step)
        marks.append({double(place), label(place)});
    // The last one may not reach out of the card.
    if (marks.size() > 1 && (marks.last().at + 0.5) * room + widest / 2 > width + gap)
        marks.removeLast();
    return marks;
}
