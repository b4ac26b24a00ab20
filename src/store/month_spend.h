#pragma once

#include "store/charges.h"

#include <tuple>

// What this calendar month has cost.
class MonthSpend {
public:
    explicit MonthSpend(const LibraryStore &store)
        : m_store(store)
    {
    }

    double usd();

private:
    const LibraryStore &m_store;
    std::tuple<quint64, quint64, QDate> m_countedAt;
    double m_usd = 0;
};
