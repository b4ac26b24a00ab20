#include "composer/composer_test.h"
#include "ui/view_test.h"

#include <QSignalSpy>

namespace {

class SavedReferenceViews : public ComposerTest {
protected:
    SavedReferenceViews()
    {
        browser.setColumns(2);
        browser.setListing(true);
    }

    QUuid save(const QString &name, const QList<QUuid> &images, const std::optional<QUuid> &projectID = {},
        const QString &kind = QStringLiteral("Product"))
    {
        references.saveReference({.name = name,
            .kind = kind,
            .projectID = projectID,
            .assetIDs = images,
            .notes = QStringLiteral("Café"),
            .subject = QStringLiteral("a round tin")});
        return store.tables().savedReferences.rows().first()->id;
    }
    const SavedReference *saved(const QUuid &id) const { return store.tables().savedReferences.record(id); }
    void show(WorkspaceMode::Kind mode, const Place &place = Place::inbox)
    {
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
                return browser.lines()->index(row, 0).data(browser.lines()->roleNames().key(role));
            };
            if (const QString heading = value("heading").toString(); !heading.isEmpty())
                texts.append(QStringLiteral("%1 %2:").arg(heading, value("count").toString()));
            else
                texts.append(QStringLiteral("|"));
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
            if (!choice.title.contains(QStringLiteral("Reference")))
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
    const QUuid a = addItem(QStringLiteral("a.png"));
    const QUuid b = addItem(QStringLiteral("b.png"));
    const QUuid c = addItem(QStringLiteral("c.png"));
};

} // namespace

TEST_F(SavedReferenceViews, TheEditorSavesANewOne)
{
    const QUuid project = addProject(QStringLiteral("Rome"));
    show(WorkspaceMode::projectReferences, Place(project));
    browser.add();
    ASSERT_TRUE(editor.isOpen());
    EXPECT_EQ(editor.title(), QStringLiteral("Save Reference"));
    EXPECT_TRUE(editor.hint().startsWith(QStringLiteral("Required. ")));
    EXPECT_EQ(editor.scope(), QStringLiteral("Rome"));

    editor.setName(QStringLiteral("Rose Bottle"));
    EXPECT_EQ(editor.mention(), QStringLiteral("Mention as @RoseBottle"));
    editor.chooser()->tick(b);
    editor.chooser()->tick(a);
    EXPECT_EQ(editor.imageCount(), QStringLiteral("2 reference images"));
    editor.removeImage(b);
    EXPECT_EQ(editor.imageCount(), QStringLiteral("1 reference images"));
    editor.setSubject(QStringLiteral(" \n"));
    EXPECT_FALSE(editor.isComplete());
    editor.setSubject(QString(121, u'x'));
    editor.save();
    EXPECT_EQ(editor.error(), QStringLiteral("Say what it shows in 120 characters or fewer."));
    ASSERT_TRUE(editor.isOpen());

    editor.setSubject(QStringLiteral("a bottle"));
    choose(editor.kinds(), QStringLiteral("Product"));
    editor.save();
    editor.save(); // a double click
    EXPECT_FALSE(editor.isOpen());
    EXPECT_EQ(editor.error(), QString());
    EXPECT_EQ(listed(), "Product 1: Rose Bottle");
    waited(services.undo.applyHistory(false));
    EXPECT_EQ(listed(), "");
}

TEST_F(SavedReferenceViews, AnEditKeepsImagesThatAreInTheTrash)
{
    QList<QUuid> images;
    for (int i = 0; i < 8; ++i)
        images.append(addItem(QStringLiteral("%1.png").arg(i)));
    const QUuid id = save(QStringLiteral("Tin"), images);
    services.curation.trash({images[0], images[3], images[7]});
    browser.edit(id);
    EXPECT_EQ(editor.title(), QStringLiteral("Edit Reference"));
    EXPECT_EQ(editor.imageCount(), QStringLiteral("5 reference images"));
    editor.setName(QStringLiteral("Thin"));
    editor.save();
    EXPECT_EQ(saved(id)->name, QStringLiteral("Thin"));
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
    const QUuid rome = addProject(QStringLiteral("Rome")), other = addProject(QStringLiteral("Other"));
    save(QStringLiteral("Tin 10"), {a});
    save(QStringLiteral("tin 2"), {a});
    save(QStringLiteral("Vase"), {a});
    save(QStringLiteral("Ann"), {a}, {}, QStringLiteral("Generic"));
    save(QStringLiteral("Shoe"), {a, b}, rome);
    save(QStringLiteral("Hidden"), {a}, other);
    show(WorkspaceMode::savedReferences);
    EXPECT_EQ(listed(), "Product 3: tin 2 Tin 10 | Vase Other 1: Ann");
    show(WorkspaceMode::projectReferences, Place(rome));
    EXPECT_EQ(listed(), "Product 1: Shoe");
    services.state.setIncludeGlobalReferences(true);
    EXPECT_EQ(listed(), "Product 4: Shoe tin 2Global | Tin 10Global VaseGlobal Other 1: AnnGlobal");

    for (const auto &[search, found] : std::initializer_list<std::pair<const char *, const char *>>{
             {"TIN ", "Product 2: tin 2Global Tin 10Global"}, {"cafe rome", "Product 1: Shoe"}, {"shoe prod", "Product 1: Shoe"},
             {" ", "Product 4: Shoe tin 2Global | Tin 10Global VaseGlobal Other 1: AnnGlobal"}, {"round tin", ""}}) {
        services.state.setReferenceSearch(QString::fromUtf8(search));
        EXPECT_EQ(listed(), found) << search;
        EXPECT_EQ(browser.property("nothingFound").toBool(), !*found);
    }
}

TEST_F(SavedReferenceViews, OnesAreMovedAndDeletedInStepsOfUndo)
{
    const QUuid rome = addProject(QStringLiteral("Rome")), id = save(QStringLiteral("Tin"), {a});
    show(WorkspaceMode::savedReferences);
    const QList<Choice> places = browser.menu(id)[2].choices;
    EXPECT_FALSE(places.first().enabled) << "it is global";
    choose(places, QStringLiteral("Rome"));
    EXPECT_EQ(saved(id)->projectID, rome);
    EXPECT_EQ(listed(), "");
    waited(services.undo.applyHistory(false));
    EXPECT_EQ(listed(), "Product 1: Tin");

    browser.remove(id);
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
    save(QStringLiteral("d"), {a}, {}, QStringLiteral("Style"));
    show(WorkspaceMode::savedReferences);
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
    EXPECT_EQ(editor.name(), QStringLiteral("d"));
}

TEST_F(SavedReferenceViews, TheComposerOffersThoseOfItsProject)
{
    ReferencesViewModel &view = *composer.references();
    const QUuid rome = addProject(QStringLiteral("Rome"));
    EXPECT_EQ(view.sources().size(), 2);
    state.setProjectID(rome);
    EXPECT_EQ(view.sources().size(), 3);
    save(QStringLiteral("Shoe"), {a}, rome);
    view.setSource(QStringLiteral("project"));
    view.saved()->setListing(true);
    EXPECT_EQ(view.saved()->lines()->rowCount(), 1);
    view.saved()->setSearch(QStringLiteral("bottle"));
    EXPECT_EQ(view.saved()->lines()->rowCount(), 0);
    view.saved()->setListing(false);
    view.saved()->setListing(true);
    EXPECT_EQ(view.saved()->lines()->rowCount(), 1) << "the panel opens without the last search";
    state.setProjectID({});
    EXPECT_EQ(view.source(), QStringLiteral("gallery"));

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
    const QUuid rome = addProject(QStringLiteral("Rome")), tin = save(QStringLiteral("Tin"), {a});
    save(QStringLiteral("Shoe"), {b}, rome);
    EXPECT_EQ(itemMenu(a), "Use as Reference>This Image Only,,Tin · 1 image Edit Reference “Tin”… Save as New Reference…");
    EXPECT_EQ(itemMenu(c), "Use as Reference Save as Reference… Add to Reference>Tin · Global");
    show(WorkspaceMode::gallery, Place(rome));
    EXPECT_EQ(itemMenu(c), "Use as Reference Save as Reference… Add to Reference>Shoe · Rome,Tin · Global");
    const QList<Choice> menu = gallery.grid()->menu(c);
    choose(std::ranges::find(menu, QStringLiteral("Add to Reference"), &Choice::title)->choices, QStringLiteral("Tin · Global"));
    EXPECT_EQ(saved(tin)->assetIDs, (QList{a, c}));
    save(QStringLiteral("Vase"), {c, b}, rome);
    EXPECT_EQ(itemMenu(c),
        "Use as Reference>This Image Only,,Vase · 2 images,Tin · 2 images Edit Reference>Vase · Rome…,Tin · Global… Save as "
        "Reference… Add to Reference>Shoe · Rome");

    services.state.select({a, c}, a);
    EXPECT_EQ(itemMenu(a),
        "Use as Reference>This Image Only,,Tin · 2 images Edit Reference “Tin”… Save as New Reference… Add to Reference>Shoe · "
        "Rome,Vase · Rome");
    choose(gallery.grid()->menu(a), QStringLiteral("Save as New Reference…"));
    EXPECT_EQ(references.draft()->projectID, rome);
    EXPECT_EQ(references.draft()->assetIDs.size(), 2);

    const QUuid clip = addItem(QStringLiteral("clip.mp4"), [](Asset &asset) { asset.mediaType = QStringLiteral("video"); });
    services.state.select({a, clip}, a);
    EXPECT_EQ(itemMenu(a), "Use as Reference>This Image Only,,Tin · 2 images Edit Reference “Tin”… (Save as Reference…)");
    services.curation.trash({c});
    EXPECT_EQ(itemMenu(c), "(Use as Reference) (Save as Reference…)");
}

namespace {

class SavedReferenceCards : public ViewTest {
protected:
    SavedReferenceCards()
        : ViewTest(&composer)
    {
        waited(studio.store.openWorkspace(folder.filePath(QStringLiteral("Pelora"))));
        const QUuid image = studio.store.requireLibrary().edit([&](Edit &edit) {
            return edit.insert(Asset({}, MediaType::image, QStringLiteral("Inbox/a.png"), QStringLiteral("a.png"), {}))->id;
        });
        for (int i = 0; i < 40; ++i)
            studio.services.savedReferences.saveReference(
                {.name = QStringLiteral("Tin %1").arg(i), .assetIDs = {image}, .subject = QStringLiteral("a tin")});
        show("SavedReferenceBrowser { width: 600; height: 400; view: (window.notes as Composer).savedReferences }",
            "import Pelora.References\nimport Pelora.Composer");
    }
    ~SavedReferenceCards() override { window.reset(); }

    const std::optional<SavedReferenceDraft> &draft() const { return studio.services.savedReferences.draft(); }

    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    Composer composer{studio.services.shell, studio.payment, gallery, studio.jobs};
};

} // namespace

TEST_F(SavedReferenceCards, MouseAndKeyboardReachWhatACardCanDo)
{
    QQuickItem &card = hand().item(QStringLiteral("Tin 3"));
    QTest::mouseDClick(window.get(), Qt::LeftButton, {}, card.mapToScene({20, 20}).toPoint());
    ASSERT_TRUE(draft());
    EXPECT_EQ(draft()->name, QStringLiteral("Tin 3"));

    for (int i = 0; i < 20; ++i)
        hand().key(Qt::Key_Down);
    EXPECT_TRUE(hand().shows(QStringLiteral("Tin 39")));
    EXPECT_FALSE(hand().shows(QStringLiteral("Tin 3")));
    hand().key(Qt::Key_Menu);
    hand().click(QStringLiteral("Edit…"));
    EXPECT_EQ(draft()->name, QStringLiteral("Tin 39"));

    composer.savedReferences()->setSearch(QStringLiteral("tin 1"));
    EXPECT_TRUE(hand().shows(QStringLiteral("Tin 1"))) << "a search begins at the top";
    hand().click(QStringLiteral("Delete Tin 1"));
    EXPECT_EQ(studio.services.alerts.question().title, QStringLiteral("Delete this saved reference?"));
}
