/*
 * Checks how saved references, named sets of pictures, reach the composer's panel and the menus of
 * gallery items. The fixture stores them through the service and turns a menu into one line of
 * text, so that a whole menu is compared at once. The first test narrows the panel by project and
 * search and then hands attached pictures over as a draft. The second builds on its own steps:
 * each reference saved, place shown or selection made alters what the next menu offers, so its
 * lines can't be reordered.
 */
#include "composer/composer_test.h"

#include <QSignalSpy>

namespace {

class SavedReferencesInTheComposer : public ComposerTest {
protected:
    QUuid save(const QString &name, const QList<QUuid> &images, const std::optional<QUuid> &projectID = {},
        const QString &kind = u"Product"_s)
    {
        references.saveReference({.name = name,
            .kind = kind,
            .projectID = projectID,
            .assetIDs = images,
            .notes = u"Café"_s,
            .subject = u"a round tin"_s});
        // The ID is taken from the first row, which holds only while the table puts the reference
        // just saved first.
        return store.tables().savedReferences.rows().first()->id;
    }
    const SavedReference *saved(const QUuid &id) const { return store.tables().savedReferences.record(id); }
    static void choose(const QList<Choice> &choices, const QString &title)
    {
        const auto found = std::ranges::find(choices, title, &Choice::title);
        // ASSERT_ macros need a function that returns void, and on failure they leave this helper
        // only: the test that called it goes on.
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
            // An entry with an empty title leaves nothing between two commas, which gives the
            // double comma in the expected menus.
            for (const Choice &each : choice.choices)
                below.append(each.title);
            const QString title = below.isEmpty() ? choice.title : choice.title + u'>' + below.join(u',');
            titles.append(choice.enabled ? title : u'(' + title + u')');
        }
        return titles.join(u' ').toStdString();
    }

    SavedReferences &references = services.savedReferences;
    const QUuid a = addItem(u"a.png"_s);
    const QUuid b = addItem(u"b.png"_s);
    const QUuid c = addItem(u"c.png"_s);
};

} // namespace

TEST_F(SavedReferencesInTheComposer, TheComposerOffersThoseOfItsProject)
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
    // The source is still the project's here. Without a project it can't stay, so it must fall
    // back to the gallery.
    state.setProjectID({});
    EXPECT_EQ(view.source(), u"gallery"_s);

    const QSignalSpy left(&view, &ReferencesViewModel::left);
    EXPECT_FALSE(view.isAnyAttached());
    attach({b, a});
    view.saveAttached();
    EXPECT_EQ(left.count(), 1);
    EXPECT_EQ(references.draft(), (SavedReferenceDraft{.assetIDs = {b, a}}));
}

TEST_F(SavedReferencesInTheComposer, ItemsOfTheGalleryJoinReferences)
{
    EXPECT_EQ(itemMenu(a), "Use as Reference Save as Reference…");
    const QUuid rome = addProject(u"Rome"_s), tin = save(u"Tin"_s, {a});
    save(u"Shoe"_s, {b}, rome);
    EXPECT_EQ(itemMenu(a), "Use as Reference>This Image Only,,Tin · 1 image Edit Reference “Tin”… Save as New Reference…");
    EXPECT_EQ(itemMenu(c), "Use as Reference Save as Reference… Add to Reference>Tin · Global");
    services.state.setFilter({.location = Place(rome)});
    EXPECT_EQ(itemMenu(c), "Use as Reference Save as Reference… Add to Reference>Shoe · Rome,Tin · Global");
    // The list needs a name: the iterator that find returns points into it, and for a temporary
    // list std::ranges::find returns no usable iterator.
    const QList<Choice> menu = gallery.grid()->menu(c);
    choose(std::ranges::find(menu, u"Add to Reference"_s, &Choice::title)->choices, u"Tin · Global"_s);
    EXPECT_EQ(saved(tin)->assetIDs, (QList{a, c}));
    save(u"Vase"_s, {c, b}, rome);
    // c is now in Tin and Vase, so editing needs a submenu of two, and only Shoe, which lacks it,
    // is left to add to.
    EXPECT_EQ(itemMenu(c),
        "Use as Reference>This Image Only,,Vase · 2 images,Tin · 2 images Edit Reference>Vase · Rome…,Tin · Global… Save as "
        "Reference… Add to Reference>Shoe · Rome");

    services.state.select({a, c}, a);
    EXPECT_EQ(itemMenu(a),
        "Use as Reference>This Image Only,,Tin · 2 images Edit Reference “Tin”… Save as New Reference… Add to Reference>Shoe · "
        "Rome,Vase · Rome");
    choose(gallery.grid()->menu(a), u"Save as New Reference…"_s);
    EXPECT_EQ(references.draft()->projectID, rome);
    EXPECT_EQ(references.draft()->assetIDs.size(), 2);

    const QUuid clip = addItem(u"clip.mp4"_s, [](Asset &asset) { asset.mediaType = u"video"_s; });
    // One video in the selection disables saving and takes away adding, while using and editing
    // still go by the clicked picture.
    services.state.select({a, clip}, a);
    EXPECT_EQ(itemMenu(a), "Use as Reference>This Image Only,,Tin · 2 images Edit Reference “Tin”… (Save as Reference…)");
    services.curation.trash({c});
    EXPECT_EQ(itemMenu(c), "(Use as Reference) (Save as Reference…)");
}
