/*
 * Checks how pictures get into the prompt as references, how they are named, ordered, marked up
 * and taken out again, and what the provider receives in the end. The tests drive the view model,
 * the chips' menus and the saved references, then compare the composer's shared state, the chips
 * and the message word for word. Imports need the event loop, so results are read once a drop has
 * run to its end; tests that need an import still underway call the view directly instead of the
 * fixture's helper.
 */
#include "base/text.h"
#include "composer/composer_test.h"
#include "model/built_in_models.h"
#include "store/curation.h"
#include "store/saved_references.h"
#include "store/trash.h"
#include "support/media_files.h"

namespace {

class References : public ComposerTest {
protected:
    References() { state.noteTime = std::chrono::hours(1); }

    // A picture like no other, outside of the workspace.
    QString picture(const QString &name) { return makePicture(folder.filePath(name), {.size = {++m_width, 10}}); }
    // Writes the same four letters whatever the name, so cut.png gets the ending of a picture but
    // can't be decoded as one.
    QString text(const QString &name)
    {
        Folder(folder.path()).write(name, "text");
        return folder.filePath(name);
    }
    bool drop(const QStringList &paths)
    {
        QList<QUrl> files;
        for (const QString &path : paths)
            files.append(QUrl::fromLocalFile(path));
        // Tells whether the view took the files, not whether they came in: a drop with a bad file
        // among them still gives true.
        const bool taken = view.drop(files);
        Studio::runUntil([this] { return !view.isImporting(); });
        return taken;
    }
    // The names of the attached files, in order.
    std::string attached() const
    {
        // A name is cut at its first dot, so sea.png gives sea. The attached IDs need records
        // here; with an unknown one attached, use chips() instead.
        QStringList names;
        for (const QUuid &id : state.request().referenceIDs)
            names.append(store.tables().assets.record(id)->originalFilename.section(u'.', 0, 0));
        return names.join(u' ').toStdString();
    }
    std::string message() const { return state.message().value_or(QString()).toStdString(); }
    std::string chips() const
    {
        QStringList texts;
        for (int row = 0; row < view.chips()->rowCount(); ++row)
            texts.append(view.chips()->index(row).data(ReferenceChips::Title).toString() + u' '
                + view.chips()->index(row).data(ReferenceChips::Detail).toString());
        return texts.join(u", "_s).toStdString();
    }
    void choose(const QUuid &id, const QString &title)
    {
        // An entry that is missing or disabled is passed over without a failure, so the caller has
        // to check the effect.
        for (const Choice &choice : view.chips()->menu(id)) {
            if (choice.title == title && choice.enabled)
                choice.choose();
        }
    }
    const SavedReference &save(const QString &name, const QList<QUuid> &ids, const QString &kind = u"Generic"_s)
    {
        services.savedReferences.saveReference({.name = name, .kind = kind, .assetIDs = ids, .subject = u"a green coat"_s});
        // Relies on the table listing the newest row first. The result refers to the table's own
        // row, and tests go on using it after later saves.
        return *store.tables().savedReferences.rows().first();
    }
    // Items with files.
    QList<QUuid> addPictures(int count)
    {
        QList<QUuid> ids;
        // The name takes the width before picture() raises it, so a fresh fixture starts with
        // 10.png, 11 pixels wide. Waiting for one import before the next keeps the IDs in order.
        for (int i = 0; i < count; ++i)
            ids.append(waited(services.import.importOne(picture(u"%1.png"_s.arg(m_width)), {})));
        return ids;
    }

    ReferencesViewModel &view = *composer.references();

private:
    // Raised before use, so the first picture of a test is 11 wide and the second 12.
    // TheModelGetsThemInOrder recognises its uploads by these numbers.
    int m_width = 10;
};

} // namespace

TEST_F(References, FilesComeInOnceAndInOrder)
{
    const QUuid project = addProject(u"Rome"_s);
    state.setProjectID(project);
    EXPECT_TRUE(view.importTip().endsWith(u"saved in Rome."_s));
    const QString sea = picture(u"sea.png"_s);
    // Three paths but two files: the last is sea.png again, written another way. It must neither
    // come in twice nor lose its first place.
    EXPECT_TRUE(drop({sea, picture(u"fox.png"_s), folder.filePath(u"./sea.png"_s)}));
    EXPECT_EQ(attached(), "sea fox");
    EXPECT_EQ(message(), "References attached · Files saved in Rome. Type @ to use them in your prompt.");
    EXPECT_EQ(view.attachedCount(), u"2 of 8 attached"_s);
    EXPECT_EQ(chips(), "1 · @Reference1 Name / role…, 2 · @Reference2 Name / role…");

    // What the gallery drags is here already.
    const Asset *own = store.tables().assets.record(state.request().referenceIDs.first());
    EXPECT_EQ(own->projectID, project);
    // A file from the workspace stands for the item it belongs to, so there is no second
    // attachment and no third row.
    EXPECT_TRUE(drop({store.library()->workspace().absolute(own->localFilePath)}));
    EXPECT_EQ(attached(), "sea fox");
    EXPECT_EQ(store.tables().assets.rows().size(), 2);
}

TEST_F(References, AFileThatFailsIsNamedAndEndsTheImport)
{
    // The files go in one after another: a.png is attached and stays, b.pdf stops the import, and
    // c.png is left out.
    EXPECT_TRUE(drop({picture(u"a.png"_s), text(u"b.pdf"_s), picture(u"c.png"_s)}));
    EXPECT_EQ(attached(), "a");
    EXPECT_EQ(message(), "References must be images: b.pdf");
    EXPECT_TRUE(state.isError() && !store.importing());
    drop({text(u"cut.png"_s)});
    EXPECT_EQ(message(), "Unsupported media: cut.png");
}

TEST_F(References, ClearEndsTheImport)
{
    // Calls the view itself, since the helper would wait and leave nothing to interrupt.
    EXPECT_TRUE(view.drop({QUrl::fromLocalFile(picture(u"a.png"_s)), QUrl::fromLocalFile(picture(u"b.png"_s))}));
    ASSERT_TRUE(composer.settings()->isClearable());
    composer.settings()->clear();
    EXPECT_FALSE(view.isImporting() || store.importing());
    EXPECT_TRUE(drop({picture(u"c.png"_s)}));
    // The store can still be busy when the view's import has ended. Without this wait the rows
    // might be counted too early.
    Studio::runUntil([this] { return !store.isBusy(); });
    EXPECT_EQ(attached(), "c");
    EXPECT_EQ(store.tables().assets.rows().size(), 1) << "the first was on its way already, but is no longer wanted";
}

TEST_F(References, NeverMoreThanEight)
{
    const QList<QUuid> items = addPictures(8);
    attach(items.first(6));
    // Six attached and three dropped would make nine, so the whole drop is turned away: the table
    // stays at the eight items made above.
    drop({picture(u"a.png"_s), picture(u"b.png"_s), picture(u"c.png"_s)});
    const std::string full = "Use up to 8 reference images. Remove an attachment before adding more.";
    EXPECT_EQ(message(), full);
    EXPECT_EQ(store.tables().assets.rows().size(), 8);

    // Others are attached while the files come in.
    EXPECT_TRUE(view.drop({QUrl::fromLocalFile(folder.filePath(u"a.png"_s)), QUrl::fromLocalFile(folder.filePath(u"b.png"_s))}));
    // Six and two made eight when the drop was taken. The seventh attached meanwhile leaves one
    // place, which goes to a.png; b.png finds the list full and is named in the message.
    attach(items.first(7));
    Studio::runUntil([this] { return !view.isImporting(); });
    EXPECT_EQ(state.request().referenceIDs.size(), 8);
    EXPECT_EQ(message(), "b.png: " + full);

    view.gallery()->tick(items.last());
    EXPECT_EQ(state.request().referenceIDs.size(), 8);
    view.gallery()->tick(items.first());
    view.gallery()->tick(items.last());
    EXPECT_EQ(state.request().referenceIDs.last(), items.last());
    // The first item was just unticked, so it is the full list and not a duplicate that makes this
    // throw.
    EXPECT_THROW(composer.attachments().attachReference(save(u"Anna"_s, {items.first()})), PeloraError);
}

TEST_F(References, DropsAreRefusedWhenTheyHaveNoUse)
{
    const QString file = picture(u"a.png"_s);
    EXPECT_FALSE(drop({}));
    EXPECT_FALSE(view.drop({QUrl(u"https://example.com/a.png"_s)}));
    state.setMode(ComposerMode::command);
    EXPECT_FALSE(drop({file}));
    state.setMode(ComposerMode::generation);
    EXPECT_TRUE(view.drop({QUrl::fromLocalFile(file)}));
    EXPECT_FALSE(view.drop({QUrl::fromLocalFile(file)}));
    state.setText(u"a fox"_s);
    composer.submit()->run(); // the prompt waits for its images
    EXPECT_EQ(state.text(), u"a fox"_s);
    Studio::runUntil([this] { return !view.isImporting(); });

    // Held to the end of the test, so the store counts as importing. The view still takes the drop
    // and returns true, but answers with a message instead of attaching a second image.
    const auto other = store.begin(LibraryStore::Work::Import);
    EXPECT_TRUE(drop({file}));
    EXPECT_EQ(message(), "Wait for the current import to finish.");
    EXPECT_EQ(attached(), "a");
}

TEST_F(References, ChipsNameMoveAndRemoveThem)
{
    const QUuid a = addItem(u"a.png"_s), b = addItem(u"b.png"_s), c = addItem(u"c.png"_s);
    // The ID without a record gets no chip but keeps its place, so the numbers go 1, 3, 4 and the
    // default labels follow them.
    attach({a, QUuid::createUuid(), b, c});
    EXPECT_EQ(chips(), "1 · @Reference1 Name / role…, 3 · @Reference3 Name / role…, 4 · @Reference4 Name / role…");
    // Labels stay with their images: b is still Reference3 and c still Reference4, though they now
    // stand second and third.
    attach({a, b, c});
    state.setText(u"@reference1 in the snow"_s);

    ReferenceNameViewModel &naming = *view.naming();
    naming.begin(a);
    EXPECT_EQ(naming.title(), u"Reference 1"_s);
    EXPECT_EQ(naming.file(), u"a.png"_s);
    // Without regard to spaces and case, this is the label that b still has.
    naming.setLabel(u"reference 3"_s);
    EXPECT_FALSE(naming.save());
    EXPECT_EQ(naming.error(), u"Give each reference a unique name starting with a letter (up to 48 letters or numbers)."_s);
    naming.setLabel(u" Food Photo "_s);
    EXPECT_EQ(naming.mention(), u"Mention as @FoodPhoto"_s);
    naming.roles()[4].choose();
    EXPECT_TRUE(naming.save());
    EXPECT_EQ(state.text(), u"@FoodPhoto in the snow"_s);

    choose(a, u"Move Later"_s);
    choose(b, u"Move Earlier"_s); // it is the first already
    choose(c, u"Move Later"_s);   // and that the last
    EXPECT_EQ(attached(), "b a c");
    choose(c, u"Remove Reference"_s);
    EXPECT_EQ(chips(), "1 · @Reference3 Name / role…, 2 · @FoodPhoto Product");
    naming.begin(a);
    // The first role in the list stands for none, so choosing it takes Product away and leaves the
    // label.
    naming.roles().first().choose();
    EXPECT_TRUE(naming.save());
    EXPECT_EQ(chips(), "1 · @Reference3 Name / role…, 2 · @FoodPhoto Name / role…");
}

TEST_F(References, LeaveThePromptWhenTheyAreDeleted)
{
    const QUuid a = addItem(u"a.png"_s), b = addItem(u"b.png"_s);
    attach({a, b});
    state.setMarkup({{.x = 0.1}}, a);
    state.setText(u"A fox"_s);
    waited(services.curation.trash({a}));
    // An image in the Trash stays attached, as it can still come back; the chip says where it is,
    // and submitting is refused.
    EXPECT_EQ(chips(), "1 · @Reference1 In the Trash, 2 · @Reference2 Name / role…");
    composer.submit()->run();
    const QString name = store.tables().assets.record(a)->filename();
    EXPECT_EQ(state.message(), u"“%1” is in the Trash. Restore it there, or remove it from the prompt."_s.arg(name));
    waited(services.curation.restore({a}, Curation::RestoreTo::everywhere));
    EXPECT_EQ(state.message(), std::nullopt);

    waited(services.curation.trash({a}));
    waited(Trash(store).emptyTrash());
    // Once the Trash is emptied, the image's chip and marks go. The other one moves up to place 1
    // and keeps the label Reference2.
    EXPECT_EQ(chips(), "1 · @Reference2 Name / role…");
    EXPECT_FALSE(state.request().markup || state.markupAssetID());
    EXPECT_EQ(message(), "1 reference is no longer available and was left out.");
    EXPECT_TRUE(state.isError()) << "it stays until the user is back at the prompt";
    EXPECT_EQ(state.text(), u"A fox"_s);
}

TEST_F(References, SavedOnesComeWithNamesOfTheirOwn)
{
    ReferenceAttachments &attachments = composer.attachments();
    const QList<QUuid> items = addPictures(5);
    const SavedReference &anna = save(u"Anna Lee"_s, {items[0]}, u"Character"_s);
    EXPECT_EQ(attachments.attachReference(anna), u"AnnaLee"_s);
    EXPECT_EQ(message(), "Attached @AnnaLee · 1 image(s).");
    EXPECT_EQ(state.request().referenceBindings->first(),
        (ReferenceBinding{items[0], u"AnnaLee"_s, u"Character"_s, {}, u"a green coat"_s}));
    EXPECT_EQ(failureOf([&] { attachments.attachReference(anna); }),
        u"An image from this group is already attached. Remove it before attaching the saved group."_s);

    // Its name is free again, though the text still mentions the image that has left.
    state.setText(u"@AnnaLee in the snow"_s);
    attach({});
    EXPECT_EQ(attachments.attachReference(anna), u"AnnaLee"_s);

    attach({items[0], items[1]});
    // Three images would be labelled Shoes1 to Shoes3. The first of these clashes with shoes1, as
    // case doesn't count, so the whole group moves on to Shoes_2 and its images become Shoes_21 to
    // Shoes_23.
    state.renameReference(items[1], u"shoes1"_s, {});
    const SavedReference &shoes = save(u"Shoes"_s, {items[2], items[3], items[4]});
    EXPECT_EQ(attachments.attachReference(shoes), u"Shoes_2"_s);
    EXPECT_EQ(chips(),
        "1 · @AnnaLee Character, 2 · @shoes1 Name / role…, 3 · @Shoes_21 Name / role…, 4 · @Shoes_22 Name / role…, "
        "5 · @Shoes_23 Name / role…");

    attach({});
    EXPECT_EQ(failureOf([&] { attachments.attachReference(save(QString(48, u'a'), {items[0]})); }),
        u"Shorten the saved reference name before attaching it."_s);
    const Asset &first = *store.tables().assets.record(items[0]);
    // The file goes but the record stays, so the loss has to be noticed from the disk. Anna Lee
    // has no other image to fall back on.
    store.library()->workspace().remove(first.localFilePath);
    EXPECT_EQ(failureOf([&] { attachments.attachReference(anna); }),
        u"This reference's images are missing or in Trash. Restore one, or edit the reference and choose others."_s);
}

TEST_F(References, TheMenuOffersSavedOnesThatCanStillBeAttached)
{
    ReferenceAttachments &attachments = composer.attachments();
    const QList<QUuid> items = addPictures(3);
    const QUuid project = addProject(u"Rome"_s);
    services.savedReferences.moveReference(save(u"zebra"_s, {items[0]}).id, project);
    services.savedReferences.moveReference(save(u"hidden"_s, {items[0]}).id, addProject(u"Other"_s));
    const QUuid both = save(u"Anna Lee"_s, {items[1], items[2]}, u"Character"_s).id;
    save(u"trashed"_s, {items[2]});
    // Not waited for: the check below expects the suggestions to leave this item out straight
    // away.
    services.curation.trash({items[2]});
    const auto titles = [&] {
        QStringList titles;
        for (const SavedReferenceSuggestion &suggestion : attachments.referenceSuggestions())
            titles.append(suggestion.title() + u' ' + suggestion.project.value_or(u"Global"_s));
        return titles.join(u", "_s).toStdString();
    };
    // Without a project, those that belong to Rome and Other are left out. Anna Lee counts one
    // image because the second is in the Trash, and "trashed" has none left.
    EXPECT_EQ(titles(), "@AnnaLee — Character · 1 image Global");
    state.setProjectID(project);
    EXPECT_EQ(titles(), "@zebra — 1 image Rome, @AnnaLee — Character · 1 image Global");
    EXPECT_TRUE(attachments.referenceSuggestions().first().thumbnail);

    EXPECT_EQ(attachments.attachMentioned(both), u"AnnaLee"_s);
    EXPECT_EQ(titles(), "@zebra — 1 image Rome");
    // It is attached already. Where attachReference() throws, this sets an error message and
    // returns nothing.
    EXPECT_EQ(attachments.attachMentioned(both), std::nullopt);
    EXPECT_TRUE(state.isError());
    EXPECT_EQ(attachments.attachMentioned(QUuid::createUuid()), std::nullopt);
}

TEST_F(References, TheModelGetsThemInOrder)
{
    waited(studio.payment.account().refresh());
    studio.payment.billing().setPicked(Billing::ownKey);
    FalModel editor = builtIn().fluxSchnell;
    editor.id = u"somebody/edit"_s;
    editor.imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, true};
    addModel(editor);
    state.models().chooseOnly(model(builtIn().fluxSchnell.id));
    EXPECT_EQ(view.warning(), u"The chosen model takes text only."_s);
    state.models().selectModel(model(editor.id), true);
    EXPECT_EQ(view.warning(), u"One or more of the chosen models take text only."_s);
    state.models().chooseOnly(model(editor.id));
    EXPECT_EQ(view.warning(), QString());

    drop({picture(u"sea.png"_s), picture(u"fox.png"_s)});
    const QList<QUuid> ids = state.request().referenceIDs;
    // The list of IDs is a copy from before the move, so ids[1] is still the fox afterwards.
    choose(ids[1], u"Move Earlier"_s);
    state.renameReference(ids[1], u"Fox"_s, u"Character"_s);
    state.setText(u"@fox by @Reference1"_s);
    GenerationRequest request = state.request();
    request.prompt = state.text();
    studio.jobs.orders().enqueueRequests({request}, {});
    studio.runUntilIdle();

    ASSERT_EQ(provider.jobs().size(), 1);
    const QJsonObject input = provider.jobs().first().input;
    // Mentions become image numbers by the position after the move: the fox is 1, and the sea is 2
    // although its label is still Reference1. An image without a role is listed with just its
    // label.
    EXPECT_EQ(input[u"prompt"].toString(),
        u"reference image 1 (Fox) by reference image 2 (Reference1)\n\nAttached reference images, in upload order:\n"
        "Image 1: Fox; intended use: Character (the same person: keep the face, build and identity)\n"
        "Image 2: Reference1"_s);
    QList<int> widths;
    for (const QJsonValue &address : input[u"image_urls"].toArray())
        widths.append(QImage::fromData(provider.uploaded(address.toString())).width());
    // The sea was made first, 11 wide, and the fox second, 12 wide, so the uploads follow the new
    // order too.
    EXPECT_EQ(widths, (QList{12, 11}));
}

TEST_F(References, TheFirstCanHaveMarks)
{
    const QUuid first = addItem(u"a.png"_s), second = addItem(u"b.png"_s);
    attach({first, second});
    const auto entries = [&](const QUuid &id) {
        QStringList titles;
        // Disabled entries are listed as well. An entry without a title leaves two commas in a row
        // in the expected text.
        for (const Choice &choice : view.chips()->menu(id))
            titles.append(choice.title + (choice.selected ? u" ✓"_s : QString()));
        return titles.join(u", "_s).toStdString();
    };
    const std::string others = "Move Earlier, Move Later, Remove Reference";
    EXPECT_EQ(entries(first), "Mark Up Changes…, , " + others);
    EXPECT_EQ(entries(second), others);

    state.setMarkup(QList<MarkupBox>(2), first);
    EXPECT_EQ(chips(), "1 · @Reference1 2 marks, 2 · @Reference2 Name / role…");
    state.renameReference(first, u"Sea"_s, u"Edit source"_s);
    EXPECT_EQ(chips(), "1 · @Sea 2 marks · Edit source, 2 · @Reference2 Name / role…");
    // Ticked although nothing here has turned it on: with marks, this is the default.
    EXPECT_EQ(entries(first), "Edit Marks…, Remove Marks, Change Only the Marked Areas ✓, , " + others);
    choose(first, u"Change Only the Marked Areas"_s);
    EXPECT_EQ(state.request().confineToMarks, false);
    EXPECT_EQ(entries(first), "Edit Marks…, Remove Marks, Change Only the Marked Areas, , " + others);

    // It goes with them, and holds for others only when it is chosen anew.
    choose(first, u"Remove Marks"_s);
    EXPECT_FALSE(state.request().markup || state.request().confineToMarks);
    EXPECT_EQ(chips(), "1 · @Sea Edit source, 2 · @Reference2 Name / role…");
}
