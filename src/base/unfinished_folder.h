#pragma once

#include "base/files.h"

// A new folder in one that the user chose. Until finish() its name says that it is unfinished, and it goes with this object.
// Removing many files takes a while, so free it on a worker.
class UnfinishedFolder {
public:
    // The finished folder gets this name, with a number where that is taken, and as a plainName() where the disk refuses it.
    UnfinishedFolder(const Folder &parent, const QString &name);
    ~UnfinishedFolder();
    UnfinishedFolder(const UnfinishedFolder &) = delete;

    const Folder &contents() const { return *m_contents; }
    QString finish(); // returns the folder's name

private:
    const Folder m_parent;
    const QString m_name;
    QString m_unfinished; // empty once it has its name
    std::optional<Folder> m_contents;
};
