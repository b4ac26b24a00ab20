#include "app/own_key_test.h"
#include "ui/double_clicks.h"

#include <QImage>

namespace {

struct Remote {
    QueueProvider provider{pleasantOutputsOf([this](const QString &address) { return provider.uploaded(address); })};
};

// The window with one picture selected.
class PictureToolsWindow : public OwnKeyTest<WindowTest, Remote> {
protected:
    PictureToolsWindow()
    {
        QImage picture(80, 60, QImage::Format_RGB32);
        picture.fill(Qt::darkGreen);
        picture.save(services.store.library()->workspace().absolute(item(fox).localFilePath));
        services.store.library()->edit([&](Edit &edit) {
            edit.set(&item(fox), &Asset::width, qint64(80));
            edit.set(&item(fox), &Asset::height, qint64(60));
        });
        services.state.select({fox}, fox);
    }

    void cutOut(const QString &what)
    {
        hand().item("Cut Out…").forceActiveFocus(Qt::TabFocusReason);
        hand().key(Qt::Key_Return);
        const QQuickItem &field = hand().item("What to keep");
        while (!field.hasActiveFocus())
            hand().key(Qt::Key_Tab);
        hand().type(what);
        hand().item("Only what you describe is kept.");
        for (int i = 0; i < 3; ++i)
            hand().key(Qt::Key_Return);
    }
    // The one item that was made of the fox.
    const Asset &result()
    {
        EXPECT_TRUE(soon([&] { return services.store.tables().childEdges.first(fox) && !services.store.isBusy(); }));
        EXPECT_EQ(provider.jobs().size(), 1);
        return item(services.store.tables().childEdges.first(fox)->childAssetID);
    }

    const QUuid fox = addItem();
};

} // namespace

TEST_F(PictureToolsWindow, EnlargeOnceByMouse)
{
    hand().click("Upscale…");
    hand().item("80 × 60  →  160 × 120 pixels");
    hand().item("Paid by your fal.ai key · ≈ $0.25");
    hand().click("Clarity Upscaler");
    hand().click("4×");
    hand().item("80 × 60  →  320 × 240 pixels");
    const DoubleClicks doubleClicks; // which the application has
    hand().doubleClick("Upscale", [] {});
    EXPECT_TRUE(vanishes("The original is kept."));
    EXPECT_EQ(result().width, 320);
    EXPECT_EQ(provider.jobs().first().model, "fal-ai/clarity-upscaler");

    services.state.select({fox}, fox);
    hand().click("Upscale…");
    hand().item("80 × 60  →  320 × 240 pixels");
}

TEST_F(PictureToolsWindow, CutOutOnceByKeyboard)
{
    cutOut("the fox");
    const Asset &made = result();
    EXPECT_EQ(provider.jobs().first().input[u"prompt"], u"the fox"_s);
    const QImage picture(services.store.library()->workspace().absolute(made.localFilePath));
    EXPECT_EQ(picture.pixelColor(0, 0).alpha(), 0);
    EXPECT_EQ(picture.pixelColor(40, 30), QColor(Qt::darkGreen));
}

TEST_F(PictureToolsWindow, CutOutAnswersNoPrompt)
{
    cutOut("the fox");
    result();
    services.state.select({fox}, fox);
    hand().click("Use as Reference");
    hand().item("References require models that accept images. Deselect text-only models in the model picker.");
    hand().item("Nano Banana 2");
}
