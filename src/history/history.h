#pragma once

#include "history/history_view_model.h"

// The page that tells every generation.
class History {
public:
    History(const Shell &shell, const BillingState &billing, Jobs &jobs, const GalleryModel &gallery);

    HistoryViewModel &view() { return m_view; }

private:
    HistoryViewModel m_view;
};
