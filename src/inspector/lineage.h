#pragma once

#include "library/library_tables.h"
#include "model/generation_details.h"

// An item's place among those it was made from, and those made from them.
struct LineagePlace {
    QUuid id; // perhaps of an item that was deleted for good
    int depth = 0;
    QString relationship; // to the item above it: a stored text of RelationshipType, empty at the top
    bool operator==(const LineagePlace &) const = default;
};

// The whole family of an item, from its earliest ancestors on. Each item stands below the first one that leads to it, once.
QList<LineagePlace> lineage(const Tables &tables, const QUuid &assetID);

// How an item was made of another one: "Variation of · Bold", "Shot Set · Back". `relationship` is the stored text.
QString relation(const QString &relationship, const GenerationDetails &details);
