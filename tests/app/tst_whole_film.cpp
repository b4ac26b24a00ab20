#include "app/tool_sheet_test.h"
#include "store/story_shots.h"
#include "support/media_files.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"

#include <QJsonArray>

#include <algorithm>

namespace {

// Models as the demo has them.
struct Remote {
    // The callback reads provider when it is called, not when it is made, so it can name the
    // member that it helps to construct.
    QueueProvider provider{pleasantOutputsOf([this](const QString &address) { return provider.uploaded(address); })};
    StandInGateway gateway{pleasantOutputsOf([this](const QString &address) { return gateway.uploaded(address); })};
};

class WholeFilm : protected Remote, public ToolSheetTest, public testing::WithParamInterface<Billing> {
protected:
    WholeFilm()
        : ToolSheetTest(standIns(provider.hosts(), gateway.address()))
    {
        session.window()->resize(1360, 880);
        waited(payment.account().refresh());
        payment.billing().setPicked(GetParam());
    }

    struct Seen {
        QString model;
        QJsonObject input;
        QString prompt() const { return input[u"prompt"].toString(); }
    };
    // What was bought for a prompt that contains this text. Jobs run side by side, in any order.
    Seen seen(const QString &text) const
    {
        QList<Seen> all;
        for (const QueueProvider::Job &job : provider.jobs())
            all.append({job.model, job.input});
        for (const StandInGateway::Operation &operation : gateway.operations())
            all.append({operation.model, operation.input});
        all.removeIf([&](const Seen &seen) { return !seen.prompt().contains(text); });
        EXPECT_EQ(all.size(), 1) << text.toStdString();
        return all.value(0);
    }
    // Whether a model got this picture. What tells more than the picture is left out on the way there.
    bool isPicture(const QJsonValue &address, const QUuid &id) const
    {
        const QString url = address.toString();
        const QImage sent = QImage::fromData(isPaidByKey() ? provider.uploaded(url) : gateway.uploaded(url));
        // Pixels are compared, not bytes, and in the same format, because QImage counts pictures
        // of different formats as unequal. The null check is needed since two null images are
        // equal.
        return !sent.isNull() && sent == QImage(file(id)).convertToFormat(sent.format());
    }
    bool isPaidByKey() const { return GetParam() == Billing::ownKey; }

    Payment &payment = *session.root().payment();
};

} // namespace

TEST_P(WholeFilm, GrowsFromAScript)
{
    const QUuid face = add(makePicture(path(u"anna.png"_s)));
    services.savedReferences.saveReference(
        {.name = u"Anna"_s, .kind = u"Character"_s, .assetIDs = {face}, .subject = u"a woman in a green coat"_s});

    hand().click("Sequences");
    hand().click("New Storyboard…");
    hand().click("What happens in the film? Type @ to use a saved reference.");
    // The mark opens the list of saved references. The chosen entry brings its own space, so
    // "waits" follows at once and the script still reads "@Anna waits".
    hand().type("@");
    hand().click("@Anna — Character · 1 image");
    hand().type("waits on the pier. A boat comes.");
    hand().click("Look, such as “watercolour, soft morning light” (optional)");
    hand().type("watercolour");
    hand().click("Shots, 6");
    hand().click("2");
    hand().click("Plan Storyboard");

    hand().click("Draw 2 Stills");
    hand().item("Animate 2 Shots");
    // Read before the clips are ordered; the duration sent for each clip is held against it below.
    const QString length = session.root().storyboards()->panel()->length();
    hand().click("Animate 2 Shots");
    // Both are references into the live store, so the waits below see the clips and the export
    // arrive.
    const Tables &tables = services.store.tables();
    const ClipSequence &film = *tables.sequences.rows().first();
    ASSERT_TRUE(soon([&] { return film.clips().size() == 2 && !services.store.isBusy(); }));
    hand().click("Produce Film");
    ASSERT_TRUE(soon([&] { return film.exportedAssetID.has_value(); }));

    const Storyboard plan = *film.storyboard();
    // Five jobs are one question for the plan, two stills and two clips; joining the clips asks no
    // model. The one who was not picked gets none.
    EXPECT_EQ((isPaidByKey() ? provider.jobs().size() : gateway.operations().size()), 5);
    EXPECT_EQ((isPaidByKey() ? gateway.operations().size() : provider.jobs().size()), 0);
    const Seen question = seen(plan.script);
    EXPECT_EQ(question.prompt(), u"@Anna waits on the pier. A boat comes."_s);
    const QString rules = question.input[u"system_prompt"].toString();
    EXPECT_TRUE(rules.contains(u"Number of shots: 2."_s));
    EXPECT_TRUE(rules.endsWith(u"; it shows a woman in a green coat"_s)) << rules.toStdString();

    // The first shot mentions Anna, so it goes to the "/edit" variant with her picture and without
    // the "@Anna" of the script. The second mentions nobody and goes to the plain model without
    // pictures.
    const Seen anna = seen(u"waits on the pier.\n\nLook: watercolour"_s),
               boat = seen(u"Closer: A boat comes.\n\nLook: watercolour"_s);
    EXPECT_EQ(anna.model, boat.model + u"/edit"_s);
    EXPECT_FALSE(anna.prompt().contains(u"@Anna"_s)) << anna.prompt().toStdString();
    EXPECT_TRUE(isPicture(anna.input[u"image_urls"][0], face));
    EXPECT_EQ(anna.input[u"image_urls"].toArray().size(), 1);
    EXPECT_FALSE(boat.input.contains(u"image_urls"_s));

    QStringList clips;
    for (const StoryShot &shot : plan.shots) {
        const Seen animated = seen(shot.motion);
        EXPECT_EQ(animated.model, plan.videoModel);
        EXPECT_TRUE(isPicture(animated.input[u"image_url"], still(tables, shot)->id));
        // The duration may be sent as a number or as text; going through QVariant takes both, and
        // label() brings it into the form that the panel shows.
        EXPECT_EQ(VideoLength::label(animated.input[u"duration"].toVariant().toString()), length);
        clips.append(u"joinedFrom "_s + clip(tables, shot)->filename());
    }
    const Asset &result = item(*film.exportedAssetID);
    // The film has to name its clips in the order of the shots, whatever order the jobs ended in.
    EXPECT_EQ(lineage(result), clips.join(u", "_s).toStdString());
    hand().click("Open Film");
    EXPECT_EQ(services.state.mode().id, result.id);
}

INSTANTIATE_TEST_SUITE_P(EachWay, WholeFilm, testing::Values(Billing::ownKey, Billing::credits),
    [](const auto &info) { return info.param == Billing::credits ? "Credits" : "OwnKey"; });
