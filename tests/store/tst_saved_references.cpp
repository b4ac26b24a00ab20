/*
 * Checks how drafts become saved references, which are named groups of images with a short
 * subject, and how these react when images are trashed. A draft goes through saveReference(),
 * which tidies and validates it before it becomes a record; editReference() leads from a record
 * back to a draft. The remaining tests look references up by their images and read the note that
 * warns what trashing items would do to references and contact sheets. The tests share two images,
 * a and b, made afresh for each.
 */
#include "model/request.h"
#include "store/saved_references.h"
#include "store/store_test.h"
#include "store/undo.h"

namespace {

class SavedReferencesTest : public StoreTest {
protected:
    // The counter gives each image a file of its own: Inbox/1.png, Inbox/2.png and so on.
    QUuid addImage() { return addAsset(u"Inbox/%1.png"_s.arg(++m_count)); }
    QList<QUuid> addImages(int count)
    {
        QList<QUuid> ids;
        for (int i = 0; i < count; ++i)
            ids.append(addImage());
        return ids;
    }
    // Only sets the date of deletion. The records and their ids stay, so references can go on
    // naming the images.
    void trash(const QList<QUuid> &ids)
    {
        store.library()->edit([&](Edit &edit) {
            for (const QUuid &id : ids)
                edit.set(&asset(id), &Asset::deletedAt, std::optional(Date::now()));
        });
    }
    // Inserted directly, without going through Projects, so it adds no undo step to those that the
    // tests count.
    QUuid addProject()
    {
        Project project;
        project.id = QUuid::createUuid();
        project.name = u"Shoes"_s;
        return insert(project)->id;
    }
    // Returns the newest record, which comes first in the table. It is a reference to the stored
    // record, so later edits show through it.
    const SavedReference &save(const QString &name, const QList<QUuid> &ids, std::optional<QUuid> projectID = {})
    {
        references.saveReference({.name = name, .projectID = projectID, .assetIDs = ids, .subject = u"a round coffee tin"_s});
        return *store.tables().savedReferences.rows().first();
    }
    static std::string names(const Rows<SavedReference> &rows)
    {
        QStringList names;
        for (const SavedReference *row : rows)
            names.append(row->name);
        return names.join(u' ').toStdString();
    }

    SavedReferences references{store};
    int m_count = 0; // before the images, which need it
    const QUuid a = addImage();
    const QUuid b = addImage();
};

} // namespace

TEST_F(SavedReferencesTest, SavesWhatTheDraftSays)
{
    const QUuid project = addProject();
    references.saveReference({.name = u" Red Shoe \n"_s,
        .kind = u"Product"_s,
        .projectID = project,
        .assetIDs = {b, a},
        .notes = u" mine "_s,
        .subject = u" a red\nshoe "_s});
    const SavedReference &saved = *store.tables().savedReferences.rows().first();
    // Name and subject are trimmed, and the line break inside the subject becomes a space. Notes
    // stay exactly as typed, and the images keep their order.
    EXPECT_EQ(saved.name, u"Red Shoe"_s);
    EXPECT_EQ(saved.subject, u"a red shoe"_s);
    EXPECT_EQ(saved.notes, u" mine "_s);
    EXPECT_EQ(saved.assetIDs, QList({b, a}));
    const Date created = saved.createdAt;

    // The draft made from the record remembers which one it came from, so saving it changes that
    // record instead of adding a second.
    references.editReference(saved);
    SavedReferenceDraft draft = *references.draft();
    // An existing reference may lose its subject, while a new one is refused without it. Its own
    // old name, differing only in case, is no clash either.
    draft.subject = u" "_s;
    draft.name = u"red shoe"_s;
    references.saveReference(draft);
    EXPECT_TRUE(saved.subject.isEmpty());
    EXPECT_EQ(saved.name, u"red shoe"_s);
    EXPECT_TRUE(saved.createdAt == created && saved.projectID == project);

    references.removeSavedReference(saved.id);
    EXPECT_TRUE(store.tables().savedReferences.rows().isEmpty());
    EXPECT_EQ(undoSteps().join(u','), u"Save Reference,Save Reference,Delete Reference"_s);
    waited(Undo(store).applyHistory(HistoryAction::undo));
    // Undo brings the deleted reference back with its edited name.
    EXPECT_EQ(names(references.including(a)), "red shoe");
}

TEST_F(SavedReferencesTest, RefusesWhatCannotBeUsed)
{
    const QUuid clip = addImage();
    store.library()->edit([&](Edit &edit) { edit.set(&asset(clip), &Asset::mediaType, u"video"_s); });
    const QUuid trashed = addImage();
    trash({trashed});
    save(u"Red shoe"_s, {a});

    // Exactly at the limit: 120 letters count as 120, although each takes two bytes in UTF-8, and
    // the white space at the end is trimmed before counting. This draft is saved at the end, so a
    // refusal in the table comes from the one changed field.
    const SavedReferenceDraft good{.name = u"Tin"_s, .assetIDs = {a, b}, .subject = QString(120, u'é') + u"\n "_s};
    // Changes a copy, so the cases do not affect one another.
    const auto with = [&](auto change) {
        SavedReferenceDraft draft = good;
        change(draft);
        return draft;
    };
    const std::string name = "Give each reference a unique name starting with a letter (up to 48 letters or numbers).";
    const std::string images = "Choose 1–8 reference images.";
    const std::string missing = "Restore or replace unavailable reference images before saving.";
    // Lengths fail just past their limits: 49 letters, 121 characters, 9 images. The same image
    // twice is refused, and a video or a trashed image counts as unavailable. "red-shoe!" clashes
    // with "Red shoe" because case, spaces and punctuation are ignored.
    const std::pair<SavedReferenceDraft, std::string> cases[] = {
        {with([](auto &draft) { draft.name = u"3 tins"_s; }), name},
        {with([](auto &draft) { draft.name = QString(49, u'a'); }), name},
        {with([](auto &draft) { draft.subject = QString(121, u'a'); }), "Say what it shows in 120 characters or fewer."},
        {with([](auto &draft) { draft.subject = u" \n"_s; }),
            "Say what the reference shows, in a few words, such as “a round coffee tin”. The model is told this."},
        {with([](auto &draft) { draft.kind = u"generic"_s; }), images},
        {with([](auto &draft) { draft.assetIDs = {}; }), images},
        {with([&](auto &draft) {
             draft.assetIDs = {a, a};
         }),
            images},
        {with([&](auto &draft) { draft.assetIDs = addImages(9); }), images},
        {with([&](auto &draft) {
             draft.assetIDs = {a, clip};
         }),
            missing},
        {with([&](auto &draft) {
             draft.assetIDs = {a, trashed};
         }),
            missing},
        {with([&](auto &draft) { draft.assetIDs = {QUuid::createUuid()}; }), missing},
        {with([](auto &draft) { draft.projectID = QUuid::createUuid(); }), "Project is unavailable."},
        {with([](auto &draft) { draft.name = u"red-shoe!"_s; }), "A reference with this name already exists in this scope."},
        {with([](auto &draft) { draft.referenceID = QUuid::createUuid(); }), "Reference is unavailable."},
    };
    for (const auto &[draft, message] : cases)
        EXPECT_EQ(refusal([&] { references.saveReference(draft); }), message);
    // The one step is from the first save; refused drafts add none.
    EXPECT_EQ(undoSteps().size(), 1);

    EXPECT_EQ(refusal([&] { references.saveReference(good); }), "");
    // Names must be unique only within one project, or among the references without a project.
    save(u"Red shoe"_s, {b}, addProject()); // another scope
}

TEST_F(SavedReferencesTest, ImagesInTheTrashStayButAreLeftOut)
{
    const SavedReference &pair = save(u"Pair"_s, {a, b});
    ASSERT_EQ(references.usable().size(), 1);
    trash({a});
    // The record still lists both images. The trashed one is filtered out on reading, so restoring
    // it would bring it back.
    EXPECT_EQ(references.liveImages(pair), QList{b});
    EXPECT_EQ(references.usable().front().images, QList{b});
    references.editReference(pair);
    // The draft starts with the live images only, so it can be saved as it stands.
    EXPECT_EQ(references.draft()->assetIDs, QList{b});
    const QUuid project = addProject();
    // One live image is enough for moving. With none left, the same call is refused further below.
    references.moveReference(pair.id, project);
    const QUuid c = addImage();
    references.addImages({c, b}, pair.id);
    // Only c is new and goes to the end. b is not repeated, and the trashed a keeps its place.
    EXPECT_EQ(pair.assetIDs, QList({a, b, c}));
    EXPECT_EQ(pair.projectID, project);
    EXPECT_EQ(references.usable().front().projectID, project);
    trash({b, c});
    EXPECT_TRUE(references.usable().empty());
    EXPECT_EQ(refusal([&] { references.moveReference(pair.id, {}); }),
        "Restore or replace unavailable reference images before saving.");
}

TEST_F(SavedReferencesTest, FindsReferencesByTheirImages)
{
    const QUuid project = addProject();
    // Seven others and b make eight images, the most that a reference can hold.
    const QList<QUuid> others = addImages(7);
    save(u"apple10"_s, {a, b});
    save(u"Apple9"_s, {b, a});
    save(u"zebra"_s, {a}, project);
    save(u"elsewhere"_s, {a}, addProject());
    save(u"full"_s, others + QList{b});

    // References come by the position of the image in them, newest first among equals. Image a is
    // the first one in elsewhere, zebra and apple10 but the second in Apple9, which therefore
    // comes last.
    EXPECT_EQ(names(references.including(a)), "elsewhere zebra apple10 Apple9");
    EXPECT_EQ(references.holding({a, b})->name, u"Apple9"_s); // the newest
    // The images must match as a whole, in whatever order. No images match nothing, and b alone is
    // not enough, as no reference consists of just b.
    EXPECT_EQ(references.holding({}), nullptr);
    EXPECT_EQ(references.holding({b}), nullptr);
    // Finds references of the same scope that can still take the images. zebra lacks b and has
    // room, apple10 and Apple9 have both already, and elsewhere belongs to another project.
    EXPECT_EQ(names(references.open({b, a}, project)), "zebra");
    EXPECT_EQ(names(references.open({others.first()}, {})), "Apple9 apple10");
    // Two images and seven more would make nine, one too many, and full has these already.
    EXPECT_EQ(names(references.open(others, {})), "");

    references.removeSavedReference(references.holding({a, b})->id);
    // b is second in apple10 but eighth in full, so the older reference comes first.
    EXPECT_EQ(names(references.including(b)), "apple10 full");
}

TEST_F(SavedReferencesTest, SaysWhatTheTrashTakesFromReferencesAndSheets)
{
    const QUuid c = addImage(), d = addImage();
    const auto addSheet = [&](const QList<QUuid> &ids, std::optional<QUuid> comparison = {}) {
        return insert(ContactSheet({}, u"Sheet"_s, comparison, ids, Date::now()));
    };
    EXPECT_EQ(references.usesNote({a}), QString());
    save(u"Mug"_s, {a});
    addSheet({a, b, c});
    // Mug loses its only image. The sheet keeps b and c, which is enough to be shown, so it is not
    // said to be hidden.
    EXPECT_EQ(references.usesNote({a}).toStdString(),
        "This item is in 1 saved reference (“Mug”) and 1 contact sheet, and will be left out of them until restored. One "
        "reference will have no images left and cannot be attached.");
    EXPECT_EQ(references.usesNote({d}), QString());

    for (const char *name : {"E", "D", "C", "B"})
        save(QString::fromLatin1(name), {b, d});
    // Three names are given and the other two of the five only counted. The new references keep d,
    // so Mug alone is emptied. The sheet is left with c, fewer than the two items that it needs.
    EXPECT_EQ(references.usesNote({b, a}).toStdString(),
        "These items are in 5 saved references (“B”, “C”, “D” and 2 more) and 1 contact sheet, and will be left out of them "
        "until restored. One reference will have no images left and cannot be attached. One contact sheet will have fewer than "
        "two items left and will be hidden.");

    // A comparison's sheet lists what its jobs have made.
    GenerationRequest request;
    request.comparisonID = QUuid::createUuid();
    const GenerationJob *job = insert(GenerationJob({}, request));
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"completed"_s); });
    const QList<QUuid> made = addImages(2);
    for (const QUuid &id : made) {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = id;
        generation.jobID = job->id;
        generation.parametersJSON = u"{}"_s;
        insert(generation);
    }
    // The sheet has no ids of its own; its two items come from the job's generations.
    addSheet({}, request.comparisonID);
    const std::string note = "This item is in 1 contact sheet, and will be left out of it until restored. One contact sheet will "
                             "have fewer than two items left and will be hidden.";
    EXPECT_EQ(references.usesNote({made[0]}).toStdString(), note);
    trash({made[0]});
    EXPECT_EQ(references.usesNote({made[1]}), QString()); // the sheet is hidden already
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"failed"_s); });
    // With a failed job the sheet counts as shown in spite of its single item, and losing that one
    // does not hide it.
    EXPECT_EQ(references.usesNote({made[1]}), u"This item is in 1 contact sheet, and will be left out of it until restored."_s);
}
