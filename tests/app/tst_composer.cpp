#include "app/window_test.h"
#include "support/memory_secrets.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"

#include <QGuiApplication>

namespace {

struct Remote {
    QueueProvider provider;
};

// The window of somebody who has just installed the application: no gateway, and no key yet.
class FirstPicture : protected Remote, public WindowTest {
protected:
    FirstPicture()
        : WindowTest([this] {
            Outside outside = standIns(provider.hosts(), {});
            outside.keyring = [] { return std::make_unique<MemorySecrets>(); };
            return outside;
        }())
    {
    }

    // Everything that the user can see of it goes through the window: keys and clicks.
    void enterKey()
    {
        hand().key(Qt::Key_Comma, Qt::ControlModifier);
        const QWindowList windows = QGuiApplication::topLevelWindows();
        auto *settings = static_cast<QQuickWindow *>(*std::ranges::find(windows, u"Settings"_s, &QWindow::title));
        const WindowDriver there(*settings);
        there.click("fal.ai Key");
        there.click("fal.ai API key");
        there.type(QueueProvider::key());
        there.click("Save Key");
        there.item("fal.ai key saved in keyring");
        settings->close();
        session.showWindow();
    }
};

} // namespace

TEST_F(FirstPicture, IsTypedAndSent)
{
    enterKey();
    provider.hold(true);
    hand().key(Qt::Key_L, Qt::ControlModifier);
    hand().type("a red fox in the snow");
    hand().key(Qt::Key_Return);
    hand().item("Generating…");
    EXPECT_TRUE(session.root().composer()->state().text().isEmpty());
    hand().key(Qt::Key_Return); // held a little too long
    provider.hold(false);
    hand().item("a red fox in the snow");
    ASSERT_TRUE(QTest::qWaitFor([&] { return !services.store.isBusy(); }, 60'000));

    ASSERT_EQ(provider.jobs().size(), 1);
    EXPECT_EQ(provider.jobs().first().input.value(u"prompt"), u"a red fox in the snow"_s);
    const Tables &tables = services.store.tables();
    ASSERT_EQ(tables.assets.rows().size(), 1);
    const Generation *generation = tables.generations.rows().first();
    EXPECT_EQ(generation->model, u"fal-ai/nano-banana-2"_s);
    EXPECT_EQ(provider.spent(), QueueProvider::price);
}

TEST_F(FirstPicture, ThePromptFollowsTheEditMenu)
{
    const auto choose = [this](const char *entry) {
        hand().click("Edit");
        hand().click(QString::fromLatin1(entry));
        return session.root().composer()->state().text().toStdString();
    };
    hand().key(Qt::Key_L, Qt::ControlModifier);
    hand().type("a fox");
    hand().key(Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(choose("Cut"), "");
    EXPECT_EQ(choose("Undo"), "a fox");
    EXPECT_EQ(choose("Copy"), "a fox");
    hand().key(Qt::Key_End, Qt::ControlModifier);
    EXPECT_EQ(choose("Paste"), "a foxa fox");
    EXPECT_EQ(choose("Undo"), "a fox");
    EXPECT_EQ(choose("Redo"), "a foxa fox");
}
