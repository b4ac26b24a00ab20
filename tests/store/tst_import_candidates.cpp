/*
 * Checks which files a folder offers for import: media files, also those in subfolders, in sorted
 * order and without hidden entries, links or pipes.
 */
#include "base/files.h"
#include "store/import_candidates.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>

TEST(ImportCandidates, AreTheMediaFilesBelowAFolder)
{
    const QTemporaryDir temporary;
    const Folder folder(temporary.path());
    folder.makeFolder(QStringLiteral("sounds"));
    folder.makeFolder(QStringLiteral(".hidden"));
    for (const char *file : {"b.PNG", "B.jpg", "sounds/a.mp3", ".secret.png", ".hidden/a.png", "notes.txt", "none"})
        folder.write(QString::fromLatin1(file), "x");
    std::filesystem::create_symlink("b.PNG", temporary.filePath(QStringLiteral("link.png")).toStdString());
    // Leads from the subfolder back to its parent. Following it would list the same files again or
    // go round in circles.
    std::filesystem::create_directory_symlink("..", temporary.filePath(QStringLiteral("sounds/up")).toStdString());
    // Has the name of a picture but is no regular file; opening a pipe to read can block until
    // something writes.
    mkfifo(temporary.filePath(QStringLiteral("pipe.png")).toLocal8Bit().constData(), 0600);

    QStringList names;
    for (const QString &path : importCandidates(folder.path()))
        names.append(path.mid(folder.path().size() + 1));
    EXPECT_EQ(names.join(u' ').toStdString(), "B.jpg b.PNG sounds/a.mp3");

    const QString text = temporary.filePath(QStringLiteral("notes.txt"));
    // A path that is a file itself is returned as it is, even when its type is passed over in a
    // folder.
    EXPECT_EQ(importCandidates(text), QStringList(text));
}
