#include "billing/payment.h"
#include "model/spend.h"
#include "reports/cost_csv.h"
#include "reports/cost_summary.h"
#include "shell/services.h"
#include "support/stand_ins.h"

#include <QFontMetricsF>
#include <QTemporaryDir>
#include <QTimeZone>

#include <gtest/gtest.h>

namespace {

const Date noon = Date::from(QDate(2026, 3, 10).startOfDay()) + 12 * 3600;
constexpr double day = 86'400;

Charge paid(const ExtraCharge &charge)
{
    return {Tables(), charge};
}

CostBreakdown breakdown(const ChargeBook &book, const std::optional<DateInterval> &period = {})
{
    return {book, chargesOf(book, Place::all, period), period};
}

std::string text(const QList<CostBreakdown::Slice> &slices)
{
    QStringList texts;
    for (const auto &slice : slices)
        texts.append(u"%1 %2×%3"_s.arg(slice.name).arg(slice.outputs).arg(slice.total));
    return texts.join(u", "_s).toStdString();
}

} // namespace

TEST(CostReport, AddsUpDollarsOnly)
{
    ChargeBook book;
    const auto add = [&](const char *provider, const char *model, std::optional<QString> type, std::optional<double> usd,
                         std::optional<double> credits = {}) {
        book.charges.push_back(paid({.date = noon,
            .title = "Title",
            .model = model,
            .provider = provider,
            .mediaType = type,
            .usd = usd,
            .credits = credits}));
    };
    add("fal.ai", "b", u"image"_s, 0.25);
    add("fal.ai", "a", u"image"_s, 0.25);
    add("fal.ai", "a", u"video"_s, 0.25);
    add("Pelora Credits", "a", u"image"_s, 0.03, 3);
    add("Pelora Credits", "a", u"image"_s, {}, 3);
    add("fal.ai", "c", u"audio"_s, 0.5);
    add("fal.ai", "llm", {}, 0.01);
    add("fal.ai", "llm", {}, {}, 1);
    add("fal.ai", "old", u"hologram"_s, 0.02);

    const CostReport report(chargesOf(book, Place::all, {}));
    const QList<CostReport::Line> lines{{"fal.ai", "c", MediaType::audio, 1, 0, 0.5},
        {"fal.ai", "a", MediaType::image, 1, 0, 0.25}, {"fal.ai", "a", MediaType::video, 1, 0, 0.25},
        {"fal.ai", "b", MediaType::image, 1, 0, 0.25}, {"Pelora Credits", "a", MediaType::image, 2, 1, 0.03}};
    EXPECT_EQ(report.lines, lines);
    EXPECT_EQ(report.assistantCount, 3);
    EXPECT_DOUBLE_EQ(report.assistant, 0.03);
    EXPECT_DOUBLE_EQ(report.total(MediaType::image), 0.53);
    EXPECT_DOUBLE_EQ(report.total(), 1.31);
    EXPECT_TRUE(CostReport({}).isEmpty());
    EXPECT_EQ(CostReport({}).total(MediaType::audio), 0);
}

TEST(CostBreakdown, GroupsByTimeAndByShare)
{
    const QUuid rome = QUuid::createUuid(), gone = QUuid::createUuid();
    ChargeBook book{.projects = {{rome, u"Rome"_s}}, .models = {{u"fal-ai/a"_s, u"Model A"_s}}};
    const QString image = u"image"_s, clip = u"video"_s, audio = u"audio"_s;
    book.charges = {
        paid({.date = noon + day, .model = "fal-ai/a", .provider = "fal.ai", .projectID = rome, .mediaType = image, .usd = 1}),
        paid({.date = noon, .model = "b", .provider = "OpenAI", .projectID = gone, .mediaType = audio, .usd = 1}),
        paid({.date = noon, .title = "Plan Storyboard", .model = "llm", .provider = "Pelora Credits", .usd = 0.5}),
        paid({.date = noon + 2 * day, .model = "b", .provider = "fal.ai", .mediaType = clip})};
    const CostBreakdown by = breakdown(book);
    using enum CostBreakdown::Kind;
    const QDate first(2026, 3, 10);
    EXPECT_EQ(by.series,
        (QList<CostBreakdown::Point>{
            {first, assistant, 0.5}, {first, images, 1}, {first.addDays(1), images, 1}, {first.addDays(2), video, 0}}));
    EXPECT_EQ(text(by.models), "Model A 1×1, b 2×1, Plan Storyboard 1×0.5");
    EXPECT_EQ(text(by.projects), "Inbox 3×1.5, Rome 1×1");
    EXPECT_EQ(text(by.payment), "My fal.ai key 2×1, OpenAI 1×1, Pelora Credits 1×0.5");
    EXPECT_TRUE(breakdown(ChargeBook()).series.isEmpty() && !breakdown(ChargeBook()).byMonth);

    const struct {
        double first;
        std::optional<double> from; // where the period begins
        bool byMonth;
    } spans[] = {{-100 * day, {}, false}, {-100 * day - 1, {}, true}, {0, -120 * day, true}, {-50 * day, -100 * day, false}};
    for (const auto &[start, from, byMonth] : spans) {
        ChargeBook two;
        two.charges = {paid({.date = noon + start}), paid({.date = noon})};
        const auto period = from ? std::optional(DateInterval{noon + *from, noon}) : std::nullopt;
        EXPECT_EQ(breakdown(two, period).byMonth, byMonth) << start;
    }
}

TEST(SpendChart, ItsLabelsFitBesideEachOther)
{
    const QFont font;
    const auto chart = [](const QList<double> &days, double usd = 1) {
        ChargeBook book;
        for (const double at : days)
            book.charges.push_back(paid({.date = noon + at * day, .usd = usd}));
        return SpendChart(breakdown(book), true);
    };
    QList<double> month;
    for (int at = 0; at < 25; ++at)
        month.append(at);
    const QList<double> cases[] = {{0}, {0, 80}, {-20'000, 0}, month};
    for (const QList<double> &days : cases) {
        const SpendChart shown = chart(days);
        for (const qreal width : {300., 900.}) {
            const QList<ChartMark> marks = shown.dates(width, font);
            ASSERT_FALSE(marks.isEmpty());
            for (int at = 1; at < marks.size(); ++at) {
                EXPECT_GT((marks[at].at - marks[at - 1].at) * width / shown.places(),
                    QFontMetricsF(font).horizontalAdvance(marks[at].text));
            }
        }
    }
    EXPECT_EQ(chart(month).dates(5'000, font)[1].at, 3) << "with room for every day";
    EXPECT_EQ(chart({0}).dates(300, font), QList<ChartMark>({{0, u"Mar 10"_s}}));

    EXPECT_EQ(chart({0}, 0.23).amounts(),
        QList<ChartMark>(
            {{0, u"$0.00"_s}, {0.2, u"$0.050"_s}, {0.4, u"$0.10"_s}, {0.6, u"$0.15"_s}, {0.8, u"$0.20"_s}, {1, u"$0.25"_s}}));
    EXPECT_EQ(chart({0}, 0).bars().first().to, 0);
    EXPECT_EQ(chart({0}, 1234).amounts().last().text, u"$1500.00"_s);
}

TEST(CostCSV, IsSafeForASpreadsheet)
{
    const QByteArray header = "Date,Project,File,Type,Provider,Model,Estimated cost (USD),Basis,Prompt\r\n";
    EXPECT_EQ(costCSV({}, {}), header);
    const Date date = Date::from(QDateTime(QDate(2026, 3, 1), QTime(14, 5, 9), QTimeZone::utc()));
    const struct {
        ExtraCharge charge;
        const char *line;
    } cases[] = {
        {{.title = "a.png",
             .detail = "A fox",
             .model = "m",
             .provider = "fal.ai",
             .mediaType = "image",
             .usd = 0.034,
             .basis = "b"},
            "Inbox,a.png,image,fal.ai,m,0.0340,b,A fox"},
        {{.title = "Improve Prompt with AI", .provider = "Pelora Credits", .credits = 2},
            "Inbox,Improve Prompt with AI,assistant,Pelora Credits,,,,"},
        {{.title = "=1+2,3", .detail = "@a\r\nb", .usd = -1}, "Inbox,\"'=1+2,3\",assistant,,,'-1.0000,,\"'@a\r\nb\""},
        {{.title = "+", .detail = "a \"fox\"", .mediaType = "audio"}, "Inbox,'+,audio,,,,,\"a \"\"fox\"\"\""},
    };
    for (const auto &[charge, line] : cases) {
        ChargeBook book;
        book.charges = {paid(charge)};
        book.charges.front().date = date;
        EXPECT_EQ(costCSV(book, chargesOf(book, Place::all, {})), header + "2026-03-01T14:05:09Z," + line + "\r\n");
    }
}

TEST(CostSummary, SaysWhatItComesTo)
{
    const QTemporaryDir folder;
    Services services(folder.filePath(u"settings"_s));
    Payment ownKey(services.shell, standIns({}, {})), credits(services.shell, standIns({}, u"http://127.0.0.1:1"_s));
    ChargeBook book;
    const auto tiles = [&](Payment &payment) {
        QStringList texts;
        for (const CostTile &tile : CostSummary(breakdown(book), Place::all, payment.billing()).tiles)
            texts.append(tile.title + u' ' + tile.value + u' ' + tile.detail);
        return texts.join(u", "_s).toStdString();
    };
    const auto add = [&](std::optional<QString> type, std::optional<double> usd) {
        book.charges.push_back(
            paid({.date = noon, .title = QString::number(book.charges.size()), .mediaType = type, .usd = usd}));
    };
    add(u"image"_s, {});
    EXPECT_EQ(tiles(ownKey), "Total $0.00 1 output, Images $0.00 1 image, Video $0.00 0 clips, Average $0.00 per output");
    EXPECT_EQ(CostSummary(breakdown(book), Place::all, ownKey.billing()).unpriced,
        "1 output has no recorded price and is not in these totals.");
    add(u"video"_s, 0.5);
    add(u"video"_s, 0.013);
    add(u"audio"_s, {});
    EXPECT_EQ(tiles(ownKey), "Total $0.51 4 outputs, Images $0.00 1 image, Video $0.51 2 clips, Average $0.26 per output");
    add({}, 0.01);
    EXPECT_EQ(tiles(credits),
        "Total 52.3 credits 4 outputs, Images 0 credits 1 image, Video 51.3 credits 2 clips, AI Assistance 1 credit 1 request");
    const CostSummary inDollars(breakdown(book), Place::all, ownKey.billing()),
        inCredits(breakdown(book), Place::all, credits.billing());
    EXPECT_EQ(inDollars.unpriced, "2 outputs have no recorded price and are not in these totals.");
    EXPECT_EQ(inDollars.payment.size(), 1);
    EXPECT_TRUE(inCredits.payment.isEmpty() && inDollars.projects.isEmpty());
    EXPECT_FALSE(inDollars.explanation.contains(u"credit"_s, Qt::CaseInsensitive)) << "nobody has any without a gateway";

    for (int more = 0; more < 9; ++more)
        add({}, 0.001);
    const CostSummary summary(breakdown(book), Place::all, ownKey.billing());
    EXPECT_EQ(summary.models.size(), 8);
    EXPECT_EQ(summary.models.first().share, 1);
    EXPECT_EQ(summary.moreModels, "3 more · $0.003");
}
