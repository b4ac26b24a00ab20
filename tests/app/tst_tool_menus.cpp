/*
 * Checks which editing tools the gallery's menu offers for a selection, and in what order joining
 * takes the items. The fixture fills the library with three clips and two sounds of falling age,
 * and links clips into scenes through still frames. The tests select items, read the titles in the
 * menu, or run its last choice and look at the sheet that it opens.
 */
#include "app/window_test.h"

namespace {

class ToolMenus : public WindowTest {
protected:
    // Items that are older than those before them.
    QUuid add(MediaType type)
    {
        return addItem([&](Asset &asset) {
            asset.mediaType = rawText(type);
            asset.createdAt = Date{--m_time};
        });
    }
    void link(const QUuid &from, const QUuid &to, RelationshipType type)
    {
        services.store.requireLibrary().edit([&](Edit &edit) { edit.insert(AssetRelationship(from, to, type)); });
    }
    // A scene goes from clip to clip through an image: the frame was taken from the first clip,
    // and the next clip was made from that frame.
    void continueClip(const QUuid &clip, const QUuid &next)
    {
        const QUuid frame = add(MediaType::image);
        link(clip, frame, RelationshipType::frameOf);
        link(frame, next, RelationshipType::imageToVideo);
    }
    // The tools in the menu of the first of these selected items.
    QList<Choice> tools(const QList<QUuid> &ids)
    {
        services.state.select({ids.begin(), ids.end()}, ids.first());
        QList<Choice> choices = session.root().gallery()->grid()->menu(ids.first());
        // Leaves out the menu's general choices, so the expected titles name only these tools.
        choices.removeIf([](const Choice &choice) { return !choice.title.contains(QRegularExpression(u"Trim|Sound|Join"_s)); });
        return choices;
    }
    std::string titles(const QList<QUuid> &ids)
    {
        QStringList titles;
        for (const Choice &choice : tools(ids))
            titles.append(choice.title);
        return titles.join(u' ').toStdString();
    }

    double m_time = 1000; // before the items, which need it
    const QUuid a = add(MediaType::video), b = add(MediaType::video), c = add(MediaType::video);
    const QUuid song = add(MediaType::audio), voice = add(MediaType::audio);
};

} // namespace

TEST_F(ToolMenus, OfferWhatSuitsAllChosenItems)
{
    EXPECT_EQ(titles({a}), "Trim… Add Sound…");
    continueClip(c, a);
    // c leads to a, so the scene has two clips although only one is selected.
    EXPECT_EQ(titles({a}), "Trim… Add Sound… Join Scene (2 Clips)…");
    EXPECT_EQ(titles({a, b, c}), "Join 3 Clips…");
    EXPECT_EQ(titles({song}), "Trim… Join with Other Sounds…");
    EXPECT_EQ(titles({song, voice}), "Join 2 Sounds…");
    // Sounds and clips together have none of these tools in common.
    EXPECT_EQ(titles({song, a}), "");
    services.curation.trash({b});
    // One item in the trash is enough to withdraw the tools from the whole selection.
    EXPECT_EQ(titles({a, b}), "");
    EXPECT_EQ(titles({b}), "");
}

TEST_F(ToolMenus, JoinInTheOrderOfTheSceneOrOfTime)
{
    const auto joined = [&](const QList<QUuid> &ids) {
        // Joining is the last of these tools. The menu must offer at least one, because last()
        // needs a list that isn't empty.
        tools(ids).last().choose();
        const std::optional<ClipTool> tool = services.sheets.clipTool();
        return tool ? tool->assetIDs : QList<QUuid>();
    };
    // Without links, time decides: voice (995) comes before song (996), whatever the order of
    // selection.
    EXPECT_EQ(joined({song, voice}), (QList{voice, song}));
    EXPECT_EQ(joined({a, b, c}), (QList{c, b, a}));
    continueClip(a, c);
    continueClip(c, b);
    // The links a to c and c to b outweigh time, which would give c, b, a.
    EXPECT_EQ(joined({a, b, c}), (QList{a, c, b}));
    EXPECT_EQ(joined({c}), (QList{a, c, b})) << "the whole scene of one clip";
}
