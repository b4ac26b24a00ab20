#include "media/thumbnail_cache.h"
#include "media/thumbnail_loader.h"
#include "support/media_files.h"

#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

class Loader : public testing::Test {
protected:
    Loader()
    {
        const QString picture = makePicture(folder.filePath("a.jpg"), {.size = {3000, 2000}});
        for (int i = 0; i < 60; ++i) {
            files << folder.filePath(QString::number(i));
            QFile::link(picture, files.last());
        }
    }
    void load(int file, bool inSight)
    {
        requests << ThumbnailLoader::shared().load(files[file], place, inSight, [=, this](const QImage &picture) {
            EXPECT_EQ(picture.size(), place.size);
            shown << file;
        });
    }

    const PicturePlace place{.size = {240, 200}};
    QTemporaryDir folder;
    QStringList files;
    QList<ThumbnailLoader::Request> requests;
    QList<int> shown;
};

TEST_F(Loader, BeginsWithTheNewestThatIsInSight)
{
    for (int i = 0; i < 59; ++i)
        load(i, i % 2 == 0);
    load(59, true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return shown.size() == 60; }));
    // A few were begun before the others came.
    const int begun = QThread::idealThreadCount() + 2;
    EXPECT_LT(shown.indexOf(59), begun + 1);
    EXPECT_LT(shown.indexOf(58), begun + 2);
    EXPECT_GT(shown.indexOf(57), 20);
}

TEST_F(Loader, SparesWhatNobodyWaitsFor)
{
    for (int i = 0; i < 60; ++i)
        load(i, true);
    requests = {requests.first()};
    EXPECT_TRUE(QTest::qWaitFor([&] { return !shown.isEmpty(); }));
    QThreadPool::globalInstance()->waitForDone();
    EXPECT_EQ(shown, QList<int>{0});
    const auto decoded = [&](const QString &file) { return !ThumbnailCache::shared().cached(file, place).isNull(); };
    EXPECT_LT(std::count_if(files.begin(), files.end(), decoded), 40);
}
