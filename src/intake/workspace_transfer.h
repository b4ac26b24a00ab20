#pragma once

#include "model/critique.h"
#include "store/library_store.h"

#include <stop_token>

// Items on their way into another workspace, with all that belongs to them: values, which a worker may hold.
struct Transfer {
    struct Item {
        Asset asset; // as the open library has it
        // With every large value read, and the request that made the item.
        QList<Generation> generations;
        QList<ReferenceAsset> references; // of these generations
        std::optional<SavedAnalysis> review;
    };
    Folder workspace;               // where their files are
    QList<Item> items;              // newest first
    QList<AssetRelationship> links; // between these items, and to parents that are gone
    // The open one. It is asked, on the main thread, where an item is that was renamed or moved since: nothing need start again.
    std::weak_ptr<Library> library = {};
};

// Copies the items into the Inbox of another workspace, all of them or none, whatever fails or ends the process, and returns how
// many. Those that are there already, with the same contents, are left out. When it returns, the copies would survive a power
// failure. It blocks, so call it on a worker, and request a stop before the main thread waits for that.
int transferInto(const QString &destination, const Transfer &transfer, const std::stop_token &stop);
