/*
 * Checks how drags over a picture become numbered boxes. A drag runs in view points together with
 * the picture's place in the view, and dropping it turns it into a box in shares of the picture.
 * Notes and removals then address the boxes by number, counted from 1.
 */
#include "markup/marked_boxes.h"

#include <gtest/gtest.h>

namespace {

// A picture twice as wide as high, in the middle of a view of 400 by 400 points.
constexpr QRectF picture(0, 100, 400, 200);

void draw(MarkedBoxes &areas, QPointF from, QPointF to)
{
    areas.drag(from, to, picture);
    areas.drop();
}

} // namespace

TEST(MarkedBoxes, AreWhatIsDraggedOutOverThePicture)
{
    // Shares are taken after cutting the drag to the picture: from (350, 250) to (500, 390) only
    // 50 × 50 points lie inside, which is 50/400 = 0.125 by 50/200 = 0.25. A drag wholly above the
    // picture marks nothing, nor does one with a side of 8 points, while 10 × 10 is enough.
    const struct {
        QPointF from, to;
        QRectF marked; // in shares of the picture; empty when the drag marks nothing
    } drags[] = {
        {{100, 150}, {300, 250}, {0.25, 0.25, 0.5, 0.5}},
        {{300, 250}, {100, 150}, {0.25, 0.25, 0.5, 0.5}},
        {{-50, 50}, {200, 200}, {0, 0, 0.5, 0.5}},
        {{350, 250}, {500, 390}, {0.875, 0.75, 0.125, 0.25}},
        {{10, 10}, {300, 90}, {}},
        {{100, 150}, {108, 190}, {}},
        {{100, 150}, {190, 158}, {}},
        {{100, 150}, {110, 160}, {0.25, 0.25, 0.025, 0.05}},
    };
    for (const auto &drag : drags) {
        MarkedBoxes areas;
        draw(areas, drag.from, drag.to);
        EXPECT_EQ(areas.areas(), drag.marked.isEmpty() ? QList<QRectF>() : QList{drag.marked}) << drag.to.x();
        EXPECT_TRUE(areas.drawing().isEmpty());
    }

    // With no picture to measure against, a drag leaves no box.
    MarkedBoxes unknown;
    unknown.drag({0, 0}, {300, 300}, {});
    unknown.drop();
    EXPECT_TRUE(unknown.boxes().isEmpty());
}

TEST(MarkedBoxes, AreSixAtMostAndNumberedInTheirOrder)
{
    MarkedBoxes areas;
    for (int i = 0; i < 7; ++i) {
        areas.drag({0, 100}, {20.0 + i, 150}, picture);
        // The seventh drag is still drawn; only dropping it adds nothing.
        EXPECT_EQ(areas.drawing().width(), 20 + i);
        areas.drop();
    }
    EXPECT_EQ(areas.boxes().size(), 6);

    areas.setNote(2, u"red"_s);
    areas.setNote(3, u"blue"_s);
    areas.setNote(7, u"gone"_s);
    // Numbers close up after a removal: the old box 3 becomes 2 and takes its note "blue" along.
    // That leaves five, so removing 6 changes nothing, just as the note for 7 went nowhere.
    areas.remove(2);
    areas.remove(6);
    EXPECT_EQ(areas.boxes().size(), 5);
    const auto row = areas.rows()->index(1, 0).data().value<MarkedBox>();
    EXPECT_TRUE(row.id == 2 && row.note == u"blue");
}
