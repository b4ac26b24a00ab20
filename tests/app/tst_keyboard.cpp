/*
 * Checks that the window can be used by keyboard alone: that Tab leads round pages, panels and
 * sheets, that the keyboard stays in sight when one opens or is hidden, and that menus and
 * shortcuts do their work. Tests on a filled sample library visit many pages and mostly ask the
 * window driver for faults, where an empty answer means none. Tests on an empty library add their
 * own items and follow single keys to their effect in the state or the store. As pages and popups
 * change over time, the tests wait for things to appear, vanish or settle before they press the
 * next key.
 */
#include "app/window_test.h"
#include "jobs/job_record.h"
#include "support/sample_library.h"

#include <QGuiApplication>

namespace {

// The window with a library in which everything has something to show.
class FullWindow : public WindowTest {
protected:
    // Waits until the library is open, since the tests read its tables at once, and settles after
    // the resize so that they start from a finished layout.
    FullWindow()
    {
        const QString library = folder.filePath(u"Sample"_s);
        makeSampleLibrary(library, {14, 10});
        waited(services.workspaces.openWorkspace(library));
        session.window()->resize(1000, 660);
        hand().settles();
    }

    const Tables &tables() const { return services.store.tables(); }
    // Walks the page with Tab and returns the faults, one to a line, as a std::string that gtest
    // can print. No faults give an empty string. It moves the keyboard to Settings, so a test that
    // cares where the keyboard was must look before calling it.
    std::string faults() const
    {
        hand().settles();
        hand().item("Settings").forceActiveFocus(Qt::TabFocusReason); // lists make their rows anew, so the way begins elsewhere
        return hand().tabFaults().join(u'\n').toStdString();
    }
};

// An empty library, to which the test adds items.
class KeyboardWindow : public WindowTest {
protected:
    KeyboardWindow() { session.window()->resize(1360, 880); }

    WorkspaceState &state = services.state;
};

} // namespace

TEST_F(FullWindow, TabLeadsRoundEveryPage)
{
    // Adds a job that has failed with a detail, so that the page of such a job can be opened
    // further down by the id kept here.
    GenerationJob failed(std::nullopt, {.model = "fal-ai/flux/schnell", .prompt = "A fox"});
    failed.status = JobStatus::failed;
    failed.detail = u"The model has refused this."_s;
    const QUuid jobID = services.store.requireLibrary().edit([&](Edit &edit) { return edit.insert(failed)->id; });
    // Gives the Archived place, opened next, a project to show.
    services.projects.archiveProject(tables().projects.rows().first()->id, true);
    hand().click("Archived");

    EXPECT_EQ(faults(), "") << "Gallery";
    QSet<QString> types;
    // Waits for the player of a sound or clip, as a walk with Tab before it has come would miss
    // its controls. Pictures have none, so there is nothing to wait for.
    const auto awaitPlayer = [&](const Asset &asset) {
        if (asset.type() != MediaType::image)
            hand().item(asset.type() == MediaType::audio ? "Sound, 0:09 long" : "Play");
    };
    // Takes the first asset of each media type that isn't deleted. A deleted one is passed over
    // before its type is noted, so a later asset of that type still gets its turn.
    for (const Asset *asset : tables().assets.rows()) {
        if (types.contains(asset->mediaType) || asset->deletedAt)
            continue;
        types.insert(asset->mediaType);
        services.state.inspect(*asset);
        awaitPlayer(*asset);
        EXPECT_EQ(faults(), "") << asset->mediaType.toStdString() << " inspected";
        session.root().inspector()->setVisible(false); // which plays it, too
        services.state.openAsset(asset->id, {asset->id});
        awaitPlayer(*asset);
        EXPECT_EQ(faults(), "") << asset->mediaType.toStdString() << " open";
        services.state.setMode({});
        session.root().inspector()->setVisible(true);
    }
    // Without this the loop would also pass if the library lacked a type and fewer kinds had been
    // looked at.
    EXPECT_EQ(types.size(), 3);
    services.state.select({}, std::nullopt);
    services.state.openLineage(tables().assets.rows().first()->id);
    EXPECT_EQ(faults(), "") << "Lineage";
    services.state.openGeneration(jobID, 0, {});
    EXPECT_EQ(faults(), "") << "Failed job";
    for (const auto kind : {WorkspaceMode::activity, WorkspaceMode::savedReferences, WorkspaceMode::contactSheets}) {
        services.state.setMode({kind});
        EXPECT_EQ(faults(), "") << WorkspaceMode{kind}.title().toStdString();
    }
    services.state.openContactSheet({ContactSheetSource::saved, {tables().contactSheets.rows().first()->id}});
    EXPECT_EQ(faults(), "") << "Contact sheet";
    session.root().costReports()->view()->open(Place::all);
    session.root().costReports()->view()->setPeriod(u"all"_s);
    hand().item("Spend over time");
    EXPECT_EQ(faults(), "") << "Cost report";
    session.root().costReports()->view()->setProperty("showing", u"charges"_s);
    // The chart must be gone before the next walk, or that would still meet the page being left.
    EXPECT_TRUE(vanishes("Spend over time"));
    EXPECT_EQ(faults(), "") << "Charges";
}

// From the search field, which some pages hide.
TEST_F(FullWindow, EveryPageLeavesTheKeyboardInSight)
{
    WorkspaceState &state = services.state;
    const Asset &asset = *tables().assets.rows().first();
    // Starts in the gallery with the keyboard in the search field, then shows the page. The field
    // must keep the keyboard exactly when the page doesn't take it and the field is still visible.
    // So a page that hides the field passes with takesKeyboard false, as long as the driver finds
    // no fault with where the keyboard went.
    const auto open = [&](const char *name, bool takesKeyboard, const std::function<void()> &show) {
        state.setMode({});
        hand().key(Qt::Key_F, Qt::ControlModifier);
        const QQuickItem &field = hand().item("Search media");
        EXPECT_TRUE(field.hasActiveFocus());
        show();
        hand().settles();
        EXPECT_EQ(hand().keyboardFault(), "") << name;
        EXPECT_EQ(field.hasActiveFocus(), !takesKeyboard && field.isVisible()) << name;
    };
    for (const auto kind : {WorkspaceMode::activity, WorkspaceMode::projectReferences, WorkspaceMode::savedReferences,
             WorkspaceMode::contactSheets, WorkspaceMode::sequences, WorkspaceMode::costs})
        open(qPrintable(WorkspaceMode{kind}.title()), false, [&] { state.setMode({kind}); });
    open("Item", true, [&] { state.openAsset(asset.id, {}); });
    open("Job", true, [&] { state.openGeneration(tables().jobs.rows().first()->id, 0, {}); });
    open("Lineage", true, [&] { state.openLineage(asset.id); });
    open("Contact sheet", true, [&] { state.openContactSheet({ContactSheetSource::assets, {asset.id}}); });
    const Rows<Asset> &assets = tables().assets.rows();
    // The rows are pointers, and the projection calls type() through them. The iterator is
    // dereferenced without comparing it with the end, so the sample library must contain a video.
    const QUuid clip = (*std::ranges::find(assets, MediaType::video, &Asset::type))->id;
    // A sequence with a clip and one without are both opened, as an empty one has no clip to give
    // the keyboard to.
    for (const QList<QUuid> &clips : {QList{clip}, QList<QUuid>()}) {
        const QUuid id = services.savedSequences.createSequence(clips, {});
        open(clips.isEmpty() ? "Empty sequence" : "Sequence", true, [&] { state.openSequence(*tables().sequences.record(id)); });
    }
}

TEST_F(FullWindow, EverySheetOpensWithTheKeyboardInSight)
{
    // Opens a sheet with Return on its focused button, as someone without a mouse would, and waits
    // for the text in shown. The button must have lost the keyboard by then, or the next Return
    // would go to the page behind the sheet. Escape closes the sheet again and its vanishing is
    // awaited, so that the next call starts from the page.
    const auto check = [&](const char *button, const char *shown) {
        hand().item(button).forceActiveFocus(Qt::TabFocusReason);
        hand().key(Qt::Key_Return);
        hand().item(shown);
        hand().settles();
        EXPECT_EQ(hand().keyboardFault(), "") << button;
        EXPECT_FALSE(hand().item(button).hasActiveFocus()) << button;
        hand().key(Qt::Key_Escape);
        EXPECT_TRUE(vanishes(shown)) << button;
    };
    check("New Project · Ctrl+N", "Create Project");
    for (const auto &[type, buttons] : {std::pair(MediaType::image, QList{"Save as Reference…", "Export…"}),
             {MediaType::audio, {"Trim…", "Join…", "Add to Clip…", "Extend…", "Clean Up…", "Split into Parts…"}},
             {MediaType::video, {"Trim…", "Add Sound…"}}}) {
        const Rows<Asset> &assets = tables().assets.rows();
        // The buttons in the list belong to an asset of this type, so one has to be inspected
        // before they are looked for.
        services.state.inspect(**std::ranges::find(assets, type, &Asset::type));
        for (const char *button : buttons)
            check(button, "Cancel");
    }
    services.state.openContactSheet({ContactSheetSource::saved, {tables().contactSheets.rows().first()->id}});
    check("Add Media", "Done");
    services.state.setMode({WorkspaceMode::sequences});
    check("New Storyboard…", "Plan Storyboard");
}

// Nobody sees which button had it in the page the last time.
TEST_F(FullWindow, APageOpensAgainWithTheKeyboardInItsMiddle)
{
    WorkspaceState &state = services.state;
    const QUuid image = tables().assets.rows().first()->id;
    const Rows<Asset> &assets = tables().assets.rows();
    const QUuid clip = (*std::ranges::find(assets, MediaType::video, &Asset::type))->id;
    const QUuid film = services.savedSequences.createSequence({clip}, {});
    // Each entry has the button to be left with the keyboard, the item that should have it when
    // the page opens again, and the way to open the page. An empty second name means that no
    // particular item is expected.
    const std::tuple<const char *, const char *, std::function<void()>> pages[] = {
        {"Add Media", "Contact sheet",
            [&] {
                state.openContactSheet({ContactSheetSource::assets, {image}});
            }},
        {"Back to Gallery", "", [&] { state.openLineage(image); }},
        {"Enter Full Screen", "Clip", [&] { state.openSequence(*tables().sequences.record(film)); }},
    };
    for (const auto &[button, middle, open] : pages) {
        state.setMode({});
        open();
        hand().tabTo(button);
        state.setMode({});
        // Until the old button has gone, the lookup after the second open() could find the page
        // being left instead of the new one.
        EXPECT_TRUE(vanishes(button));
        open();
        const QQuickItem &again = hand().item(button);
        hand().settles();
        EXPECT_FALSE(again.hasActiveFocus()) << button;
        EXPECT_EQ(hand().keyboardFault(), "") << button;
        // An empty name makes !*middle true, which skips the lookup. So Back to Gallery is checked
        // just for not having the keyboard and for the absence of a fault.
        EXPECT_TRUE(!*middle || hand().item(middle).hasActiveFocus()) << button;
    }
}

TEST_F(FullWindow, ASheetOpensEachTimeAsTheFirstTime)
{
    const auto open = [&] {
        hand().click("About this workspace");
        hand().click("Workspace Health…");
        hand().item("Done");
        hand().settles();
        EXPECT_EQ(hand().keyboardFault(), "");
    };
    open();
    // The button has to be enabled first, as a disabled item in Qt Quick doesn't get the active
    // focus.
    EXPECT_TRUE(soon([&] { return hand().item("Check Again").isEnabled(); }));
    hand().item("Check Again").forceActiveFocus(Qt::TabFocusReason);
    hand().click("Done");
    EXPECT_TRUE(vanishes("Check Again"));
    open();
    // Return has to close the sheet. If the keyboard had come back to Check Again, where it was
    // put before the sheet was closed, Return would go to that button and the sheet would stay.
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(vanishes("Check Again"));
}

TEST_F(FullWindow, TabLeadsRoundPanelsAndSheets)
{
    // Opens a panel or sheet with the mouse, repeats the walk with Tab until it finds no fault or
    // the time is up, and closes it with Escape. The list of faults lives outside the lambda so
    // that a failure can print what the last try found.
    const auto check = [&](const QString &button, const QString &shown) {
        hand().click(button);
        hand().item(shown);
        hand().settles();
        QStringList faults;
        const auto leadsRound = [&] { return (faults = hand().tabFaults()).isEmpty(); };
        EXPECT_TRUE(soon(leadsRound)) // some buttons come once an item has been read
            << button.toStdString() << ' ' << faults.join(u'\n').toStdString();
        hand().key(Qt::Key_Escape);
        EXPECT_TRUE(vanishes(shown)) << button.toStdString();
    };
    check("New Project · Ctrl+N", "Create Project");
    check("Filters", "Close filters");
    check("Reference", "Attach References");
    for (const auto &[type, action, shown] :
        {std::tuple(MediaType::image, "Save as Reference…", "Save Reference"), {MediaType::audio, "Trim…", "Cancel"},
            {MediaType::audio, "Join…", "Cancel"}, {MediaType::audio, "Add to Clip…", "Cancel"},
            {MediaType::video, "Trim…", "Cancel"}, {MediaType::video, "Add Sound…", "Cancel"}}) {
        const Rows<Asset> &assets = tables().assets.rows();
        services.state.inspect(**std::ranges::find(assets, type, &Asset::type));
        check(action, shown);
    }
    services.state.openContactSheet({ContactSheetSource::saved, {tables().contactSheets.rows().first()->id}});
    check("Add Media", "Done");
}

TEST_F(KeyboardWindow, TabLeadsRoundTheSettings)
{
    session.showSettings();
    const QWindowList windows = QGuiApplication::topLevelWindows();
    // The settings are a window of their own, found by title among the top-level windows.
    const auto settings = std::ranges::find(windows, u"Settings"_s, &QWindow::title);
    ASSERT_NE(settings, windows.end());
    // This local driver hides the fixture's hand() for the rest of the test, so clicks and keys go
    // to the settings and not to the main window.
    const WindowDriver hand(static_cast<QQuickWindow &>(**settings));
    EXPECT_TRUE(hand.item(session.root().settingsTabs()->tabs().first().title).hasActiveFocus());
    for (const Choice &tab : session.root().settingsTabs()->tabs()) {
        hand.click(tab.title);
        hand.settles();
        EXPECT_EQ(hand.tabFaults(), QStringList()) << tab.title.toStdString();
    }
}

TEST_F(KeyboardWindow, TabPassesThroughTheSearchFieldWithoutSearching)
{
    const QUuid id = addItem();
    state.openAsset(id, {id});
    const QQuickItem &field = hand().item("Search media");
    // The bound ends the loop if Tab never reaches the field, and the check after it then reports
    // that.
    for (int stop = 0; stop < 100 && !field.hasActiveFocus(); ++stop)
        hand().key(Qt::Key_Tab);
    EXPECT_TRUE(field.hasActiveFocus());
    // The open item is still shown, so the keyboard merely arriving in the field has not begun a
    // search. The first character typed does.
    EXPECT_EQ(state.mode().id, id);
    hand().type("1");
    EXPECT_EQ(state.mode().kind, WorkspaceMode::searchResults);
    EXPECT_EQ(state.filter().search, "1");
}

TEST_F(KeyboardWindow, WhatIsHiddenIsNoLongerTypedInto)
{
    const QUuid id = addItem();
    state.inspect(item(id));
    hand().click("Add a note…");
    hand().type("a");
    // Hides the inspector while its note field has the keyboard. The "b" typed afterwards must not
    // reach the note, which therefore stays "a".
    hand().key(Qt::Key_I, Qt::ControlModifier | Qt::AltModifier);
    EXPECT_TRUE(vanishes("Add a note…"));
    hand().type("b");
    EXPECT_EQ(item(id).notes, "a");

    hand().click("Inbox");
    hand().click("Hide sidebar");
    EXPECT_TRUE(vanishes("Hide sidebar"));
    // With the sidebar hidden, Down must not move on from Inbox, though the keyboard was last in
    // the list of places.
    hand().key(Qt::Key_Down);
    EXPECT_EQ(state.filter().location, Place::inbox);
    EXPECT_EQ(hand().keyboardFault(), "");
}

TEST_F(KeyboardWindow, AnOpenPictureAnswersToTabMenuAndDelete)
{
    const QUuid id = addItem();
    state.inspect(item(id));
    hand().item("1.png");
    state.openAsset(id, {id});
    hand().item("1 of 1");
    hand().key(Qt::Key_Menu);
    hand().item("Quick Look");
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes("Quick Look"));
    hand().key(Qt::Key_Tab);
    EXPECT_EQ(hand().item("Name").window(), session.window());
    // Takes back the Tab before it, so that Delete is meant for the picture again and not for a
    // field.
    hand().key(Qt::Key_Backtab);
    hand().key(Qt::Key_Delete);
    hand().item("Move 1 item to Trash?");
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return item(id).deletedAt.has_value(); }));
}

TEST_F(KeyboardWindow, AContactSheetInTheListAnswersToMenuAndDelete)
{
    // The title and the date of deletion are read through this reference after the edits, so it
    // has to lead to the stored record. A copy would keep the old values and the checks would
    // fail.
    const ContactSheet &sheet = services.savedSheets.createContactSheet({addItem(), addItem()}, {});
    state.setMode({WorkspaceMode::contactSheets});
    hand().item(sheet.title);
    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Menu);
    hand().item("Compare");
    hand().key(Qt::Key_Down);
    hand().key(Qt::Key_Return);
    hand().item("Rename Contact Sheet");
    // The new name is typed without clicking or clearing the field. The title being exactly
    // "Foxes" shows that the field had the keyboard and that the typing replaced the old name.
    hand().type("Foxes");
    hand().key(Qt::Key_Return);
    EXPECT_EQ(sheet.title, "Foxes");
    EXPECT_TRUE(vanishes("Rename Contact Sheet"));
    hand().key(Qt::Key_Delete);
    hand().item("Move “Foxes” to Trash?");
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return sheet.deletedAt.has_value(); }));
}

TEST_F(KeyboardWindow, AMenuOpenedByKeyHasItsFirstEntryChosen)
{
    // Reads the highlight by property name, as the driver returns a plain QQuickItem, and polls
    // because it may come a moment after the menu.
    const auto chosen = [&](const QString &entry) {
        return soon([&] { return hand().item(entry).property("highlighted").toBool(); });
    };
    hand().key(Qt::Key_F, Qt::AltModifier);
    // A screen reader passes the press of Alt on only when it has looked at it, and by then the menu is open.
    QTest::keyPress(session.window(), Qt::Key_Alt, Qt::AltModifier);
    QTest::keyRelease(session.window(), Qt::Key_Alt);
    EXPECT_TRUE(chosen("New Project…"));
    // Pressed while the File menu is still open, so this also covers going from one menu straight
    // to another.
    hand().key(Qt::Key_E, Qt::AltModifier);
    EXPECT_TRUE(chosen("About Undo and Redo…"));
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes("About Undo and Redo…"));
    hand().click("File");
    // The rule is meant for keys: the same menu opened with the mouse must not have its first
    // entry highlighted.
    EXPECT_FALSE(hand().item("New Project…").property("highlighted").toBool());
}

// Finds a picture, rates it, looks at it, steps on, moves one to the Trash and takes that back, compares two, and visits the
// settings.
TEST_F(KeyboardWindow, TheMainRoadsNeedNoMouse)
{
    const Date now = Date::now();
    QList<QUuid> ids;
    for (const char *name : {"Fox", "Foxglove", "Bear"}) {
        ids.append(addItem([&](Asset &asset) {
            asset.localFilePath = u"Inbox/imported/%1.png"_s.arg(QLatin1String(name));
            // An item joins ids after it has been made, so the size is 0, 1 and 2 here. Fox gets
            // now - 1, Foxglove now - 2 and Bear now - 3, which fixes their order by age with Fox
            // as the newest.
            asset.createdAt = now + -double(ids.size() + 1);
        }));
    }
    hand().item("Bear.png");
    hand().key(Qt::Key_F, Qt::ControlModifier);
    hand().type("fox");
    EXPECT_TRUE(vanishes("Bear.png"));
    hand().key(Qt::Key_Return); // to what was found
    hand().key(Qt::Key_Right);
    // The first Right after the search chooses Fox, which is ids[0]. The rating and the steps
    // after it build on this.
    EXPECT_EQ(state.inspectedID(), ids[0]);

    hand().key(Qt::Key_Menu);
    hand().item("Rating");
    // Steps until the entry is highlighted instead of counting, so the test doesn't depend on how
    // many entries stand above it.
    while (!hand().item("Rating").property("highlighted").toBool())
        hand().key(Qt::Key_Down);
    hand().key(Qt::Key_Right);
    hand().item("★★★★★");
    hand().key(Qt::Key_Return);
    EXPECT_EQ(item(ids[0]).rating, 5);
    EXPECT_TRUE(vanishes("Rating"));

    hand().key(Qt::Key_Return);
    hand().item("1 of 2");
    // Steps from Fox to Foxglove. After Escape the choice must have followed that step, since
    // Delete is expected to remove Foxglove and not Fox.
    hand().key(Qt::Key_Right);
    hand().item("2 of 2");
    hand().key(Qt::Key_Escape);
    hand().key(Qt::Key_Delete);
    hand().item("Move 1 item to Trash?");
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(vanishes("Foxglove.png"));
    EXPECT_TRUE(vanishes("Move 1 item to Trash?"));
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    hand().item("Foxglove.png");

    hand().key(Qt::Key_Right);
    // Shift extends the selection from one picture to two, which the entry Compare 2 Items needs.
    hand().key(Qt::Key_Right, Qt::ShiftModifier);
    EXPECT_EQ(state.selection().size(), 2);
    hand().key(Qt::Key_Menu);
    hand().item("Compare 2 Items");
    while (!hand().item("Compare 2 Items").property("highlighted").toBool())
        hand().key(Qt::Key_Down);
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return state.mode().kind == WorkspaceMode::contactSheet; }));
    hand().key(Qt::Key_1, Qt::ControlModifier);
    EXPECT_EQ(state.mode().kind, WorkspaceMode::gallery);

    hand().key(Qt::Key_Comma, Qt::ControlModifier);
    // A closed window can remain among the top-level windows while hidden, so one that isn't
    // visible counts as none. This lets the same lambda tell both that the settings have opened
    // and that they have closed.
    const auto settings = [] {
        const QWindowList windows = QGuiApplication::topLevelWindows();
        const auto found = std::ranges::find(windows, u"Settings"_s, &QWindow::title);
        return found != windows.end() && (*found)->isVisible() ? *found : nullptr;
    };
    ASSERT_TRUE(soon([&] { return settings() && settings()->isActive(); }));
    // Sent to the settings directly, as hand() drives the main window.
    QTest::keyClick(settings(), Qt::Key_Escape);
    EXPECT_TRUE(soon([&] { return !settings(); }));
    session.window()->requestActivate(); // as the desktop does
    EXPECT_TRUE(QTest::qWaitForWindowActive(session.window()));
    hand().key(Qt::Key_Right);
    EXPECT_EQ(state.selection().size(), 1);
}
