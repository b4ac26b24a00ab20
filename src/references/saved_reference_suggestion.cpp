/*
 * Picks the usable references that fit the project and still have something to attach, and leaves
 * finding each thumbnail to a function that is called later.
 */
#include "references/saved_reference_suggestion.h"

#include "shell/shell.h"
#include "store/lookups.h"
#include "store/saved_references.h"
#include "ui/isolated.h"

QList<SavedReferenceSuggestion> savedReferenceSuggestions(
    const Shell &shell, const std::optional<QUuid> &projectID, const QList<QUuid> &attached)
{
    const Project *project = projectID ? shell.store.tables().projects.record(*projectID) : nullptr;
    QList<SavedReferenceSuggestion> suggestions;
    suggestions.reserve(qsizetype(shell.savedReferences.usable().size()));
    for (const SavedReferences::Usable &reference : shell.savedReferences.usable()) {
        // Without a project only global references pass. `all_of` is true for an empty list, so a
        // reference without images is skipped here too, and `images.first()` below has something
        // to return.
        if ((reference.projectID && reference.projectID != projectID)
            || std::ranges::all_of(reference.images, [&](const QUuid &id) { return attached.contains(id); }))
            continue;
        suggestions.append({.id = reference.id,
            .handle = isolated(reference.handle),
            .kind = reference.kind,
            .count = reference.images.size(),
            .project = project && reference.projectID ? std::optional(project->name) : std::nullopt,
            .thumbnail = [&store = shell.store, id = reference.images.first()] {
                // Looked up when called, since the image may have left the library by then, which
                // gives an empty URL.
                const Asset *image = store.tables().assets.record(id);
                return image ? thumbnailURL(store.requireLibrary(), *image) : QUrl();
            }});
    }
    return suggestions;
}
