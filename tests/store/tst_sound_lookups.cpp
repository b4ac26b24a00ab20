/*
 * Follows sounds back through their links to the generations behind them and checks what is
 * derived from that: names and titles of split parts, the model that can extend a sound, whether
 * it is sung and whether it is music. The tests build small family trees, where a trim or an edit
 * links a source to its result and a generation ties an asset to a model, a prompt and a job. The
 * last test matches stored improvements and dated charges to one generation's prompt instead.
 */
#include "base/settings.h"
#include "model/built_in_models.h"
#include "providers/fal_catalog.h"
#include "store/lineage_test.h"
#include "store/prompt_improvements.h"
#include "store/sound_lookups.h"
#include "workspace/workspace_files.h"

namespace {

class SoundLookups : public LineageTest {
protected:
    const Asset *sound(const char *name) { return add(name, MediaType::audio); }
    // Without a `job` the asset gets one of its own. Parts count as one run when they share a job,
    // so the test of split runs passes it in.
    const Generation *made(const Asset *asset, const QString &model, const char *prompt = "", const GenerationJob *job = nullptr)
    {
        GenerationRequest request;
        request.model = model;
        request.prompt = QString::fromUtf8(prompt);
        return insert(Generation(asset->id, job ? *job : *addJob(u"completed"_s), request, nullptr, 1, std::nullopt));
    }
    std::string runs(const Asset *asset)
    {
        QStringList texts;
        for (const SoundPartRun &run : partRuns(tables(), *asset, catalog)) {
            QStringList names;
            for (const Asset *part : run.parts)
                names.append(run.name(*part));
            texts.append(names.join(u','));
        }
        return texts.join(u'/').toStdString();
    }
    std::string title(const Asset *asset) { return partTitle(tables(), *asset).toStdString(); }

    Settings settings{folder.filePath(u"settings"_s)};
    const FalCatalog catalog{settings};
};

} // namespace

TEST_F(SoundLookups, NameThePartsOfASound)
{
    const QString split = builtIn().splitParts.id;
    const Asset *song = sound("x/song.m4a");
    made(song, builtIn().music.id, " warm jazz trio\n");
    QList<const Asset *> parts;
    for (const char *run : {"001", "002"}) {
        // One job for both parts makes them a run. `parts` ends up as Vocals and Everything Else
        // of run 001, then the same two of run 002.
        const GenerationJob *job = addJob(u"completed"_s);
        for (const char *name : {"Vocals", "Everything-Else"}) {
            parts.append(sound(qPrintable(u"x/song-%1-%2.m4a"_s.arg(QLatin1String(name), QLatin1String(run)))));
            made(parts.last(), split, "", job);
            link(song, parts.last(), RelationshipType::editedFrom);
        }
    }
    // From the song both runs are found, from a part only its own. The hyphen in `Everything-Else`
    // is read back as a space.
    EXPECT_EQ(runs(song), "Vocals,Everything Else/Vocals,Everything Else");
    EXPECT_EQ(runs(parts[1]), "Vocals,Everything Else");
    EXPECT_EQ(title(parts[1]), "Everything Else · warm jazz trio");
    EXPECT_EQ(title(song), "");
    trash(parts[0]);
    trash(parts[2]);
    trash(parts[3]);
    // Only parts[1] is left, and the run that lost both parts is gone rather than listed empty.
    EXPECT_EQ(runs(song), "Everything Else");

    const Asset *imported = sound("x/take.wav"), *part = sound("x/take-Vocals-001.m4a"), *orphan = sound("x/old-Vocals-001.m4a");
    made(part, split);
    link(imported, part, RelationshipType::editedFrom);
    // The import above has no prompt, so its file name stands in for it. This part has no link and
    // so no source to name; its title is its own file name less the number, and `old-Vocals-001`
    // gives old Vocals.
    made(orphan, split);
    EXPECT_EQ(title(part), "Vocals · take");
    EXPECT_EQ(title(orphan), "old Vocals");
}

TEST_F(SoundLookups, FindThePartsNameBehindALongNameOfTheSong)
{
    const QString song = "The-Band---The-Title-of-a-Song-That-Goes-On-Live-at-the-Old-Hall-2019-Remaster-001";
    const Asset *source = sound(qPrintable(u"x/%1.mp3"_s.arg(song)));
    // Two names are long in different ways: 90 plain letters, and 160 UTF-16 units that take 480
    // bytes in UTF-8. The words of the last one also occur in the song's name, so the part has to
    // be told apart from the song.
    const QString names[] = {"Vocals", "Everything Else", QString("dog").repeated(30), QString("क्षि").repeated(40), "Hall 2019"};
    for (const QString &name : names) {
        const QString file = partStem(*source, name);
        EXPECT_TRUE(file.startsWith("The-Band---The-Title-of-a-Song-That")) << file.toStdString();
        EXPECT_EQ(WorkspaceFiles::safeName(file), file) << "it isn't cut again";
        const Asset *part = insert(Asset(std::nullopt, MediaType::audio, u"x/%1-001.m4a"_s.arg(file), {}, {}));
        made(part, builtIn().splitParts.id);
        link(source, part, RelationshipType::editedFrom);
        const QString shown = partTitle(tables(), *part).section(u" · "_s, 0, 0);
        // A long name may come back cut, but it must be the start of the real one with at least 30
        // units. `Vocals` has 6 and must be whole.
        EXPECT_TRUE(name.startsWith(shown) && shown.size() >= std::min<qsizetype>(name.size(), 30)) << shown.toStdString();
    }
}

TEST_F(SoundLookups, KnowWithWhatToExtendASound)
{
    const BuiltInModels &known = builtIn();
    // Each case gives the model that made the sound, the one expected to extend it and whether
    // both count as the same maker. An empty first entry is a sound with no generation.
    const std::tuple<QString, FalModel, bool> cases[] = {
        {"", known.extendSound, false},
        {known.music.id, known.extendSound, false},
        {known.stableMusic3.id, known.extendSound, true},
        {known.stableEffect.id, known.extendEffectsSmall, true},
        {known.mireloEffect.id, known.extendMirelo, true},
        {known.soundEffect.id, known.extendMirelo, false},
        {known.clipFoley.id, known.extendMirelo, false},
        {known.extendMusicSmall.id, known.extendMusicSmall, true},
        {known.clipMusic.id, known.extendSound, false},
    };
    for (const auto &[maker, model, sameMaker] : cases) {
        const Asset *whole = sound("whole"), *piece = sound("piece");
        link(whole, piece, RelationshipType::trimmedFrom);
        if (!maker.isEmpty())
            made(whole, maker);
        // The piece has no generation itself, so the answer has to come from the whole it was
        // trimmed from.
        const auto start = extendStart(tables(), *piece);
        ASSERT_TRUE(start) << maker.toStdString();
        EXPECT_EQ(start->model.id, model.id) << maker.toStdString();
        EXPECT_TRUE(models(start->kind).contains(start->model));
        EXPECT_EQ(start->sameMaker, sameMaker) << maker.toStdString();
    }
    const Asset *voice = sound("voice");
    made(voice, known.speech.id);
    EXPECT_FALSE(extendStart(tables(), *voice));
}

TEST_F(SoundLookups, TellWhetherASongIsSungAndCanBeMadeLonger)
{
    const BuiltInModels &known = builtIn();
    const auto song = [&](const FalModel &model, const char *instrumental = nullptr) {
        const Asset *made = sound("song"), *longer = sound("longer"), *piece = sound("piece");
        GenerationRequest request{.model = model.id};
        if (instrumental)
            request.options = {{"force_instrumental", instrumental}};
        insert(Generation(made->id, *addJob(u"completed"_s), request, nullptr, 1, std::nullopt));
        this->made(longer, known.extendSound.id);
        link(made, longer, RelationshipType::editedFrom);
        link(longer, piece, RelationshipType::trimmedFrom);
        // The way back from the piece goes over the trim to `longer` and over the edit to `made`,
        // whose model and options decide the cases below.
        EXPECT_EQ(&originalSound(tables(), *piece), made);
        return piece;
    };
    // A missing option counts like `false`: the music model sings unless `force_instrumental` is
    // the text `true`.
    const std::tuple<const Asset *, bool, QString> cases[] = {
        {song(known.music), true, known.music.id},
        {song(known.music, "true"), false, known.music.id},
        {song(known.music, "false"), true, known.music.id},
        {song(known.murekaSong), true, ""}, // it chooses the length itself
        {song(known.stableMusic3), false, known.stableMusic3.id},
        {song(known.clipMusic), false, ""}, // it needs the clip
        {sound("from outside"), false, ""},
    };
    for (const auto &[piece, sung, longer] : cases) {
        EXPECT_EQ(isSung(*store.library(), *piece), sung);
        const auto model = longerVersion(tables(), *piece, catalog);
        EXPECT_EQ(model ? model->id : QString(), longer);
    }
}

TEST_F(SoundLookups, KnowMusicByWhatItWasMadeOf)
{
    const Asset *song = sound("song"), *longer = sound("longer"), *piece = sound("piece"), *foreign = sound("foreign");
    made(song, builtIn().music.id);
    // That a model extended this sound doesn't settle whether it is music; the answer comes from
    // the song behind it.
    made(longer, builtIn().extendModels.first().id);
    link(song, longer, RelationshipType::editedFrom);
    link(longer, piece, RelationshipType::trimmedFrom);
    EXPECT_TRUE(isMusic(tables(), *piece));
    EXPECT_EQ(&untrimmed(tables(), *piece), longer);
    EXPECT_FALSE(isMusic(tables(), *foreign));

    const Asset *a = sound("a"), *b = sound("b");
    // The links run both ways, so a walk back to the source meets no end and has to stop by
    // itself. It must still do so once `a` has a generation by an extending model.
    for (const auto &[from, to] : {std::pair(a, b), std::pair(b, a)}) {
        link(from, to, RelationshipType::trimmedFrom);
        link(from, to, RelationshipType::editedFrom);
    }
    EXPECT_FALSE(isMusic(tables(), *a)) << "a loop";
    made(a, builtIn().extendModels.first().id);
    EXPECT_FALSE(isMusic(tables(), *a));
}

TEST_F(SoundLookups, FindThePaidRewritesOfAPrompt)
{
    const auto generation = [&](double date, const char *prompt) {
        GenerationJob job(std::nullopt, GenerationRequest());
        job.createdAt = Date{date};
        return made(add("item", MediaType::image), u"some/model"_s, prompt, insert(job));
    };
    const auto charge = [&](double date, const char *from, const char *title = "Improve Prompt with AI") {
        store.extraCharges().add(
            {{.date = Date{date}, .title = QString::fromUtf8(title), .detail = QString::fromUtf8(from), .credits = date}});
    };
    const auto found = [&](const Generation *generation, const QList<PromptImprovement> &stored = {}) {
        QString texts;
        for (const PromptImprovement &improvement : improvements(store, *generation, stored))
            texts += improvement.from;
        return texts.toStdString();
    };
    generation(10, "other");
    generation(15, "final");
    const Generation *asked = generation(30, "final");
    EXPECT_EQ(found(asked, {{.from = "x"}}), "x");
    // The charges are added out of order, but the result comes sorted by date. Only a and b lie
    // after 15 and before 30 with the right title and a text that is neither empty nor the final
    // prompt itself.
    charge(25, "b");
    charge(20, "a");
    charge(10, "too early");
    charge(30, "too late");
    charge(22, "final");
    charge(23, "");
    charge(24, "c", "Critique");
    EXPECT_EQ(found(asked), "ab");
    EXPECT_EQ(found(asked, {{.from = "x"}}), "ab");
    // Stored improvements with credits win over the charges; without credits they give way, as in
    // the line before, unless there is no charge to go by.
    EXPECT_EQ(found(asked, {{.from = "x", .credits = 1}}), "x");

    Generation imported = *asked;
    // Date and prompt still match, so the status alone keeps the charges away from an imported
    // generation.
    imported.status = u"imported"_s;
    EXPECT_EQ(found(&imported), "");
}
