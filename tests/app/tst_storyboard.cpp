#include "app/window_test.h"
#include "base/json.h"
#include "model/sequence.h"
#include "model/storyboard.h"

namespace {

// A film of two shots, for which nothing is made yet.
class StoryboardWindow : public WindowTest {
protected:
    StoryboardWindow()
    {
        session.window()->resize(1360, 880);
        Storyboard plan;
        for (const QString &picture : {u"A quay"_s, u"The sea"_s})
            plan.shots.append({.id = QUuid::createUuid(), .picture = picture});
        ClipSequence film({}, u"Film"_s);
        film.storyboardData = encodeJson(plan);
        filmID = services.store.library()->edit([&](Edit &edit) { return edit.insert(film)->id; });
        services.pages.openSequence(film);
    }

    std::string pictures() const
    {
        const Storyboard plan = *services.store.tables().sequences.record(filmID)->storyboard();
        QStringList pictures;
        for (const StoryShot &shot : plan.shots)
            pictures.append(shot.picture);
        return pictures.join(u", "_s).toStdString();
    }
    bool become(const std::string &expected) const
    {
        return soon([&] { return pictures() == expected; });
    }
    // Brings the text of the last shot into sight.
    void write() const
    {
        hand().item(u"What the still shows"_s).forceActiveFocus(Qt::TabFocusReason);
        hand().settles();
        hand().key(Qt::Key_End);
        hand().type(u" rises"_s);
    }

    QUuid filmID;
};

} // namespace

TEST_F(StoryboardWindow, UndoTakesBackWhatWasDoneLast)
{
    write();
    hand().click(u"More for this shot"_s);
    hand().click(u"Move Up"_s);
    EXPECT_TRUE(become("The sea rises, A quay"));
    ASSERT_TRUE(vanishes(u"Move Up"_s));
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(become("A quay, The sea rises"));

    // The same goes for a prompt.
    hand().click(u"Ask Pelora or describe what you want to create"_s);
    hand().type(u"Fog"_s);
    hand().click(u"More for this shot"_s);
    hand().click(u"Move Up"_s);
    EXPECT_TRUE(become("The sea rises, A quay"));
    ASSERT_TRUE(vanishes(u"Move Up"_s));
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(become("A quay, The sea rises"));
    EXPECT_EQ(session.root().composer()->state().text(), "Fog");

    // The rest of the page is no different.
    write();
    hand().click(u"Between clips, Cut"_s);
    hand().click(u"Crossfade"_s);
    ASSERT_TRUE(vanishes(u"Long crossfade"_s));
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    hand().item(u"Between clips, Cut"_s);
    EXPECT_EQ(pictures(), "A quay, The sea rises rises");
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(become("A quay, The sea rises"));
}
