/*
 * Checks two backfills that complete older records when a workspace is opened: one prices pictures
 * from their parameters, the other adds the notes of marked areas to prompts. Each test inserts a
 * table of cases, leaves the workspace and opens it again, and compares the records by id. It then
 * calls the backfill directly to show that a second run changes nothing.
 */
#include "base/json.h"
#include "model/openai_image_pricing.h"
#include "model/request.h"
#include "store/backfills.h"
#include "store/store_test.h"

using Backfills = StoreTest;

TEST_F(Backfills, PriceOldPicturesWhoseSizeAndQualityAreListed)
{
    // Just the first row gets a price. The others each miss one condition: a quality that is
    // listed, a priced model, a size, parameters that are an object, a cost that is still empty,
    // the right provider.
    const struct {
        const char *provider;
        const char *model;
        const char *parameters;
        std::optional<double> before;
        std::optional<double> after;
    } cases[] = {{"OpenAI", "gpt-image-1", R"({"size":"1024x1536","quality":"medium","seed":9007199254740993})", {}, 0.063},
        {"OpenAI", "gpt-image-1", R"({"size":"1024x1536","quality":"auto"})", {}, {}},
        {"OpenAI", "gpt-image-2", R"({"size":"1024x1024","quality":"low"})", {}, {}},
        {"OpenAI", "gpt-image-1", R"({"quality":"low"})", {}, {}}, {"OpenAI", "gpt-image-1", "no object", {}, {}},
        {"OpenAI", "gpt-image-1", R"({"size":"1024x1024","quality":"low"})", 0.5, 0.5},
        {"fal.ai", "gpt-image-1", R"({"size":"1024x1024","quality":"low"})", {}, {}}};
    QList<QUuid> ids;
    for (const auto &old : cases) {
        Generation generation;
        ids.append(generation.id = QUuid::createUuid());
        // The id was appended just before, so the files are numbered from 1 and each picture has
        // its own path.
        generation.assetID = addAsset(u"Inbox/generated/%1.png"_s.arg(ids.size()));
        generation.provider = QLatin1String(old.provider);
        generation.model = QLatin1String(old.model);
        generation.parametersJSON = QString::fromLatin1(old.parameters);
        generation.estimatedCost = old.before;
        insert(generation);
    }
    // Opening the workspace that is already open reads nothing anew, so another one comes in
    // between.
    open(u"Another"_s);
    open();
    const RecordTable<Generation> &generations = store.tables().generations;
    for (std::size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(generations.record(ids[qsizetype(i)])->estimatedCost, cases[i].after) << cases[i].parameters;
    // The seed is 2^53 + 1, which a double would round to 9007199254740992. Finding it intact
    // beside the added outputOnly shows that the backfill keeps numbers it doesn't know exact.
    const QString parameters = store.library()->read(generations.record(ids[0]), &Generation::parametersJSON);
    EXPECT_TRUE(parameters.contains(u"9007199254740993"_s) && parameters.contains(u"outputOnly"_s)) << parameters.toStdString();

    // An equal revision means that no edit was made, so later openings don't write the same again.
    const quint64 revision = store.revision();
    backfillOutputCostEstimates(*store.library());
    EXPECT_EQ(store.revision(), revision);
}

TEST_F(Backfills, PutTheNotesOfMarkedAreasIntoOldPrompts)
{
    // Just the first row changes. A blank note adds nothing, a note that the prompt has already is
    // recognised whatever its case, and an imported generation or a job with a remote state is
    // left alone.
    const struct {
        const char *prompt;
        const char *note;
        const char *status;
        const char *remoteState;
        const char *after;
    } cases[] = {{"Sunny day.", "add a boat", "completed", "", "Sunny day. add a boat"},
        {"Sunny day.", " ", "completed", "", "Sunny day."}, {"add a boat", "Add a boat", "completed", "", "add a boat"},
        {"Sunny day.", "add a boat", "imported", "", "Sunny day."},
        {"Sunny day.", "add a boat", "completed", "saved", "Sunny day."}};
    QList<QUuid> ids;
    for (const auto &old : cases) {
        GenerationRequest request;
        request.markup = {{0, 0, 0.5, 0.5, QLatin1String(old.note)}};
        GenerationJob job({}, request);
        job.status = JobStatus::completed;
        job.remoteStateRaw = QLatin1String(old.remoteState);
        insert(job);
        Generation generation;
        ids.append(generation.id = QUuid::createUuid());
        generation.assetID = addAsset(u"Inbox/generated/%1.png"_s.arg(ids.size()));
        // The note lies in the request of the job and the prompt in the generation; this id is
        // what joins them.
        generation.jobID = job.id;
        generation.prompt = QLatin1String(old.prompt);
        generation.status = QLatin1String(old.status);
        insert(generation);
    }
    open(u"Another"_s);
    open();
    for (std::size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(store.tables().generations.record(ids[qsizetype(i)])->prompt, QLatin1String(cases[i].after)) << i;
    const quint64 revision = store.revision();
    backfillMarkNotes(*store.library());
    EXPECT_EQ(store.revision(), revision);
}
