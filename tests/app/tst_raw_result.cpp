/*
 * Has a model edit a marked part of a picture, gets back a shape that does not fit it, and checks
 * that the result can still be kept as it came.
 */
#include "app/own_key_test.h"
#include "model/built_in_models.h"
#include "support/media_files.h"

using RawResultWindow = OwnKeyTest<>;

TEST_F(RawResultWindow, IsSavedWhereAMarkedEditCannotBeLaidBack)
{
    session.window()->resize(1360, 880);
    FalModel model = builtIn().fluxSchnell;
    model.id = "somebody/edit";
    model.imageInput = {FalModel::ImageInput::Kind::list, "image_urls", true};
    model.sizing = {};
    services.catalog.add(model);
    const QUuid picture = addItem([](Asset &asset) { asset.width = 300, asset.height = 200; });
    makePicture(services.store.library()->workspace().absolute(item(picture).localFilePath), {.size = {300, 200}});

    GenerationRequest edit{.model = model.id, .prompt = "A moon", .referenceIDs = {picture}};
    edit.markup = {{0.2, 0.2, 0.5, 0.5}};
    session.root().jobs()->orders().enqueueRequests({edit}, std::nullopt); // the stand-in makes other shapes
    hand().click("“A moon”");                                              // the inspector tells of the job
    hand().click("Save Raw Result");
    // The library then holds two assets, the picture and the raw result, with the result expected
    // first.
    ASSERT_TRUE(soon([&] { return services.store.tables().assets.rows().size() == 2; }));
    const Asset *raw = services.store.tables().assets.rows().first();
    // 64×48 is 4:3 while the picture is 3:2, so the raw file keeps its own size.
    EXPECT_EQ(QSize(int(raw->width), int(raw->height)), QSize(64, 48));
    // Saving must not order anything again.
    EXPECT_EQ(provider.jobs().size(), 1);
}
