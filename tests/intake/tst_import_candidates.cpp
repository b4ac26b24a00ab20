#include "base/files.h"
#include "intake/import_candidates.h"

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
    folder.makeFolder(QStringLiteral("Paint.app/icons"));
    folder.makeFolder(QStringLiteral("old/.pelora"));
    folder.makeFolder(QStringLiteral("old/Inbox/thumbnails"));
    folder.makeFolder(QStringLiteral("old/Inbox/imported/Copy-1/thumbnails"));
    folder.makeFolder(QStringLiteral("thumbnails"));
    for (const char *file :
        {"b.PNG", "B.jpg", "sounds/a.mp3", ".secret.png", ".hidden/a.png", "notes.txt", "none", "Paint.app/icons/a.png",
            "old/Inbox/thumbnails/a.jpg", "old/Inbox/imported/Copy-1/thumbnails/a.jpg", "thumbnails/a.jpg", "ｚ.png", "🌹.png"})
        folder.write(QString::fromUtf8(file), "x");
    std::filesystem::create_symlink("b.PNG", temporary.filePath(QStringLiteral("link.png")).toStdString());
    std::filesystem::create_directory_symlink("..", temporary.filePath(QStringLiteral("sounds/up")).toStdString());
    mkfifo(temporary.filePath(QStringLiteral("pipe.png")).toLocal8Bit().constData(), 0600);

    QStringList names;
    for (const QString &path : importCandidates({folder.path()}, {}).files)
        names.append(path.mid(folder.path().size() + 1));
    EXPECT_EQ(names.join(u' ').toStdString(), "B.jpg b.PNG sounds/a.mp3 thumbnails/a.jpg ｚ.png 🌹.png");

    const QString text = temporary.filePath(QStringLiteral("notes.txt"));
    EXPECT_EQ(importCandidates({text}, {}).files, QStringList(text));
}
