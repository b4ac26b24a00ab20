/*
 * Checks the walk over a family of items and the view model that shows such a family. The first
 * two tests call lineage() on the tables; one of them writes the places as text, so that a single
 * string shows order, depth and deleted members. The last test runs a set of services, opens the
 * lineage of one item and reads the rows of the view. It then trashes and removes items without
 * opening the lineage again, so the view has to follow the library.
 */
#include "inspector/lineage_view_model.h"
#include "model/generation_details.h"
#include "shell/services.h"
#include "store/lineage_test.h"

namespace {

class Lineage : public LineageTest {
protected:
    // The family of an item, each with as many dots before it as it stands deep.
    std::string family(const Asset *asset)
    {
        QString all;
        for (const LineagePlace &place : lineage(tables(), asset->id)) {
            // A removed item has no record any more, though its place is still listed. It is
            // written as "-".
            const Asset *member = tables().assets.record(place.id);
            all += QString(place.depth, u'.') + (member ? member->filename() : u"-"_s);
        }
        return all.toStdString();
    }
    void link(const Asset *from, const Asset *to) { LineageTest::link(from, to, RelationshipType::editedFrom); }
};

} // namespace

TEST_F(Lineage, ListsEachMemberOfAFamilyOnce)
{
    const Asset *a = add("a"), *b = add("b"), *c = add("c"), *d = add("d"), *e = add("e"), *alone = add("x");
    // The links form a diamond, as d comes from both b and c. It is listed under b, which comes
    // first, so c follows at depth 1 with nothing below it. Asking for a, c or e gives the same
    // text, because the walk first climbs to a.
    link(a, b);
    link(a, c);
    link(b, d);
    link(c, d);
    link(d, e);
    for (const Asset *member : {a, c, e})
        EXPECT_EQ(family(member), "a.b..d...e.c");
    EXPECT_EQ(family(alone), "x");

    store.library()->edit([&](Edit &edit) { edit.remove(b); });
    EXPECT_EQ(family(e), "a.-..d...e.c");
    // With this link nobody in the family is without a parent. From c the walk goes to d, e, a and
    // the deleted b, and stops there because d has been listed.
    link(e, a);
    EXPECT_EQ(family(c), "c.d..e...a....-") << "a loop begins at the item that was asked for";
}

TEST_F(Lineage, SurvivesAVeryLongOne)
{
    QList<const Asset *> chain;
    store.library()->edit([&](Edit &edit) {
        for (int i = 0; i < 20'000; ++i) {
            chain.append(edit.insert(Asset(std::nullopt, MediaType::image, u"a"_s, {}, {})));
            if (i > 0)
                edit.insert(AssetRelationship(chain[i - 1]->id, chain[i]->id, RelationshipType::editedFrom));
        }
    });
    // Starting in the middle makes the walk climb 10,000 generations before it goes down 20,000. A
    // function that called itself for each generation could run out of stack here.
    const QList<LineagePlace> places = lineage(tables(), chain[10'000]->id);
    ASSERT_EQ(places.size(), 20'000);
    EXPECT_EQ(places.last().id, chain.last()->id);
}

TEST(LineageView, TellsHowEachWasMadeAndLeadsThere)
{
    const WorkspaceFolder folder;
    Services services(folder.filePath(u"settings"_s));
    waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
    LineageViewModel view(services.shell);
    const auto rows = [&] {
        QStringList texts;
        for (int row = 0; row < view.items()->rowCount(); ++row) {
            const auto item = view.items()->index(row, 0).data(Qt::UserRole).value<LineageItem>();
            texts.append(item.there ? item.name + u' ' + item.detail + (item.trashed ? u" trashed"_s : QString()) : u"deleted"_s);
        }
        return texts.join(u'\n').toStdString();
    };

    QUuid first, second, third;
    services.store.library()->edit([&](Edit &edit) {
        // The model decides how the item came to be: "-" gives it an import date, an empty one
        // gives it nothing, and another text gives it a generation by that model.
        const auto add = [&](const char *name, const char *model, const QString &parameters, const QString &prompt = {}) {
            const Asset *asset = edit.insert(Asset(std::nullopt, MediaType::image, u"Inbox/"_s + QLatin1String(name), {}, {}));
            if (*model == '-') {
                edit.set(asset, &Asset::importedAt, std::optional(Date::now()));
            } else if (*model) {
                Generation generation;
                generation.id = QUuid::createUuid();
                generation.assetID = asset->id;
                generation.model = QLatin1String(model);
                generation.parametersJSON = parameters;
                generation.prompt = prompt;
                edit.insert(generation);
            }
            return asset->id;
        };
        first = add("a.png", "-", {});
        // "Bold" has to be recognised from the prompt, since the parameters are empty. For c.png,
        // "Back" comes from the parameters instead.
        second = add("b.png", "some/model", u"{}"_s, instruction(Variance::bold));
        third = add("c.png", "some/model", uR"({"shot": "Back"})"_s);
        edit.insert(AssetRelationship(first, second, RelationshipType::variationOf));
        edit.insert(AssetRelationship(second, third, RelationshipType::editedFrom));
        edit.insert(AssetRelationship(third, add("d.png", "", {}), RelationshipType::frameOf));
    });
    services.state.openLineage(second);
    EXPECT_EQ(view.backTitle(), "Back to Gallery");
    EXPECT_EQ(rows(),
        "a.png Original · Imported\nb.png Variation of · Bold · some/model\nc.png Shot Set · Back · some/model\n"
        "d.png Frame of · Made on this computer");
    view.inspect(third);
    EXPECT_EQ(view.inspected(), third);

    services.curation.trash({first});
    EXPECT_TRUE(rows().starts_with("a.png Original · Imported trashed"));
    services.store.library()->edit([&](Edit &edit) { edit.remove(services.store.tables().assets.record(first)); });
    EXPECT_TRUE(rows().starts_with("deleted\n"));
    // The sequence to step through leaves out the deleted first item, so it begins with the
    // second.
    view.open(third);
    EXPECT_EQ(services.state.assetSequence().first(2), QList({second, third}));
    services.state.setMode(services.state.assetReturnMode());
    view.back();
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::gallery);
}
