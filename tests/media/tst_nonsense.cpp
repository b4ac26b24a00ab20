#include "media/media_process.h"
#include "media/playback.h"
#include "support/waited.h"

#include <gtest/gtest.h>
#include <sys/socket.h>

#include <chrono>
#include <limits>

using namespace std::chrono_literals;

namespace {

// What somebody answers who has taken over a decoder. Each answer ends as a file that can't be read.
class Nonsense : public testing::Test {
protected:
    Nonsense()
    {
        int ends[2];
        EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), 0);
        application = std::make_unique<Channel>(Descriptor(ends[0]));
        decoder = std::make_unique<Channel>(Descriptor(ends[1]));
    }

    template<class Value>
    QString failureOfReading(const QByteArray &answer) const
    {
        decoder->send(answer);
        return failureOf([this] {
            Value value;
            unpack(application->receive(), value);
        });
    }

    std::unique_ptr<Channel> application, decoder;
    const QString unreadable = MediaProcess::unreadable();
};

} // namespace

TEST_F(Nonsense, EndsAsAnUnreadableFile)
{
    const MediaMetadata picture{.width = 3, .height = 2, .mimeType = u"image/png"_s};
    EXPECT_EQ(failureOfReading<MediaMetadata>(packed(picture)), u""_s);
    MediaMetadata unknown = picture, negative = picture, endless = picture;
    unknown.type = MediaType(3);
    negative.width = -3;
    endless.duration = std::numeric_limits<double>::infinity();
    for (const MediaMetadata &metadata : {unknown, negative, endless})
        EXPECT_EQ(failureOfReading<MediaMetadata>(packed(metadata)), unreadable);
    EXPECT_EQ(failureOfReading<MediaMetadata>(packed(picture).chopped(1)), unreadable);
    EXPECT_EQ(failureOfReading<QList<Timeline>>(packed(~0U - 1)), unreadable) << "a list longer than the memory";
    EXPECT_EQ(failureOfReading<DecodedPicture>(packed(true, QSize(100'000, 100'000), false, 0)), unreadable);
    for (const qint64 length : {qint64(1) << 45, qint64(-1)}) {
        const qint64 header[] = {length, 0};
        ASSERT_EQ(send(decoder->socket(), header, sizeof header, 0), ssize_t(sizeof header));
        EXPECT_EQ(failureOf([this] { application->receive(); }), unreadable);
    }
}

TEST_F(Nonsense, EndsWhatPlays)
{
    PictureFeed pictures(*application, {.length = 1s, .size = {64, 36}}, [] {});
    decoder->receive(); // the memory for the pictures
    pictures.setWish({.room = {64, 36}, .ahead = true});
    decoder->receive();
    decoder->send("?");
    EXPECT_TRUE(soon([&] { return pictures.failure() == unreadable; }));

    SoundFeed sounds(*application, 1s, [] {});
    const auto stream = sounds.begin({}, {});
    decoder->receive();
    decoder->send("?");
    EXPECT_TRUE(soon([&] { return stream->failure() == unreadable; }));

    const Playback nothing({}, {.pictures = {{u"/a.mp4"_s}}, .size = {64, 36}}); // which has no length
    EXPECT_TRUE(soon([&] { return nothing.failure() == unreadable; }));
}
