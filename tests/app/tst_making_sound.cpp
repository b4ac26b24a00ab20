/*
 * Tests making a sound for a clip, from the sheet through the queued job to the finished clip. A
 * provider inside the test answers in place of the real models with small media files made on the
 * spot. It holds its answers at first, so a test can look at the request in the store before it
 * lets the result come. Other tests check that a refusal loses no text and that an improved
 * description can be undone.
 */
#include "app/own_key_test.h"
#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "store/clip_lookups.h"
#include "store/lookups.h"
#include "support/media_files.h"
#include "video/add_sound_view_model.h"

namespace {

// The members are initialised in the order they are declared: files has to come first because the
// two outputs write into it, and provider last because it answers with them. Its lambda keeps
// this, so the object must stay where it was made.
struct SoundModels {
    const WorkspaceFolder files;
    const ModelOutput sound = [this] {
        makeSound(files.filePath("made.mp3"));
        return ModelOutput{Folder(files.path()).read("made.mp3"), "audio/mpeg"};
    }();
    const ModelOutput clipBack = [this] {
        makeClip(files.filePath("made.mp4"), {.seconds = 4});
        return ModelOutput{Folder(files.path()).read("made.mp4"), "video/mp4", "video"};
    }();
    // Answers by model: text for ids starting with "openrouter", a clip for two of the clip
    // models, a clip and a sound for clipKling, and a sound for the others. Both shapes of result
    // are thus covered.
    QueueProvider provider{[this](const QString &model, const QJsonObject &) {
        const BuiltInModels &known = builtIn();
        if (model.startsWith("openrouter"))
            return QList{ModelOutput::answer(R"({"text": "Rain on a tin roof"})")};
        if (model == known.clipFoley.id || model == known.clipMMAudio.id)
            return QList{clipBack};
        return model == known.clipKling.id ? QList{clipBack, sound} : QList{sound};
    }};
};

class MakingSound : public OwnKeyTest<ToolSheetTest, SoundModels> {
protected:
    MakingSound()
    {
        // Comes before the sheet opens, so no job can finish before a test calls hold(false).
        provider.hold(true);
        clip = add(makeClip(path("walk.mp4"), {.seconds = 4}));
        services.sheets.setClipTool(ClipTool{ClipTool::addSound, {clip}});
    }
    bool opens(const QUuid &id) const
    {
        return soon([&] { return services.state.mode() == WorkspaceMode{.kind = WorkspaceMode::asset, .id = id}; });
    }
    // The cast gives null when another tool or none is open, so this may be called just while the
    // Add Sound sheet is there.
    AddSoundViewModel &sheet() const { return *qobject_cast<AddSoundViewModel *>(services.sheets.tool().view); }
    bool describes(const QString &text) const
    {
        return soon([&] { return sheet().making()->sound()->description() == text; });
    }
    const Rows<GenerationJob> &jobs() const { return services.store.tables().jobs.rows(); }

    QUuid clip;
};

} // namespace

TEST_F(MakingSound, ForAClipEndsUnderIt)
{
    hand().click("Music"); // without sounds in the library the sheet begins here
    hand().type("strings");
    hand().key(Qt::Key_Return);
    hand().key(Qt::Key_Return);
    ASSERT_TRUE(opens(clip)) << "where the work on it shows";
    ASSERT_EQ(jobs().size(), 1);
    const QUuid jobID = jobs().first()->id;
    const GenerationRequest request = *requestOf(services.store.requireLibrary(), *jobs().first());
    EXPECT_EQ(request.model, builtIn().clipMusic.id);
    EXPECT_EQ(request.prompt, "strings");
    EXPECT_EQ(request.layUnder, clip);

    provider.hold(false);
    // Looks the job up anew on each call and gives null until the clip with the sound exists,
    // which makes it fit for polling.
    const auto madeClip = [&] { return clipWithSound(services.store.tables(), *services.store.tables().jobs.record(jobID)); };
    ASSERT_TRUE(soon([&] { return madeClip() != nullptr; }));
    EXPECT_TRUE(opens(madeClip()->id));
    EXPECT_EQ(madeClip()->filename(), "walk-001-with-sound-001.mp4");
    EXPECT_EQ(outputs(services.store.tables(), *services.store.tables().jobs.record(jobID)).size(), 1) << "the sound stays, too";
}

TEST_F(MakingSound, OfEveryModelForClipsEndsUnderTheClip)
{
    provider.hold(false);
    // Goes through the whole list of clip models, so a model added there is tested too and needs a
    // fitting answer from the provider.
    for (const FalModel &model : builtIn().clipModels) {
        const GenerationRequest request = soundRequest(clip, model, "Rain", 4, {});
        const QUuid id = session.root().jobs()->orders().enqueueRequests({request}, {}).first();
        const Tables &tables = services.store.tables();
        EXPECT_TRUE(soon([&] { return clipWithSound(tables, *tables.jobs.record(id)) != nullptr; }))
            << qPrintable(model.name) << ": " << qPrintable(tables.jobs.record(id)->errorMessage.value_or(""));
    }
}

TEST_F(MakingSound, SpeaksALine)
{
    hand().click("Voice");
    hand().type("Mind the gap");
    hand().click("Make Voice");
    ASSERT_TRUE(opens(clip));
    const GenerationRequest request = *requestOf(services.store.requireLibrary(), *jobs().first());
    EXPECT_EQ(request.model, builtIn().geminiSpeech.id);
    EXPECT_EQ(request.prompt, "Mind the gap");
    EXPECT_EQ(request.layUnder, clip);
    // The spoken line is to be added to the clip's own sound and not to replace it.
    EXPECT_EQ(request.keepOwnSound, true);
}

TEST_F(MakingSound, KeepsEveryWordWhenItIsRefused)
{
    hand().item("Make Sound");
    // One character more than the 500 that the message names. The text is typed before the model
    // is changed, and all 501 must still be there after the refusal.
    hand().type(QString(501, 'a'));
    sheet().making()->sound()->setModel(builtIn().clipMMAudio.id);
    hand().click("Make Sound");
    hand().item("MMAudio v2 takes up to 500 characters. Shorten the text, or make it in parts.");
    EXPECT_TRUE(jobs().isEmpty());
    EXPECT_TRUE(describes(QString(501, 'a')));
}

TEST_F(MakingSound, HasItsDescriptionImproved)
{
    provider.hold(false);
    hand().item("Make Sound");
    hand().type("rain");
    hand().click("Improve with AI");
    EXPECT_TRUE(describes("Rain on a tin roof"));
    hand().click("Undo");
    EXPECT_TRUE(describes("rain"));
    // The keyboard shortcut takes back the click on Undo, so the improved text returns.
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(describes("Rain on a tin roof")) << "Undo is a step of the field's own";
}
