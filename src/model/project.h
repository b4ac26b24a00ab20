#pragma once

#include "base/date.h"
#include "base/fields.h"

#include <QString>
#include <QUuid>

#include <optional>

struct Project {
    QUuid id;
    QString name;
    Date createdAt;
    Date updatedAt;     // when the project was last changed, or items joined it
    QString rootFolder; // its folder below the workspace, which stays when the project is renamed
    std::optional<QUuid> coverAssetID;
    std::optional<QString> notes;
    bool archived = false;

    Project() = default;
    Project(const QString &name, const QString &rootFolder);
};
template<>
inline constexpr auto describe<Project> = table("Project", field("id", &Project::id), field("name", &Project::name),
    field("createdAt", &Project::createdAt), field("updatedAt", &Project::updatedAt), field("rootFolder", &Project::rootFolder),
    field("coverAssetID", &Project::coverAssetID), field("notes", &Project::notes),
    field("archived", &Project::archived, Missing::Default));
