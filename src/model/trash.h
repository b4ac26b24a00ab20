#pragma once

// Items, contact sheets and sequences keep their records while they are in the Trash. For null both are false.
template<class Record>
bool isLive(const Record *record)
{
    return record && !record->deletedAt;
}

template<class Record>
bool isTrashed(const Record *record)
{
    return record && record->deletedAt;
}
