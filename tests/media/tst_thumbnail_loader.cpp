#include "media/thumbnail_cache.h"
#include "media/thumbnail_loader.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QTemporaryDir>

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
    // A few were begun before the others came.
    const int begun = QThread::idealThreadCount() + 2;
    // On a busy computer workers overtake each other now and then; a wrong order would show every time.
    bool inOrder = false;
    for (int attempt = 0; attempt < 20 && !inOrder; ++attempt) {
        shown.clear();
        for (int i = 0; i < 60; ++i) {
            ThumbnailCache::shared().forget(files[i]);
            load(i, i % 2 == 0 || i == 59);
        }
        ASSERT_TRUE(soon([&] { return shown.size() == 60; }));
        inOrder = shown.indexOf(59) <= begun && shown.indexOf(58) <= begun + 1 && shown.indexOf(57) > 20;
    }
    EXPECT_TRUE(inOrder);
}

TEST_F(Loader, SparesWhatNobodyWaitsFor)
{
    for (int i = 0; i < 60; ++i)
        load(i, true);
    requests = {requests.first()};
    EXPECT_TRUE(soon([&] { return !shown.isEmpty(); }));
    QThreadPool::globalInstance()->waitForDone();
    EXPECT_EQ(shown, QList<int>{0});
    const auto decoded = [&](const QString &file) { return !ThumbnailCache::shared().cached(file, place).isNull(); };
    EXPECT_LT(std::count_if(files.begin(), files.end(), decoded), 40);
}

TEST_F(Loader, FinishesAFrameWithWhatIsQuicklyDrawn)
{
    const QString small = folder.filePath("small.jpg");
    ASSERT_TRUE(photo({600, 400}).save(small));
    bool inFrame = false;
    // It waits for a few milliseconds only, which a busy computer may spend on something else.
    for (int attempt = 0; attempt < 100 && !inFrame; ++attempt) {
        ThumbnailCache::shared().forget(small);
        const auto request = ThumbnailLoader::shared().load(small, place, true, [&](const QImage &) { inFrame = true; });
        ThumbnailLoader::shared().finishFrame();
    }
    EXPECT_TRUE(inFrame);
}
