#include "base/json.h"

#include <QTimeZone>

#include <gtest/gtest.h>

namespace {

enum class Kind { Image, Sound };

struct Note {
    QString text;
    bool operator==(const Note &) const = default;
};

struct Sample {
    QUuid id;
    QString name;
    qint64 size = 0;
    double length = 0;
    Date made;
    QByteArray data;
    Kind kind = Kind::Image;
    std::optional<int> rating;
    QList<Note> notes;
    bool archived = false;
    bool operator==(const Sample &) const = default;
};

} // namespace

template<>
inline constexpr auto rawValues<Kind> = std::to_array<const char *>({"image", "sound"});
template<>
inline constexpr auto describe<Note> = table("Note", field("text", &Note::text));
template<>
inline constexpr auto describe<Sample> = table("Sample", field("id", &Sample::id), field("name", &Sample::name),
    field("size", &Sample::size), field("length", &Sample::length), field("made", &Sample::made), field("data", &Sample::data),
    field("kind", &Sample::kind), field("rating", &Sample::rating), field("notes", &Sample::notes),
    field("archived", &Sample::archived, Missing::Default));

TEST(Json, WritesTheFormOfRecordsAndReadsItBack)
{
    Sample sample;
    sample.id = QUuid::fromString(u"3f2a09bc-0000-4000-8000-00000000000a"_s);
    sample.name = u"a/b \"é\"\n\x01"_s;
    sample.size = 9'007'199'254'740'993; // no double holds it
    sample.length = 0.1;
    sample.made = Date::from(QDateTime(QDate(2001, 1, 2), QTime(0, 0), QTimeZone::utc()));
    sample.data = QByteArray("\xff\x00x", 3);
    sample.kind = Kind::Sound;
    sample.notes = {{u"one"_s}};

    const QByteArray text = encodeJson(sample);
    EXPECT_EQ(text.toStdString(),
        R"({"archived":false,"data":"\/wB4","id":"3F2A09BC-0000-4000-8000-00000000000A","kind":"sound","length":0.1,"made":86400,)"
        R"("name":"a\/b \"é\"\n\u0001","notes":[{"text":"one"}],"size":9007199254740993})");
    EXPECT_EQ(decodeJson<Sample>(text), sample);
}

TEST(Json, RefusesWhatDoesNotFitItsField)
{
    const QByteArray good = encodeJson(Sample{.id = QUuid::createUuid()});
    EXPECT_NO_THROW(decodeJson<Sample>(good));
    const std::pair<const char *, const char *> spoilt[] = {
        {"\"size\":0", "\"size\":0.5"},
        {"\"size\":0", "\"size\":99999999999999999999"},
        {"\"size\":0", "\"size\":\"0\""},
        {"\"size\":0", "\"siz\":0"},
        {"\"kind\":\"image\"", "\"kind\":\"Image\""},
        {"\"archived\":false", "\"archived\":0"},
        {"\"archived\":false", "\"rating\":3000000000"},
        {"\"id\":\"", "\"id\":\"{"},
        {"}", ""},
    };
    for (const auto &[from, to] : spoilt) {
        QByteArray text = good;
        ASSERT_TRUE(text.contains(from));
        EXPECT_THROW(decodeJson<Sample>(text.replace(from, to)), JsonError) << to;
    }
    QByteArray older = good;
    older.replace("\"archived\":false,", "");
    EXPECT_FALSE(decodeJson<Sample>(older).archived);
    EXPECT_THROW(encodeJson(std::numeric_limits<double>::infinity()), JsonError);
}

TEST(Json, PrettyTextHasSortedKeys)
{
    const QJsonObject object{{u"b"_s, QJsonArray{1, QJsonArray()}}, {u"a"_s, QJsonObject{}}};
    EXPECT_EQ(jsonText(object, JsonStyle::Pretty).toStdString(), "{\n  \"a\" : {},\n  \"b\" : [\n    1,\n    []\n  ]\n}");
    EXPECT_EQ(parseJson("\"text\"").toString(), u"text"_s);
    EXPECT_THROW(parseJson("1,2"), JsonError);
    EXPECT_THROW(parseJson(""), JsonError);
}
