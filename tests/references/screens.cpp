#include "support/shots/screens.h"

namespace {

// Saved references of every kind, in a project and beside it.
void saveReferences(Session &session)
{
    Services &services = session.services();
    QList<QUuid> images;
    for (const Asset *asset : services.store.tables().assets.rows()) {
        if (asset->type() == MediaType::image && !asset->deletedAt && images.size() < 12)
            images.append(asset->id);
    }
    const QUuid project = services.store.tables().projects.rows().first()->id;
    const auto save = [&](const char *name, const char *kind, int first, int count, bool global = true) {
        services.savedReferences.saveReference({.name = QString::fromUtf8(name),
            .kind = QString::fromLatin1(kind),
            .projectID = global ? std::nullopt : std::optional(project),
            .assetIDs = images.mid(first, count),
            .subject = u"a woman in a green coat"_s});
    };
    const Rows<SavedReference> before = services.store.tables().savedReferences.rows();
    for (const SavedReference *reference : before)
        services.savedReferences.removeSavedReference(reference->id);
    save("Anna Lee", "Character", 0, 3);
    save("Old Tom", "Character", 3, 1);
    save("Round coffee tin with a very long name", "Product", 4, 8);
    save("Rose Bottle", "Product", 2, 2);
    save("Grainy film", "Style", 5, 4);
    save("Everything else", "Generic", 8, 1);
    save("Harbour", "Location", 6, 5, false);
    save("Captain", "Character", 1, 1, false);
}

QQuickWindow *savedReferences(Session &session)
{
    QQuickWindow *window = library(session);
    saveReferences(session);
    session.services().state.setMode({WorkspaceMode::savedReferences});
    session.root().search()->setText({});
    return window;
}

QQuickWindow *projectReferences(Session &session)
{
    QQuickWindow *window = savedReferences(session);
    session.root().pages()->changeLocation(session.services().store.tables().projects.rows().first()->id);
    session.root().references()->setIncludeGlobal(true);
    session.services().state.setMode({WorkspaceMode::projectReferences});
    return window;
}

QQuickWindow *noReferences(Session &session)
{
    QQuickWindow *window = newLibrary(session);
    session.services().state.setMode({WorkspaceMode::savedReferences});
    return window;
}

template<bool found>
QQuickWindow *searchReferences(Session &session)
{
    QQuickWindow *window = savedReferences(session);
    session.root().search()->setText(found ? u"ann"_s : u"fire truck"_s);
    return window;
}

QQuickWindow *attachSaved(Session &session)
{
    QQuickWindow *window = savedReferences(session);
    session.services().state.setMode({WorkspaceMode::gallery});
    const WindowDriver hand(*window);
    hand.click(u"Reference"_s);
    hand.click(u"Global References"_s);
    return window;
}

QQuickWindow *newReference(Session &session)
{
    QQuickWindow *window = savedReferences(session);
    WindowDriver(*window).click(u"Add New Reference"_s);
    return window;
}

QQuickWindow *editReference(Session &session)
{
    QQuickWindow *window = savedReferences(session);
    WindowDriver(*window).click(u"Edit Old Tom"_s);
    return window;
}

// Eight images, long texts and a refusal.
QQuickWindow *fullReference(Session &session)
{
    QQuickWindow *window = savedReferences(session);
    const WindowDriver hand(*window);
    hand.click(u"Edit Round coffee tin with a very long name"_s);
    SavedReferenceEditorViewModel &editor = *session.root().references()->editor();
    editor.setSubject(u"a round coffee tin with a dented lid, a torn paper label and a handle of wire, as it was "
                      "sold at the harbour before the war"_s);
    editor.setNotes(u"From the shoot in March.\nThe label is wrong on two of them.\nAsk Ben.\nNever with steam."_s);
    hand.click(u"Save"_s);
    return window;
}

QQuickWindow *chooseReferenceImages(Session &session)
{
    QQuickWindow *window = editReference(session);
    WindowDriver(*window).click(u"Choose Images"_s);
    return window;
}

const Screens screens("references",
    {
        {"saved-references", savedReferences},
        {"saved-references-project", projectReferences},
        {"saved-references-empty", noReferences},
        {"saved-references-found", searchReferences<true>},
        {"saved-references-not-found", searchReferences<false>},
        {"saved-references-attach", attachSaved},
        {"saved-reference-new", newReference},
        {"saved-reference-edit", editReference},
        {"saved-reference-full", fullReference},
        {"saved-reference-images", chooseReferenceImages},
    });

} // namespace
