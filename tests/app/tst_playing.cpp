#include "app/window_test.h"
#include "preview/player_picture.h"
#include "preview/sound_stage.h"
#include "preview/sound_transport.h"
#include "support/media_files.h"
#include "support/playing.h"

#include <QElapsedTimer>

namespace {

class WindowPlaying : public WindowTest {
protected:
    WindowPlaying() { session.root().inspector()->setVisible(false); } // it plays the inspected item, too

    QString inbox() const { return services.store.workspacePath() + u"/Inbox"_s; }
    QUuid add(const QString &original, MediaType type)
    {
        const QString name = u"%1.%2"_s.arg(++m_count).arg(QFileInfo(original).suffix());
        QFile::copy(original, inbox() + u'/' + name);
        const Asset asset(std::nullopt, type, u"Inbox/"_s + name, name, {});
        return services.store.library()->edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    QString clip() const { return makeCountingClip(folder.filePath(u"a.mp4"_s)); }
    QString sound() const { return makeSound(folder.filePath(u"a.wav"_s), {.seconds = 200, .rate = 8000}); }
    Player &clipPlayer() const
    {
        hand().item(u"Clip"_s);
        return *findItem<PlayerPicture>(session.window()->contentItem())->player();
    }

private:
    int m_count = 0;
};

} // namespace

TEST_F(WindowPlaying, AClipAnswersToKeysAndClicks)
{
    const QUuid id = add(clip(), MediaType::video);
    services.state.openAsset(id, {id});
    const QPointer<Player> player = &clipPlayer();
    player->setLoops(true); // so that it plays for as long as the test takes
    hand().item("0:02");
    EXPECT_FALSE(player->isPlaying());
    hand().key(Qt::Key_Space);
    EXPECT_TRUE(player->isPlaying());
    hand().key(Qt::Key_Space);
    hand().click("Position");
    EXPECT_TRUE(soon([&] { return frameNumber(session.window()->grabWindow()) == int(player->time() * 25); }));
    EXPECT_NEAR(player->time(), 1, 0.02);
    hand().click("Mute");
    EXPECT_TRUE(player->isMuted());

    const QQuickItem &surface = hand().item("Clip");
    for (const Qt::Key leaving : {Qt::Key_F, Qt::Key_Escape}) {
        hand().key(Qt::Key_F, Qt::ShiftModifier);
        QQuickWindow &screen = *surface.window();
        ASSERT_EQ(screen.visibility(), QWindow::FullScreen);
        const WindowDriver there(screen);
        there.item("Exit Full Screen");
        there.key(Qt::Key_F, Qt::ControlModifier);
        there.key(Qt::Key_Space);
        EXPECT_TRUE(player->isPlaying());
        there.key(leaving);
        EXPECT_FALSE(screen.isVisible());
        EXPECT_TRUE(QTest::qWaitForWindowActive(session.window()));
        hand().key(Qt::Key_Space);
        EXPECT_FALSE(player->isPlaying());
    }

    // The item goes while it fills the screen.
    hand().click("Enter Full Screen");
    const QPointer<QQuickWindow> screen = surface.window();
    services.state.setMode({});
    EXPECT_TRUE(soon([&] { return !player && !screen; }));
}

TEST_F(WindowPlaying, AClipPlaysOnWhenItIsRenamed)
{
    const QUuid id = add(clip(), MediaType::video);
    services.state.openAsset(id, {id});
    const QPointer<Player> player = &clipPlayer();
    player->seek(1);
    EXPECT_TRUE(soon([&] { return frameNumber(player->picture()) == 25; }));
    waited(services.projects.renameItem(id, "Sunset"));
    hand().item("Sunset.mp4");
    QCoreApplication::processEvents();
    ASSERT_TRUE(player);
    EXPECT_EQ(player->time(), 1);
    EXPECT_EQ(player->url().fileName(), "Sunset.mp4");
}

TEST_F(WindowPlaying, ASoundObeysTheTransport)
{
    const QString file = sound();
    const QUuid id = add(file, MediaType::audio);
    const QUuid other = add(file, MediaType::audio);
    services.store.library()->edit([&](Edit &edit) {
        Generation made;
        made.id = QUuid::createUuid();
        made.assetID = id;
        made.prompt = "Rain on a <b>tin</b> roof";
        made.model = "someone/thunder";
        made.status = "completed";
        edit.insert(made);
    });
    const SoundTransport &transport = SoundTransport::shared();
    ItemControls &controls = *session.root().gallery()->controls();
    controls.playSound(id);
    hand().item("Pause");
    hand().item("Rain on a <b>tin</b> roof");
    hand().item(services.catalog.displayName("someone/thunder"));
    EXPECT_EQ(transport.playing(), id);
    for (const bool playing : {false, true, false, true}) {
        controls.playSound(id);
        EXPECT_EQ(hand().shows("Pause"), playing);
        EXPECT_EQ(transport.playing().has_value(), playing);
    }
    SoundTransport::shared().pause(other);
    EXPECT_EQ(transport.playing(), id);

    // The stage of the next sound neither plays by itself nor takes up the last command.
    SoundTransport::shared().play(other);
    services.state.openAsset(other, {});
    hand().item("Play");
    EXPECT_TRUE(soon([&] { return !transport.playing(); }));
    hand().key(Qt::Key_Space);
    EXPECT_EQ(transport.playing(), other);
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(soon([&] { return !transport.playing(); }));
}

TEST_F(WindowPlaying, QuickLookPlaysUntilItCloses)
{
    session.root().gallery()->dialogs()->showPreview(add(sound(), MediaType::audio));
    hand().item("Pause");
    const QPointer<Player> player = hand().item("Sound, 3:20 long").property("player").value<Player *>();
    EXPECT_TRUE(soon([&] { return player->time() > 0; }));
    EXPECT_FALSE(SoundTransport::shared().playing());
    hand().key(Qt::Key_Space);
    EXPECT_TRUE(soon([&] { return !player; }));

    session.root().gallery()->dialogs()->showPreview(add(clip(), MediaType::video));
    const Player &clip = clipPlayer();
    EXPECT_TRUE(soon([&] { return frameNumber(clip.picture()) > 0; }));
}

TEST_F(WindowPlaying, AHeldArrowKeyStartsNoDecoder)
{
    const std::pair<QString, MediaType> kinds[] = {{clip(), MediaType::video},
        {makeSound(folder.filePath("b.wav")), MediaType::audio}, {makePicture(folder.filePath("c.png")), MediaType::image}};
    QList<QUuid> ids;
    for (int i = 0; i < 16; ++i)
        ids << add(kinds[i % 3].first, kinds[i % 3].second);
    services.state.openAsset(ids.first(), ids);
    clipPlayer();
    OpenWatch watch(inbox());
    // On a computer that stands still, an item can stay for longer than a key takes to repeat.
    QSet<QUuid> stayed{ids[0], ids[1]};
    QElapsedTimer sinceTwoSteps[2];
    for (int i = 1; i < ids.size(); ++i) {
        sinceTwoSteps[i % 2].start();
        hand().key(Qt::Key_Right);
        QTest::qWait(10);
        if (i > 1 && sinceTwoSteps[(i + 1) % 2].elapsed() > 130)
            stayed << ids[i - 1] << ids[i];
    }
    const Player &last = clipPlayer();
    EXPECT_TRUE(soon([&] { return frameNumber(last.picture()) == 0; }));
    for (const QUuid &id : ids.first(ids.size() - 1)) {
        const QString name = item(id).filename();
        EXPECT_TRUE(stayed.contains(id) || watch.opens(name) == 0) << qPrintable(name);
    }
    EXPECT_GT(watch.opens(item(ids.last()).filename()), 0);
}
