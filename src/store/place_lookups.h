#pragma once

#include "library/library_tables.h"
#include "store/place.h"

// What views ask about where something lies.

// As lists tell it: the name of its project, or "Inbox".
QString placeName(const Tables &tables, const std::optional<QUuid> &projectID);

// Whether a place lists a contact sheet or sequence, as far as its own row tells; which of them hold favorites is for the caller
// to find out. The date is the one that makes it recent.
template<class Record>
bool isListed(const Place &place, const Record &record, Date date)
{
    constexpr double week = 7 * 86'400;
    return isTrashed(&record) == (place == Place::trash) && (!place.holdsItems() || record.projectID == place.projectID())
        && (place != Place::recent || date > Date::now() + -week);
}
