#pragma once

#include "reports/cost_report.h"

#include <QFont>
#include <QtQml/qqmlregistration.h>

// One piece of a bar: what one kind of work has cost on a day or in a month.
struct SpendBar {
    Q_GADGET
    QML_VALUE_TYPE(spendBar)
    Q_PROPERTY(int place MEMBER place)
    Q_PROPERTY(int kind MEMBER kind)
    Q_PROPERTY(double from MEMBER from)
    Q_PROPERTY(double to MEMBER to)
    Q_PROPERTY(QString spoken MEMBER spoken)

public:
    std::pair<int, int> id; // place and kind
    int place;              // of the day or month, from the left
    int kind;               // CostBreakdown::Kind
    double from;
    double to; // shares of the chart's height
    QString spoken;
    bool operator==(const SpendBar &) const = default;
};

// A line across the chart with its label.
struct ChartMark {
    Q_GADGET
    QML_VALUE_TYPE(chartMark)
    Q_PROPERTY(double at MEMBER at)
    Q_PROPERTY(QString text MEMBER text)

public:
    double at; // a share of the chart's height, or a day's or month's place
    QString text;
    bool operator==(const ChartMark &) const = default;
};

// Spending over time, in bars that stand on their days or months.
class SpendChart {
    Q_GADGET
    QML_VALUE_TYPE(spendChart)
    Q_PROPERTY(int places READ places)
    Q_PROPERTY(QList<ChartMark> amounts READ amounts)

public:
    SpendChart() = default;
    SpendChart(const CostBreakdown &breakdown, bool ownKeyAllowed);
    bool operator==(const SpendChart &) const = default;

    int places() const { return m_places; } // how many days or months the chart has room for
    const QList<SpendBar> &bars() const { return m_bars; }
    const QList<ChartMark> &amounts() const { return m_amounts; }
    // The labels below it. There are as many as fit beside each other.
    Q_INVOKABLE QList<ChartMark> dates(qreal width, const QFont &font) const;

private:
    QString label(int place) const;

    bool m_byMonth = false;
    QDate m_first;
    int m_places = 0;
    int m_step = 1; // from one label to the next, if they fit
    QList<SpendBar> m_bars;
    QList<ChartMark> m_amounts;
};
