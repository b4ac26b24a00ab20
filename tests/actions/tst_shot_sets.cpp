#include "actions/shot_sets.h"
#include "billing/payment.h"
#include "providers/fal_catalog.h"
#include "shell/services.h"
#include "store/store_test.h"
#include "support/locked_keyring.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"

#include <QImage>

namespace {

class ShotSetTest : public testing::Test {
protected:
    ShotSetTest()
    {
        // Has to be finished before add() is used below, which needs the open library.
        waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
        waited(payment.billing().keysReady());
        FalModel model{.id = u"studio/relight"_s,
            .name = u"Relight"_s,
            .category = u"image-to-image"_s,
            .hasPrompt = true,
            .imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, true}};
        services.catalog.add(model);
        // The same abilities under the id of the described cut-out tool. It takes a prompt and
        // pictures like an editor, yet must not be offered for shot sets: of the three models
        // registered here, the first test expects two.
        model.id = FalCatalog::describedCutOut().id;
        services.catalog.add(model);
        model.id = FalCatalog::cameraTool().id;
        model.hasPrompt = false;
        model.camera = true;
        services.catalog.add(model);
        // The name has two dots, so a title made from it shows that only the last ending is
        // removed.
        picture = add(MediaType::image, u"Inbox/imported/portrait-003.final.png"_s, 1920, 1080);
    }

    // The file is always 8 × 8, whatever size the record is given. Sizes that follow from 1920 ×
    // 1080 therefore come from the record.
    QUuid add(MediaType type, const QString &path, qint64 width, qint64 height)
    {
        Asset asset(std::nullopt, type, path, {}, {});
        asset.width = width;
        asset.height = height;
        QImage(8, 8, QImage::Format_RGB32).save(services.store.library()->workspace().absolute(path));
        return services.store.library()->edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    // Labels have to be known ones. Repeated labels stay repeated, which the test of refusals
    // needs.
    static QList<ShotAngle> angles(const QStringList &labels)
    {
        QList<ShotAngle> angles;
        for (const QString &label : labels)
            angles.append(*std::ranges::find(ShotAngle::all(), label, &ShotAngle::label));
        return angles;
    }

    // The order matters: each member uses some of those above it and is destroyed before them.
    const WorkspaceFolder folder;
    QueueProvider provider;
    Services services{folder.filePath(u"settings"_s)};
    Payment payment{services.shell, standIns(provider.hosts(), {})};
    Jobs jobs{services.shell, payment};
    ShotSets sets{services.shell, payment, jobs};
    QUuid picture;
    const QStringList three{"Front", "Profile", "Wide"};
};

} // namespace

TEST_F(ShotSetTest, TellsAnEditorInWordsAndTheCameraModelInNumbers)
{
    const QList<ComparisonModel> models = sets.shotSetModels();
    ASSERT_EQ(models.size(), 2);
    EXPECT_EQ(models.first().model.id, FalCatalog::cameraTool().id);

    const QList<GenerationRequest> worded = sets.requests(picture, angles(three), models[1]);
    for (const GenerationRequest &request : worded) {
        // Keeps the shape of the source: 1920 / 1080 and 1536 / 864 are both 16:9.
        EXPECT_EQ(request.size, "1536x864");
        EXPECT_EQ(request.comparisonID, worded.first().comparisonID);
        // The angle can be found again from the prompt alone, and has to be the one the request is
        // labelled with.
        EXPECT_EQ(ShotAngle::named(request.prompt)->label, request.shot);
        EXPECT_EQ(request.plainPrompt, std::nullopt);
        EXPECT_EQ(request.options, std::nullopt);
    }
    EXPECT_EQ(worded[2].comparisonOrder, 2);
    EXPECT_TRUE(worded.first().prompt.startsWith("Show the same subject and scene as @Reference1 from a straight-on front"));

    const QList<GenerationRequest> numbered = sets.requests(picture, angles(three), models.first());
    // The camera model gets no words. The angle is in its options: Profile is a quarter turn of 90
    // degrees, and Wide differs in its zoom, 1 instead of 5.
    EXPECT_EQ(numbered[1].prompt, "");
    EXPECT_EQ(
        *numbered[1].options, (QMap<QString, QString>{{"horizontal_angle", "90.0"}, {"vertical_angle", "0.0"}, {"zoom", "5.0"}}));
    EXPECT_EQ(numbered[2].options->value("zoom"), "1.0");
}

TEST_F(ShotSetTest, RefusesWhatCantBeShot)
{
    ComparisonModel model = sets.shotSetModels().first();
    const auto refused = [&](const QUuid &id, const QStringList &labels) {
        return refusal([&] { sets.requests(id, angles(labels), model); });
    };
    EXPECT_EQ(refused(picture, {"Front"}), "Choose between 2 and 8 different angles.");
    // The same angle twice counts once, so two entries are still too few.
    EXPECT_EQ(refused(picture, {"Front", "Front"}), "Choose between 2 and 8 different angles.");
    // One angle would be refused as well, so this also shows that the kind of source is checked
    // before the number of angles.
    EXPECT_EQ(refused(add(MediaType::video, u"Inbox/imported/a.mp4"_s, 10, 10), {"Front"}), "Choose an image to shoot from.");
    model.model.name = u"Crooked"_s;
    model.model.ratios = QStringList{"7:5"};
    EXPECT_EQ(refused(picture, three), "Crooked has no compatible output size.");
}

TEST_F(ShotSetTest, MakesOneContactSheetNamedForItsSource)
{
    const QUuid comparisonID = waited(sets.enqueueShotSet(picture, angles(three), sets.shotSetModels().first()));
    const auto &sheets = services.store.tables().contactSheets.rows();
    ASSERT_EQ(sheets.size(), 1);
    EXPECT_EQ(sheets.first()->title, "Shot set · portrait-003.final");
    EXPECT_EQ(sheets.first()->comparisonID, comparisonID);
    runUntil([&] { return !services.store.isBusy(); });
    // The source and its three shots.
    EXPECT_EQ(services.store.tables().assets.rows().size(), 4);
    EXPECT_EQ(provider.jobs().size(), 3);
}

TEST_F(ShotSetTest, IsBoughtOnceWhileTheKeyringIsLocked)
{
    // A set of its own that hides the fixture's members. The keyring is locked before the payment
    // is built, so the payment starts without its key.
    Outside outside = standIns(provider.hosts(), {});
    LockedKeyring keyring(outside);
    Payment locked(services.shell, outside);
    Jobs jobs(services.shell, locked);
    ShotSets sets(services.shell, locked, jobs);
    const ComparisonModel model = sets.shotSetModels().first();
    // Kept and not waited for, because it can't finish before the keyring is unlocked. The same
    // order given meanwhile is cancelled instead of being queued behind it.
    const auto first = sets.enqueueShotSet(picture, angles(three), model);
    EXPECT_THROW(waited(sets.enqueueShotSet(picture, angles(three), model)), Cancelled);
    keyring.unlock();
    runUntil([&] { return first.isReady() && !services.store.isBusy(); });
    EXPECT_EQ(provider.jobs().size(), 3);
    // With the first order done, the same one is no longer a repetition and makes three more jobs.
    waited(sets.enqueueShotSet(picture, angles(three), model));
    runUntil([&] { return !services.store.isBusy(); });
    EXPECT_EQ(provider.jobs().size(), 6) << "another order is another one";
}
