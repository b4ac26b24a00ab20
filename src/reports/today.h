#pragma once

#include <QDate>
#include <QObject>
#include <QTimer>

#include <functional>

// Tells when another day has begun, for what adds up a month.
class Today : public QObject {
    Q_OBJECT

public:
    Today();

    QDate date() const { return clock(); }
    void look();
    std::function<QDate()> clock = [] { return QDate::currentDate(); };

Q_SIGNALS:
    void changed();

private:
    QDate m_seen = date();
    QTimer m_minute;
};
