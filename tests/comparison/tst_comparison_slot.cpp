/*
 * Checks two calculations behind a contact sheet without any window or library: which cells come
 * from jobs and shown items, and how wide and high the cards of a grid are. Both tests walk
 * through tables of cases; the cells are turned into short strings so that a case fits on a line.
 */
#include "comparison/comparison_slot.h"

#include <gtest/gtest.h>

namespace {

QUuid id(char name)
{
    // The character is kept in the first field of the UUID alone, which is why cells() can read it
    // back from data1.
    return QUuid(uint(name), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
}

// Jobs are called by digits, items by letters: "1A" is the result A of job 1, "1." what that job may still make.
std::string cells(const QList<ComparedJob> &jobs, const char *shown)
{
    QList<QUuid> ids;
    for (const char *name = shown; *name; ++name)
        ids.append(id(*name));
    std::string text;
    for (const ComparisonSlot &slot : ComparisonSlot::make(jobs, ids)) {
        text += text.empty() ? "" : " ";
        if (!slot.jobID.isNull())
            text += char(slot.jobID.data1);
        text += slot.assetID.isNull() ? '.' : char(slot.assetID.data1);
    }
    return text;
}

} // namespace

TEST(ComparisonSlot, OutputsStandWithTheirJobs)
{
    const QList<QUuid> a{id('A')}, ab{id('A'), id('B')};
    // A job that isn't finished keeps a place for each output still due: two wanted and A made
    // gives "1A 1.". A finished one keeps none. Results that aren't shown get no cell, and
    // repeated items get one.
    const std::tuple<QList<ComparedJob>, const char *, const char *> cases[] = {
        {{}, "AB", "A B"},
        {{}, "ABA", "A B"},
        {{{id('1'), false, 2, {}}}, "", "1. 1."},
        {{{id('1'), false, 2, a}}, "A", "1A 1."},
        {{{id('1'), false, 1, ab}}, "AB", "1A 1B"},
        {{{id('1'), true, 2, a}}, "A", "1A"},
        {{{id('1'), true, 2, ab}}, "B", "1B"},
        {{{id('2'), false, 1, {}}, {id('1'), true, 1, a}}, "CA", "2. 1A C"},
    };
    for (int number = 0; const auto &[jobs, shown, expected] : cases)
        EXPECT_EQ(cells(jobs, shown), expected) << number++;
}

TEST(ComparisonGrid, GivesEveryPreviewTheHeightOfTheTallest)
{
    // Cards, gaps of 16 and 32 at the sides fill the width: 4 × 230 + 3 × 16 + 32 = 1000. The
    // preview height is the card width divided by the narrowest ratio, held between 140 and 360:
    // 230 / (9 / 16) is about 409 and becomes 360, while 218 / (16 / 9) is about 123 and becomes
    // 140. A ratio of 0 counts as 1.
    const struct {
        double width;
        int cards;
        double narrowest;
        int columns;
        double cardWidth;
        double previewHeight;
    } cases[] = {
        {1000, 4, 1, 4, 230, 230},
        {1000, 2, 1, 2, 476, 360},
        {500, 3, 1, 2, 226, 226},
        {250, 1, 16. / 9, 1, 218, 140},
        {1000, 4, 9. / 16, 4, 230, 360},
        {1000, 4, 0, 4, 230, 230},
        {0, 0, 0, 1, 1, 140},
    };
    for (const auto &each : cases) {
        const ComparisonGrid grid(each.width, each.cards, each.narrowest);
        EXPECT_EQ(grid.columns, each.columns);
        EXPECT_EQ(grid.cardWidth, each.cardWidth);
        EXPECT_EQ(grid.previewHeight, each.previewHeight);
    }
}
