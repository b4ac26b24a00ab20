#include "references/saved_reference_suggestion.h"

#include "model/references.h"
#include "shell/shell.h"
#include "store/lookups.h"
#include "store/saved_references.h"

QList<SavedReferenceSuggestion> savedReferenceSuggestions(
    const Shell &shell, const std::optional<QUuid> &projectID, const QList<QUuid> &attached)
{
    const Tables &tables = shell.store.tables();
    Rows<SavedReference> offered = tables.savedReferences.rows();
    offered.removeIf([&](const SavedReference *reference) { return reference->projectID && reference->projectID != projectID; });
    SavedReferences::sortForMenu(offered);

    QList<SavedReferenceSuggestion> suggestions;
    suggestions.reserve(offered.size());
    for (const SavedReference *reference : std::as_const(offered)) {
        const QList<QUuid> images = shell.savedReferences.liveImages(*reference);
        if (std::ranges::all_of(images, [&](const QUuid &id) { return attached.contains(id); }))
            continue;
        const Project *project = reference->projectID ? tables.projects.record(*reference->projectID) : nullptr;
        suggestions.append({.id = reference->id,
            .handle = ReferenceBinding::handle(reference->name),
            .kind = reference->kind,
            .count = images.size(),
            .project = project ? std::optional(project->name) : std::nullopt,
            .thumbnail = [&store = shell.store, id = images.first()] {
                const Asset *image = store.tables().assets.record(id);
                return image ? thumbnailURL(store.requireLibrary(), *image) : QUrl();
            }});
    }
    return suggestions;
}
