/*
 * Gives tests a workspace on disk whose window already shows one storyboarded film, with helpers
 * that put jobs and made media into its library. The constructor opens the workspace, stores the
 * film as encoded JSON and only then opens it in the window state. Helpers look the film up by its
 * id at each call, so they see what edits have changed since.
 */
#pragma once

#include "base/json.h"
#include "shell/services.h"
#include "store/store_test.h"
#include "storyboards/open_storyboard.h"

// The window shows a film of three shots.
class FilmTest : public testing::Test {
protected:
    FilmTest()
    {
        waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
        Storyboard plan;
        plan.script = u"A storm"_s;
        for (const QString &picture : {u"A quay"_s, u"A ship"_s, u"A wave"_s})
            plan.shots.append({.id = QUuid::createUuid(), .picture = picture});
        film = addFilm(encodeJson(plan));
        services.state.openSequence(*row());
    }

    // Takes raw bytes, not a Storyboard, so a test can also store data that is no readable plan.
    // It leaves film as it is.
    QUuid addFilm(const QByteArray &plan)
    {
        ClipSequence sequence({}, u"Film"_s);
        sequence.storyboardData = plan;
        return insert(sequence)->id;
    }
    const ClipSequence *row() const { return store.tables().sequences.record(film); }
    // The result of storyboard() is dereferenced unchecked, so this and shot() need a film whose
    // data decodes.
    Storyboard plan() const { return *row()->storyboard(); }
    QUuid shot(int index) const { return plan().shots[index].id; }

    template<class Record>
    const Record *insert(Record record)
    {
        return store.library()->edit([&](Edit &edit) { return edit.insert(std::move(record)); });
    }
    const GenerationJob *addJob(int shot, RelationshipType type, const QString &status)
    {
        GenerationRequest request;
        request.storyShot = this->shot(shot);
        request.relationship = type;
        GenerationJob job({}, request);
        job.status = status;
        return insert(job);
    }
    // What a job has made for a shot.
    QUuid make(int shot, MediaType type)
    {
        // The asset goes in first, since the Generation that ties it to its job needs both.
        const bool isClip = type == MediaType::video;
        const QString file = u"Inbox/generated/"_s + uuidText(QUuid::createUuid());
        const QUuid made = insert(Asset({}, type, file, u"a"_s, {}))->id;
        const GenerationJob *job =
            addJob(shot, isClip ? RelationshipType::imageToVideo : RelationshipType::referenceFor, JobStatus::completed);
        insert(Generation(made, *job, {}, nullptr, 0, {}));
        return made;
    }

    QStringList steps() const
    {
        QStringList names;
        for (const LibraryEdit &step : store.library()->history().undo())
            names.append(step.name);
        return names;
    }
    void undo() { waited(services.undo.applyHistory(HistoryAction::undo)); }

    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    LibraryStore &store = services.store;
    OpenStoryboard open{services.shell};
    QUuid film;
};
