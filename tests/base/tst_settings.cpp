#include "base/settings.h"
#include "support/waited.h"

#include <QDir>
#include <QSignalSpy>
#include <QTemporaryDir>

#include <gtest/gtest.h>

class SettingsFile : public testing::Test {
protected:
    QByteArray read(const QString &name) const
    {
        QFile file(m_folder.filePath(name));
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    void write(const QString &name, const QByteArray &bytes) const
    {
        QFile file(m_folder.filePath(name));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(bytes);
    }

    const QTemporaryDir m_folder;
    const QString m_key = u"grid/size"_s;
    const QString m_name = u"settings.json"_s;
};

TEST_F(SettingsFile, SurvivesRestartAndKeepsWhatStoodBefore)
{
    {
        Settings settings(m_folder.path());
        QSignalSpy changed(&settings, &Settings::changed);
        settings.set(m_key, 1);
        settings.set(m_key, 1);
        EXPECT_EQ(changed.count(), 1);
        // Written soon, not only at the end.
        EXPECT_TRUE(soon([&] { return !read(m_name).isEmpty(); }));
        settings.set(m_key, 2);
        settings.set(u"gone"_s, true);
        settings.remove(u"gone"_s);
    }
    Settings settings(m_folder.path());
    EXPECT_EQ(settings.get<int>(m_key), 2);
    EXPECT_EQ(settings.get<QString>(m_key), std::nullopt);
    EXPECT_TRUE(settings.value(u"gone"_s).isUndefined());

    // A later start finds the file damaged.
    write(m_name, "{\"grid");
    Settings repaired(m_folder.path());
    QSignalSpy failed(&repaired, &Settings::failed);
    EXPECT_EQ(repaired.get<int>(m_key), 1);
    EXPECT_TRUE(failed.wait());
    EXPECT_EQ(read(u"settings.json.damaged"_s), "{\"grid");
}

TEST_F(SettingsFile, DamagedFilesAreNeverOverwritten)
{
    for (const char *text : {"first", "second"}) {
        write(m_name, text);
        write(u"settings.json.previous"_s, "[]");
        Settings settings(m_folder.path());
        EXPECT_TRUE(settings.value(m_key).isUndefined());
        settings.set(m_key, 3);
    }
    EXPECT_EQ(read(u"settings.json.damaged"_s), "first");
    EXPECT_EQ(read(u"settings.json.damaged-2"_s), "second");
    EXPECT_EQ(read(u"settings.json.previous.damaged"_s), "[]");
    EXPECT_EQ(Settings(m_folder.path()).get<int>(m_key), 3);
}

TEST_F(SettingsFile, IsNothingForOtherUsers)
{
    for (const QString &folder : {m_folder.path(), m_folder.filePath(u"new"_s)}) {
        QFile::setPermissions(m_folder.path(), QFile::permissions(m_folder.path()) | QFile::ReadGroup | QFile::ExeOther);
        const Settings settings(folder);
        EXPECT_FALSE(QFile::permissions(folder) & (QFile::ReadGroup | QFile::ExeGroup | QFile::ReadOther | QFile::ExeOther));
    }
}

TEST_F(SettingsFile, WhatCouldNotBeWrittenIsWrittenLater)
{
    Settings settings(m_folder.path());
    QSignalSpy failed(&settings, &Settings::failed);
    ASSERT_TRUE(QDir(m_folder.path()).mkdir(m_name));
    settings.set(m_key, 4);
    settings.flush();
    settings.flush();
    EXPECT_TRUE(failed.wait());
    EXPECT_EQ(failed.count(), 1);
    ASSERT_TRUE(QDir(m_folder.path()).rmdir(m_name));
    settings.flush();
    EXPECT_EQ(Settings(m_folder.path()).get<int>(m_key), 4);
}

// On a full disk, say, or when the folder belongs to another user.
TEST_F(SettingsFile, AFolderThatCannotBeOpenedIsToldOnceAndLosesNothing)
{
    const QString folder = m_folder.filePath(u"config/pelora-studio"_s);
    for (const bool heldSettings : {false, true}) {
        write(u"config"_s, "a file in its place");
        Settings settings(folder);
        QSignalSpy failed(&settings, &Settings::failed);
        settings.set(m_key, 5);
        settings.flush();
        EXPECT_TRUE(failed.wait());
        EXPECT_EQ(failed.count(), 1);

        QFile::remove(m_folder.filePath(u"config"_s));
        if (heldSettings)
            Settings(folder).set(m_key, 6);
        settings.flush();
        EXPECT_EQ(Settings(folder).get<int>(m_key), heldSettings ? 6 : 5);
        QDir(m_folder.filePath(u"config"_s)).removeRecursively();
    }
}
