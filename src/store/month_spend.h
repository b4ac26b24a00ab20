#pragma once

#include "store/charges.h"

#include <tuple>

// What the calendar month has cost.
class MonthSpend {
public:
    explicit MonthSpend(const LibraryStore &store)
        : m_store(store)
    {
    }

    double usd(QDate today = QDate::currentDate());

private:
    const LibraryStore &m_store;
    std::tuple<quint64, quint64, QDate> m_countedAt;
    double m_usd = 0;
};
