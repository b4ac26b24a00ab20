#pragma once

#include "base/files.h"
#include "model/generation_job.h"
#include "model/remote_job.h"

#include <QList>
#include <QUuid>

#include <optional>
#include <vector>

// The downloaded outputs of one job. They wait in the workspace until the library has them, so that what was paid for
// survives whatever goes wrong in between:
//
//   .pelora/recovery/<job>/    0.media, 1.media … and results.json, which counts only once it is whole
//                              job.json, if the library in which the job was queued has gone
//
// Every operation may run on any thread.
class ResultRecovery {
public:
    ResultRecovery(const Folder &workspace, const QUuid &job);

    bool exists() const;
    // Returns the outputs that wait, or none. Throws when they are damaged.
    std::optional<QList<GeneratedOutput>> load() const;
    // Empty when nothing waits. A damaged result is tried from the copy of its manifest, and then set aside.
    QList<GeneratedOutput> loadOrSetAside() const;

    // A file for one download. It vanishes unless it is saved.
    NewFile newFile() const;
    // Keeps all outputs or none: `files` hold their contents, as far as these are to be had. Returns them with the place of each.
    QList<GeneratedOutput> save(std::vector<std::optional<NewFile>> files, QList<GeneratedOutput> outputs) const;

    void remove(const QStringList &filesToSetAside = {}) const; // as the outputs name them
    void setAside() const;                                      // all of it, beside its folder; it counts no longer

    // The job itself, with all its stored values, for a library that doesn't know it. Never fails.
    void keepJob(const GenerationJob &job) const;
    static QList<GenerationJob> keptJobs(const Folder &workspace);

    static QList<QUuid> jobsIn(const Folder &workspace); // that have a folder
    // Whose results wait there, as far as the disk can tell.
    static QList<QUuid> keptIn(const Folder &workspace);

private:
    QList<GeneratedOutput> read(const QString &manifestName) const;
    QString path(const QString &name) const;

    Folder m_workspace;
    QString m_folder;
};

// The extension that the first bytes of a sound call for; none when they are no known sound.
std::optional<QString> soundExtension(QByteArrayView head);

// What people send along with a question about a failed job. `model` is its name, empty when the request is unreadable.
QString failureDetails(const GenerationJob &job, const QString &model, bool resultSaved);
