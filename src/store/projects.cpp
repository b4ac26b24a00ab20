#include "store/projects.h"

#include "store/lookups.h"

#include <QFileInfo>

static QString trimmedName(const QString &name)
{
    const QString trimmed = name.trimmed();
    if (trimmed.isEmpty())
        throw PeloraError(QStringLiteral("Give your project a name."));
    return trimmed;
}

QUuid Projects::createProject(const QString &name)
{
    Library &library = m_store.requireLibrary();
    const QString trimmed = trimmedName(name);
    return library.edit({QStringLiteral("Create Project"), LibraryTable::projects}, [&](Edit &edit) {
        const QString folder = WorkspaceFiles{library.workspace()}.createProjectFolder(trimmed);
        edit.onRollback([&library, folder] { library.workspace().removeAll(folder); });
        return edit.insert(Project(trimmed, folder))->id;
    });
}

void Projects::renameProject(const QUuid &projectID, const QString &name)
{
    const QString trimmed = trimmedName(name);
    m_store.requireLibrary().edit({QStringLiteral("Rename Project"), LibraryTable::projects}, [&](Edit &edit) {
        const Project *project = required(m_store.tables().projects, projectID);
        edit.set(project, &Project::name, trimmed);
        edit.set(project, &Project::updatedAt, Date::now());
    });
}

// People type "Sunset.png", but also "Mr. Smith".
static QString withoutExtension(const QString &name)
{
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot >= 0 && isExtension(name.mid(dot + 1)) ? name.left(dot) : name;
}

QCoro::Task<> Projects::renameItem(QUuid assetID, QString name)
{
    Library &library = m_store.requireLibrary();
    library.edit({QStringLiteral("Rename Item"), LibraryTable::assets}, [&](Edit &edit) {
        const Asset *asset = required(library.tables().assets, assetID);
        if (isReferenceInUse(library, {assetID}))
            throw PeloraError(QStringLiteral("Wait for generations using this reference to finish before renaming it."));
        const QString &old = asset->localFilePath;
        const QString extension = QFileInfo(old).suffix();
        const QString renamed = old.left(old.lastIndexOf(u'/') + 1) + WorkspaceFiles::safeName(withoutExtension(name))
            + (extension.isEmpty() ? QString() : u'.' + extension);
        if (renamed == old)
            return;
        if (library.workspace().exists(renamed))
            throw PeloraError(QStringLiteral("A file with this name already exists."));
        if (!edit.moveFiles({{old, renamed}}))
            throw PeloraError(QStringLiteral("The file of this item is missing."));
        edit.set(asset, &Asset::localFilePath, renamed);
    });
    co_return;
}

QCoro::Task<> Projects::moveItems(QList<QUuid> assetIDs, std::optional<QUuid> projectID)
{
    Library &library = m_store.requireLibrary();
    library.edit({QStringLiteral("Move Items"), LibraryTable::assets}, [&](Edit &edit) {
        if (isReferenceInUse(library, assetIDs))
            throw PeloraError(QStringLiteral("Wait for generations using these references to finish."));
        const Project *project = projectID ? required(library.tables().projects, *projectID) : nullptr;
        const QString folder = project ? project->rootFolder : QStringLiteral("Inbox");

        UniqueNames names(library.workspace());
        QList<FileMove> moves;
        for (const QUuid &id : assetIDs) {
            const Asset *asset = required(library.tables().assets, id);
            if (asset->projectID == projectID)
                continue;
            const QFileInfo file(asset->localFilePath);
            const QString media = asset->importedAt ? QStringLiteral("/imported") : QStringLiteral("/generated");
            const QString path = names.uniquePath(folder + media, file.completeBaseName(), file.suffix());
            moves.append({asset->localFilePath, path});
            edit.set(asset, &Asset::localFilePath, path);
            // A missing thumbnail is drawn again.
            std::optional<QString> thumbnail;
            if (asset->thumbnailFilePath && library.workspace().isFile(*asset->thumbnailFilePath)) {
                thumbnail = folder + QStringLiteral("/thumbnails/") + uuidText(id) + QStringLiteral(".jpg");
                moves.append({*asset->thumbnailFilePath, *thumbnail});
            }
            edit.set(asset, &Asset::thumbnailFilePath, thumbnail);
            edit.set(asset, &Asset::projectID, projectID);
        }
        if (!edit.moveFiles(moves))
            throw PeloraError(QStringLiteral("The items can’t be moved: a file is missing, or its new place is taken."));
        if (project)
            edit.set(project, &Project::updatedAt, Date::now());
    });
    co_return;
}
