/*
 * Drives the sound sheets through the window and checks the names, lengths and requests that come
 * out. A test queues result files with deliver(), adds a sound and inspects it, then works the
 * sheet by clicks and keys; the provider answers a request with the files queued so far, and
 * made() waits for the items derived from the sound. The keyring stays locked until the test
 * finishes the promise, which it does first, or midway to see what happens before the key can be
 * read. Looking up an item without using the result is itself a check that it is shown.
 */
#include "app/tool_sheet_test.h"
#include "model/built_in_models.h"
#include "model/sound_request.h"
#include "support/media_files.h"
#include "support/memory_secrets.h"
#include "support/queue_provider.h"

namespace {

// The provider, whose tools give back what a test names, and a keyring that is locked until the test unlocks it.
struct Surroundings {
    Surroundings() { unlocking.start(); }

    // The keyring's factory outlives this call, so it holds copies of the keys and of the future.
    // The promise itself stays in this object, where a test can finish it.
    Outside outside()
    {
        const QMap<QString, QString> keys{{u"fal.ai"_s, QueueProvider::key()}};
        return {.keyring = [=, unlocked = unlocking.future()] { return std::make_unique<LockedSecrets>(unlocked, keys); },
            .hosts = provider.hosts(),
            .pollEvery = std::chrono::milliseconds(5)};
    }

    // Read when a request comes in, not when the provider is built, so files delivered after a
    // sheet was opened still count. The list isn't cleared in between.
    QList<ModelOutput> outputs;
    QueueProvider provider{[this](const QString &, const QJsonObject &) { return outputs; }};
    QPromise<void> unlocking;
};

// Surroundings must remain the first base: its provider and promise have to exist when outside()
// is passed to ToolSheetTest, and they have to outlive the session on the way down.
class SoundTools : Surroundings, public ToolSheetTest {
protected:
    SoundTools()
        : ToolSheetTest(outside())
    {
        QObject::connect(
            &services.store, &LibraryStore::notice, session.window(), [this](const QString &text) { notice = text; });
    }
    // This body runs before the bases are destroyed, so whatever still waits for the keyring is
    // released while the session and the provider exist. A test that doesn't unlock it, such as
    // the one about speech, relies on this.
    ~SoundTools() override
    {
        if (!unlocking.future().isFinished())
            unlocking.finish();
    }

    void deliver(const QString &file, const QString &label = {})
    {
        // A failed ASSERT leaves only this function. The test goes on with one output fewer and
        // fails later, at made().
        QFile given(file);
        ASSERT_TRUE(given.open(QIODevice::ReadOnly));
        outputs.append({.bytes = given.readAll(), .contentType = "audio/wav", .label = label});
    }
    QUuid inspectSound(const QString &name, double seconds)
    {
        const QUuid id = add(makeSound(path(name), {.seconds = seconds}));
        services.state.inspect(item(id));
        return id;
    }
    // The sound has been measured.
    bool isReady(const QString &button) const
    {
        return soon([&] { return hand().item(button).isEnabled(); });
    }
    // The sounds that were made of another one, as soon as there are so many.
    std::string made(const QUuid &id, int count) const
    {
        // A wrong count fails the expectation, but the names are still returned, so the caller's
        // comparison tells what was there.
        const auto &edges = services.store.tables().childEdges;
        EXPECT_TRUE(soon([&] { return edges.of(id).size() == count; }));
        QStringList names;
        for (const AssetRelationship *link : edges.of(id))
            names.append(item(link->childAssetID).filename());
        // Sorting makes the result independent of the order in which the items arrived. Capitals
        // come first: "Yard-001-Everything-Else-001.wav" precedes "Yard-001-a-dog-001.wav".
        names.sort();
        return names.join(u' ').toStdString();
    }

    using Surroundings::provider, Surroundings::unlocking;
    QString notice;
};

} // namespace

TEST_F(SoundTools, ASoundIsPulledOutOnceHoweverOftenReturnIsPressed)
{
    deliver(makeSound(path("dog.wav")), "target");
    deliver(makeSound(path("rest.wav")), "residual");
    const QUuid id = inspectSound("Yard.wav", 2);
    hand().click("Pull Out…");
    hand().item("2 s of sound");
    EXPECT_FALSE(hand().item("Pull Out a Sound").isEnabled());
    hand().type("a dog");
    // The first press has to wait for the keyring, which leaves time for the other two. They must
    // not order again, as the single job at the end proves.
    for (int i = 0; i < 3; ++i)
        hand().key(Qt::Key_Return);
    hand().item("Working");
    EXPECT_TRUE(services.store.tables().jobs.rows().isEmpty()) << "the keyring is locked";
    unlocking.finish();

    EXPECT_TRUE(vanishes("Sound to pull out"));
    EXPECT_EQ(notice, "Pull Out a Sound: working on “Yard-001.wav”. The results arrive in the gallery.");
    // The output labelled "target" is named after the prompt, the one labelled "residual" gets a
    // fixed name.
    EXPECT_EQ(made(id, 2), "Yard-001-Everything-Else-001.wav Yard-001-a-dog-001.wav");
    ASSERT_EQ(provider.jobs().size(), 1);
    EXPECT_EQ(provider.jobs().first().input["prompt"], "a dog");
}

TEST_F(SoundTools, ASoundIsCarriedOnBeforeItsStart)
{
    unlocking.finish();
    // The result is as long as the sound and its addition together: 2 s + 20 s = 22 s.
    deliver(makeSound(path("longer.wav"), {.seconds = 22}));
    const QUuid id = inspectSound("Tune.wav", 2);
    const QByteArray before = bytes(id);
    hand().click("Extend…");
    hand().type("a slow intro");
    hand().click("Before the start");
    // The button tells the present choice, 10 s, and opens the menu in which 20 s is then picked.
    hand().click("Add, 10 s");
    hand().click("20 s");
    EXPECT_TRUE(isReady("Extend"));
    hand().click("Extend");

    EXPECT_TRUE(vanishes("What comes next"));
    EXPECT_EQ(made(id, 1), "Tune-001-Extended-001.m4a");
    const Asset &longer = item(services.store.tables().childEdges.of(id).first()->childAssetID);
    EXPECT_NEAR(longer.duration.value_or(0), 22, 0.05);
    ASSERT_EQ(provider.jobs().size(), 1);
    // The whole addition goes to the chosen side, so the other one is sent as 0 and not left out.
    EXPECT_EQ(provider.jobs().first().input["extend_seconds_before"], 20);
    EXPECT_EQ(provider.jobs().first().input["extend_seconds_after"], 0);
    EXPECT_EQ(bytes(id), before);
}

TEST_F(SoundTools, MusicIsSplitInsteadOfCleanedUp)
{
    unlocking.finish();
    const QUuid id = inspectSound("Song.wav", 2);
    // A generation by the built-in music model makes this sound count as music, for which the
    // sheet offers splitting.
    services.store.requireLibrary().edit([&](Edit &edit) {
        const GenerationRequest request{.model = builtIn().music.id};
        edit.insert(Generation(id, GenerationJob(std::nullopt, request), request, nullptr, 1, std::nullopt));
    });
    hand().click("Clean Up…");
    hand().click("Split into Parts Instead");
    EXPECT_TRUE(vanishes("Clean Up Speech"));
    deliver(makeSound(path("vocals.wav")), "vocals");
    EXPECT_TRUE(isReady("Split into Parts"));
    // During a backup, Return only brings the message. The same key works afterwards, and one job
    // in all shows that the refused press sent nothing.
    services.store.requireLibrary().setBackingUp(true);
    hand().key(Qt::Key_Return);
    hand().item("Pelora is backing up this workspace. Please wait until the backup finishes before making changes.");
    services.store.requireLibrary().setBackingUp(false);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(made(id, 1), "Song-001-Vocals-001.wav");
    EXPECT_EQ(provider.jobs().size(), 1);
}

TEST_F(SoundTools, ReturnLeadsFromSpeechToItsVoice)
{
    const QUuid id = inspectSound("Hello.wav", 2);
    // The sound becomes speech in the same way, through a generation by the speech model. Extend
    // then leads to the audio composer instead of a request.
    services.store.requireLibrary().edit([&](Edit &edit) {
        const GenerationRequest request{.model = builtIn().speech.id, .prompt = "Hello"};
        edit.insert(Generation(id, GenerationJob(std::nullopt, request), request, nullptr, 1, std::nullopt));
    });
    hand().click("Extend…");
    hand().item("Say More in This Voice…");
    // The key goes to whatever has the keyboard, so the sheet must have come to rest first.
    hand().settles();
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(vanishes("Say More in This Voice…"));
    EXPECT_TRUE(session.root().audioComposer()->isComposingAudio());
}
