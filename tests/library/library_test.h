/*
 * Gives tests a library in a temporary folder, with helpers that make records, edit many at once
 * and write the whole library as text. A test compares contentsOf() before and after reopen() to
 * learn whether the memory held just what the disk gives back.
 */
#pragma once

#include "base/json.h"
#include "base/task.h"
#include "library/library.h"
#include "support/waited.h"
#include "workspace/schema_migration.h"

#include <QTemporaryDir>
#include <QThreadPool>

#include <gtest/gtest.h>

inline const QString logFile = libraryFile + u"-wal"_s; // SQLite's

inline std::shared_ptr<Library> openLibrary(const QString &path)
{
    return Library::open(path);
}

// The future is a local of the coroutine, so it lives until the wait is over. The library is only
// referred to and must outlive the task.
inline QCoro::Task<> durable(Library &library)
{
    const QFuture<void> saving = library.durable();
    co_await saving;
}

inline Asset newAsset(const QString &name, Date createdAt = Date::now())
{
    Asset asset(std::nullopt, MediaType::image, u"Inbox/generated/"_s + name, name, {});
    asset.createdAt = createdAt;
    return asset;
}

inline Generation newGeneration(const QUuid &asset, const QUuid &job, const QString &parameters = u"{}"_s)
{
    Generation generation;
    generation.id = QUuid::createUuid();
    generation.assetID = asset;
    generation.jobID = job;
    generation.parametersJSON = parameters;
    return generation;
}

// So many that a worker saves them.
inline void insertMany(Edit &edit)
{
    // The number is also the date, so 999 is the newest and comes first in rows().
    for (int number = 0; number < 1000; ++number)
        edit.insert(newAsset(QString::number(number), {double(number)}));
}

// The edit may run after this returns, and it holds a reference: keep the library alive until the
// task is done.
inline QCoro::Task<> rateAll(Library &library, qint64 stars)
{
    return library.editMany({}, [&library, stars](Edit &edit) {
        for (const Asset *asset : library.tables().assets.rows())
            edit.set(asset, &Asset::rating, stars);
    });
}

template<class Record>
QStringList idsOf(const Rows<Record> &rows)
{
    QStringList ids;
    for (const Record *row : rows)
        ids.append(uuidText(row->id));
    return ids;
}

// All that is in the library, in its order, with what its indexes find: two texts are equal only if both libraries are.
inline std::string contentsOf(Library &library)
{
    QStringList all;
    const auto add = [&]<class Record>(const RecordTable<Record> &table) {
        for (const Record *row : table.rows()) {
            QStringList line{QString::fromLatin1(describe<Record>.name)};
            forEachField<Record>([&](const auto &field) {
                // Values that library.read() takes are fetched through it, since the record itself
                // may not hold them; the others come straight from the row.
                if constexpr (requires { library.read(row, field.member); })
                    line.append(QString::fromUtf8(jsonText(toJson(library.read(row, field.member)))));
                else
                    line.append(QString::fromUtf8(jsonText(toJson(row->*field.member))));
            });
            // The index by id must lead to this very row, not to an equal one.
            EXPECT_EQ(table.record(row->id), row);
            all.append(line.join(u' '));
        }
    };
    const Tables &tables = library.tables();
    add(tables.projects);
    add(tables.assets);
    add(tables.generations);
    add(tables.relationships);
    add(tables.references);
    add(tables.jobs);
    add(tables.savedReferences);
    add(tables.contactSheets);
    add(tables.sequences);
    for (const Asset *asset : tables.assets.rows()) {
        all += idsOf(tables.generationIndex.of(asset->id));
        all += idsOf(tables.parentEdges.of(asset->id)) + idsOf(tables.childEdges.of(asset->id));
    }
    // A job without a comparison is looked up under the null id.
    for (const GenerationJob *job : tables.jobs.rows())
        all += idsOf(tables.jobGenerations.of(job->id)) + idsOf(tables.comparisonIndex.of(job->comparisonID.value_or(QUuid())));
    return all.join(u'\n').toStdString();
}

class LibraryTest : public testing::Test {
protected:
    // The wait must come before the members go, since the folder is deleted with them.
    ~LibraryTest() override
    {
        library.reset();
        QThreadPool::globalInstance()->waitForDone(); // it closes there
    }

    // The old library must go first: while it is open, opening the same folder returns it, and
    // nothing would be read from the disk.
    void reopen()
    {
        library.reset();
        library = openLibrary(folder.path());
    }

    // Declared before the library, which is opened in it and must be gone before it.
    QTemporaryDir folder;
    std::shared_ptr<Library> library = openLibrary(folder.path());
};
