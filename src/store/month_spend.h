#pragma once

#include "store/library_store.h"

#include <QDate>

// What this calendar month has cost: its generations, whatever has become of their items, and the ledger's charges. Copies cost
// nothing.
class MonthSpend {
public:
    explicit MonthSpend(const LibraryStore &store)
        : m_store(store)
    {
    }

    double usd();

private:
    const LibraryStore &m_store;
    std::pair<quint64, QDate> m_countedAt;
    double m_usd = 0; // what the month's generations cost
};
