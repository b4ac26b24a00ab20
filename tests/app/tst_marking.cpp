#include "app/window_test.h"
#include "support/media_files.h"

#include <QSignalSpy>
#include <QWheelEvent>

namespace {

class MarkingWindow : public WindowTest {
protected:
    MarkingWindow() { session.window()->resize(1360, 880); }

    QUuid addPicture()
    {
        constexpr QSize size(400, 300);
        const QUuid id = addItem([&](Asset &asset) {
            asset.width = size.width();
            asset.height = size.height();
        });
        makePicture(services.store.workspacePath() + u'/' + item(id).localFilePath, {.size = size});
        return id;
    }
    // A point of the picture that lies whole below this surface, in shares of it.
    QPointF at(const QQuickItem &surface, double x, double y) const
    {
        const double scale = std::min(surface.width() / 400, surface.height() / 300);
        const QSizeF drawn(400 * scale, 300 * scale);
        return surface.mapToScene({(surface.width() - drawn.width()) / 2 + x * drawn.width(),
            (surface.height() - drawn.height()) / 2 + y * drawn.height()});
    }
    void drag(QPointF from, QPointF to) const
    {
        QTest::mousePress(session.window(), Qt::LeftButton, {}, from.toPoint());
        QTest::mouseMove(session.window(), ((from + to) / 2).toPoint());
        QTest::mouseMove(session.window(), to.toPoint());
        QTest::mouseRelease(session.window(), Qt::LeftButton, {}, to.toPoint());
    }
    QQuickItem &canvas() const { return hand().item(u"Drag to mark an area to change"_s); }
    static void expectNear(const QRectF &area, const QRectF &expected)
    {
        const QRectF off(area.topLeft() - expected.topLeft(), area.size() - expected.size());
        EXPECT_LT(std::max({std::abs(off.x()), std::abs(off.y()), std::abs(off.width()), std::abs(off.height())}), 0.01)
            << area.x() << ' ' << area.y() << ' ' << area.width() << ' ' << area.height();
    }
    bool shows(const QUuid &id) const { return state.mode() == WorkspaceMode{.kind = WorkspaceMode::asset, .id = id}; }

    Marking &marking = *session.root().marking();
    WorkspaceState &state = services.state;
};

} // namespace

TEST_F(MarkingWindow, TakesBoxesAndNotesUntilItIsDone)
{
    const QUuid first = addPicture(), id = addPicture(), last = addPicture();
    state.openAsset(id, {first, id, last});
    const QSignalSpy finished(&marking, &Marking::finished);
    marking.begin(id);
    hand().item(u"Drag a box on the image around each thing to change."_s);
    hand().key(Qt::Key_Right);
    hand().key(Qt::Key_Delete);
    EXPECT_TRUE(shows(id));

    drag(at(canvas(), 0.25, 0.2), at(canvas(), 0.5, 0.6));
    hand().item(u"1 marked area"_s);
    hand().type(u"A red hat"_s);
    hand().key(Qt::Key_Home);
    hand().key(Qt::Key_Left);
    hand().key(Qt::Key_Return, Qt::ShiftModifier);
    drag(at(canvas(), -0.04, 0.1), at(canvas(), 0.1, 0.2));
    hand().item(u"2 marked areas"_s);
    ASSERT_EQ(marking.boxes(id).size(), 2);
    EXPECT_EQ(marking.boxes(id)[0].note, u"\nA red hat");
    expectNear(marking.areas()->areas()[0], {0.25, 0.2, 0.25, 0.4});
    expectNear(marking.areas()->areas()[1], {0, 0.1, 0.1, 0.1});

    // Return in a note ends only the marking. The keyboard is back at the picture when the edit is closed.
    hand().key(Qt::Key_Return);
    hand().item(u"Edit Image"_s);
    EXPECT_FALSE(hand().shows(u"Drag to mark an area to change"_s));
    EXPECT_EQ(finished.size(), 1);
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes(u"Edit Image"_s));
    hand().item(u"2 marked areas"_s);
    EXPECT_TRUE(shows(id));
    hand().key(Qt::Key_Escape);
    EXPECT_FALSE(shows(id));
}

TEST_F(MarkingWindow, ListsTheBoxesOutOfTheWay)
{
    const QUuid id = addPicture();
    const QSignalSpy finished(&marking, &Marking::finished);
    marking.begin(id);
    marking.setBoxes(id, QList<MarkupBox>(2, {.x = 0.1, .y = 0.1, .width = 0.2, .height = 0.2}));
    const QQuickItem &bar = hand().item(u"Mark Areas"_s);
    const QPointF header = bar.mapToScene({20, 20});
    drag(header, header - QPointF(5000, 5000));
    EXPECT_TRUE(soon([&] { return bar.position() == QPointF(10, 10); }));
    EXPECT_EQ(marking.boxes(id).size(), 2);

    hand().click(u"Remove this box"_s);
    EXPECT_EQ(marking.boxes(id).size(), 1);
    hand().click(u"Clear"_s);
    EXPECT_TRUE(marking.boxes(id).isEmpty());
    hand().key(Qt::Key_Escape);
    EXPECT_EQ(finished.size(), 1);
    EXPECT_TRUE(shows(id));
}

TEST_F(MarkingWindow, IsWithinReachOfTheKeyboard)
{
    const QUuid id = addPicture();
    marking.begin(id);
    marking.setBoxes(id, QList<MarkupBox>(6, {.x = 0.1, .y = 0.1, .width = 0.2, .height = 0.2, .note = u"red\n\n\n"_s}));
    hand().item(u"6 marked areas"_s);
    EXPECT_EQ(hand().tabFaults(), QStringList());
}

TEST_F(MarkingWindow, IsTrueOnAnEnlargedPicture)
{
    const QUuid id = addPicture();
    marking.begin(id);
    const QPointF fixed = at(canvas(), 0.3, 0.4);
    const auto mark = [&] {
        drag(fixed - QPointF(50, 50), fixed + QPointF(50, 50));
        return marking.areas()->areas().last();
    };
    const QRectF whole = mark();
    const QPoint global = session.window()->mapToGlobal(fixed.toPoint());
    QWheelEvent wheel(fixed, global, {}, {0, 480}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(session.window(), &wheel);
    const QRectF close = mark();
    EXPECT_LT(close.width(), 0.6 * whole.width());
    expectNear({close.center(), QSizeF()}, {whole.center(), QSizeF()});

    // What is seen of it lies where it was drawn.
    const QQuickItem &overlay = hand().item(u"2 marked areas"_s);
    const QPointF middle(close.center().x() * overlay.width(), close.center().y() * overlay.height());
    EXPECT_LT(QLineF(overlay.mapToScene(middle), fixed).length(), 2);
}

TEST_F(MarkingWindow, EndsWithThePictureAndItsMarksWithTheItem)
{
    const QUuid id = addPicture(), other = addPicture();
    const QUuid clip = addItem([](Asset &asset) { asset.mediaType = rawText(MediaType::video); });
    const QList<MarkupBox> boxes{{.x = 0.1, .y = 0.1, .width = 0.2, .height = 0.2, .note = u"red"_s}};
    marking.begin(clip);
    EXPECT_FALSE(marking.markedItem());

    const QSignalSpy finished(&marking, &Marking::finished);
    marking.begin(id);
    marking.setBoxes(id, boxes);
    session.root().inspector()->setVisible(false);
    EXPECT_EQ(marking.boxes(id), boxes);
    session.root().inspector()->setVisible(true);
    hand().click(u"Back to Gallery"_s);
    EXPECT_TRUE(vanishes(u"Back to Gallery"_s));
    hand().item(u"Edit Image"_s);
    EXPECT_FALSE(marking.markedItem());
    EXPECT_EQ(marking.boxes(id), boxes);

    marking.begin(id);
    state.openAsset(other, {});
    EXPECT_FALSE(marking.markedItem());
    EXPECT_TRUE(marking.boxes(id).isEmpty());
    EXPECT_EQ(finished.size(), 1);
}

TEST_F(MarkingWindow, OfTheFirstReferenceWaitsForApply)
{
    const QUuid id = addPicture();
    ComposerState &composer = session.root().composer()->state();
    composer.edit([&](GenerationRequest &request) { request.referenceIDs = {id}; });
    const auto open = [&](const QString &entry) {
        hand().click(u"More for 1 · @Reference1"_s);
        hand().click(entry);
        hand().item(u"Mark Areas to Change"_s);
    };
    open(u"Mark Up Changes…"_s);
    const QPointF corner = canvas().mapToScene({});
    drag(at(canvas(), 0.5, 0.5), at(canvas(), 1.2, 0.75));
    EXPECT_EQ(canvas().mapToScene({}), corner) << "the picture stays under the pointer";
    hand().type(u"A red hat"_s);
    drag(at(canvas(), 0.1, 0.1), at(canvas(), 0.2, 0.2));
    hand().type(u"A bird"_s);
    EXPECT_FALSE(composer.request().markup);
    hand().click(u"Apply Marks"_s);
    EXPECT_TRUE(vanishes(u"Apply Marks"_s));
    ASSERT_TRUE(composer.request().markup);
    expectNear(areasOf(*composer.request().markup).first(), {0.5, 0.5, 0.5, 0.25});
    EXPECT_EQ(composer.text(), u"A red hat. A bird");
    hand().item(u"1 · @Reference1, 2 marks"_s);

    open(u"Edit Marks…"_s);
    hand().click(u"Clear"_s);
    hand().item(u"No boxes yet."_s);
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes(u"Apply Marks"_s));
    EXPECT_TRUE(composer.request().markup);
    open(u"Edit Marks…"_s);
    hand().click(u"Remove this box"_s);
    hand().click(u"Remove this box"_s);
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(vanishes(u"Apply Marks"_s));
    EXPECT_FALSE(composer.request().markup);
}
