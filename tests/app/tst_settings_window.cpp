/*
 * Checks in the settings window that exactly one tab looks chosen, and that a question moves to
 * whichever window the user is in.
 */
#include "app/window_test.h"

namespace {

class SettingsWindow : public WindowTest {
protected:
    QQuickWindow &window = settingsOf(session);
    // Has to be declared after the window, which it is bound to.
    const WindowDriver settings{window};
};

} // namespace

TEST_F(SettingsWindow, OneTabLooksChosen)
{
    const QStringList tabs{"fal.ai Key", "Watched Folders", "Workspace"};
    const auto lit = [&] {
        QStringList lit;
        for (const QString &tab : tabs) {
            const auto *face = settings.item(tab).property("background").value<QQuickItem *>();
            // Only the chosen tab has a background that is not fully transparent.
            if (face->property("color").value<QColor>().alpha() > 0)
                lit.append(tab);
        }
        return lit.join(u", ");
    };
    // Goes both ways and ends on the last tab, so that Space on the first has something to change.
    for (const int tab : {2, 0, 1, 0, 2}) {
        settings.click(tabs[tab]);
        EXPECT_EQ(lit(), tabs[tab]);
    }
    settings.item(tabs[0]).forceActiveFocus(Qt::TabFocusReason);
    settings.key(Qt::Key_Space);
    EXPECT_TRUE(settings.item(tabs[0]).property("checked").toBool());
    EXPECT_TRUE(settings.item(tabs[0]).hasActiveFocus());
}

TEST_F(SettingsWindow, AQuestionStandsWhereTheUserIs)
{
    services.alerts.tell("The disk is full.");
    settings.item("The disk is full.");
    EXPECT_TRUE(vanishes("The disk is full."));
    session.window()->requestActivate();
    hand().item("The disk is full.");
    EXPECT_TRUE(settings.vanishes("The disk is full."));
    window.requestActivate();
    settings.item("The disk is full.");
    // Closing the window that shows the question must hand it to the main window, still
    // unanswered.
    window.close();
    hand().click("OK");
    EXPECT_FALSE(services.alerts.asking());
}
