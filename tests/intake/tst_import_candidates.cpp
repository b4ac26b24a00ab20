/*
 * Builds a tree of wanted and unwanted entries and compares what importCandidates finds in it with
 * one expected line of names.
 */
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
    folder.makeFolder(u"sounds"_s);
    folder.makeFolder(u".hidden"_s);
    folder.makeFolder(u"Paint.app/icons"_s);
    folder.makeFolder(u"old/.pelora"_s);
    folder.makeFolder(u"old/Inbox/thumbnails"_s);
    folder.makeFolder(u"old/Inbox/imported/Copy-1/thumbnails"_s);
    folder.makeFolder(u"thumbnails"_s);
    for (const char *file :
        {"b.PNG", "B.jpg", "sounds/a.mp3", ".secret.png", ".hidden/a.png", "notes.txt", "none", "Paint.app/icons/a.png",
            "old/Inbox/thumbnails/a.jpg", "old/Inbox/imported/Copy-1/thumbnails/a.jpg", "thumbnails/a.jpg", "ｚ.png", "🌹.png"})
        folder.write(QString::fromUtf8(file), "x");
    std::filesystem::create_symlink("b.PNG", temporary.filePath(u"link.png"_s).toStdString());
    // This link leads back to the top folder, so a search that followed it would meet the same
    // files again.
    std::filesystem::create_directory_symlink("..", temporary.filePath(u"sounds/up"_s).toStdString());
    mkfifo(temporary.filePath(u"pipe.png"_s).toLocal8Bit().constData(), 0600);

    QStringList names;
    for (const QString &path : importCandidates({folder.path()}, {}).files)
        names.append(path.mid(folder.path().size() + 1));
    // Names sort by code point: B comes before b, and U+FF5A before the rose, whose UTF-16
    // surrogates would otherwise put it first.
    EXPECT_EQ(names.join(u' ').toStdString(), "B.jpg b.PNG sounds/a.mp3 thumbnails/a.jpg ｚ.png 🌹.png");

    const QString text = temporary.filePath(u"notes.txt"_s);
    // A text file named directly is accepted, though the search of its folder passed over it.
    EXPECT_EQ(importCandidates({text}, {}).files, QStringList(text));
}
