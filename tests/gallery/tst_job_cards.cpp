/*
 * Checks how generation jobs take tiles among the items of the gallery grid. Tests write jobs and
 * assets into the store, GalleryCells merges the two into one list of rows, and the fixture turns
 * those rows back into short names, so that a whole grid can be compared as one string such as "A
 * x x+ B". The filter and the selection live in the shared state, which the cells and
 * GallerySelection both work from. Prompts are remembered by the fixture, so a job has to be added
 * through addJob to be readable in a grid.
 */
#include "gallery/gallery_selection.h"
#include "gallery/gallery_test.h"
#include "jobs/job_record.h"

#include <QRandomGenerator>
#include <QSignalSpy>

namespace {

constexpr double day = 86'400;

// Items are named by capitals, jobs by their prompts.
class JobCards : public GalleryTest {
protected:
    QUuid addJob(const GenerationRequest &request, double daysAgo, QLatin1String status = JobStatus::failed,
        std::optional<QUuid> projectID = {})
    {
        GenerationJob job(projectID, request);
        job.createdAt = now + -daysAgo * day;
        job.status = status;
        m_names.insert(job.id, request.prompt);
        return insert(job)->id;
    }
    QUuid addItem(const QString &name, double daysAgo)
    {
        return add(name, [&](Asset &asset) { asset.createdAt = now + -daysAgo * day; });
    }
    void set(const QUuid &id, QLatin1String status, const QString &detail = {})
    {
        store.library()->edit([&](Edit &edit) { setStatus(edit, store.tables().jobs.record(id), status, detail); });
    }

    // A further slot of a job gets one plus per index, so slot 2 of job x reads "x++". A cell
    // without a slot is an item and gives its title.
    QString nameOf(const QModelIndex &cell) const
    {
        const std::optional<JobSlot> slot = cells.slotAt(cell.row());
        return slot ? m_names[slot->jobID] + QString(slot->index, u'+') : cell.data(GalleryModel::Title).toString();
    }
    QStringList names() const
    {
        QStringList all;
        for (int cell = 0; cell < cells.count(); ++cell)
            all.append(nameOf(cells.index(cell)));
        return all;
    }
    std::string grid() const { return names().join(u' ').toStdString(); }

    const Date now = Date::now();
    GalleryCells cells{gallery, store, state};

private:
    QHash<QUuid, QString> m_names;
};

} // namespace

TEST_F(JobCards, StandAtTheTimeOfTheirJob)
{
    addItem("A", 1);
    addItem("B", 5);
    addItem("C", 9);
    const QUuid three = addJob({.prompt = "x", .count = 3}, 3, JobStatus::queued);
    // A failed job takes one tile although it asked for 4, and stands before B, which has the same
    // time.
    addJob({.prompt = "y", .count = 4}, 5);
    addJob({.prompt = "done"}, 2, JobStatus::completed);
    addJob({.prompt = "gone"}, 2, JobStatus::cancelled);
    EXPECT_EQ(grid(), "A x x+ x++ y B C");

    // Going from queued to generating keeps the same slots, so the grid must not be told of it.
    QSignalSpy moved(&cells, &GalleryCells::layoutChanged);
    QSignalSpy edited(&cells, &GalleryCells::dataChanged);
    set(three, JobStatus::generating);
    set(three, JobStatus::generating, "Queued at fal.ai");
    EXPECT_EQ(moved.count() + edited.count(), 0);

    set(three, JobStatus::failed);
    EXPECT_EQ(grid(), "A x y B C");
    // With the oldest first the items turn round, but the jobs stay in front of them, newest
    // first.
    state.setFilter({.sort = GallerySort::oldest});
    EXPECT_EQ(grid(), "x y C B A");

    const QString workspace = store.workspacePath();
    waited(store.openWorkspace(folder.filePath("Other")));
    EXPECT_EQ(grid(), "");
    // Reopening shows the newest first again, without another setFilter.
    waited(store.openWorkspace(workspace));
    EXPECT_EQ(grid(), "A x y B C");
}

TEST_F(JobCards, FollowThePlaceAndTheFilter)
{
    Project project;
    project.id = QUuid::createUuid();
    insert(project);
    addJob({.prompt = "Café"}, 1);
    addJob({.provider = ProviderID::credits, .model = "some/Video", .prompt = "fox"}, 3, JobStatus::failed, project.id);
    addJob({.prompt = "old"}, 8);
    GenerationJob unreadable(std::nullopt, {});
    // An unclosed brace cannot be read back as a request, and such a job appears in none of the
    // lists below.
    unreadable.requestData = QByteArray("{");
    insert(unreadable);
    prepare();

    // Search words may match in different fields: "fox some/" takes fox from the prompt and some/
    // from the model. The interval in the last case begins and ends exactly on the time of a job,
    // 8 and 3 days ago, so both ends count as inside.
    const std::pair<GalleryFilter, const char *> cases[] = {
        {{}, "Café fox old"},
        {{.location = Place::inbox}, "Café old"},
        {{.location = project.id}, "fox"},
        {{.location = Place::recent}, "Café fox"},
        {{.location = Place::trash}, ""},
        {{.location = Place::favorites}, ""},
        {{.search = "CAFE"}, "Café"},
        {{.search = "fox some/"}, "fox"},
        {{.type = "image"}, "Café fox old"},
        {{.type = "video"}, ""},
        {{.model = "video"}, "fox"},
        {{.provider = "fal.ai"}, "Café old"},
        {{.status = "draft"}, ""},
        {{.orientation = "square"}, ""},
        {{.days = 2}, "Café"},
        {{.minimumRating = 1}, ""},
        {{.favoritesOnly = true}, ""},
        {{.generatedInterval = DateInterval{now + -8 * day, now + -3 * day}}, "fox old"},
    };
    for (int number = 0; const auto &[filter, expected] : cases) {
        state.setFilter(filter);
        EXPECT_EQ(grid(), expected) << number++;
    }
}

// The grid keeps a tile for as long as its index is valid, and so must never find something else there.
TEST_F(JobCards, WhatAViewHoldsStaysTheSameThroughEveryChange)
{
    QRandomGenerator random(7);
    QList<QUuid> items{addItem("A", 1)}, jobs{addJob({.prompt = "j"}, 2)};
    for (int round = 0; round < 200; ++round) {
        // The names are unique, so a held index can be compared with the new position of its name.
        // Where a tile is gone, an invalid index and indexOf both give -1.
        QMap<QString, QPersistentModelIndex> held;
        for (int cell = 0; cell < cells.count(); ++cell)
            held.insert(nameOf(cells.index(cell)), cells.index(cell));
        const auto anyOf = [&](const QList<QUuid> &ids) { return ids[random.bounded(int(ids.size()))]; };
        switch (random.bounded(5)) {
        case 0:
            items.append(addItem(u"I%1"_s.arg(round), random.bounded(20)));
            break;
        case 1:
            jobs.append(addJob({.prompt = u"j%1"_s.arg(round), .count = 2}, random.bounded(20)));
            break;
        case 2:
            set(anyOf(jobs), std::array{JobStatus::queued, JobStatus::failed, JobStatus::completed}[random.bounded(3)]);
            break;
        default:
            store.library()->edit([&](Edit &edit) {
                for (int i = 0; i < 3; ++i) {
                    // One draw in three trashes the item and the others restore it, so tiles leave
                    // and come back.
                    edit.set(&asset(anyOf(items)), &Asset::deletedAt, random.bounded(3) ? std::nullopt : std::optional(now));
                    edit.set(&asset(anyOf(items)), &Asset::rating, 1 + random.bounded(5));
                }
            });
        }
        const QStringList shown = names();
        for (auto cell = held.cbegin(); cell != held.cend(); ++cell)
            ASSERT_EQ(cell->row(), shown.indexOf(cell.key())) << round;
        if (round == 100)
            state.setFilter({.sort = GallerySort::rating});
    }
}

TEST_F(JobCards, TakeTheFocusInTurnWithTheItems)
{
    const QUuid a = addItem("A", 1);
    const QUuid job = addJob({.prompt = "x", .count = 2}, 2, JobStatus::queued);
    const QUuid b = addItem("B", 3);
    GallerySelection selection(cells, state);
    selection.step(1);
    // Two cells on from A, past x, is the second slot of the job, index 1.
    selection.step(2);
    EXPECT_EQ(cells.focusedJobSlot(), (JobSlot{job, 1}));
    EXPECT_TRUE(state.selection().isEmpty() && !state.inspectedID());
    selection.selectAll();
    EXPECT_EQ(state.selection(), QSet({a, b}));
    selection.step(1);
    EXPECT_EQ(state.selection(), QSet({b}));
    EXPECT_EQ(cells.focusedJobSlot(), std::nullopt);

    // Steps back onto x+, the slot that goes when the job fails. With no focus left, the next step
    // begins at the first cell.
    selection.step(-1);
    set(job, JobStatus::failed);
    EXPECT_EQ(cells.focusedJobSlot(), std::nullopt);
    selection.step(1);
    EXPECT_EQ(state.inspectedID(), a);
}
