#include "base/date.h"
#include "base/text.h"

#include <QScopeGuard>

#include <gtest/gtest.h>

TEST(Text, NamesSortAsPeopleExpectUnderEveryLocale)
{
    // Tests run with the C locale in places, where the platform's collator ignores numbers.
    EXPECT_LT(compareNaturally(u"Shot 2"_s, u"shot 10"_s), 0);
    EXPECT_EQ(compareNaturally(u"Shot"_s, u"shot"_s), 0);
    EXPECT_LT(naturalSortKey(u"Éclair 9"_s).compare(naturalSortKey(u"eclair 11"_s)), 0);
}

TEST(Text, FoldsCaseAndAccents)
{
    EXPECT_EQ(folded(u"Über CAFÉ"_s), u"uber cafe"_s);
    EXPECT_EQ(folded(u"ПРИВЕТ"_s), u"привет"_s);
    EXPECT_EQ(folded(u"Işık, ışık, İstanbul"_s), u"isik, isik, istanbul"_s);
}

TEST(Text, DatesAreThoseOfTheSystemsTimeZone)
{
    const QByteArray zone = qgetenv("TZ");
    const auto end = qScopeGuard([&] { zone.isNull() ? qunsetenv("TZ") : qputenv("TZ", zone); });
    qputenv("TZ", "Africa/Cairo"); // has had summer time again since 2023, which ICU may not know
    const QDateTime midnight = QDate(2026, 7, 1).startOfDay();
    EXPECT_EQ(dateText(Date::from(midnight), u"d"_s), u"1"_s);
}

TEST(Text, CountsWhatPeopleSeeAsCharacters)
{
    const QString text = u"e\u0301👩‍👩‍👧x"_s;
    EXPECT_EQ(characterCount(text), 3);
    EXPECT_EQ(firstCharacters(text, 2), u"e\u0301👩‍👩‍👧"_s);
    EXPECT_EQ(firstCharacters(text, 9), text);
    EXPECT_EQ(firstCharacters(text, 0), QString());
}

TEST(Text, GroupsDigitsUnderEveryLocale)
{
    EXPECT_EQ(grouped(12'345), u"12,345"_s);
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
    const QString text = u"3F2A09BC-0000-4000-8000-00000000000A"_s;
    EXPECT_EQ(uuidText(*uuidFrom(text)), text);
    EXPECT_EQ(uuidFrom(text.toLower()), uuidFrom(text));
    for (const QString &wrong : {u"{%1}"_s.arg(text), text + u'0', text.chopped(1), QString(36, u'x')})
        EXPECT_FALSE(uuidFrom(wrong)) << wrong.toStdString();
}

TEST(Text, ExtensionsFromOutsideCannotLeaveTheirFolder)
{
    for (const char16_t *text : {u"mp4", u"JPG", u"a"})
        EXPECT_TRUE(isExtension(text)) << QString::fromUtf16(text).toStdString();
    for (const char16_t *text : {u"", u"mp4/../x", u"..", u"a b", u"é", u"extension"})
        EXPECT_FALSE(isExtension(text)) << QString::fromUtf16(text).toStdString();
}
