#pragma once

#include "model/request.h"
#include "store/library_store.h"
#include "support/waited.h"

#include <QDir>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

#include <latch>

// What the user reads when an operation fails; empty when it succeeds.
template<class Operation>
std::string refusal(Operation operation)
{
    return failureOf(operation).toStdString();
}

// While this lives, work for the shared workers doesn't begin. Without it, it may have ended before a test goes on.
class HeldWorkers {
public:
    HeldWorkers()
    {
        for (int i = 0; i < QThreadPool::globalInstance()->maxThreadCount(); ++i)
            QThreadPool::globalInstance()->start([end = m_end] { end->wait(); });
    }
    ~HeldWorkers() { m_end->count_down(); }

private:
    const std::shared_ptr<std::latch> m_end = std::make_shared<std::latch>(1);
};

// A library that is let go of is closed by a worker.
struct WorkspaceFolder : QTemporaryDir {
    ~WorkspaceFolder() { QThreadPool::globalInstance()->waitForDone(); }
};

// A store with an open workspace.
class StoreTest : public testing::Test {
protected:
    StoreTest() { open(); }

    void open(const QString &name = u"Pelora"_s) { waited(store.openWorkspace(folder.filePath(name))); }

    QString path(const QString &relative) const { return store.workspacePath() + u'/' + relative; }
    void writeFile(const QString &relative, const QByteArray &contents = "x")
    {
        store.library()->workspace().write(relative, contents);
    }

    // An item with its file and thumbnail.
    QUuid addAsset(const QString &file = u"Inbox/generated/a.png"_s)
    {
        Asset asset(std::nullopt, MediaType::image, file, file.section(u'/', -1), {});
        asset.thumbnailFilePath = u"Inbox/thumbnails/"_s + uuidText(asset.id) + u".jpg"_s;
        writeFile(file, file.toUtf8());
        writeFile(*asset.thumbnailFilePath);
        insert(asset);
        return asset.id;
    }
    QList<QUuid> addAssets(int count)
    {
        QList<QUuid> ids;
        for (int i = 0; i < count; ++i)
            ids.append(addAsset(u"Inbox/generated/%1.png"_s.arg(i)));
        return ids;
    }
    const Asset &asset(const QUuid &id) const { return *store.tables().assets.record(id); }

    template<class Record>
    const Record *insert(Record record)
    {
        return store.library()->edit([&](Edit &edit) { return edit.insert(std::move(record)); });
    }

    // A job in this state that sends these items to its model.
    const GenerationJob *addJob(const QString &status, const QList<QUuid> &references = {})
    {
        GenerationRequest request;
        request.referenceIDs = references;
        GenerationJob job(std::nullopt, request);
        job.status = status;
        return insert(job);
    }

    QStringList undoSteps() const
    {
        QStringList names;
        for (const LibraryEdit &step : store.library()->history().undo())
            names.append(step.name);
        return names;
    }

    WorkspaceFolder folder;
    LibraryStore store;
};
