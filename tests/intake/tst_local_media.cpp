#include "base/task.h"
#include "intake/local_media.h"
#include "intake/local_media_test.h"

namespace {

class LocalMediaFiles : public LocalMediaTest {
protected:
    // A picture of its own, as any feature may draw one.
    QUuid draw(const LocalItem &item)
    {
        const auto write = [](const QString &output, const std::stop_token &) {
            return onWorker([=] { makePicture(output, {.size = {30, 20}}); });
        };
        return waited(local.save(u"png"_s, write, item));
    }

    LocalMedia local{store};
};

TEST_F(LocalMediaFiles, BecomeItemsBesideWhatTheyWereMadeFrom)
{
    const Asset &beach = asset(add(u"beach.wav"_s, MediaType::audio, tone(0.1)));
    const LocalItem item = LocalItem::after(beach, u"-drawn"_s, {{beach.id, RelationshipType::editedFrom}}, u"sound.draw"_s);
    const Asset &first = asset(draw(item));
    EXPECT_EQ(first.localFilePath, u"Inbox/generated/beach-drawn-001.png"_s);
    EXPECT_EQ(first.width, 30);
    EXPECT_EQ(lineage(first.id), "editedFrom beach.wav");
    EXPECT_EQ(asset(draw(item)).filename(), u"beach-drawn-002.png"_s);
    EXPECT_EQ(usage, QStringList({u"sound.draw"_s, u"sound.draw"_s}));
    expectWhole();
}

TEST_F(LocalMediaFiles, ThatFailLeaveNothing)
{
    const LocalItem item{std::nullopt, u"drawn"_s, {}};
    const auto refuse = [](const QString &, const std::stop_token &) {
        return onWorker([] { throw PeloraError(u"The brush is dry."_s); });
    };
    const auto writeNothing = [](const QString &, const std::stop_token &) { return onWorker([] {}); };
    EXPECT_EQ(failureOf(local.save(u"png"_s, refuse, item)), u"The brush is dry."_s);
    EXPECT_FALSE(failureOf(local.save(u"png"_s, writeNothing, item)).isEmpty());
    expectWhole();
    EXPECT_TRUE(usage.isEmpty());
}

QCoro::Task<QList<SoundPiece>> secondHalf(EditSource source)
{
    const MediaFacts facts = co_await source.facts;
    co_return QList<SoundPiece>{{.file = source.file, .from = facts.length / 2, .to = facts.length}};
}

TEST_F(LocalMediaFiles, CountAsWorkFromTheStart)
{
    const Asset &beach = asset(add(u"beach.wav"_s, MediaType::audio, tone(2)));
    const LocalItem item = LocalItem::after(beach, u"-half"_s, {{beach.id, RelationshipType::trimmedFrom}});
    QCoro::Task<QUuid> saving = local.saveLocalSound(secondHalf(local.source(beach)), item);
    EXPECT_GT(store.localOperations(), 0);
    const Asset &half = asset(waited(std::move(saving)));
    EXPECT_EQ(half.filename(), u"beach-half-001.m4a"_s);
    EXPECT_NEAR(half.duration.value_or(0), 1, 0.1);
    const Asset &drawn = asset(draw(item));
    EXPECT_EQ(failureOf(local.saveLocalSound(secondHalf(local.source(drawn)), item)), u"This file could not be read."_s);
    expectWhole();
}

} // namespace
