/*
 * Tests saved references where people meet them: in the browser with its cards, the editor, the
 * composer's panel and the menus of gallery items. The first fixture drives the view models
 * without a window; it puts references in through the service, switches mode and place with
 * show(), and reads the browser back as one line of text. Edits go through the editor and removals
 * through a question, and undo then shows a save, a move and a deletion to be one step each. The
 * second fixture loads the browser in QML with forty cards and works it with mouse and keys.
 */
#include "composer/composer_test.h"
#include "ui/view_test.h"

#include <QSignalSpy>

namespace {

class SavedReferenceViews : public ComposerTest {
protected:
    SavedReferenceViews()
    {
        // Two cards to a line. The expected lists, where a bar begins a further line of the same
        // kind, and the ways of the arrow keys all count on this number.
        browser.setColumns(2);
        browser.setListing(true);
    }

    QUuid save(const QString &name, const QList<QUuid> &images, const std::optional<QUuid> &projectID = {},
        const QString &kind = u"Product"_s)
    {
        references.saveReference({.name = name,
            .kind = kind,
            .projectID = projectID,
            .assetIDs = images,
            .notes = u"Café"_s,
            .subject = u"a round tin"_s});
        return store.tables().savedReferences.rows().first()->id;
    }
    const SavedReference *saved(const QUuid &id) const { return store.tables().savedReferences.record(id); }
    void show(WorkspaceMode::Kind mode, const Place &place = Place::inbox)
    {
        // Starts from the filter in force, so that only the place changes and the rest of it
        // stays.
        GalleryFilter filter = services.state.filter();
        filter.location = place;
        services.state.setFilter(filter);
        services.state.setMode({mode});
    }
    // What the browser lists: "Brand 3: Ann Ben | Cleo".
    std::string listed() const
    {
        QStringList texts;
        for (int row = 0; row < browser.lines()->rowCount(); ++row) {
            const auto value = [&](const char *role) {
                // roleNames() maps numbers to names, so key() looks the number up backwards. A
                // name that the model lacks would give 0, which is Qt::DisplayRole, and no error.
                return browser.lines()->index(row, 0).data(browser.lines()->roleNames().key(role));
            };
            // Only the first line of a kind has a heading. Its count is of the cards, not of the
            // lines: three products in two lines read "Product 3: tin 2 Tin 10 | Vase".
            if (const QString heading = value("heading").toString(); !heading.isEmpty())
                texts.append(u"%1 %2:"_s.arg(heading, value("count").toString()));
            else
                texts.append(u"|"_s);
            for (const SavedReferenceItem &item : value("items").value<QList<SavedReferenceItem>>())
                texts.append(item.name + item.badge);
        }
        return texts.join(u' ').toStdString();
    }
    static void choose(const QList<Choice> &choices, const QString &title)
    {
        const auto found = std::ranges::find(choices, title, &Choice::title);
        ASSERT_NE(found, choices.end()) << title.toStdString();
        ASSERT_TRUE(found->enabled) << title.toStdString();
        found->choose();
    }
    // The entries of an item's menu that are about references. Those in brackets are disabled.
    std::string itemMenu(const QUuid &clicked)
    {
        QStringList titles;
        for (const Choice &choice : gallery.grid()->menu(clicked)) {
            if (!choice.title.contains(u"Reference"_s))
                continue;
            QStringList below;
            for (const Choice &each : choice.choices)
                below.append(each.title);
            const QString title = below.isEmpty() ? choice.title : choice.title + u'>' + below.join(u',');
            titles.append(choice.enabled ? title : u'(' + title + u')');
        }
        return titles.join(u' ').toStdString();
    }

    SavedReferences &references = services.savedReferences;
    SavedReferenceBrowserViewModel &browser = *composer.savedReferences();
    SavedReferenceEditorViewModel &editor = *composer.savedReferenceEditor();
    const QUuid a = addItem(u"a.png"_s);
    const QUuid b = addItem(u"b.png"_s);
    const QUuid c = addItem(u"c.png"_s);
};

} // namespace

TEST_F(SavedReferenceViews, TheEditorSavesANewOne)
{
    const QUuid project = addProject(u"Rome"_s);
    show(WorkspaceMode::projectReferences, Place(project));
    // The place decides whose reference it will be: opened from Rome's page, the draft belongs to
    // Rome.
    browser.add();
    ASSERT_TRUE(editor.isOpen());
    EXPECT_EQ(editor.title(), u"Save Reference"_s);
    EXPECT_TRUE(editor.hint().startsWith(u"Required. "_s));
    EXPECT_EQ(editor.scope(), u"Rome"_s);

    editor.setName(u"Rose Bottle"_s);
    EXPECT_EQ(editor.mention(), u"Mention as @RoseBottle"_s);
    editor.chooser()->tick(b);
    editor.chooser()->tick(a);
    EXPECT_EQ(editor.imageCount(), u"2 reference images"_s);
    editor.removeImage(b);
    EXPECT_EQ(editor.imageCount(), u"1 reference images"_s);
    editor.setSubject(u" \n"_s);
    EXPECT_FALSE(editor.isComplete());
    // At 121 characters, one over the limit, save() gives the reason and leaves the editor open,
    // so that the rest of the draft can still be used.
    editor.setSubject(QString(121, u'x'));
    editor.save();
    EXPECT_EQ(editor.error(), u"Say what it shows in 120 characters or fewer."_s);
    ASSERT_TRUE(editor.isOpen());

    editor.setSubject(u"a bottle"_s);
    choose(editor.kinds(), u"Product"_s);
    editor.save();
    editor.save(); // a double click
    EXPECT_FALSE(editor.isOpen());
    EXPECT_EQ(editor.error(), QString());
    EXPECT_EQ(listed(), "Product 1: Rose Bottle");
    // One step back empties the list, so the two calls of save() made one reference and one step.
    waited(services.undo.applyHistory(false));
    EXPECT_EQ(listed(), "");
}

TEST_F(SavedReferenceViews, AnEditKeepsImagesThatAreInTheTrash)
{
    QList<QUuid> images;
    for (int i = 0; i < 8; ++i)
        images.append(addItem(u"%1.png"_s.arg(i)));
    const QUuid id = save(u"Tin"_s, images);
    // Three of the eight are hidden from the editor, which therefore counts five, but a save that
    // only renames must write back all eight in their old order.
    services.curation.trash({images[0], images[3], images[7]});
    browser.edit(id);
    EXPECT_EQ(editor.title(), u"Edit Reference"_s);
    EXPECT_EQ(editor.imageCount(), u"5 reference images"_s);
    editor.setName(u"Thin"_s);
    editor.save();
    EXPECT_EQ(saved(id)->name, u"Thin"_s);
    EXPECT_EQ(saved(id)->assetIDs, images);

    // Others have taken their room, all but one.
    browser.edit(id);
    // Removing one leaves four visible, and three more make seven. Of the three in the trash only
    // the first still fits within eight, and it keeps its place at the front; images[3] and
    // images[7] are dropped.
    editor.removeImage(images[1]);
    for (const QUuid &more : {a, b, c})
        editor.chooser()->tick(more);
    editor.save();
    EXPECT_EQ(saved(id)->assetIDs, (QList{images[0], images[2], images[4], images[5], images[6], a, b, c}));
}

TEST_F(SavedReferenceViews, TheBrowserListsWhatItsPlaceHasByKind)
{
    const QUuid rome = addProject(u"Rome"_s), other = addProject(u"Other"_s);
    // Names sort without regard to case and by the value of their numbers, so tin 2 comes before
    // Tin 10. The kind Generic is listed under Other.
    save(u"Tin 10"_s, {a});
    save(u"tin 2"_s, {a});
    save(u"Vase"_s, {a});
    save(u"Ann"_s, {a}, {}, u"Generic"_s);
    save(u"Shoe"_s, {a, b}, rome);
    save(u"Hidden"_s, {a}, other);
    // This mode lists global ones only, so Shoe and Hidden, which have projects, are missing.
    show(WorkspaceMode::savedReferences);
    EXPECT_EQ(listed(), "Product 3: tin 2 Tin 10 | Vase Other 1: Ann");
    show(WorkspaceMode::projectReferences, Place(rome));
    EXPECT_EQ(listed(), "Product 1: Shoe");
    // The project's own come first, whatever their names, then the global ones with their badge.
    services.state.setIncludeGlobalReferences(true);
    EXPECT_EQ(listed(), "Product 4: Shoe tin 2Global | Tin 10Global VaseGlobal Other 1: AnnGlobal");

    // The words of a search may be found in the name, the kind, the notes or the project, without
    // regard to case or accents: "cafe" finds the Café of the notes, and "rome" leaves only Shoe
    // of these. The subject isn't searched, so "round tin" finds nothing although all of them
    // carry it.
    for (const auto &[search, found] : std::initializer_list<std::pair<const char *, const char *>>{
             {"TIN ", "Product 2: tin 2Global Tin 10Global"}, {"cafe rome", "Product 1: Shoe"}, {"shoe prod", "Product 1: Shoe"},
             {" ", "Product 4: Shoe tin 2Global | Tin 10Global VaseGlobal Other 1: AnnGlobal"}, {"round tin", ""}}) {
        services.state.setReferenceSearch(QString::fromUtf8(search));
        EXPECT_EQ(listed(), found) << search;
        // An empty expected text begins with its terminating zero, so !*found is true just for the
        // search without results.
        EXPECT_EQ(browser.property("nothingFound").toBool(), !*found);
    }
}

TEST_F(SavedReferenceViews, OnesAreMovedAndDeletedInStepsOfUndo)
{
    const QUuid rome = addProject(u"Rome"_s), id = save(u"Tin"_s, {a});
    show(WorkspaceMode::savedReferences);
    // The third entry of a card's menu holds the places it can move to. The place it has already
    // is listed first here, but disabled.
    const QList<Choice> places = browser.menu(id)[2].choices;
    EXPECT_FALSE(places.first().enabled) << "it is global";
    choose(places, u"Rome"_s);
    EXPECT_EQ(saved(id)->projectID, rome);
    // The browser still shows the global ones, so a reference that moved to Rome leaves the list
    // until the move is undone.
    EXPECT_EQ(listed(), "");
    waited(services.undo.applyHistory(false));
    EXPECT_EQ(listed(), "Product 1: Tin");

    browser.remove(id);
    // An answer without a number deletes nothing; answer 1 goes through with it.
    services.alerts.answer();
    EXPECT_TRUE(saved(id));
    browser.remove(id);
    services.alerts.answer(1);
    EXPECT_FALSE(saved(id));
    waited(services.undo.applyHistory(false));
    EXPECT_EQ(listed(), "Product 1: Tin");
}

TEST_F(SavedReferenceViews, ArrowsLeadThroughTheCards)
{
    for (const char *name : {"a", "b", "c"})
        save(QString::fromLatin1(name), {a});
    save(u"d"_s, {a}, {}, u"Style"_s);
    show(WorkspaceMode::savedReferences);
    // Each call goes on from the card where the last one ended.
    const auto reach = [this](const QList<Qt::Key> &keys) {
        for (const Qt::Key key : keys)
            browser.press(key);
        return saved(browser.focused().toUuid())->name.toStdString();
    };
    EXPECT_EQ(reach({}), "a");
    // The lines are a b, then c, then d under another heading. Up and Left have nowhere to go from
    // a, Right leads to b, and Down from b lands on c because the next line has no second card.
    EXPECT_EQ(reach({Qt::Key_Up, Qt::Key_Left, Qt::Key_Right, Qt::Key_Down}), "c");
    // Left runs on past the start of a line, from c back to the end of the line above.
    EXPECT_EQ(reach({Qt::Key_Left}), "b");
    // Right leads to c and Down to d, across the heading; the last two keys stay at the end.
    EXPECT_EQ(reach({Qt::Key_Right, Qt::Key_Down, Qt::Key_Down, Qt::Key_Right}), "d");
    browser.press(Qt::Key_Return);
    EXPECT_EQ(editor.name(), u"d"_s);
}

TEST_F(SavedReferenceViews, TheComposerOffersThoseOfItsProject)
{
    ReferencesViewModel &view = *composer.references();
    const QUuid rome = addProject(u"Rome"_s);
    EXPECT_EQ(view.sources().size(), 2);
    state.setProjectID(rome);
    EXPECT_EQ(view.sources().size(), 3);
    save(u"Shoe"_s, {a}, rome);
    view.setSource(u"project"_s);
    view.saved()->setListing(true);
    EXPECT_EQ(view.saved()->lines()->rowCount(), 1);
    view.saved()->setSearch(u"bottle"_s);
    EXPECT_EQ(view.saved()->lines()->rowCount(), 0);
    view.saved()->setListing(false);
    view.saved()->setListing(true);
    EXPECT_EQ(view.saved()->lines()->rowCount(), 1) << "the panel opens without the last search";
    state.setProjectID({});
    EXPECT_EQ(view.source(), u"gallery"_s);

    const QSignalSpy left(&view, &ReferencesViewModel::left);
    EXPECT_FALSE(view.isAnyAttached());
    attach({b, a});
    view.saveAttached();
    EXPECT_EQ(left.count(), 1);
    EXPECT_EQ(references.draft(), (SavedReferenceDraft{.assetIDs = {b, a}}));
}

TEST_F(SavedReferenceViews, ItemsOfTheGalleryJoinReferences)
{
    EXPECT_EQ(itemMenu(a), "Use as Reference Save as Reference…");
    const QUuid rome = addProject(u"Rome"_s), tin = save(u"Tin"_s, {a});
    save(u"Shoe"_s, {b}, rome);
    EXPECT_EQ(itemMenu(a), "Use as Reference>This Image Only,,Tin · 1 image Edit Reference “Tin”… Save as New Reference…");
    EXPECT_EQ(itemMenu(c), "Use as Reference Save as Reference… Add to Reference>Tin · Global");
    show(WorkspaceMode::gallery, Place(rome));
    EXPECT_EQ(itemMenu(c), "Use as Reference Save as Reference… Add to Reference>Shoe · Rome,Tin · Global");
    const QList<Choice> menu = gallery.grid()->menu(c);
    choose(std::ranges::find(menu, u"Add to Reference"_s, &Choice::title)->choices, u"Tin · Global"_s);
    EXPECT_EQ(saved(tin)->assetIDs, (QList{a, c}));
    save(u"Vase"_s, {c, b}, rome);
    EXPECT_EQ(itemMenu(c),
        "Use as Reference>This Image Only,,Vase · 2 images,Tin · 2 images Edit Reference>Vase · Rome…,Tin · Global… Save as "
        "Reference… Add to Reference>Shoe · Rome");

    // The menu is now about both pictures: Tin holds both, while Vase has only c, so it can still
    // be added to.
    services.state.select({a, c}, a);
    EXPECT_EQ(itemMenu(a),
        "Use as Reference>This Image Only,,Tin · 2 images Edit Reference “Tin”… Save as New Reference… Add to Reference>Shoe · "
        "Rome,Vase · Rome");
    choose(gallery.grid()->menu(a), u"Save as New Reference…"_s);
    EXPECT_EQ(references.draft()->projectID, rome);
    EXPECT_EQ(references.draft()->assetIDs.size(), 2);

    const QUuid clip = addItem(u"clip.mp4"_s, [](Asset &asset) { asset.mediaType = u"video"_s; });
    services.state.select({a, clip}, a);
    EXPECT_EQ(itemMenu(a), "Use as Reference>This Image Only,,Tin · 2 images Edit Reference “Tin”… (Save as Reference…)");
    services.curation.trash({c});
    // Tin and Vase still hold c, but in the trash it can't be used, saved, edited or added through
    // the menu.
    EXPECT_EQ(itemMenu(c), "(Use as Reference) (Save as Reference…)");
}

namespace {

class SavedReferenceCards : public ViewTest {
protected:
    SavedReferenceCards()
        : ViewTest(&composer)
    {
        waited(studio.store.openWorkspace(folder.filePath(u"Pelora"_s)));
        const QUuid image = studio.store.requireLibrary().edit(
            [&](Edit &edit) { return edit.insert(Asset({}, MediaType::image, u"Inbox/a.png"_s, u"a.png"_s, {}))->id; });
        // Forty cards don't fit into a height of 400, so the test below has to scroll.
        for (int i = 0; i < 40; ++i)
            studio.services.savedReferences.saveReference(
                {.name = u"Tin %1"_s.arg(i), .assetIDs = {image}, .subject = u"a tin"_s});
        show("SavedReferenceBrowser { width: 600; height: 400; view: (window.notes as Composer).savedReferences }",
            "import Pelora.References\nimport Pelora.Composer");
    }
    // The window shows composer, which is a member here and goes before the base does, so the
    // window has to go first.
    ~SavedReferenceCards() override { window.reset(); }

    const std::optional<SavedReferenceDraft> &draft() const { return studio.services.savedReferences.draft(); }

    // Each of these is built from those above it and is destroyed before them, so their order
    // matters.
    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    Composer composer{studio.services.shell, studio.payment, gallery, studio.jobs};
};

} // namespace

TEST_F(SavedReferenceCards, MouseAndKeyboardReachWhatACardCanDo)
{
    QQuickItem &card = hand().item(u"Tin 3"_s);
    QTest::mouseDClick(window.get(), Qt::LeftButton, {}, card.mapToScene({20, 20}).toPoint());
    ASSERT_TRUE(draft());
    EXPECT_EQ(draft()->name, u"Tin 3"_s);

    // Down stays on the last card once it is reached, so the number of presses only has to be
    // enough.
    for (int i = 0; i < 20; ++i)
        hand().key(Qt::Key_Down);
    EXPECT_TRUE(hand().shows(u"Tin 39"_s));
    EXPECT_FALSE(hand().shows(u"Tin 3"_s));
    hand().key(Qt::Key_Menu);
    hand().click(u"Edit…"_s);
    EXPECT_EQ(draft()->name, u"Tin 39"_s);

    composer.savedReferences()->setSearch(u"tin 1"_s);
    EXPECT_TRUE(hand().shows(u"Tin 1"_s)) << "a search begins at the top";
    // Only the question appears. It isn't answered here, so nothing is deleted.
    hand().click(u"Delete Tin 1"_s);
    EXPECT_EQ(studio.services.alerts.question().title, u"Delete this saved reference?"_s);
}
