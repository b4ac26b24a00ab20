/*
 * Checks, stores and looks up saved references. A change to one goes through a draft: the record
 * is copied into it, the copy is altered, and saveReference() has checked() turn it into the
 * record to store. Removing a reference and forget() work on the table directly. Lookups read the
 * store's tables afresh, except for usable(), which keeps its list until a table it depends on
 * changes. The draft of the editor is held apart from all this and stores nothing until it is
 * passed to saveReference().
 */
#include "store/saved_references.h"

#include "base/text.h"
#include "model/references.h"
#include "store/lookups.h"

#include <QRegularExpression>

#include <algorithm>

const QStringList &SavedReferenceDraft::kinds()
{
    // The first is the default of a new draft, and checked() refuses a kind that isn't listed.
    static const QStringList all{u"Generic"_s, u"Character"_s, u"Product"_s, u"Style"_s, u"Brand"_s, u"Location"_s};
    return all;
}

// Takes all images, also those in the Trash, so that addImages() and moveReference() don't drop
// them on the way.
static SavedReferenceDraft draftOf(const SavedReference &reference)
{
    return {.referenceID = reference.id,
        .name = reference.name,
        .kind = reference.kind,
        .projectID = reference.projectID,
        .assetIDs = reference.assetIDs,
        .notes = reference.notes,
        .subject = reference.subject};
}

const SavedReference &SavedReferences::required(const QUuid &referenceID) const
{
    if (const SavedReference *reference = m_store.tables().savedReferences.record(referenceID))
        return *reference;
    throw PeloraError(u"Reference is unavailable."_s);
}

// Keeps the order of assetIDs, in which models get the images. Items of another media type are
// left out as well.
QList<QUuid> SavedReferences::liveImages(const SavedReference &reference) const
{
    QList<QUuid> live;
    for (const QUuid &id : reference.assetIDs) {
        m_store.tables().assets.look<&Asset::deletedAt, &Asset::mediaType>(
            id, [&](const std::optional<Date> &deletedAt, const QString &type) {
                if (!deletedAt && Asset::typeOf(type) == MediaType::image)
                    live.append(id);
            });
    }
    return live;
}

void SavedReferences::sortForMenu(Rows<SavedReference> &references)
{
    // The sort keys are made once for each reference, not again in each comparison.
    struct Place {
        bool global;
        QByteArray name; // in UTF-8 names sort by code point
        const SavedReference *reference;
    };
    std::vector<Place> places;
    places.reserve(references.size());
    for (const SavedReference *reference : std::as_const(references))
        places.push_back({!reference->projectID, reference->name.toLower().toUtf8(), reference});
    // False sorts before true, so references of projects precede the global ones. Equal keys stay
    // in the order given.
    std::ranges::stable_sort(
        places, [](const Place &a, const Place &b) { return std::tie(a.global, a.name) < std::tie(b.global, b.name); });
    std::ranges::transform(places, references.begin(), &Place::reference);
}

// Returns the cache itself, which is cleared and refilled in place. Callers mustn't hold on to its
// elements beyond a change to references or assets.
const std::vector<SavedReferences::Usable> &SavedReferences::usable() const
{
    const quint64 revision = m_store.revision(LibraryTable::savedReferences | LibraryTable::assets);
    // exchange() stores the new revision and returns the former one. On the first call that is
    // empty, equals no number, and the list is built.
    if (std::exchange(m_usableAt, revision) == revision)
        return m_usable;
    m_usable.clear();
    Rows<SavedReference> references = m_store.tables().savedReferences.rows();
    sortForMenu(references);
    for (const SavedReference *reference : std::as_const(references)) {
        // A reference with no live image is left out. Restoring one changes the assets, and so the
        // revision, which brings it back.
        if (const QList<QUuid> images = liveImages(*reference); !images.isEmpty())
            m_usable.push_back(
                {reference->id, reference->projectID, ReferenceBinding::handle(reference->name), reference->kind, images});
    }
    return m_usable;
}

Rows<SavedReference> SavedReferences::including(const QUuid &assetID) const
{
    Rows<SavedReference> found = m_store.tables().savedReferenceIndex.of(assetID);
    sortForMenu(found);
    return found;
}

const SavedReference *SavedReferences::holding(const QList<QUuid> &assetIDs) const
{
    if (assetIDs.isEmpty())
        return nullptr;
    // Sets are compared, so order doesn't matter: B and A find the reference with A and B, but not
    // the one with A, B and C.
    const QSet<QUuid> wanted(assetIDs.begin(), assetIDs.end());
    // Whichever reference holds all the images also holds the first, so the index of that one
    // yields every candidate.
    const Rows<SavedReference> candidates = m_store.tables().savedReferenceIndex.of(assetIDs.first());
    const auto found = std::find_if(candidates.begin(), candidates.end(), [&](const SavedReference *reference) {
        return QSet<QUuid>(reference->assetIDs.begin(), reference->assetIDs.end()) == wanted;
    });
    return found == candidates.end() ? nullptr : *found;
}

// Works on its own copy of the list: of A and B, a reference that has A lacks only B.
static QList<QUuid> missingIn(const SavedReference &reference, QList<QUuid> assetIDs)
{
    assetIDs.removeIf([&](const QUuid &id) { return reference.assetIDs.contains(id); });
    return assetIDs;
}

Rows<SavedReference> SavedReferences::open(const QList<QUuid> &assetIDs, const std::optional<QUuid> &projectID) const
{
    // Nine different images can't fit in a reference, whatever it holds already.
    if (assetIDs.size() > mostImages)
        return {};
    Rows<SavedReference> found = m_store.tables().savedReferences.rows();
    found.removeIf([&](const SavedReference *reference) {
        // Only images that are new to the reference need room: one with 6 can take 2 more, but not
        // 3. One that lacks none is dropped, since there is nothing to add.
        const qsizetype missing = missingIn(*reference, assetIDs).size();
        return (reference->projectID && reference->projectID != projectID) || missing == 0
            || reference->assetIDs.size() + missing > mostImages;
    });
    std::stable_sort(found.begin(), found.end(),
        [](const SavedReference *a, const SavedReference *b) { return compareNaturally(a->name, b->name) < 0; });
    return found;
}

// Changes nothing: it counts what would be left without these items, and words the result.
QString SavedReferences::usesNote(const QList<QUuid> &assetIDs) const
{
    const Tables &tables = m_store.tables();
    const QSet<QUuid> leaving(assetIDs.begin(), assetIDs.end());
    const auto countLeft = [&](const QList<QUuid> &ids) {
        return std::count_if(ids.begin(), ids.end(), [&](const QUuid &id) { return !leaving.contains(id); });
    };

    QStringList names;
    int emptied = 0;
    for (const SavedReference *reference : savedReferences(tables, leaving)) {
        const QList<QUuid> live = liveImages(*reference);
        const auto left = countLeft(live);
        // Nothing live would be lost, for instance because the item is in the Trash already, so
        // the reference isn't mentioned.
        if (left == live.size())
            continue;
        names.append(reference->name);
        emptied += left == 0;
    }
    int sheets = 0;
    int hidden = 0;
    for (const ContactSheet *sheet : contactSheets(tables, leaving)) {
        const QList<QUuid> ids = shown(tables, *sheet);
        const auto left = countLeft(ids);
        if (left == ids.size() || isTrashed(sheet) || isHidden(tables, *sheet))
            continue;
        ++sheets;
        // Counts only sheets that this takes below two items: from 3 to 1 counts, from 3 to 2
        // doesn't, nor does one that had fewer than two before.
        hidden += ids.size() >= 2 && left < 2;
    }
    if (names.isEmpty() && sheets == 0)
        return {};

    QStringList places;
    if (!names.isEmpty())
        places.append(counted(names.size(), u"saved reference"_s) + u" ("_s + quotedNames(names) + u')');
    if (sheets > 0)
        places.append(counted(sheets, u"contact sheet"_s));
    // The first choice goes by the number of items, the last by references and sheets together:
    // one item in a reference and a sheet gives "This item" and "them".
    QString note = (assetIDs.size() == 1 ? u"This item is in "_s : u"These items are in "_s) + places.join(u" and "_s)
        + u", and will be left out of "_s + (names.size() + sheets == 1 ? u"it"_s : u"them"_s) + u" until restored."_s;
    if (emptied > 0)
        note += (emptied == 1 ? u" One reference"_s : u" %1 references"_s.arg(emptied))
            + u" will have no images left and cannot be attached."_s;
    if (hidden > 0)
        note += (hidden == 1 ? u" One contact sheet"_s : u" %1 contact sheets"_s.arg(hidden))
            + u" will have fewer than two items left and will be hidden."_s;
    return note;
}

void SavedReferences::setDraft(const std::optional<SavedReferenceDraft> &draft)
{
    // The new draft is in place before the signal, so whoever listens reads the new one. Setting
    // an equal draft emits nothing.
    if (std::exchange(m_draft, draft) != draft)
        Q_EMIT draftChanged();
}

void SavedReferences::editReference(const SavedReference &reference)
{
    SavedReferenceDraft draft = draftOf(reference);
    // The editor gets the live images only, where draftOf() would give it all.
    draft.assetIDs = liveImages(reference);
    setDraft(draft);
}

// An image in the Trash may stay where it is, but not join.
static void checkImages(const Tables &tables, const SavedReferenceDraft &draft, const SavedReference *old)
{
    // Two separate rules: each entry must be an image that is live or was in the reference before,
    // and at least one must be live. For a new reference `old` is null, so all of them must be
    // live.
    bool anyLive = false;
    bool allFit = true;
    for (const QUuid &id : draft.assetIDs) {
        const Asset *asset = tables.assets.record(id);
        anyLive |= isLive(asset);
        allFit &= asset && asset->type() == MediaType::image && (isLive(asset) || (old && old->assetIDs.contains(id)));
    }
    if (!anyLive || !allFit)
        throw PeloraError(u"Restore or replace unavailable reference images before saving."_s);
}

SavedReference SavedReferences::checked(const SavedReferenceDraft &draft) const
{
    const Tables &tables = m_store.tables();
    const QString name = draft.name.trimmed();
    // The result is dropped, so the call matters only for the names it refuses.
    ReferenceMentions::resolve({}, {{.label = name}});

    static const QRegularExpression newline(u"\\R"_s);
    // \R takes "\r\n" as one break, which becomes one space and not two. The length is measured
    // after this, on the text that will be stored.
    const QString subject = QString(draft.subject).replace(newline, u" "_s).trimmed();
    if (characterCount(subject) > 120)
        throw PeloraError(u"Say what it shows in 120 characters or fewer."_s);
    // Asked of new references only, so one that was stored without a subject can still be moved or
    // given images.
    if (!draft.referenceID && subject.isEmpty())
        throw PeloraError(
            u"Say what the reference shows, in a few words, such as “a round coffee tin”. The model is told this."_s);

    const qsizetype count = draft.assetIDs.size();
    const QSet<QUuid> distinct(draft.assetIDs.begin(), draft.assetIDs.end());
    // A repeated image makes the set smaller than the list: A and A give 1 against 2, and are
    // refused.
    if (!SavedReferenceDraft::kinds().contains(draft.kind) || count < 1 || count > mostImages || distinct.size() != count)
        throw PeloraError(u"Choose 1–8 reference images."_s);
    const SavedReference *old = draft.referenceID ? tables.savedReferences.record(*draft.referenceID) : nullptr;
    checkImages(tables, draft, old);

    if (draft.projectID && !tables.projects.record(*draft.projectID))
        throw PeloraError(u"Project is unavailable."_s);
    const auto key = [](const QString &name) { return ReferenceMentions::key(ReferenceBinding::handle(name)); };
    for (const SavedReference *other : tables.savedReferences.rows()) {
        // A scope is one project, or none. The same name may thus stand in two projects and among
        // the global ones. The reference itself is skipped by its ID, or it couldn't be saved
        // under the name it has.
        if (other->id != draft.referenceID && other->projectID == draft.projectID && key(other->name) == key(name))
            throw PeloraError(u"A reference with this name already exists in this scope."_s);
    }
    // `old` is also null for a new reference. This refuses only a draft whose reference has been
    // deleted since.
    if (draft.referenceID && !old)
        throw PeloraError(u"Reference is unavailable."_s);

    // Made anew from the draft, then given the old ID and creation date, so that it takes the
    // place of the old record instead of standing beside it.
    SavedReference saved(name, draft.kind, draft.projectID, draft.assetIDs, draft.notes, subject);
    if (old) {
        saved.id = old->id;
        saved.createdAt = old->createdAt;
    }
    return saved;
}

void SavedReferences::saveReference(const SavedReferenceDraft &draft)
{
    m_store.requireLibrary().edit({u"Save Reference"_s, LibraryTable::savedReferences}, [&](Edit &edit) {
        Q_EMIT m_store.used(u"reference.save"_s);
        // Checked inside the edit, against the tables as they are at that moment. If it throws,
        // put() isn't reached.
        edit.put(checked(draft));
    });
}

void SavedReferences::addImages(const QList<QUuid> &assetIDs, const QUuid &referenceID)
{
    SavedReferenceDraft draft = draftOf(required(referenceID));
    for (const QUuid &id : assetIDs) {
        // A second copy would make checked() refuse the whole draft. It is also what refuses more
        // images than a reference may hold.
        if (!draft.assetIDs.contains(id))
            draft.assetIDs.append(id);
    }
    saveReference(draft);
}

void SavedReferences::moveReference(const QUuid &referenceID, const std::optional<QUuid> &projectID)
{
    SavedReferenceDraft draft = draftOf(required(referenceID));
    // No project makes the reference global. The move is refused if its name is taken in the new
    // scope.
    draft.projectID = projectID;
    saveReference(draft);
}

void SavedReferences::removeSavedReference(const QUuid &referenceID)
{
    m_store.requireLibrary().edit(
        {u"Delete Reference"_s, LibraryTable::savedReferences}, [&](Edit &edit) { edit.remove(&required(referenceID)); });
}

void SavedReferences::forget(Edit &edit, const Tables &tables, const QSet<QUuid> &assetIDs)
{
    for (const SavedReference *reference : savedReferences(tables, assetIDs)) {
        edit.set(reference, &SavedReference::assetIDs, without(reference->assetIDs, assetIDs));
        // Reads the record after set(), so it relies on the edit changing the record in place.
        if (reference->assetIDs.isEmpty())
            edit.remove(reference);
    }
}
