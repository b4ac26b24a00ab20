/*
 * Checks what the inspector tells about an item: how it was made, its references, its relatives
 * and the parts of a sound. Most tests add items with generations or links, call inspect() and
 * compare the view models as plain text. Several then change the library without a new inspect(),
 * so the view models must follow the tables by themselves. The Spend test needs no library and
 * works on a JSON text alone.
 */
#include "inspector/inspector_test.h"
#include "model/built_in_models.h"
#include "model/spend.h"
#include "preview/sound_transport.h"

#include <QClipboard>
#include <QGuiApplication>

namespace {

class Origin : public InspectorTest {
protected:
    // The inspector belongs to the base class, so it is there before these references are bound.
    OriginViewModel &origin = *inspector.origin();
    LineageLinksViewModel &relatives = *inspector.links();
    PartsViewModel &parts = *inspector.parts();
};

} // namespace

TEST_F(Origin, TellsHowAnItemWasMade)
{
    const Asset *picture = add("a.png"), *saved = add("b.png");
    // The improvements cost 1 and 2 credits, which the summary adds up to 3. The text that the
    // first one started from is shown as the original prompt, that of the second as the state
    // before improve 2.
    const Generation *generation = made(picture, builtIn().nanoBanana2.id,
        R"({"shot": "Back", "variation": "bold", "submittedPrompt": "A fox from the back",
            "improvements": [{"from": "fox", "credits": 1}, {"from": "a fox", "credits": 2}],
            "cost": {"perImageUSD": 0.01, "basis": "peloraCredits", "note": "Paid with 1 Pelora Credits.",
                     "pricingDate": "", "source": ""}})");
    set(generation, &Generation::prompt, "A red fox");
    set(generation, &Generation::seed, std::optional<qint64>(1234567));
    set(generation, &Generation::generationDuration, std::optional(12.34));
    inspect(picture);
    EXPECT_EQ(origin.title(), "Generation");
    EXPECT_EQ(facts(origin.makers()),
        "Paid with: Pelora Credits\nModel: Nano Banana 2\nShot Set: Back\nCamera: Described in words\nVariation: Bold");
    EXPECT_EQ(origin.rewritten(), "Improved with AI 2 times · 3 credits");
    EXPECT_EQ(facts(origin.rewrites()), "Original prompt · improve 1 · 1 credit: fox\nBefore improve 2 · 2 credits: a fox");
    EXPECT_EQ(origin.submitted(), "A fox from the back");
    // The 0.01 in the parameters doesn't count as a recorded cost here, where the basis is Pelora
    // credits.
    EXPECT_TRUE(facts(origin.figures()).ends_with("Seed: 1234567\nCost: Not recorded")) << facts(origin.figures());
    // The stored note says "1 Pelora Credits"; the singular is put right only for display.
    EXPECT_EQ(origin.costNote(), "Paid with 1 Pelora Credit.");
    EXPECT_EQ(origin.took().value, "12.3 seconds");
    // The prompt of the generation is copied, not the different text that was submitted.
    origin.copyPrompt();
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "A red fox");

    // An item without a generation must clear what the one before it has left in the view model.
    inspect(saved);
    EXPECT_EQ(origin.title(), "") << "it was made on this computer";
    EXPECT_EQ(facts(origin.makers()) + facts(origin.figures()) + facts(origin.rewrites()), "");
    // The joined text is empty only if each of the five is, so one comparison covers them.
    EXPECT_EQ(origin.rewritten() + origin.submitted() + origin.costNote() + origin.took().value + origin.parameters(), "");
}

TEST_F(Origin, TellsOnlyWhatIsKnown)
{
    const Asset *recovered = add("a.png"), *sound = add("b.wav", MediaType::audio);
    const Generation *generation = made(recovered, "ComfyUI", "not JSON");
    set(generation, &Generation::status, "imported");
    set(generation, &Generation::provider, "ComfyUI");
    made(sound, "gone/model");
    inspect(recovered);
    EXPECT_EQ(origin.title(), "Recovered from File");
    EXPECT_EQ(facts(origin.makers()), "Made with: ComfyUI\nModel: ComfyUI");
    EXPECT_EQ(facts(origin.figures()), "Seed: Not provided");
    // Parameters that can't be parsed are shown as they are stored.
    EXPECT_EQ(origin.parameters(), "not JSON");
    inspect(sound);
    EXPECT_EQ(facts(origin.figures()).find("Seed"), std::string::npos) << "nobody knows whether the model takes one";
}

TEST(Spend, TellsTheParametersThatMeanSomething)
{
    const QString stored = R"({"size": "1", "quality": "2", "upstreamProvider": "3", "model": "a/b",
        "cost": {"perImageUSD": 1, "basis": "b", "note": "Paid with 1 Pelora Credits."}})";
    const auto keys = [&](MediaType type, bool ownKeyAllowed) {
        const QString text = Spend::details(stored, type, ownKeyAllowed);
        // This looks at the text before it is parsed, because parsing would turn an escaped slash
        // back into a plain one.
        EXPECT_TRUE(text.contains("\"a/b\""));
        const QJsonObject object = parseJson(text.toUtf8()).toObject();
        // QJsonObject gives its keys sorted, which explains the order in the expected texts: first
        // the outer keys, then those inside "cost".
        return (object.keys() + object["cost"].toObject().keys()).join(' ').toStdString();
    };
    EXPECT_EQ(keys(MediaType::image, true), "cost model quality size upstreamProvider basis note perImageUSD");
    // A video differs from an image by "quality" alone. The audio case below changes two things at
    // once, the type and the own key, and keeps just the model and the note.
    EXPECT_EQ(keys(MediaType::video, true), "cost model size upstreamProvider basis note perImageUSD");
    EXPECT_EQ(keys(MediaType::audio, false), "cost model note");
}

TEST_F(Origin, ListsTheReferencesInTheirOrder)
{
    const Asset *picture = add("a.png"), *hero = add("hero.png"), *plain = add("plain.png");
    // The parameters give a label and a role to the hero alone. Its label loses the space and
    // becomes @MyHero, while the plain picture is named after its place, @Reference1.
    const Generation *generation = made(picture, "some/model",
        uR"({"references": [{"assetID": "%1", "label": "My Hero", "role": "Style"}]})"_s.arg(uuidText(hero->id)));
    inspect(picture);
    // What the parameters say makes no reference yet; that takes a ReferenceAsset row.
    EXPECT_FALSE(origin.hasReferences());
    // The rows go in against their order: the hero has position 1 and the plain picture 0. The
    // list goes by position and counts from 1.
    insert(ReferenceAsset(generation->id, hero->id, 1));
    insert(ReferenceAsset(generation->id, plain->id, 0));
    EXPECT_TRUE(origin.hasReferences());
    EXPECT_EQ(links(origin.references()), "1 · @Reference1 plain.png\n2 · @MyHero · Style hero.png");
    services.curation.trash({plain->id});
    store.requireLibrary().edit([&](Edit &edit) { edit.remove(hero); });
    // A trashed reference keeps its file name. A removed one has lost it, but its label and role
    // are still known from the parameters.
    EXPECT_EQ(links(origin.references()), "1 · @Reference1 plain.png (Trash)\n2 · @MyHero · Style · File unavailable");
}

TEST_F(Origin, ListsWhatAnItemWasMadeFromAndWhatWasMadeFromIt)
{
    const Asset *a = add("a.png"), *shot = add("shot.png"), *bold = add("bold.png"), *cut = add("cut.png"),
                *clip = add("clip.mp4", MediaType::video);
    inspect(a);
    EXPECT_EQ(relatives.alone(), "Original generation · No derivatives yet");
    set(a, &Asset::importedAt, std::optional(Date::now()));
    // The import date alone changes the wording, with no new inspect().
    EXPECT_EQ(relatives.alone(), "Imported original · No derivatives yet");

    made(shot, "some/model", R"({"shot": "Back"})");
    made(bold, "some/model", R"({"variation": "bold"})");
    // The shot and the cut-out hang on the same type of link, so their generations must tell them
    // apart: one by its parameters, the other by its model. The clip has no generation and is
    // named by its link.
    made(cut, FalCatalog::cutOutTools().first().id);
    link(a, shot, RelationshipType::editedFrom);
    link(a, bold, RelationshipType::variationOf);
    link(a, cut, RelationshipType::editedFrom);
    link(a, clip, RelationshipType::imageToVideo);
    EXPECT_EQ(relatives.alone() + relatives.parentsTitle(), "");
    EXPECT_EQ(relatives.childrenTitle(), "Made from this image");
    EXPECT_EQ(links(relatives.children()), "Shot Set · Back shot.png\nVariation · Bold bold.png\nCut-out cut.png\nClip clip.mp4");

    inspect(shot);
    EXPECT_EQ(relatives.parentsTitle(), "Made from");
    // The same link reads differently from the side of the child, with "of" and the name of the
    // parent.
    EXPECT_EQ(links(relatives.parents()), "Shot Set · Back of a.png");
    inspect(bold);
    EXPECT_EQ(links(relatives.parents()), "Variation of · Bold a.png");
    store.requireLibrary().edit([&](Edit &edit) { edit.remove(a); });
    EXPECT_EQ(links(relatives.parents()), "Made from an item that has been deleted");

    const Asset *lonely = add("b.png");
    link(lonely, clip, RelationshipType::soundFrom);
    store.requireLibrary().edit([&](Edit &edit) { edit.remove(clip); });
    inspect(lonely);
    EXPECT_EQ(relatives.childrenTitle(), "Made from this image") << "the lineage keeps the place of a deleted item";
    EXPECT_EQ(links(relatives.children()) + relatives.alone().toStdString(), "");
}

TEST_F(Origin, ListsThePartsOfASound)
{
    const auto rows = [&] {
        return lines<SoundPart>(parts.parts(), [](const SoundPart &part) {
            // Only the first part of a run carries the name of the tool, so the second row begins
            // with a bar. Cutting the text to the length of that name drops what follows it.
            return part.run.section(' ', 0, -1).left(builtIn().splitParts.name.size()) + part.source.label + '|' + part.name + '|'
                + part.length + (part.inspected ? "|this" : "") + (part.playing ? "|playing" : "");
        });
    };
    const Asset *song = add("song.m4a", MediaType::audio), *voice = add("song-Vocals-001.m4a", MediaType::audio),
                *rest = add("song-Everything-Else-001.m4a", MediaType::audio);
    set(voice, &Asset::createdAt, Date{1});
    set(rest, &Asset::createdAt, Date{2});
    set(voice, &Asset::duration, std::optional(65.2));
    // Both parts get the same job, which makes them one run. Their dates, 1 and 2, settle the
    // order. The voice lasts 65.2 seconds and shows 1:05; the rest has no duration, so its length
    // stays empty.
    const QUuid job = made(voice, builtIn().splitParts.id)->jobID;
    set(made(rest, builtIn().splitParts.id), &Generation::jobID, job);
    link(song, voice, RelationshipType::editedFrom);
    link(song, rest, RelationshipType::editedFrom);

    const std::string tool = builtIn().splitParts.name.toStdString();
    inspect(song);
    EXPECT_EQ(rows(), tool + "|Vocals|1:05\n|Everything Else|");
    // Inspecting a part still lists the whole run, now with "of" after the tool and a mark at the
    // part itself.
    inspect(rest);
    EXPECT_EQ(rows(), tool + " of|Vocals|1:05\n|Everything Else||this");

    inspector.playSound(voice->id);
    EXPECT_EQ(services.state.autoplayID(), voice->id);
    // A part counts as playing once the transport reports it, which the test does here in place of
    // a player.
    SoundTransport::shared().report(voice->id, true);
    inspect(song);
    EXPECT_EQ(rows(), tool + "|Vocals|1:05|playing\n|Everything Else|");
    // Asked again for the sound that is playing, the inspector sends a command to stop it.
    inspector.playSound(voice->id);
    EXPECT_FALSE(SoundTransport::shared().command()->play);
    // The transport is shared, so without this report the voice would go on counting as playing.
    SoundTransport::shared().report(voice->id, false);

    services.curation.trash({song->id});
    inspect(song);
    EXPECT_FALSE(parts.isThere());
}
