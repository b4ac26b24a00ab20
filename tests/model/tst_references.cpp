/*
 * A prompt with @names is turned into the text a model gets: each name becomes the number of an
 * attached image, and a list of all images follows. Labels or groups that could be confused are
 * refused, as are mentions that match nothing. Names are compared without regard to case or to how
 * accents are encoded, and spaces and marks such as "!" do not count. The refusal tests go through
 * resolve and compare the message it throws.
 */
#include "base/error.h"
#include "model/references.h"

#include <gtest/gtest.h>

// The role comes last here but before group and subject in ReferenceBinding, so the return
// statement reorders them.
static ReferenceBinding reference(const QString &label, std::optional<QString> group = {}, std::optional<QString> subject = {},
    std::optional<QString> role = {})
{
    return {QUuid::createUuid(), label, role, group, subject};
}

// Gives an empty string where resolve accepts the input.
static QString refusal(const QString &prompt, const QList<ReferenceBinding> &references)
{
    try {
        ReferenceMentions::resolve(prompt, references);
        return {};
    } catch (const PeloraError &error) {
        return error.message();
    }
}

TEST(References, PromptBecomesTheTextForTheModel)
{
    EXPECT_EQ(ReferenceMentions::resolve("As typed, a@b", {}), "As typed, a@b");
    EXPECT_EQ(ReferenceMentions::resolve("Put @anna next to @Logo",
                  {reference("Anna", {}, "a woman in a green coat", "Character"), reference("Logo", {}, {}, "Brand")})
                  .toStdString(),
        "Put reference image 1 (Anna: a woman in a green coat) next to reference image 2 (Logo)"
        "\n\nAttached reference images, in upload order:"
        "\nImage 1: Anna, a woman in a green coat; intended use: Character (the same person: keep the face, build and identity)"
        "\nImage 2: Logo; intended use: Brand (the same logo or mark: reproduce its design and lettering exactly)");
    // Numbers follow the upload order, so Hat is image 1 although nothing mentions it, and the
    // group expands to images 2 and 3.
    EXPECT_EQ(
        ReferenceMentions::resolve("Only @shoes",
            {reference("Hat", {}, {}, "Edit source"), reference("Shoe 1", "Shoes", "red sneaker"), reference("Shoe 2", "Shoes")})
            .toStdString(),
        "Only reference group Shoes, red sneaker, [reference image 2 (Shoe 1), reference image 3 (Shoe 2)]"
        "\n\nAttached reference images, in upload order:"
        "\nImage 1: Hat; intended use: Edit source"
        "\nImage 2: Shoe 1, red sneaker"
        "\nImage 3: Shoe 2");
    // The @Anna inside the subject must stay as it is, so inserted text is not searched for
    // mentions again.
    EXPECT_TRUE(ReferenceMentions::resolve("@Mug and @Anna", {reference("Mug", {}, "a mug signed @Anna"), reference("Anna")})
                    .startsWith("reference image 1 (Mug: a mug signed @Anna) and reference image 2 (Anna)\n"));
}

TEST(References, NamesMustBeTellableApart)
{
    const QString images = "Give each reference a unique name starting with a letter (up to 48 letters or numbers).";
    const QString groups = "Reference group names must be unique and different from individual image names.";
    // Length and uniqueness apply to the cleaned name: 48 letters plus " !" pass, and "Anna"
    // clashes with "anna!". Images may share a group only if they spell it the same.
    const std::pair<QList<ReferenceBinding>, QString> cases[] = {
        {{reference("_1"), reference("red-shoe #2")}, {}},
        {{reference(QString(48, u'a') + " !")}, {}},
        {{reference(QString(49, u'a'))}, images},
        {{reference("Anna"), reference("anna!")}, images},
        {{reference("3D model")}, images},
        {{reference("…")}, images},
        {{reference("A", "Set"), reference("B", "Set")}, {}},
        {{reference("A", "Set"), reference("B", "set")}, groups},
        {{reference("A", "Two words")}, groups},
        {{reference("A", "")}, groups},
        {{reference("Anna", "anna")}, groups},
    };
    for (const auto &[references, message] : cases)
        EXPECT_EQ(refusal({}, references), message) << references.last().label.toStdString();
}

TEST(References, MentionsOfNothingAttachedAreRefused)
{
    const QList<ReferenceBinding> anna{reference("Anna")};
    // None of these but the first is a mention: the @ follows a letter, an underscore or another
    // @, or a digit comes after it.
    EXPECT_EQ(refusal("(@ANNA) and me@home, @@x, @1, _@y", anna), QString());
    // Of two unknown names only the first is told.
    EXPECT_EQ(refusal("@Anna, @Annabel and @Ben", anna),
        "@Annabel is not attached. Add that reference or remove its mention before generating.");
    EXPECT_EQ(refusal("@Anna", {}), "@Anna is not attached. Add that reference or remove its mention before generating.");
}

TEST(References, NamesMayHoldAccentsAndVowelSigns)
{
    // The accent may be typed as a character of its own, and most vowels of Hindi always are.
    const QString composed = "Ren\u00e9e", decomposed = "Rene\u0301e";
    EXPECT_EQ(ReferenceMentions::replace("@" + decomposed + "!", composed, "x"), "x!");
    EXPECT_EQ(refusal({}, {reference(composed), reference(decomposed)}), refusal({}, {reference("A"), reference("A")}));
    EXPECT_EQ(ReferenceBinding::handle("सीता देवी"), "सीतादेवी");
    EXPECT_TRUE(ReferenceMentions::resolve("@सीता", {reference("सीता")}).startsWith("reference image 1 (सीता)\n"));
    // The marks that make # a keycap must go with it, or the name would start with them.
    EXPECT_EQ(ReferenceBinding::handle("#️⃣ 1"), "1");
}

TEST(References, MentionsAreReplacedAndComparedByWholeNames)
{
    EXPECT_EQ(ReferenceMentions::replace("@Anna, @annabel, @ANNA", "anna", "@Eve"), "@Eve, @annabel, @Eve");
    // @anna stays in another case; @logo is gone and listed once, as first spelled and without its
    // @.
    EXPECT_EQ(ReferenceMentions::dropped("Put @Anna and @logo by @anna, @Logo", "Put @ANNA there"), QStringList{"logo"});
}
