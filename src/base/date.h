#pragma once

#include <QDateTime>

#include <compare>

// A point in time as records and side files keep it: seconds since 2001-01-01 00:00:00 UTC.
struct Date {
    double seconds = 0;

    static Date now() { return from(QDateTime::currentDateTimeUtc()); }
    static Date from(const QDateTime &time) { return {double(time.toMSecsSinceEpoch() - epoch) / 1000}; }
    QDateTime toDateTime() const { return QDateTime::fromMSecsSinceEpoch(epoch + qRound64(seconds * 1000)); }

    Date operator+(double more) const { return {seconds + more}; }
    double operator-(Date other) const { return seconds - other.seconds; }
    auto operator<=>(const Date &) const = default;

private:
    static constexpr qint64 epoch = 978'307'200'000;
};

// A date as people write it in their language. `parts` are ICU's letters: "MMMd" gives "Mar 14", "MMMdjm" "Mar 5, 3:04 PM".
// Only the main thread may call this.
QString dateText(Date date, const QString &parts);
