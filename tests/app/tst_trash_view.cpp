/*
 * Checks the question asked before the trash is emptied, the button that asks it, and the way from
 * a deleted project to the trash. The fixture inserts records that already carry a deletion date
 * and reads the question's text without confirming it. Further tests click through the window,
 * where emptying has to wait for running jobs and a project's deletion can be undone.
 */
#include "app/window_test.h"
#include "base/text.h"

namespace {

class TrashView : public WindowTest {
protected:
    QUuid addTrashed()
    {
        return addItem([](Asset &asset) { asset.deletedAt = Date::now(); });
    }
    // Takes the record by value, so the deletion date is set on a copy and the caller's object
    // stays as it was.
    template<class Record>
    void addTrashed(Record record)
    {
        record.deletedAt = Date::now();
        services.store.library()->edit([&](Edit &edit) { edit.insert(record); });
    }
    // The question's title and message.
    std::string question()
    {
        session.root().trash()->ask();
        const Question asked = services.alerts.question();
        // Closes the question without deleting anything, so a test can ask again. The counts keep
        // growing from one question to the next.
        services.alerts.answer();
        return (asked.title + u'\n' + asked.message).toStdString();
    }
};

} // namespace

TEST_F(TrashView, SaysWhatIsDeletedForGood)
{
    EXPECT_EQ(question(), "Permanently delete everything in Trash?\nThis cannot be undone.");
    addTrashed();
    // An item outside the trash, which the count must leave out.
    addItem();
    EXPECT_EQ(question(),
        "Permanently delete 1 item?\nGallery: 1 item, with its file, prompt and history, is removed from your computer.\n\nThis "
        "cannot be undone.");
    // With a second kind of record, the title names both and the message gets a paragraph for
    // each. The plural follows the number: "is removed" for one item, "are removed" for two.
    const ContactSheet sheet(std::nullopt, "Foxes", std::nullopt, {}, Date::now());
    addTrashed(sheet);
    addTrashed();
    EXPECT_EQ(question(),
        "Permanently delete 2 items and 1 contact sheet?\nGallery: 2 items, with their files, prompts and history, are removed "
        "from your computer.\n\nContact Sheets: 1 sheet is removed. Items on it that are not in Trash are kept.\n\nThis cannot "
        "be undone.");
    for (int i = 0; i < 2; ++i)
        addTrashed(ClipSequence(std::nullopt, "Film"));
    // Three kinds are joined by a comma and "and". Only the parts that are new are compared.
    EXPECT_NE(question().find("2 items, 1 contact sheet and 2 sequences?"), std::string::npos);
    EXPECT_NE(question().find("Sequences: 2 sequences are removed."), std::string::npos);
}

TEST_F(TrashView, EmptiesWhatIsShown)
{
    const QUuid id = addTrashed();
    // The button belongs to the trash and isn't shown in the gallery, even though something is in
    // there.
    EXPECT_FALSE(hand().shows("Empty Trash…"));
    hand().click("Trash");
    services.state.select({id}, id);
    hand().click("Empty Trash…");
    hand().key(Qt::Key_Return); // destroys nothing
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes("Permanently delete 1 item?"));
    EXPECT_EQ(services.state.selection().size(), 1);

    // A job that is still queued blocks emptying. Once its status is "cancelled", the button works
    // again.
    GenerationJob job;
    job.id = QUuid::createUuid();
    job.status = "queued";
    // The edit returns the stored record, which the later edit needs in order to change its
    // status.
    const GenerationJob *running = services.store.library()->edit([&](Edit &edit) { return edit.insert(job); });
    EXPECT_FALSE(hand().item("Empty Trash…").isEnabled());
    services.store.library()->edit([&](Edit &edit) { edit.set(running, &GenerationJob::status, "cancelled"); });
    hand().click("Empty Trash…");
    hand().click("Empty Trash");
    hand().item("Trash is empty");
    EXPECT_TRUE(vanishes("Empty Trash…"));
    // The selected item is gone for good, so it must have left the selection as well.
    EXPECT_TRUE(services.store.tables().assets.rows().isEmpty() && services.state.selection().isEmpty());
}

TEST_F(TrashView, ADeletedProjectLeadsThere)
{
    const QUuid project = services.projects.createProject("Album");
    addItem([&](Asset &asset) { asset.projectID = project; });
    hand().click("Album");
    // The project is archived first; its menu then ends with the choice that deletes it.
    services.projects.archiveProject(project, true);
    session.root().sidebar()->menu(uuidText(project)).last().choose();
    hand().item("Delete “Album”?");
    hand().click("Delete Project");
    EXPECT_TRUE(vanishes("Delete “Album”?"));
    EXPECT_EQ(services.state.filter().location, Place(Place::trash));
    hand().item("Empty Trash…");
    // Undo brings back the project record and its place under "Archived", not just the view.
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    hand().item("Archived");
    EXPECT_TRUE(services.store.tables().projects.record(project));
}
