/*
 * Checks that a window comes back as it was left and fits the screen it comes back to. Building a
 * WindowPlace applies what the settings keep under "window", and show() brings the window up.
 * Later changes are written to the settings after a while, so the tests wait for them before they
 * go on. Limits are taken from the primary screen's available area, not from fixed numbers.
 */
#include "app/window_place.h"
#include "support/waited.h"

#include <QGuiApplication>
#include <QScreen>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct Fixture : testing::Test {
    // Declared before the settings, which are built from its path.
    QTemporaryDir folder;
    Settings settings{folder.path()};
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();

    std::unique_ptr<QWindow> window() const
    {
        auto window = std::make_unique<QWindow>();
        window->resize(screen.width() * 3 / 4, screen.height() * 3 / 4);
        window->setMinimumSize({100, 100});
        return window;
    }
};

using WindowPlaceTest = Fixture;

} // namespace

TEST_F(WindowPlaceTest, ComesBackWhereItStood)
{
    const QPoint corner = screen.topLeft() + QPoint(40, 50);
    {
        // The block ends the first window and its place before the second one is built, as a
        // restart would.
        const auto first = window();
        WindowPlace place(*first, settings);
        place.show();
        first->setFramePosition(corner);
        first->resize(300, 200);
        const auto kept = [&] { return settings.get<KeptPlace>(u"window"_s).value_or(KeptPlace()); };
        // The normal size has to be kept before the window is maximized, since the second window
        // must know both: 300 by 200 and the maximized state.
        ASSERT_TRUE(soon([&] { return kept().width == 300; }));
        first->showMaximized();
        ASSERT_TRUE(soon([&] { return kept().maximized; }));
    }
    const auto second = window();
    WindowPlace place(*second, settings);
    EXPECT_EQ(second->framePosition(), corner);
    EXPECT_EQ(second->size(), QSize(300, 200));
    place.show();
    EXPECT_EQ(second->windowStates(), Qt::WindowMaximized);
}

TEST_F(WindowPlaceTest, StaysInsideTheScreen)
{
    // The second case starts 120 pixels left of the last column and is 200 wide, so it reaches 79
    // pixels past the right edge. The damaged one has a width of -7, and the window must still get
    // its minimum of 100.
    const struct {
        const char *what;
        KeptPlace stored;
    } cases[] = {
        {"larger than the screen", {screen.left(), screen.top(), screen.width() * 2, screen.height() * 2}},
        {"partly outside", {screen.right() - 120, screen.bottom() - 60, 200, 200}},
        {"on a screen that is gone", {screen.right() + 5000, 0, 300, 300}},
        {"damaged", {0, 0, -7, 0}},
    };
    for (const auto &[what, stored] : cases) {
        settings.set(u"window"_s, stored);
        const auto restored = window();
        const WindowPlace place(*restored, settings);
        EXPECT_TRUE(screen.contains(restored->geometry())) << what;
        EXPECT_GE(restored->width(), 100) << what;
    }
}

TEST_F(WindowPlaceTest, FitsASmallScreenTheFirstTime)
{
    QWindow large;
    large.resize(screen.size() * 2);
    // The minimum itself is larger than the screen, so it has to give way as well.
    large.setMinimumSize(screen.size() * 1.5);
    const WindowPlace place(large, settings);
    EXPECT_LE(large.width(), screen.width());
    EXPECT_LE(large.height(), screen.height());
}

TEST_F(WindowPlaceTest, CanBeTiledButComesBackLargeEnough)
{
    // On a screen 1200 wide, the smallest width is 800 and the tile is 600. The shown window must
    // accept 600, and 600 is what gets kept, but the next window opens with 800.
    const QSize smallest = screen.size() * 2 / 3, tile(screen.width() / 2, screen.height());
    const auto tiled = window(), next = window();
    tiled->setMinimumSize(smallest);
    next->setMinimumSize(smallest);
    WindowPlace place(*tiled, settings);
    place.show();
    EXPECT_LT(tiled->minimumWidth(), tile.width());
    tiled->resize(tile);
    ASSERT_TRUE(soon([&] { return settings.get<KeptPlace>(u"window"_s).value_or(KeptPlace()).width == tile.width(); }));

    const WindowPlace nextPlace(*next, settings);
    EXPECT_EQ(next->width(), smallest.width());
}
