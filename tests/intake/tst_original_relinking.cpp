#include "intake/files_test.h"
#include "intake/original_relinking.h"
#include "store/store_test.h"
#include "support/full_disk.h"
#include "workspace/work_file.h"

#include <QSignalSpy>

namespace {

// The file of an item has got lost, but a copy of it lies outside of the workspace.
class MissingOriginal : public StoreTest {
protected:
    MissingOriginal()
    {
        QFile::rename(path(original), copy);
        set(&Asset::checksum, sha256(copy));
    }
    template<class Value>
    void set(Value Asset::*member, const std::type_identity_t<Value> &value)
    {
        store.library()->edit([&](Edit &edit) { edit.set(&asset(id), member, value); });
    }
    std::string relink(const QString &file) { return failureOf(relinking.relinkOriginal(id, file)).toStdString(); }
    bool leavesNothing()
    {
        return soon([&] { return store.library()->workspace().names(workFolder).isEmpty(); }) && !QFile::exists(path(original))
            && !store.importing();
    }

    const QString original = u"Inbox/generated/a.png"_s;
    const QString copy = folder.filePath(u"copy.png"_s);
    const QUuid id = addAsset(original);
    OriginalRelinking relinking{store};
};

} // namespace

TEST_F(MissingOriginal, IsRefusedForTheFirstReasonThatHolds)
{
    const QString other = folder.filePath(u"other.png"_s);
    QFile(other).open(QFile::WriteOnly);
    set(&Asset::checksum, QString());
    set(&Asset::localFilePath, u"../other.png"_s);
    LibraryStore::Running work = store.begin(LibraryStore::Work::Export);
    store.library()->setBackingUp(true);

    EXPECT_EQ(relink(other), refusal([&] { store.library()->requireNoBackup(); }));
    store.library()->setBackingUp(false);
    EXPECT_EQ(relink(other), "Wait for the workspace to finish its current operation.");
    work.reset();
    EXPECT_EQ(relink(other),
        "Pelora can’t check whether a replacement file matches this older item. Recover the original from a workspace backup "
        "instead.");
    set(&Asset::checksum, sha256(copy));
    EXPECT_EQ(relink(other), "The original already exists. No file was replaced.");
    set(&Asset::localFilePath, u"../gone.png"_s);
    EXPECT_EQ(relink(other), "This item points to a file outside this workspace. Pelora can’t replace it here.");
    set(&Asset::localFilePath, original);
    EXPECT_EQ(relink(other),
        "This is a different file from the original. Choose the original file without any edits. Your item and its history "
        "haven’t changed.");
    EXPECT_NE(relink(folder.path()), "");
    EXPECT_NE(relink(folder.filePath(u"gone.png"_s)), "");
    EXPECT_TRUE(leavesNothing());
    EXPECT_EQ(relink(copy), "");
}

TEST_F(MissingOriginal, ComesBackWithItsFolder)
{
    QDir(path(u"Inbox"_s)).removeRecursively();
    const QString lost = path(u"Elsewhere/lost.png"_s); // the user has moved it within the workspace
    QDir(store.workspacePath()).mkdir(u"Elsewhere"_s);
    QFile::rename(copy, lost);
    QFile::link(lost, copy);
    const QSignalSpy restored(&store, &LibraryStore::originalRestored), changes(&store, &LibraryStore::changed);
    const QSignalSpy notices(&store, &LibraryStore::notice);
    QStringList told;
    QObject::connect(&store, &LibraryStore::importDetailChanged, &store, [&] { told.append(store.importDetail()); });

    EXPECT_EQ(relink(copy), "");
    EXPECT_FALSE(QFileInfo(path(original)).isSymLink());
    EXPECT_EQ(sha256(path(original)), asset(id).checksum);
    EXPECT_TRUE(QFile::exists(lost));
    EXPECT_EQ(restored.value(0).value(0).toUuid(), id);
    EXPECT_EQ(notices.value(0).value(0).toString(), u"Original restored. Prompts, references and history are unchanged."_s);
    EXPECT_EQ(told, (QStringList{u"Relinking original · a.png"_s, QString()}));
    EXPECT_EQ(changes.size(), 0);
}

TEST_F(MissingOriginal, LeavesNothingHalfOnAFullDisk)
{
    {
        const FullDisk full;
        EXPECT_NE(relink(copy), "");
    }
    EXPECT_TRUE(leavesNothing());
    EXPECT_EQ(relink(copy), "");
}

TEST_F(MissingOriginal, FollowsItsItemAndReplacesNothing)
{
    // Both happen after the copy has begun and before it gets its place.
    std::shared_ptr<void> hold = waited(store.library()->holdFiles());
    const QString renamed = u"Inbox/generated/b.png"_s;
    QCoro::Task<> moving = relinking.relinkOriginal(id, copy);
    set(&Asset::localFilePath, renamed);
    hold.reset();
    waited(std::move(moving));
    EXPECT_FALSE(QFile::exists(path(original)));
    EXPECT_EQ(sha256(path(renamed)), asset(id).checksum);

    QFile::remove(path(renamed));
    hold = waited(store.library()->holdFiles());
    QCoro::Task<> late = relinking.relinkOriginal(id, copy);
    writeFile(renamed, "another");
    hold.reset();
    EXPECT_EQ(failureOf(std::move(late)), u"The original already exists. No file was replaced."_s);
    EXPECT_EQ(store.library()->workspace().read(renamed), "another");
}
