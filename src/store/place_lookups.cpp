#include "store/place_lookups.h"

QString placeName(const Tables &tables, const std::optional<QUuid> &projectID)
{
    const Project *project = projectID ? tables.projects.record(*projectID) : nullptr;
    return project ? project->name : Place(Place::inbox).title();
}
