#pragma once

#include <QHash>
#include <QUuid>

#include <optional>

// Things beside the library's tables that belong to projects, such as charges and watched folders. When their project is deleted
// they go to the Inbox, and Undo brings them back. LibraryStore::addProjectLinks() makes them take part.
class ProjectLinks {
public:
    using Projects = QHash<QUuid, std::optional<QUuid>>; // by the ids of the things; none for the Inbox

    virtual ~ProjectLinks() = default;
    virtual Projects projects() const = 0;
    virtual void restoreProjects(const Projects &projects) = 0; // leaves things alone that the map doesn't name
};
