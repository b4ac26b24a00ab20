/*
 * Makes media files with ffmpeg, enters them in the library and measures what an edit has made of
 * them. add() writes the file first and then inserts an item with its checksum. Afterwards
 * levels() and lineage() tell how the result sounds and where it comes from, and expectWhole()
 * compares the items with the files on the disk in both directions. The events of the store are
 * gathered in usage from the start.
 */
#pragma once

#include "base/text.h"
#include "intake/new_media.h"
#include "store/store_test.h"
#include "support/media_files.h"

#include <QDirIterator>

#include <cmath>
#include <numeric>
#include <span>

// For tests of edits that make new files: items from the ffmpeg command, which also judges what comes out.
class LocalMediaTest : public StoreTest {
protected:
    LocalMediaTest()
    {
        QObject::connect(&store, &LibraryStore::used, &store, [this](const QString &event) { usage.append(event); });
    }

    // The arguments are split at spaces, so none of them may contain one. The checksum is that of
    // the finished file, which expectWhole() relies on.
    QUuid add(const QString &name, MediaType type, const QString &arguments, const Project *project = nullptr)
    {
        const QString file = "Inbox/imported/" + name;
        runFfmpeg(arguments.split(u' ', Qt::SkipEmptyParts) << path(file));
        Asset asset(project ? std::optional(project->id) : std::nullopt, type, file, name, {});
        asset.checksum = sha256(path(file));
        return insert(asset)->id;
    }
    static QString tone(double seconds, double volume = 0.5)
    {
        // The sine runs at 3000 radians a second, about 477 Hz. The space at the end lets a caller
        // append more arguments.
        return QString("-f lavfi -i aevalsrc=%1*sin(3000*t):s=48000:d=%2 ").arg(volume).arg(seconds);
    }
    void trash(const QUuid &id)
    {
        store.library()->edit([&](Edit &edit) { edit.set(&asset(id), &Asset::deletedAt, std::optional(Date::now())); });
    }

    QByteArray decoded(const QUuid &id, const QString &form) const
    {
        // The output file has no extension from which ffmpeg could tell the format, so the form
        // has to name it with -f.
        runFfmpeg(QStringList{"-i", path(asset(id).localFilePath)} << form.split(u' ') << folder.filePath("decoded"));
        return Folder(folder.path()).read("decoded");
    }
    // How loud the sound is in the 20 ms around each of these seconds, in hundredths.
    std::vector<int> levels(const QUuid &id, const std::vector<double> &times) const
    {
        // A second of silence is added so that a time close to the end still has samples around
        // it.
        const QByteArray bytes = decoded(id, "-af apad=pad_dur=1 -ar 48000 -ac 1 -f f32le");
        const std::span samples(reinterpret_cast<const float *>(bytes.constData()), bytes.size() / sizeof(float));
        std::vector<int> found;
        for (const double time : times) {
            // The part begins 480 samples before the time and holds 960: for 0.5 s, samples 23,520
            // to 24,479. A time must be at least 0.01 s, or the start would fall below zero.
            const auto part = samples.subspan(std::size_t(time * 48'000) - 480, 960);
            // Dividing by half the number of samples makes a sine come out as its amplitude. At a
            // volume of 0.5 the squares add up to about 120; 120 / 480 is 0.25, its root 0.5, and
            // the level 50.
            found.push_back(
                int(std::lround(100 * std::sqrt(std::inner_product(part.begin(), part.end(), part.begin(), 0.0) / 480))));
        }
        return found;
    }
    void expectLevels(const QUuid &id, const std::vector<double> &times, const std::vector<int> &expected) const
    {
        const std::vector<int> found = levels(id, times);
        for (std::size_t i = 0; i < times.size(); ++i)
            EXPECT_NEAR(found[i], expected[i], 2) << "at " << times[i];
    }

    // "trimmedFrom a.wav, …"
    std::string lineage(const QUuid &id) const
    {
        QStringList links;
        for (const AssetRelationship *link : store.tables().parentEdges.of(id))
            links.append(link->relationshipType + u' ' + asset(link->parentAssetID).filename());
        return links.join(", ").toStdString();
    }

    // Every item has its files, unchanged, and there are no others.
    void expectWhole() const
    {
        QSet<QString> named;
        for (const Asset *asset : store.tables().assets.rows()) {
            EXPECT_EQ(sha256(path(asset->localFilePath)), asset->checksum);
            named << asset->localFilePath << asset->thumbnailFilePath.value_or(asset->localFilePath);
        }
        const auto onDisk = [&] {
            QSet<QString> names;
            for (QDirIterator files(path({}), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); files.hasNext();)
                names << QDir(path({})).relativeFilePath(files.next());
            // What Pelora keeps for itself under .pelora is left out, except for the work folder:
            // a file left there by an edit must be noticed.
            names.removeIf(
                [](const QString &name) { return name.startsWith(".pelora/") && !name.startsWith(workFolder + u'/'); });
            return names;
        };
        EXPECT_TRUE(soon([&] { return onDisk() == named; })) << qPrintable(onDisk().values().join(u' '));
        EXPECT_EQ(store.localOperations(), 0);
        EXPECT_TRUE(store.tables().generations.rows().isEmpty() && undoSteps().isEmpty());
    }

    const QString backingUp = "Pelora is backing up this workspace. Please wait until the backup finishes before making changes.";
    QStringList usage;
};
