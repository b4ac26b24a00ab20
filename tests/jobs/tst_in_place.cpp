#include "jobs/generation_presentation.h"
#include "jobs/job_overlay_view_model.h"
#include "jobs/job_record.h"
#include "jobs_test.h"
#include "model/built_in_models.h"
#include "store/workspace_state.h"

namespace {

// A picture, another one, a clip with a frame saved from it, and a sound.
class InPlace : public JobsTest {
protected:
    QUuid add(const char *name, MediaType type, QSize size = {1536, 1024})
    {
        Asset asset(std::nullopt, type, u"Inbox/%1"_s.arg(name), name, {});
        asset.width = size.width();
        asset.height = size.height();
        return store.library()->edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    QUuid addFrame(const QUuid &clipID)
    {
        const QUuid id = add("frame.png", MediaType::image, {1000, 1000});
        store.library()->edit([&](Edit &edit) { edit.insert(AssetRelationship(clipID, id, RelationshipType::frameOf)); });
        return id;
    }
    const Asset &asset(const QUuid &id) const { return *store.tables().assets.record(id); }
    std::optional<InPlaceWork::Kind> kind(const GenerationRequest &request, const QUuid &assetID) const
    {
        return workKind(store.tables(), studio.services.catalog, request, asset(assetID));
    }
    GenerationPresentation presentation(const std::optional<GenerationRequest> &request) const
    {
        return GenerationPresentation::of(store.tables(), studio.services.catalog, request);
    }

    const QUuid picture = add("a.png", MediaType::image);
    const QUuid other = add("b.png", MediaType::image);
    const QUuid clip = add("c.mp4", MediaType::video, {1280, 720});
    const QUuid frame = addFrame(clip);
    const QUuid sound = add("d.mp3", MediaType::audio, {});
    const InPlaceJobs &inPlace = studio.jobs.inPlace();
};

} // namespace

TEST_F(InPlace, IsToldByTheRequest)
{
    using enum RelationshipType;
    const BuiltInModels &models = builtIn();
    const QString editor = models.nanoBanana2.id;
    const auto marked = [&](std::optional<bool> confined) {
        return GenerationRequest{.model = editor,
            .referenceIDs = {picture},
            .relationship = editedFrom,
            .markup = QList<MarkupBox>(3),
            .confineToMarks = confined};
    };
    GenerationRequest bySource{.model = editor, .referenceIDs = {picture, other}};
    bySource.referenceBindings = {{{picture, "A", "Edit source"}, {other, "B", {}}}};
    FalModel clipMaker = models.nanoBanana2;
    clipMaker.id = "somebody/clip";
    clipMaker.output = MediaType::video;
    studio.services.catalog.add(clipMaker);
    GenerationRequest toClip = bySource;
    toClip.model = clipMaker.id;

    const struct {
        const char *what;
        GenerationRequest request;
        QUuid item;
        std::optional<InPlaceWork::Kind> kind;
    } cases[] = {
        {"new picture", {.prompt = "A fox"}, picture, {}},
        {"reference", {.model = editor, .referenceIDs = {picture}}, picture, {}},
        {"edit", {.model = editor, .referenceIDs = {picture}, .relationship = editedFrom}, picture, InPlaceWork::Edit},
        {"edit with another reference", bySource, picture, InPlaceWork::Edit},
        {"second reference", bySource, other, {}},
        {"edit source of a clip", toClip, picture, {}},
        {"marked edit", marked({}), picture, InPlaceWork::EditMarked},
        {"unconfined edit", marked(false), picture, InPlaceWork::Edit},
        {"upscale", {.referenceIDs = {picture}, .relationship = upscaledFrom}, picture, InPlaceWork::Upscale},
        {"upscaler", {.model = FalCatalog::upscaler().id, .referenceIDs = {picture}}, picture, InPlaceWork::Upscale},
        {"cut-out", {.model = FalCatalog::backgroundRemover().id, .referenceIDs = {picture}}, picture, InPlaceWork::CutOut},
        {"animation", {.referenceIDs = {picture}, .relationship = imageToVideo}, picture, InPlaceWork::Animate},
        {"frame", {.referenceIDs = {frame}, .relationship = imageToVideo}, frame, InPlaceWork::Animate},
        {"continuation", {.referenceIDs = {frame}, .relationship = imageToVideo}, clip, InPlaceWork::ContinueClip},
        {"edit of a frame", {.referenceIDs = {frame}, .relationship = editedFrom}, clip, {}},
        {"sound", {.model = models.clipKling.id, .referenceIDs = {clip}, .layUnder = clip}, clip, InPlaceWork::ClipSound},
        {"music", {.model = models.clipMusic.id, .referenceIDs = {clip}, .layUnder = clip}, clip, InPlaceWork::ClipMusic},
        {"work on a sound", {.referenceIDs = {sound}, .relationship = editedFrom}, sound, {}},
    };
    for (const auto &each : cases)
        EXPECT_EQ(kind(each.request, each.item), each.kind) << each.what;
}

TEST_F(InPlace, IsShownOverItsSourceWhileThatIsThere)
{
    using enum RelationshipType;
    for (const auto &[size, aspect] : std::initializer_list<std::pair<const char *, double>>{{"1536x1024", 1.5},
             {"1024xx768", 1024. / 768}, {"0x1024", 1}, {"1024X768", 1}, {"16:9", 1}, {"", 1}, {"infx2", 1}}) {
        const auto plain = presentation(GenerationRequest{.size = size});
        EXPECT_EQ(plain.aspect, aspect) << size;
        EXPECT_FALSE(plain.source);
    }
    EXPECT_EQ(presentation({}).aspect, 1);

    const auto continued = presentation(GenerationRequest{.referenceIDs = {frame}, .relationship = imageToVideo});
    EXPECT_EQ(continued.source, &asset(clip));
    EXPECT_EQ(continued.kind, InPlaceWork::ContinueClip);
    EXPECT_EQ(continued.aspect, 1280. / 720);

    // In a batch, too.
    const GenerationRequest edit{.count = 4, .referenceIDs = {picture}, .relationship = editedFrom};
    EXPECT_EQ(presentation(edit).source, &asset(picture));
    studio.services.curation.trash({picture});
    EXPECT_FALSE(presentation(edit).source);
    EXPECT_EQ(presentation(edit).kind, InPlaceWork::Generate);
}

TEST_F(InPlace, BelongsToTheNewestJobThatWorksOnTheItem)
{
    const GenerationRequest edit{.model = builtIn().nanoBanana2.id,
        .prompt = "Snow",
        .referenceIDs = {picture},
        .relationship = RelationshipType::editedFrom};
    const auto add = [&](const GenerationRequest &request) {
        return store.library()->edit([&](Edit &edit) {
            const GenerationJob *job = edit.insert(GenerationJob(std::nullopt, request));
            setStatus(edit, job, JobStatus::generating, {});
            return job->id;
        });
    };
    const auto worker = [&] { return inPlace.inPlaceWork(picture).value_or(InPlaceJobs::Work()).jobID; };
    GenerationRequest batch = edit;
    batch.count = 2;
    add(batch);
    EXPECT_EQ(worker(), QUuid());

    const QUuid older = add(edit);
    const QUuid newer = add(edit);
    EXPECT_EQ(worker(), newer);
    store.setSalvaging(newer, true);
    EXPECT_EQ(worker(), older);
    store.setSalvaging(newer, false);
    queue.cancel(newer);
    EXPECT_EQ(worker(), older);
    store.library()->edit([&](Edit &edit) { edit.set(&asset(picture), &Asset::deletedAt, Date::now()); });
    EXPECT_EQ(worker(), QUuid());
}

TEST_F(InPlace, KeepsTheItemOpen)
{
    WorkspaceState &state = studio.services.state;
    FalModel editor = builtIn().fluxSchnell;
    editor.id = "somebody/edit";
    editor.imageInput = {FalModel::ImageInput::Kind::list, "image_urls", true};
    studio.services.catalog.add(editor);
    provider.hold(true);
    state.openAsset(picture, {picture});
    const GenerationRequest upscale{
        .model = editor.id, .prompt = "Larger", .referenceIDs = {picture}, .relationship = RelationshipType::upscaledFrom};
    enqueue(upscale);
    EXPECT_EQ(state.mode().kind, WorkspaceMode::asset);
    state.openAsset(other, {other});
    enqueue();
    EXPECT_EQ(state.mode().kind, WorkspaceMode::gallery);
}

TEST_F(InPlace, IsNamedInOneLine)
{
    JobOverlayViewModel overlay;
    overlay.setJobs(&studio.jobs);
    GenerationRequest request{.model = "fal-ai/unheard-of", .options = QMap<QString, QString>{{"upscale_factor", "4"}}};
    request.markup = QList<MarkupBox>(1);
    const QUuid id = store.library()->edit([&](Edit &edit) { return edit.insert(GenerationJob(std::nullopt, request))->id; });
    overlay.setJobID(id);
    const auto caption = [&](InPlaceWork::Kind kind) {
        overlay.setProperty("work", kind);
        return overlay.caption().toStdString();
    };
    EXPECT_EQ(caption(InPlaceWork::Upscale), "Upscaling 4× with unheard-of");
    EXPECT_EQ(caption(InPlaceWork::EditMarked), "Editing the marked area with unheard-of");
    EXPECT_EQ(line(InPlaceWork::EditMarked, "X", 0, {}), "Editing the marked areas with X");

    for (const auto &[detail, progress] :
        std::initializer_list<std::pair<const char *, const char *>>{{"Queued with Pelora Credits", "Queued"},
            {"The model had finished: fetching the result…", "The model had finished: fetching the result"}, {" … ", ""},
            {"", ""}}) {
        store.library()->edit([&](Edit &edit) { edit.set(&job(id), &GenerationJob::detail, QString::fromUtf8(detail)); });
        EXPECT_EQ(overlay.progress(), QString::fromUtf8(progress));
    }
}
