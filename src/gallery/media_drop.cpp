/*
 * Sorts dropped files into those the library already has, which can be moved, and others, which
 * are imported. A worker turns the paths into places, and the tables are searched once it is done.
 * Nothing is moved or imported before every file has proved local and the library is still the one
 * from the start.
 */
#include "gallery/media_drop.h"

#include "base/task.h"

#include <QDir>

QCoro::Task<> MediaDrop::receive(QList<QUrl> files, Place location)
{
    QStringList paths;
    for (const QUrl &file : files) {
        if (!file.isLocalFile())
            throw PeloraError(u"Drop local media files into a project."_s);
        paths.append(QDir::cleanPath(file.toLocalFile()));
    }
    paths.removeDuplicates();

    const std::shared_ptr<Library> library = m_store.library();
    if (!library)
        throw PeloraError(u"Choose a workspace first."_s);
    const QFuture<QStringList> reading = onWorker([workspace = library->workspace().path(), paths] {
        QStringList places;
        for (const QString &path : paths)
            places.append(placeIn(workspace, path));
        return places;
    });
    const QStringList places = co_await m_whileAlive(reading);
    if (m_store.library() != library)
        throw PeloraError(u"The workspace changed during the drop. Please try again."_s);

    const QHash<QString, Rows<Asset>> found = library->tables().assetsAt(places);
    QList<QUuid> moved;
    QStringList imported;
    // There is one place for each path, in the same order, so the index pairs them.
    for (qsizetype i = 0; i < paths.size(); ++i) {
        const Rows<Asset> items = found.value(places[i]);
        if (items.isEmpty())
            imported.append(paths[i]);
        else
            moved.append(items.first()->id);
    }

    const std::optional<QUuid> projectID = location.projectID();
    std::exception_ptr failure;
    // A failed move is kept until the import has been started, so that the new files still come
    // in.
    try {
        if (!moved.isEmpty() && location.holdsItems())
            co_await m_whileAlive(m_projects.moveItems(moved, projectID));
        m_selection.dropHidden();
    } catch (const std::exception &) {
        failure = std::current_exception();
    }
    if (!imported.isEmpty())
        m_import.importFiles(imported, projectID);
    if (failure)
        std::rethrow_exception(failure);
}
