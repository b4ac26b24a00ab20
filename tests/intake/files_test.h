#pragma once

#include "library/library_tables.h"

#include <QDirIterator>

inline std::string inLines(QStringList names)
{
    names.sort();
    return names.join(u'\n').toStdString();
}

// The files that the items of a library name, and those that its folder holds. Both lists are the same when nothing is half.
inline std::string filesInRows(const Tables &tables)
{
    QStringList names;
    for (const Asset *asset : tables.assets.rows()) {
        names.append(asset->localFilePath);
        if (asset->thumbnailFilePath)
            names.append(*asset->thumbnailFilePath);
    }
    return inLines(names);
}

// Unfinished ones, too.
inline std::string filesOnDisk(const QString &workspace)
{
    QStringList names;
    QDirIterator files(workspace, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString name = files.next().mid(workspace.size() + 1);
        if (!name.startsWith(u".pelora/"_s))
            names.append(name);
    }
    return inLines(names);
}
