#pragma once

#include "store/charges.h"
#include "store/place.h"

#include <QHash>

#include <vector>

// All that was ever paid, as it stood at one moment, with the names that go with it.
struct ChargeBook {
    std::vector<Charge> charges; // those of the library first, each kind in the order of its table
    QHash<QUuid, QString> projects;
    QHash<QString, QString> models; // as people know them, by their id

    QString projectName(const std::optional<QUuid> &id) const { return id ? projects.value(*id, u"Inbox"_s) : u"Inbox"_s; }
};

using Charges = std::vector<const Charge *>;
// The charges of a place and a time, the oldest first. Without a period all times count.
Charges chargesOf(const ChargeBook &book, const Place &scope, const std::optional<DateInterval> &period);

// Totals in dollars. Credits are never added to them: what is known in credits only counts as unpriced.
struct CostReport {
    explicit CostReport(const Charges &charges);

    struct Line {
        QString provider;
        QString model;
        MediaType mediaType;
        qint64 outputs = 0;
        qint64 unpriced = 0;
        double total = 0;
        QString id() const { return provider + u'\n' + model + u'\n' + rawText(mediaType); }
        bool operator==(const Line &) const = default;
    };
    QList<Line> lines; // the dearest first
    double assistant = 0;
    qint64 assistantCount = 0;

    bool isEmpty() const { return lines.isEmpty() && assistantCount == 0; }
    double total(MediaType type) const;
    double total() const; // of everything
};

// The same charges over time, and by what they were for.
struct CostBreakdown {
    CostBreakdown(const ChargeBook &book, const Charges &charges, const std::optional<DateInterval> &period);

    enum Kind { assistant, images, video }; // sounds count as images
    struct Point {
        QDate bucket; // the day, or the first day of the month
        Kind kind;
        double total;
        bool operator==(const Point &) const = default;
    };
    struct Slice {
        QString name;
        double total = 0;
        qint64 outputs = 0;
        bool operator==(const Slice &) const = default;
    };
    CostReport report;
    bool byMonth = false;
    QList<Point> series; // by time, and then by kind
    QList<Slice> models; // these have the dearest first
    QList<Slice> projects;
    QList<Slice> payment;
};
