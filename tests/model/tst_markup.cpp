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
