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
    offered.removeIf([&](const SavedReference *reference) {
        const QList<QUuid> images = shell.savedReferences.liveImages(*reference);
        return (reference->projectID && reference->projectID != projectID)
            || std::ranges::all_of(images, [&](const QUuid &id) { return attached.contains(id); });
    });
    SavedReferences::sortForMenu(offered);

    QList<SavedReferenceSuggestion> suggestions;
    for (const SavedReference *reference : std::as_const(offered)) {
        const QList<QUuid> images = shell.savedReferences.liveImages(*reference);
        const Project *project = reference->projectID ? tables.projects.record(*reference->projectID) : nullptr;
        const QUrl thumbnail = thumbnailURL(*shell.store.library(), *tables.assets.record(images.first()));
        suggestions.append({.id = reference->id,
            .handle = ReferenceBinding::handle(reference->name),
            .kind = reference->kind,
            .count = images.size(),
            .project = project ? std::optional(project->name) : std::nullopt,
            .thumbnail = thumbnail.isEmpty() ? std::nullopt : std::optional(thumbnail)});
    }
    return suggestions;
}
