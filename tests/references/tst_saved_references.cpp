#include "references/references.h"
#include "shell/services.h"
#include "store/store_test.h"
#include "ui/view_test.h"

namespace {

class SavedReferenceViews : public testing::Test {
protected:
    SavedReferenceViews()
    {
        browser.setColumns(2);
        browser.setListing(true);
    }

    QUuid addItem(const QString &name)
    {
        const Asset asset(std::nullopt, MediaType::image, u"Inbox/imported/"_s + name, name, {});
        return store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    QUuid addProject(const QString &name) { return services.projects.createProject(name); }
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
        services.state.setFilter({.location = place});
        services.state.setMode({mode});
    }
    // What the browser lists: "Brand 3: Ann Ben | Cleo".
    std::string listed()
    {
        QStringList texts;
        for (int row = 0; row < browser.lines()->rowCount(); ++row) {
            const auto value = [&](const char *role) {
                return browser.lines()->index(row, 0).data(browser.lines()->roleNames().key(role));
            };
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
    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    LibraryStore &store = services.store;
    GalleryModel items{store, services.state, services.catalog};
    SavedReferences &references = services.savedReferences;
    References feature{services.shell, items};
    SavedReferenceBrowserViewModel &browser = *feature.browser();
    SavedReferenceEditorViewModel &editor = *feature.editor();
    const bool opened = (waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s))), true);
    const QUuid a = addItem(u"a.png"_s);
    const QUuid b = addItem(u"b.png"_s);
    const QUuid c = addItem(u"c.png"_s);
};

} // namespace

TEST_F(SavedReferenceViews, AreListedRightAfterAStart)
{
    save(u"Rose Bottle"_s, {a});
    Services later(folder.filePath(u"later"_s));
    const GalleryModel laterItems{later.store, later.state, later.catalog};
    References laterFeature{later.shell, laterItems};
    waited(later.workspaces.openWorkspace(store.workspacePath()));
    laterFeature.browser()->setListing(true);
    EXPECT_EQ(laterFeature.browser()->lines()->rowCount(), 1);
}

TEST_F(SavedReferenceViews, TheEditorSavesANewOne)
{
    const QUuid project = addProject(u"Rome"_s);
    show(WorkspaceMode::projectReferences, project);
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
    waited(services.undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(listed(), "");
}

TEST_F(SavedReferenceViews, AnEditKeepsImagesThatAreInTheTrash)
{
    QList<QUuid> images;
    for (int i = 0; i < 8; ++i)
        images.append(addItem(u"%1.png"_s.arg(i)));
    const QUuid id = save(u"Tin"_s, images);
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
    editor.removeImage(images[1]);
    for (const QUuid &more : {a, b, c})
        editor.chooser()->tick(more);
    editor.save();
    EXPECT_EQ(saved(id)->assetIDs, (QList{images[0], images[2], images[4], images[5], images[6], a, b, c}));
}

TEST_F(SavedReferenceViews, TheBrowserListsWhatItsPlaceHasByKind)
{
    const QUuid rome = addProject(u"Rome"_s), other = addProject(u"Other"_s);
    save(u"Tin 10"_s, {a});
    save(u"tin 2"_s, {a});
    save(u"Vase"_s, {a});
    save(u"Ann"_s, {a}, {}, u"Generic"_s);
    save(u"Shoe"_s, {a, b}, rome);
    save(u"Hidden"_s, {a}, other);
    show(WorkspaceMode::savedReferences);
    EXPECT_EQ(listed(), "Product 3: tin 2 Tin 10 | Vase Other 1: Ann");
    show(WorkspaceMode::projectReferences, rome);
    EXPECT_EQ(listed(), "Product 1: Shoe");
    feature.setIncludeGlobal(true);
    EXPECT_EQ(listed(), "Product 4: Shoe tin 2Global | Tin 10Global VaseGlobal Other 1: AnnGlobal");

    for (const auto &[search, found] : std::initializer_list<std::pair<const char *, const char *>>{
             {"TIN ", "Product 2: tin 2Global Tin 10Global"}, {"cafe rome", "Product 1: Shoe"}, {"shoe prod", "Product 1: Shoe"},
             {" ", "Product 4: Shoe tin 2Global | Tin 10Global VaseGlobal Other 1: AnnGlobal"}, {"round tin", ""}}) {
        feature.search().setText(QString::fromUtf8(search));
        EXPECT_EQ(listed(), found) << search;
        EXPECT_EQ(browser.property("nothingFound").toBool(), !*found);
    }
}

TEST_F(SavedReferenceViews, OnesAreMovedAndDeletedInStepsOfUndo)
{
    const QUuid rome = addProject(u"Rome"_s), id = save(u"Tin"_s, {a});
    const QList<Choice> places = browser.menu(id)[2].choices;
    EXPECT_FALSE(places.first().enabled) << "it is global";
    choose(places, u"Rome"_s);
    EXPECT_EQ(saved(id)->projectID, rome);
    EXPECT_EQ(listed(), "");
    waited(services.undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(listed(), "Product 1: Tin");

    browser.remove(id);
    services.alerts.answer();
    EXPECT_TRUE(saved(id));
    browser.remove(id);
    services.alerts.answer(1);
    EXPECT_FALSE(saved(id));
    waited(services.undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(listed(), "Product 1: Tin");
}

TEST_F(SavedReferenceViews, ArrowsLeadThroughTheCards)
{
    for (const char *name : {"a", "b", "c"})
        save(QString::fromLatin1(name), {a});
    save(u"d"_s, {a}, {}, u"Style"_s);
    const auto reach = [this](const QList<Qt::Key> &keys) {
        for (const Qt::Key key : keys)
            browser.press(key);
        return saved(browser.focused().toUuid())->name.toStdString();
    };
    EXPECT_EQ(reach({}), "a");
    EXPECT_EQ(reach({Qt::Key_Up, Qt::Key_Left, Qt::Key_Right, Qt::Key_Down}), "c");
    EXPECT_EQ(reach({Qt::Key_Left}), "b");
    EXPECT_EQ(reach({Qt::Key_Right, Qt::Key_Down, Qt::Key_Down, Qt::Key_Right}), "d");
    browser.press(Qt::Key_Return);
    EXPECT_EQ(editor.name(), u"d"_s);
}

namespace {

class SavedReferenceCards : public ViewTest {
protected:
    SavedReferenceCards()
        : ViewTest(&browser)
    {
        waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
        const QUuid image = services.store.requireLibrary().edit(
            [&](Edit &edit) { return edit.insert(Asset({}, MediaType::image, u"Inbox/a.png"_s, u"a.png"_s, {}))->id; });
        for (int i = 0; i < 40; ++i)
            services.savedReferences.saveReference({.name = u"Tin %1"_s.arg(i), .assetIDs = {image}, .subject = u"a tin"_s});
        show("SavedReferenceBrowser { width: 600; height: 400; view: window.notes as SavedReferenceBrowserViewModel }",
            "import Pelora.References");
    }
    ~SavedReferenceCards() override { window.reset(); }

    const std::optional<SavedReferenceDraft> &draft() const { return services.savedReferences.draft(); }

    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    SavedReferenceBrowserViewModel browser{services.shell, [](const QUuid &) {}};
};

} // namespace

TEST_F(SavedReferenceCards, MouseAndKeyboardReachWhatACardCanDo)
{
    QQuickItem &card = hand().item(u"Tin 3"_s);
    QTest::mouseDClick(window.get(), Qt::LeftButton, {}, card.mapToScene({20, 20}).toPoint());
    ASSERT_TRUE(draft());
    EXPECT_EQ(draft()->name, u"Tin 3"_s);

    for (int i = 0; i < 20; ++i)
        hand().key(Qt::Key_Down);
    EXPECT_TRUE(hand().shows(u"Tin 39"_s));
    EXPECT_FALSE(hand().shows(u"Tin 3"_s));
    hand().key(Qt::Key_Menu);
    hand().click(u"Edit…"_s);
    EXPECT_EQ(draft()->name, u"Tin 39"_s);

    browser.setSearch(u"tin 1"_s);
    EXPECT_TRUE(hand().shows(u"Tin 1"_s)) << "a search begins at the top";
    hand().click(u"Delete Tin 1"_s);
    EXPECT_EQ(services.alerts.question().title, u"Delete this saved reference?"_s);
}
