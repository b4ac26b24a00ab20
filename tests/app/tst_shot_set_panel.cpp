/*
 * Opens the shot set panel for a selected picture, changes which angles are ticked, and checks
 * that pressing the button repeatedly still orders each angle once. The panel's view model is
 * reached through the item actions, to press again after it has closed.
 */
#include "actions/shot_set_view_model.h"
#include "app/own_key_test.h"
#include "providers/fal_catalog.h"
#include "ui/double_clicks.h"

namespace {

class ShotSetPanelTest : public OwnKeyTest<> {
protected:
    ShotSetPanelTest()
    {
        services.catalog.add({.id = FalCatalog::cameraTool().id,
            .name = u"Camera"_s,
            .category = u"image-to-image"_s,
            .imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, true},
            .camera = true});
        // The picture is declared below but already exists, as members are initialised before the
        // constructor's body runs.
        services.state.select({fox}, fox);
    }

    const QUuid fox = addItem([](Asset &asset) {
        asset.width = 1600;
        asset.height = 900;
    });
};

} // namespace

TEST_F(ShotSetPanelTest, OrdersOnceWhatIsTickedAndOpensItsSheet)
{
    hand().click("Shot Set…");
    hand().item("4 images");
    // All four angles start ticked, so these clicks untick three. One is too few; ticking Back
    // again makes two.
    for (const char *angle : {"Front", "Profile", "Close-up"})
        hand().click(angle);
    hand().item("Choose at least two angles.");
    hand().click("Back");
    hand().item("2 images");
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes("Generate Shots"));

    hand().click("Shot Set…");
    hand().item("2 images"); // as it was left
    auto *panel = qobject_cast<ShotSetViewModel *>(services.itemActions.panels().page().view);
    // It can be pressed again while it fades.
    QObject::connect(panel, &ActionPanel::closed, panel, &ShotSetViewModel::generate, Qt::QueuedConnection);
    const DoubleClicks doubleClicks; // which the application has
    hand().doubleClick("Generate Shots", [&] { hand().item("Shot set · 1"); });
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::contactSheet);
    QStringList shots;
    for (const GenerationJob *job : services.store.tables().jobs.rows())
        shots.append(*JobRecord{services.store.library(), job->id}.request()->shot);
    shots.sort();
    // One job for each ticked angle; a second order would list them twice.
    EXPECT_EQ(shots, QStringList({"Back", "Three-quarter"}));
    ASSERT_TRUE(soon([&] { return !services.store.isBusy(); }));
}
