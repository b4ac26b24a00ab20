#pragma once

#include "intake/workspace_transfer.h"

// Gathers items with all that they were made from: their parents and references, those of these, and so on, also from the Trash.
// It takes small steps, so that the window never waits.
QCoro::Task<Transfer> gatherTransfer(
    std::shared_ptr<Library> library, QList<QUuid> assetIDs, QMap<QUuid, SavedAnalysis> reviews, std::stop_token stop);
