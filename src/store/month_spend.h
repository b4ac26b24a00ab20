#pragma once

#include "store/library_store.h"

#include <QDate>

// What the generations of this calendar month have cost, whatever has become of their items. Copies cost nothing.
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
    double m_usd = 0;
};
