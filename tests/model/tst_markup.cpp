/*
 * Boxes drawn on a picture become three things: numbered instructions for the model, a prompt
 * completed by their notes, and a patch to send instead of the whole picture. The boxes hold
 * fractions of the picture's sides, while a patch is in pixels and names the model size it goes
 * with. An empty patch means that no offered shape holds the boxes or that there is nothing usable
 * to hold.
 */
#include "model/markup.h"

#include <gtest/gtest.h>

static QList<MarkupBox> boxes(std::initializer_list<const char *> notes)
{
    QList<MarkupBox> list;
    for (const char *note : notes)
        list.append({0.5, 0.5, 0.1, 0.1, note});
    return list;
}

TEST(Markup, InstructionNumbersTheBoxes)
{
    EXPECT_EQ(Markup::instruction({}), QString());
    EXPECT_EQ(Markup::instruction(boxes({" red hat ", " \n"})).toStdString(),
        "\n\nThe first image has red numbered boxes marking where to make changes:"
        "\nBox 1:  red hat "
        "\nBox 2: apply the instruction here"
        "\nChange only what is inside the boxes, and do not show the red boxes or numbers in the result.");
}

TEST(Markup, PromptTakesTheNotesItDoesNotSayYet)
{
    // A note is left out if the text already has it, whatever its case: "night" is in the prompt
    // and "Add a moon" repeats the first note. One closing full stop goes, two stay.
    const struct {
        const char *prompt;
        QList<MarkupBox> boxes;
        const char *result;
    } cases[] = {
        {"Make it night.", boxes({"add a moon", "Add a moon", "night"}), "Make it night. add a moon"},
        {"", boxes({" a moon. "}), "a moon"},
        {"Wait..", boxes({"go"}), "Wait.. go"},
        {" Night. ", boxes({" ", ""}), "Night"},
        {"", {}, ""},
    };
    for (const auto &[prompt, boxes, result] : cases)
        EXPECT_EQ(Markup::prompt(prompt, boxes).toStdString(), result);
}

TEST(Markup, PatchHoldsAllBoxesInAShapeOfTheModel)
{
    const QString square = "1024x1024", wide = "1536x1024", upright = "1024x1536";
    const MarkupBox middle{0.45, 0.45, 0.1, 0.1}, right{0.95, 0.4, 0.05, 0.1}, large{0.1, 0, 0.3, 1}, broad{0, 0, 0.8, 0.2};
    // A patch aims at twice the longer side of the boxes, centred on them: middle is 400x300
    // pixels in 4000x3000, giving 800 at 2000 - 400 = 1600 and 1500 - 400 = 1100. broad is 3200
    // wide, more than the 3000 a square can have there.
    const struct {
        QList<MarkupBox> boxes;
        QSize picture;
        QStringList sizes;
        std::optional<MarkupPiece> piece;
    } cases[] = {
        {{middle}, {4000, 3000}, {square}, MarkupPiece{1600, 1100, 800, 800, square}},
        {{middle}, {4000, 3000}, {wide, square}, MarkupPiece{1600, 1100, 800, 800, square}},
        {{right}, {4000, 3000}, {square}, MarkupPiece{3400, 1050, 600, 600, square}}, // moved back into the picture
        {{middle}, {400, 300}, {square}, MarkupPiece{50, 0, 300, 300, square}},
        {{broad}, {4000, 3000}, {square}, {}},
        {{broad}, {4000, 3000}, {square, wide}, MarkupPiece{0, 0, 4000, 2666, wide}},
        {{large}, {3000, 2000}, {wide, upright}, MarkupPiece{0, 0, 3000, 2000, wide}},
        {{large}, {3000, 2000}, {upright}, MarkupPiece{84, 0, 1333, 2000, upright}},
        {{middle, right}, {4000, 1000}, {upright, "2048x1024"}, {}},
        {{middle}, {4000, 3000}, {"16:9", "auto", "0x512"}, {}},
        {{}, {4000, 3000}, {square}, {}},
        {{{1.2, 0.5, 0.1, 0.1}}, {4000, 3000}, {square}, {}},
    };
    for (const auto &[boxes, picture, sizes, piece] : cases)
        EXPECT_EQ(Markup::patch(boxes, picture, sizes), piece) << picture.width() << ' ' << sizes.join(' ').toStdString();
}
