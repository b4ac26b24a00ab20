/*
 * Keeps a private copy of the draft in `SavedReferences`, lets the sheet's fields and the image
 * chooser change that copy, and hands it over only on saving. The sheet opens and closes by way of
 * that draft: `draftChanged` leads to `follow`, and `cancel` merely clears the draft. Images are
 * changed through `setImages`, which keeps the copy, the chooser's ticks and the shown rows in
 * step. On saving, stored images that the sheet couldn't show are woven back in.
 */
#include "references/saved_reference_editor_view_model.h"

#include "model/references.h"
#include "store/lookups.h"

#include <algorithm>

SavedReferenceEditorViewModel::SavedReferenceEditorViewModel(const Shell &shell, const GalleryModel &items)
    : m_shell(shell)
    , m_items(items)
{
    connect(&shell.savedReferences, &SavedReferences::draftChanged, this, &SavedReferenceEditorViewModel::follow);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &SavedReferenceEditorViewModel::cancel);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        // Only the rows are built anew. The draft keeps its ids, so an image without a record
        // shows as missing rather than vanishing.
        if (isOpen() && changes.tables() & LibraryTable::assets)
            refreshImages();
    });
    connect(&m_chooser, &MediaChooserModel::tickedByUser, this, &SavedReferenceEditorViewModel::setImages);
}

// What the sheet shows stays while it closes.
void SavedReferenceEditorViewModel::follow()
{
    if (const std::optional<SavedReferenceDraft> &draft = m_shell.savedReferences.draft()) {
        m_draft = *draft;
        // `imagesToSave` needs these to tell an image that the user took out, which was shown,
        // from one that never was.
        m_shownImages = draft->assetIDs;
        // The project may be gone by now. Without its id the draft counts as global, which
        // `scopes` can mark as selected.
        if (draft->projectID && !m_shell.store.tables().projects.record(*draft->projectID))
            m_draft.projectID.reset();
        dismissError();
        // This also emits `changed` for the name, the kind and the other fields copied above,
        // which `openChanged` doesn't cover.
        setImages(draft->assetIDs);
    }
    Q_EMIT openChanged();
}

QString SavedReferenceEditorViewModel::title() const
{
    return m_draft.referenceID ? u"Edit Reference"_s : u"Save Reference"_s;
}

QString SavedReferenceEditorViewModel::hint() const
{
    return (m_draft.referenceID ? QString() : u"Required. "_s)
        + u"Sent to the model with every prompt that uses this reference, so it knows what the picture is of."_s;
}

QString SavedReferenceEditorViewModel::mention() const
{
    return u"Mention as @"_s + ReferenceBinding::handle(m_draft.name);
}

QList<Choice> SavedReferenceEditorViewModel::kinds()
{
    QList<Choice> choices;
    // `selected` holds as of this call, whereas an action writes to the draft as it is when it
    // runs.
    for (const QString &kind : SavedReferenceDraft::kinds())
        choices.append({.title = kind, .action = [=, this] { set(m_draft.kind, kind); }, .selected = m_draft.kind == kind});
    return choices;
}

static QString everywhere()
{
    return u"All projects (global)"_s;
}

QString SavedReferenceEditorViewModel::scope() const
{
    const Project *project = m_shell.store.tables().projects.record(m_draft.projectID.value_or(QUuid()));
    return project ? project->name : everywhere();
}

QList<Choice> SavedReferenceEditorViewModel::scopes()
{
    // Two empty optionals are equal, so a choice without a project is the selected one for a
    // global draft.
    const auto choice = [this](const QString &title, const std::optional<QUuid> &projectID) {
        return Choice{.title = title,
            .action = [=, this] { set(m_draft.projectID, projectID); },
            .selected = m_draft.projectID == projectID};
    };
    return projectChoices(m_shell.store.tables(), everywhere(), Archived::listed, choice);
}

QString SavedReferenceEditorViewModel::imageCount() const
{
    return u"%1 reference images"_s.arg(m_draft.assetIDs.size());
}

void SavedReferenceEditorViewModel::removeImage(const QUuid &assetID)
{
    // Goes through `setImages` so that the chooser loses its tick too. An id that isn't in the
    // list changes nothing, but `changed` is emitted all the same.
    QList<QUuid> ids = m_draft.assetIDs;
    ids.removeAll(assetID);
    setImages(ids);
}

void SavedReferenceEditorViewModel::setImages(const QList<QUuid> &assetIDs)
{
    // The draft comes first, since `refreshImages` reads its ids from there.
    m_draft.assetIDs = assetIDs;
    m_chooser.setTicked(assetIDs);
    refreshImages();
    Q_EMIT changed();
}

void SavedReferenceEditorViewModel::refreshImages()
{
    QList<ReferenceImage> images;
    for (const QUuid &id : std::as_const(m_draft.assetIDs)) {
        const Asset *asset = m_shell.store.tables().assets.record(id);
        // The number is taken before the row is added, so the first of three images gets "Remove
        // 1" and the last "Remove 3".
        images.append({.id = id,
            .thumbnail = asset ? thumbnailURL(*m_shell.store.library(), *asset) : QUrl(),
            .missing = !asset,
            .removal = u"Remove %1"_s.arg(images.size() + 1)});
    }
    m_images.set(images);
}

bool SavedReferenceEditorViewModel::isComplete() const
{
    // A subject is demanded of new references only, and spaces alone don't count as one.
    return !m_draft.name.isEmpty() && !m_draft.assetIDs.isEmpty()
        && (m_draft.referenceID || !m_draft.subject.trimmed().isEmpty());
}

// Images in the Trash aren't shown here, but belong to the reference all the same: each stays after the image that it followed,
// as long as there is room for it.
QList<QUuid> SavedReferenceEditorViewModel::imagesToSave() const
{
    const Tables &tables = m_shell.store.tables();
    const SavedReference *stored = tables.savedReferences.record(m_draft.referenceID.value_or(QUuid()));
    QList<QUuid> ids = m_draft.assetIDs;
    if (!stored)
        return ids;
    // Where the next hidden image goes: behind the stored image last met. With A, T, B stored, T
    // hidden and the draft turned round to B, A, finding A at 1 makes this 2, and T goes there: B,
    // A, T.
    qsizetype next = 0;
    for (const QUuid &id : stored->assetIDs) {
        if (const qsizetype place = ids.indexOf(id); place >= 0)
            next = place + 1;
        else if (!m_shownImages.contains(id) && tables.assets.record(id) && ids.size() < SavedReferences::mostImages)
            ids.insert(next++, id);
    }
    return ids;
}

void SavedReferenceEditorViewModel::save()
{
    if (!isOpen() || !isComplete())
        return;
    // A copy, so that if saving fails the sheet still holds what the user sees, without the hidden
    // images.
    SavedReferenceDraft draft = m_draft;
    draft.assetIDs = imagesToSave();
    if (attempt([&] { m_shell.savedReferences.saveReference(draft); }))
        cancel();
}

void SavedReferenceEditorViewModel::cancel()
{
    m_shell.savedReferences.setDraft(std::nullopt);
}
