#include "gallery/media_drop.h"

#include "base/task.h"

#include <QDir>

// Where the files are in the workspace, whatever links led to them; empty for those elsewhere.
static QStringList placesIn(const QString &workspace, const QStringList &files)
{
    QStringList places;
    for (const QString &file : files) {
        const QFileInfo info(file);
        const QString path = info.canonicalPath() + u'/' + info.fileName();
        places.append(path.startsWith(workspace + u'/') ? path.mid(workspace.size() + 1) : QString());
    }
    return places;
}

QCoro::Task<> MediaDrop::receive(QList<QUrl> files, Place location)
{
    QStringList paths;
    for (const QUrl &file : files) {
        if (!file.isLocalFile())
            throw PeloraError(QStringLiteral("Drop local media files into a project."));
        paths.append(QDir::cleanPath(file.toLocalFile()));
    }
    paths.removeDuplicates();

    const std::shared_ptr<Library> library = m_store.library();
    if (!library)
        throw PeloraError(QStringLiteral("Choose a workspace first."));
    const QFuture<QStringList> reading =
        onWorker([workspace = library->workspace().path(), paths] { return placesIn(workspace, paths); });
    const QStringList places = co_await reading;
    if (m_store.library() != library)
        throw PeloraError(QStringLiteral("The workspace changed during the drop. Please try again."));

    QHash<QString, QUuid> items;
    for (const QString &place : places) {
        if (!place.isEmpty())
            items.insert(place, {});
    }
    if (!items.isEmpty()) {
        for (const Asset *asset : library->tables().assets.rows()) {
            if (const auto item = items.find(asset->localFilePath); item != items.end() && item->isNull())
                *item = asset->id;
        }
    }
    QList<QUuid> moved;
    QStringList imported;
    for (qsizetype i = 0; i < paths.size(); ++i) {
        const QUuid id = items.value(places[i]);
        if (id.isNull())
            imported.append(paths[i]);
        else
            moved.append(id);
    }

    const std::optional<QUuid> projectID = location.projectID();
    std::exception_ptr failure;
    try {
        if (!moved.isEmpty() && location.holdsItems())
            co_await m_projects.moveItems(moved, projectID);
        m_selection.dropHidden();
    } catch (...) {
        failure = std::current_exception();
    }
    if (!imported.isEmpty())
        m_import.importFiles(imported, projectID);
    if (failure)
        std::rethrow_exception(failure);
}
