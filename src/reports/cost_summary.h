#pragma once

#include "reports/spend_chart.h"

class BillingState;

// One of the figures at the top.
struct CostTile {
    Q_GADGET
    QML_VALUE_TYPE(costTile)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString value MEMBER value)
    Q_PROPERTY(QString detail MEMBER detail)

public:
    QString title;
    QString value;
    QString detail;
    bool operator==(const CostTile &) const = default;
};

// What one model, project or way of payment has cost.
struct CostShare {
    Q_GADGET
    QML_VALUE_TYPE(costShare)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString count MEMBER count)
    Q_PROPERTY(QString amount MEMBER amount)
    Q_PROPERTY(double share MEMBER share)
    Q_PROPERTY(QString badge MEMBER badge)

public:
    QString name;
    QString count;
    QString amount;
    double share; // of its bar's length
    QString badge = {};
    bool operator==(const CostShare &) const = default;
};

// What the report says of the charges of one place and time.
struct CostSummary {
    Q_GADGET
    QML_VALUE_TYPE(costSummary)
    Q_PROPERTY(QList<CostTile> tiles MEMBER tiles)
    Q_PROPERTY(QString overTime MEMBER overTime)
    Q_PROPERTY(SpendChart chart MEMBER chart)
    Q_PROPERTY(QString byModel MEMBER byModel)
    Q_PROPERTY(QList<CostShare> models MEMBER models)
    Q_PROPERTY(QString moreModels MEMBER moreModels)
    Q_PROPERTY(QList<CostShare> projects MEMBER projects)
    Q_PROPERTY(QString moreProjects MEMBER moreProjects)
    Q_PROPERTY(QList<CostShare> payment MEMBER payment)
    Q_PROPERTY(QString unpriced MEMBER unpriced)
    Q_PROPERTY(QString explanation MEMBER explanation)

public:
    CostSummary() = default;
    CostSummary(const CostBreakdown &breakdown, const Place &scope, const BillingState &billing);

    QList<CostTile> tiles;
    QString overTime; // what a bar of the chart stands for
    SpendChart chart;
    QString byModel;
    QList<CostShare> models;
    QString moreModels; // what isn't listed, in one line
    QList<CostShare> projects;
    QString moreProjects;
    QList<CostShare> payment;
    QString unpriced;
    QString explanation;
};
