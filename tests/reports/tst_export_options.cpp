/*
 * Checks the two things export options decide before a file is written: what each exported file is
 * called, and which choices are refused with which message. Items are made from names joined by
 * "|", and no disk is needed.
 */
#include "base/error.h"
#include "reports/export_options.h"

#include <gtest/gtest.h>

namespace {

// The ids are all null, so names have to be told apart by their text alone. An item counts as a
// picture unless it ends in .mp4.
QList<ExportItem> items(const QString &names)
{
    QList<ExportItem> items;
    for (const QString &name : names.split(u'|'))
        items.append({QUuid(), name, !name.endsWith(u".mp4"_s)});
    return items;
}

} // namespace

TEST(ExportOptions, GiveEachFileANameOfItsOwn)
{
    const std::optional<QString> none, pack(u" Review "_s);
    // Names are compared without regard to case and after the ending has changed, so sunset.heic
    // and Sunset.png clash as JPEGs. A number that is taken is passed over: the third photo.png
    // becomes photo-3.png, and photo-2.png, by then in use, becomes photo-2-2.png. A blank pack
    // name counts as no pack.
    const struct {
        ExportFormat format;
        std::optional<QString> pack;
        const char16_t *items;
        const char16_t *names;
    } cases[] = {
        {ExportFormat::original, none, u"Photo.PNG|photo.png|photo.png|photo-2.png",
            u"Photo.PNG|photo-2.png|photo-3.png|photo-2-2.png"},
        {ExportFormat::original, none, u"a/b/c.png|../c.png|noending|.hidden|a.b.c", u"c.png|c-2.png|noending|.hidden|a.b.c"},
        {ExportFormat::original, u"  "_s, u"a.png|a.png", u"a.png|a-2.png"},
        {ExportFormat::jpeg, none, u"sunset.heic|Sunset.png|noending", u"sunset.jpg|Sunset-2.jpg|noending.jpg"},
        {ExportFormat::png, none, u"sunset.heic", u"sunset.png"},
        {ExportFormat::original, pack, u"a.png|a.png|b.mp4", u"01-a.png|02-a.png|03-b.mp4"},
    };
    for (const auto &each : cases) {
        const ExportOptions options{.format = each.format, .packName = each.pack};
        EXPECT_EQ(options.fileNames(items(QString::fromUtf16(each.items))).join(u'|').toStdString(),
            QString::fromUtf16(each.names).toStdString());
    }

    // The numbers grow with the count, here to three digits, so that the files still sort in
    // order.
    const QStringList hundred = ExportOptions{.packName = pack}.fileNames(QList<ExportItem>(100, {QUuid(), u"a.png"_s}));
    EXPECT_EQ(hundred.first(), u"001-a.png"_s);
    EXPECT_EQ(hundred.last(), u"100-a.png"_s);
    EXPECT_EQ(ExportOptions{.packName = u" Client/Review: final\\ "_s}.pack(), u"Client-Review- final-"_s);
}

TEST(ExportOptions, RefuseWhatCannotWork)
{
    const auto refusal = [](const ExportOptions &options, const QString &names = u"a.png"_s) -> std::string {
        try {
            // Splitting an empty string gives one empty name, not an empty list, so that case is
            // made by hand.
            options.validate(names.isEmpty() ? QList<ExportItem>() : items(names));
            return {};
        } catch (const PeloraError &error) {
            return error.what();
        }
    };
    const std::string edges = "Choose a longest edge between 64 and 16,384 pixels.";
    EXPECT_EQ(refusal({}, {}), "Select media to export.");
    EXPECT_EQ(refusal({.format = ExportFormat::png, .longestEdge = 63}), edges);
    EXPECT_EQ(refusal({.format = ExportFormat::png, .longestEdge = 16'385}), edges);
    EXPECT_EQ(refusal({.format = ExportFormat::png, .longestEdge = 64}), "");
    EXPECT_EQ(refusal({.format = ExportFormat::jpeg, .longestEdge = 16'384}), "");
    EXPECT_EQ(refusal({.longestEdge = 1024}), "Choose PNG or JPEG to resize images.");
    EXPECT_EQ(refusal({.format = ExportFormat::jpeg}, u"a.png|b.mp4"_s), "Use Original for video or audio exports.");
    EXPECT_EQ(refusal({}, u"a.png|b.mp4"_s), "");
    // " .. " is refused because the spaces around it don't count. An é takes two bytes in UTF-8,
    // so 121 of them make 242 bytes, and the 120 accepted below make 240.
    for (const QString &name : {u"."_s, u" .. "_s, QString(121, u'é')})
        EXPECT_EQ(refusal({.packName = name}), "No folder can have the name of this pack. Choose another one.");
    EXPECT_EQ(refusal({.packName = QString(120, u'é')}), "");
}
