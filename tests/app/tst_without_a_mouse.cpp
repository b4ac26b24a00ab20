/*
 * Goes from the first start to a finished film with the keyboard alone, in one long session. Every
 * step starts from the focus and the items that the earlier ones left, so their order matters. The
 * library window and the settings window have a driver each, and the number of items tells that an
 * order has arrived before the next one is given.
 */
#include "app/window_test.h"
#include "support/memory_secrets.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"

namespace {

struct Remote {
    QueueProvider provider{pleasantOutputsOf([this](const QString &address) { return provider.uploaded(address); })};
};

// Somebody without a mouse, from the first start on.
class WithoutAMouse : protected Remote, public testing::Test {
protected:
    WithoutAMouse()
        : session(folder.filePath(u"settings"_s), [this] {
            Outside outside = standIns(provider.hosts(), {});
            // The key that the test saves stays in memory and out of the desktop's keyring.
            outside.keyring = [] { return std::make_unique<MemorySecrets>(); };
            return outside;
        }())
    {
        // No workspace is opened before, so the window begins with the choice of a first start.
        session.showWindow();
    }

    WindowDriver hand() const { return WindowDriver(*session.window()); }
    void press(const QString &button) const
    {
        // Space goes to whatever has the focus, so the button has to be reached first.
        hand().tabTo(button);
        hand().key(Qt::Key_Space);
    }
    // Waits for all that was ordered.
    qsizetype items() const
    {
        // Rows are counted once the store is idle and the window has settled; counted earlier, an
        // item still on its way would be missed.
        EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
        EXPECT_TRUE(hand().settles());
        return services.store.tables().assets.rows().size();
    }

    // Declared before the session, which keeps its settings inside and has to be gone before the
    // folder is.
    const WorkspaceFolder folder;
    Session session;
    Services &services = session.services();
};

} // namespace

TEST_F(WithoutAMouse, FromTheFirstStartToAFilm)
{
    hand().item(u"Start in Pictures › Pelora"_s);
    hand().key(Qt::Key_Return);
    hand().item(u"Welcome to Pelora Studio"_s);

    hand().key(Qt::Key_Comma, Qt::ControlModifier);
    QQuickWindow &settings = settingsOf(session);
    const WindowDriver there(settings);
    EXPECT_TRUE(there.item(u"fal.ai Key"_s).hasActiveFocus());
    there.tabTo(u"Get a fal.ai key ↗"_s);
    there.key(Qt::Key_Backtab); // to the field, since Qt gives one for a secret no name
    there.type(QueueProvider::key());
    there.tabTo(u"Save Key"_s);
    there.key(Qt::Key_Return);
    there.item(u"fal.ai key saved in keyring"_s);
    there.key(Qt::Key_Escape);
    EXPECT_TRUE(soon([&] { return !settings.isVisible(); }));
    session.showWindow(); // as the desktop does

    hand().key(Qt::Key_L, Qt::ControlModifier);
    hand().type(u"a red fox"_s);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(items(), 1);
    // Right goes to the one picture and Return opens it, which "1 of 1" confirms.
    hand().key(Qt::Key_Right);
    hand().key(Qt::Key_Return);
    hand().item(u"1 of 1"_s);

    press(u"Edit…"_s);
    hand().tabTo(u"What should change? e.g. make the jacket red"_s);
    hand().type(u"in the snow"_s);
    EXPECT_TRUE(soon([&] { return hand().item(u"Edit"_s).isEnabled(); })); // once its price is known
    hand().key(Qt::Key_Return);
    EXPECT_EQ(items(), 2);

    hand().key(Qt::Key_A, Qt::ControlModifier | Qt::ShiftModifier);
    hand().type(u"wind"_s);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(items(), 3);

    press(u"Sequences"_s);
    press(u"New Storyboard…"_s);
    hand().tabTo(u"What happens in the film? Type @ to use a saved reference."_s);
    hand().type(u"A fox runs. It snows."_s);
    press(u"Shots, 6"_s);
    // Steps down the open list until 2 is highlighted, so the test need not know how many steps
    // that takes.
    while (!hand().item(u"2"_s).property("highlighted").toBool())
        hand().key(Qt::Key_Down);
    hand().key(Qt::Key_Return);
    press(u"Plan Storyboard"_s);
    for (const char *step : {"Draw 2 Stills", "Animate 2 Shots", "Produce Film"}) {
        press(QLatin1String(step));
        // Called for its wait alone: the clips need the finished stills, and the film needs the
        // finished clips.
        items();
    }
    press(u"Open Film"_s);
    hand().item(u"1 of 1"_s);

    press(session.root().costReports()->button()->spoken());
    hand().item(u"Spend over time"_s);
    EXPECT_EQ(hand().keyboardFault(), "");
}
