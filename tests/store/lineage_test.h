/*
 * Lets tests build small graphs of items joined by relationships, on top of the open workspace of
 * StoreTest, and compare a list of rows as one string.
 */
#pragma once

#include "store/store_test.h"

// A library whose items were made of each other.
class LineageTest : public StoreTest {
protected:
    const Tables &tables() const { return store.tables(); }

    // Each is newer than the one before.
    const Asset *add(const char *name, MediaType type = MediaType::video)
    {
        Asset asset(std::nullopt, type, QLatin1String(name), {}, {});
        // The number of assets so far serves as the date: the first gets 0, the second 1.
        asset.createdAt = Date{double(tables().assets.rows().size())};
        return insert(asset);
    }
    void link(const Asset *parent, const Asset *child, RelationshipType type)
    {
        insert(AssetRelationship(parent->id, child->id, type));
    }
    void trash(const Asset *asset)
    {
        store.library()->edit([&](Edit &edit) { edit.set(asset, &Asset::deletedAt, std::optional(Date::now())); });
    }
    static std::string names(const Rows<Asset> &assets)
    {
        QString all;
        for (const Asset *asset : assets)
            all += asset->filename();
        return all.toStdString();
    }
};
