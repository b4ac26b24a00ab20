#include "base/text.h"

#include <gtest/gtest.h>

TEST(Text, NamesSortAsPeopleExpectUnderEveryLocale)
{
    // Tests run with the C locale in places, where the platform's collator ignores numbers.
    EXPECT_LT(compareNaturally(QStringLiteral("Shot 2"), QStringLiteral("shot 10")), 0);
    EXPECT_EQ(compareNaturally(QStringLiteral("Shot"), QStringLiteral("shot")), 0);
    EXPECT_LT(naturalSortKey(QStringLiteral("Éclair 9")).compare(naturalSortKey(QStringLiteral("eclair 11"))), 0);
}

TEST(Text, FoldsCaseAndAccents)
{
    EXPECT_EQ(folded(QStringLiteral("Über CAFÉ")), QStringLiteral("uber cafe"));
    EXPECT_EQ(folded(QStringLiteral("ПРИВЕТ")), QStringLiteral("привет"));
}

TEST(Text, CountsWhatPeopleSeeAsCharacters)
{
    const QString text = QStringLiteral("e\u0301👩‍👩‍👧x");
    EXPECT_EQ(characterCount(text), 3);
    EXPECT_EQ(firstCharacters(text, 2), QStringLiteral("e\u0301👩‍👩‍👧"));
    EXPECT_EQ(firstCharacters(text, 9), text);
    EXPECT_EQ(firstCharacters(text, 0), QString());
}

TEST(Text, NumbersAreStrict)
{
    EXPECT_EQ(wholeNumber(u"-12"), -12);
    EXPECT_EQ(wholeNumber(u"+7"), 7);
    EXPECT_EQ(decimalNumber(u"1.5e2"), 150);
    for (const char16_t *text : {u"", u" 1", u"1 ", u"+-1", u"++1", u"+", u"1,5", u"0x1", u"१", u"inf", u"nan"}) {
        EXPECT_FALSE(wholeNumber(text)) << QString::fromUtf16(text).toStdString();
        EXPECT_FALSE(decimalNumber(text)) << QString::fromUtf16(text).toStdString();
    }
    EXPECT_FALSE(wholeNumber(u"99999999999999999999"));
}

TEST(Text, IdsAreUpperCaseAndNothingElse)
{
    const QString text = QStringLiteral("3F2A09BC-0000-4000-8000-00000000000A");
    EXPECT_EQ(uuidText(*uuidFrom(text)), text);
    EXPECT_EQ(uuidFrom(text.toLower()), uuidFrom(text));
    for (const QString &wrong : {QStringLiteral("{%1}").arg(text), text + u'0', text.chopped(1), QString(36, u'x')})
        EXPECT_FALSE(uuidFrom(wrong)) << wrong.toStdString();
}

TEST(Text, ExtensionsFromOutsideCannotLeaveTheirFolder)
{
    for (const char16_t *text : {u"mp4", u"JPG", u"a"})
        EXPECT_TRUE(isExtension(text)) << QString::fromUtf16(text).toStdString();
    for (const char16_t *text : {u"", u"mp4/../x", u"..", u"a b", u"é", u"extension"})
        EXPECT_FALSE(isExtension(text)) << QString::fromUtf16(text).toStdString();
}
